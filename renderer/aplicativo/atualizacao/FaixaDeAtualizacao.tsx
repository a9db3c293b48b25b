import { useRef, useState } from 'react'
import { Botao, BotaoIcone } from '../../base/controles/Botao'
import { useFocoDePassagem } from '../../base/controles/foco'
import { IconeFechar } from '../../base/controles/icones'
import { Andamento, Selo } from '../../base/controles/Sinais'
import { baixar, type Novidade, reiniciar, useAtualizacao } from './atualizacao'
import './atualizacao.css'

const FRASES: Record<Novidade['fase'], string> = {
  disponivel: 'uma versão nova do Mivo está disponível',
  baixando: 'baixando a versão nova… pode continuar trabalhando',
  pronta: 'a versão nova está pronta — o Mivo fecha e volta atualizado',
}

/** The line above every screen that tells of a new version. Whoever closes it sees no more of it until the next start. */
export function FaixaDeAtualizacao() {
  const [dispensada, setDispensada] = useState(false)
  const atual = useAtualizacao()
  const nova = dispensada ? null : atual
  return (
    <>
      {/* Read out once a phase, not at each percent. */}
      <p className="so-leitor" role="status">
        {nova && FRASES[nova.fase]}
      </p>
      {nova && <Faixa {...nova} onDispensar={() => setDispensada(true)} />}
    </>
  )
}

function Faixa({ fase, versao, pct, onDispensar }: Novidade & { onDispensar: () => void }) {
  const faixa = useRef<HTMLElement>(null)
  const aoFocar = useFocoDePassagem(faixa)
  return (
    <section
      ref={faixa}
      className="atualizacao-faixa"
      data-fase={fase}
      aria-label="atualização do Mivo"
      onFocus={aoFocar}
    >
      <span className="ponto" />
      <p className="uma-linha">
        {fase === 'baixando'
          ? `baixando a versão nova… ${Math.round(pct)}% — pode continuar trabalhando`
          : FRASES[fase]}
      </p>
      {fase !== 'baixando' && versao && (
        <>
          {' · '}
          <Selo tom={fase === 'pronta' ? 'ok' : 'neutro'}>
            <span className="mono">{versao}</span>
          </Selo>
        </>
      )}
      {fase === 'disponivel' && <Acao key={fase} tom="principal" nome="baixar" agir={baixar} />}
      {fase === 'pronta' && (
        <Acao key={fase} nome="reiniciar agora" agir={async () => (await reiniciar()) === 'fechando'} />
      )}
      {/* This has the system's own tooltip: one of ours would lie under the site. */}
      <BotaoIcone
        nome="dispensar"
        title="dispensar até a próxima vez que eu abrir o Mivo"
        onClick={onDispensar}
      >
        <IconeFechar />
      </BotaoIcone>
      {fase === 'baixando' && <Andamento nome="baixando a versão nova" pct={pct} />}
    </section>
  )
}

type PropsDaAcao = {
  nome: string
  tom?: 'principal'
  /** Answers whether it was done. Then the button disappears by itself. */
  agir: () => Promise<boolean>
}

function Acao({ nome, tom, agir }: PropsDaAcao) {
  const botao = useRef<HTMLButtonElement>(null)
  const aoFocar = useFocoDePassagem(botao)
  const [ocupado, setOcupado] = useState(false)

  async function aoClicar() {
    setOcupado(true)
    if (!(await agir())) setOcupado(false)
  }

  return (
    <Botao ref={botao} tom={tom} ocupado={ocupado} onFocus={aoFocar} onClick={aoClicar}>
      {nome}
    </Botao>
  )
}
