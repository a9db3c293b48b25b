// What lies above the page, with the marks and drawings.
import { useState } from 'react'
import { avisar } from '../avisos/avisos'
import { UmAviso } from '../avisos/ListaDeAvisos'
import { Botao } from '../controles/Botao'
import { Campo } from '../controles/Campos'
import { BotoesDoDialogo, CaixaDoDialogo, Dialogo } from '../controles/Dialogo'
import * as icones from '../controles/icones'
import { Menu } from '../controles/Menu'
import { Painel, Secao } from '../controles/Painel'
import { Porta } from '../controles/Porta'
import { SaidaDePrograma } from '../controles/SaidaDePrograma'
import { Selo } from '../controles/Sinais'
import { Vazio } from '../controles/Vazio'
import { Em, Linha } from './Linha'

/**
 * Stands in for the handlers of samples that are there to be looked at: choosing from a menu,
 * undoing a notice or closing a panel calls it and changes nothing.
 */
const nada = () => undefined

/**
 * Choosing runs `nada`, so `atual` stays with the first entry whatever is clicked.
 */
const MODELOS = [
  { id: 'sonnet', nome: 'Sonnet 5', nota: 'padrão. equilíbrio entre custo e capacidade', atual: true },
  { id: 'opus', nome: 'Opus 5', nota: 'tarefa longa ou refatoração ampla. mais caro', atual: false },
]

/**
 * Unlike MODELOS, the entry has no `atual`, and its menu gets no title: the plainer form of the
 * same control.
 */
const COMANDOS = [{ id: 'texto', nome: 'trocar o texto', nota: 'com o ponteiro' }]

/**
 * Each row is a hash, a name and a state. The hash is also the React key, so it must not repeat.
 * `as const` keeps the state a union of two literals, so a misspelt 'pendente' in the comparison
 * below fails to compile; that state gives the amber seal and the other gives 'ok', here one amber
 * row and two 'ok' ones.
 */
const PONTOS = [
  ['4f2a91c', 'fornadas no topo', 'pendente'],
  ['b81e07d', 'preços novos', 'publicado'],
  ['c19aa40', 'encomendas', 'publicado'],
] as const

/**
 * Most samples here are fixed, but the button under the notices calls `avisar` with the present
 * time, so clicks in different seconds give different texts. The icons come from every export of
 * the icons module: a new one shows up without a change here, and whatever is exported there must
 * be a component that can take `escuro` and `nome`.
 */
