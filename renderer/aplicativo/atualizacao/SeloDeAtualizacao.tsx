import { useEffect, useRef, useState } from 'react'
import { useFocoDePassagem } from '../../base/controles/foco'
import { baixar, type Novidade, reiniciar, useAtualizacao } from './atualizacao'
import './atualizacao.css'

/** How often the main process is asked whether the agents are done. */
const ESPERA_MS = 3_000

const AGENTE_TRABALHANDO = 'o agente está trabalhando — o Mivo reinicia quando ele terminar'

/** A small button for the new version. One click downloads it and restarts, as long as the button stays in sight. */
export function SeloDeAtualizacao() {
  const nova = useAtualizacao()
  return nova && <SeloDaNovidade {...nova} />
}

/** The click counts only for this download: if it fails, a later one restarts nothing by itself. */
function SeloDaNovidade({ fase, pct }: Novidade) {
  const botao = useRef<HTMLButtonElement>(null)
  const aoFocar = useFocoDePassagem(botao)
  const [pedida, setPedida] = useState(false)
  const [esperando, setEsperando] = useState(false)

  useEffect(() => {
    if (!pedida || fase !== 'pronta') return
    const tentar = async () => {
      const resposta = await reiniciar(true)
      setEsperando(resposta === 'espera')
      if (resposta === 'falhou') setPedida(false)
    }
    void tentar()
    const relogio = setInterval(tentar, ESPERA_MS)
    return () => clearInterval(relogio)
  }, [pedida, fase])

  // The download has failed, whoever began it.
  useEffect(() => {
    if (fase === 'disponivel') setPedida(false)
  }, [fase])

  async function pedir() {
    if (pedida) return
    setPedida(true)
    if (fase === 'disponivel' && !(await baixar())) setPedida(false)
  }

  const convite = fase === 'pronta' ? 'clique para reiniciar' : 'clique para atualizar'
  return (
    <>
      <button
        ref={botao}
        type="button"
        className="atualizacao-selo"
        data-fase={fase}
        aria-disabled={pedida}
        onFocus={aoFocar}
        onClick={pedir}
      >
        {fase === 'baixando' && <span className="atualizacao-cheio" style={{ width: `${pct}%` }} />}
        <span className="ponto" />
        <strong>{fase === 'baixando' ? `baixando… ${Math.round(pct)}%` : TITULOS[fase]}</strong>
        <small>
          {esperando
            ? AGENTE_TRABALHANDO
            : pedida && fase !== 'disponivel'
              ? 'vai reiniciar sozinho'
              : convite}
        </small>
      </button>
      <p className="so-leitor" role="status">
        {esperando && AGENTE_TRABALHANDO}
      </p>
    </>
  )
}

const TITULOS = { disponivel: 'atualização disponível', pronta: 'atualização pronta' }
