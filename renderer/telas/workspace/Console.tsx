import { useEffect, useState } from 'react'
import type { EtapaDoDev } from '../../../shared/registros/sites'
import { SaidaDePrograma } from '../../base/controles/SaidaDePrograma'
import { Giro, Ponto } from '../../base/controles/Sinais'
import './console.css'

const ROTULO: Record<EtapaDoDev['passo'], string> = {
  parado: 'parado',
  instalando: 'instalando dependências',
  subindo: 'subindo o servidor',
  'no-ar': 'no ar',
  falhou: 'não subiu',
}

function detalheDe(etapa: EtapaDoDev): string {
  if (etapa.passo === 'no-ar') return `localhost:${etapa.porta} · só você vê`
  return 'detalhe' in etapa ? etapa.detalhe : ''
}

/** What the site's server is doing, in one line, and below it on demand what it prints. */
export function Console({ etapa }: { etapa: EtapaDoDev | null }) {
  const [aberto, setAberto] = useState(false)
  const texto = useSaida()
  useEffect(() => mivo.dev.onEtapa(({ passo }) => passo === 'falhou' && setAberto(true)), [])

  const rotulo = etapa ? ROTULO[etapa.passo] : 'saída'
  return (
    <>
      <p className="so-leitor" role="status">
        {etapa && rotulo}
      </p>
      {(etapa || texto) && (
        <div className="console" data-passo={etapa?.passo}>
          <button
            type="button"
            className="console-linha"
            aria-expanded={aberto}
            onClick={() => setAberto(!aberto)}
          >
            {(etapa?.passo === 'instalando' || etapa?.passo === 'subindo') && <Giro />}
            {etapa?.passo === 'no-ar' && <Ponto tom="ok" />}
            {etapa?.passo === 'parado' && <Ponto tom="parado" />}
            <span className="console-rotulo">{rotulo}</span>
            <span className="console-detalhe uma-linha">{etapa && detalheDe(etapa)}</span>
            <span className="console-seta" aria-hidden="true">
              {aberto ? '▾' : '▸'}
            </span>
          </button>
          {aberto && <SaidaDePrograma className="console-saida" texto={texto} />}
        </div>
      )}
    </>
  )
}

/** How many characters of the output are kept: a chatty server must not grow the page without end. */
const MAXIMO = 60_000
/**
 * How long pieces of output are collected before they are shown, as there may be thousands a second. A timer does that,
 * since frames stop while the window is hidden.
 */
const JUNTAR_MS = 100

function useSaida(): string {
  const [texto, setTexto] = useState('')
  useEffect(() => {
    let novos = ''
    let espera = 0
    function juntar() {
      const vindos = novos
      novos = ''
      espera = 0
      setTexto(antes => (antes + vindos).slice(-MAXIMO))
    }
    const parar = mivo.dev.onLog(pedaco => {
      novos += pedaco
      espera ||= window.setTimeout(juntar, JUNTAR_MS)
    })
    return () => {
      parar()
      clearTimeout(espera)
    }
  }, [])
  return texto
}