export function Camadas() {
  // Set by the cancel button of Retirada, and cleared by `onFechar` or by the dialog's own cancel
  // button. The dialog is mounted only while this is true, so each opening begins with a new field
  // that asks for the focus, and nothing typed earlier is kept.
  const [aberto, setAberto] = useState(false)
  return (
    <>
      <Linha nome="menu e dica">
        <div className="lado-a-lado do-alto">
          <div className="modelos">
            <Menu
              nome="modelo"
              titulo="o modelo nunca muda sozinho — é o seu dinheiro"
              itens={MODELOS}
              onEscolher={nada}
            />
          </div>
          <div>
            <div className="dica">conexões — o que o agente pode alcançar fora da pasta</div>
            <Em estado="ponteiro">
              <Menu nome="comandos" itens={COMANDOS} onEscolher={nada} />
            </Em>
          </div>
        </div>
      </Linha>
      <Linha nome="avisos">
        <div className="dois">
          <UmAviso id={0} tom="ok" texto="instruções permanentes salvas" />
          <UmAviso id={0} tom="erro" texto="não deu para abrir a pasta" />
          <UmAviso id={0} tom="ok" texto="3 leads apagados" acao={{ nome: 'desfazer', fazer: nada }} />
        </div>
        <div>
          <Botao onClick={() => avisar(`são ${new Date().toLocaleTimeString('pt-BR')}`)}>
            avisar as horas
          </Botao>
        </div>
      </Linha>
      <Linha nome="painel e vazio">
        <div className="dois">
          <div>
            <Painel titulo="histórico" subtitulo="cada alteração vira um ponto" onFechar={nada}>
              <Secao titulo="CONSTRUIR" botao={<Botao>construir</Botao>}>
                <p className="miudo">o botão fica na linha do título.</p>
              </Secao>
              {PONTOS.map(([hash, nome, selo]) => (
                <div key={hash} className="painel-linha">
                  <span className="mono">{hash}</span>
                  <span className="resto">{nome}</span>
                  <Selo tom={selo === 'pendente' ? 'ambar' : 'ok'}>{selo}</Selo>
                </div>
              ))}
            </Painel>
          </div>
          <div className="mesa">
            <Vazio
              icone={<icones.IconeJanela />}
              titulo="o site roda aqui do lado"
              texto="localhost na sua máquina, com recarga automática a cada mudança."
            >
              <Botao tom="principal">rodar agora</Botao>
            </Vazio>
          </div>
          <ComAbas />
          <SaidaDePrograma texto={'> npm run build\npronto em 412 ms'} />
        </div>
      </Linha>
      <Linha nome="diálogo">
        <Retirada onCancelar={() => setAberto(true)} />
        {aberto && (
          <Dialogo titulo="Tirar “Oficina do Tonho” do Mivo?" onFechar={() => setAberto(false)}>
            <Campo aria-label="nome" autoFocus />
            <BotoesDoDialogo linha>
              <Botao tom="principal" tamanho="grande">
                criar uma pasta nova
              </Botao>
              <Botao tom="quieto" tamanho="grande" onClick={() => setAberto(false)}>
                cancelar
              </Botao>
            </BotoesDoDialogo>
          </Dialogo>
        )}
      </Linha>
      <Linha nome="portas">
        <div className="lado-a-lado do-chao">
          <Porta nome="Padaria do Largo" largura={28} />
          <Porta nome="Padaria do Largo" largura={34} />
          <Porta nome="Padaria do Largo" largura={46} noChao />
          <Porta nome="novo site" largura={46} noChao tracejada>
            +
          </Porta>
          <Porta nome="Sorveteria Cajuína" largura={56} />
        </div>
      </Linha>
      <Linha nome="ícones">
        <div className="icones">
          {Object.entries(icones).map(([nome, Icone]) => (
            <span key={nome} data-dica={nome}>
              <Icone escuro nome="alvo" />
            </span>
          ))}
        </div>
      </Linha>
    </>
  )
}

/**
 * One word is both id and label, which lets ComAbas print the current id as the body of the panel.
 */
const ABAS = ['fotos', 'terminal'].map(texto => ({ id: texto, texto }))

/**
 * Keeps the current tab to itself, so a change of tab renders this panel again and not the other
 * samples.
 */
function ComAbas() {
  // Must be an id from ABAS. It is typed as a plain string, so the compiler would not notice a
  // wrong one. Starting on the second entry shows a panel whose current tab is not the first.
  const [aba, setAba] = useState('terminal')
  return (
    <div>
      <Painel titulo="ferramentas" abas={{ abas: ABAS, atual: aba, onTrocar: setAba }} onFechar={nada}>
        <div className="painel-linha">{aba}</div>
      </Painel>
    </div>
  )
}

/**
 * The box of a dialog drawn straight into its row, without Dialogo, so that it can be seen at all
 * times. Its danger button has no handler; what cancelling does is up to the caller, and Camadas
 * uses it to open the real dialog. As a const below Camadas, it is ready by the time that renders,
 * but would not be if Camadas were called while the module loads.
 */
const Retirada = ({ onCancelar }: { onCancelar: () => void }) => (
  <CaixaDoDialogo
    titulo="Tirar “Oficina do Tonho” do Mivo?"
    texto={
      <>
        O site sai desta lista e o Mivo esquece dele. <strong>Os arquivos ficam onde estão</strong> — nada é
        apagado do disco.
      </>
    }
  >
    <BotoesDoDialogo>
      <Botao tom="perigo" tamanho="grande">
        tirar do Mivo
      </Botao>
      <Botao tamanho="grande" onClick={onCancelar}>
        cancelar
      </Botao>
    </BotoesDoDialogo>
  </CaixaDoDialogo>
)
