// The person's own WhatsApp. Its page lies over the stage and takes every click there, so all that belongs to the tab stands in
// the bar above it.
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react'
import { recusa } from '../../../shared/registros/resultado'
import { Botao } from '../../base/controles/Botao'
import { lugarDe, useLugar } from '../../base/controles/lugar'
import { Selo } from '../../base/controles/Sinais'
import { useObservavel } from '../../base/observavel'
import { campanha, conexao, desconectar, useAndamento } from './andamento'
import { Agora } from './Situacao'
import './whatsapp.css'

const TENTAR_MS = 5_000

/** The tab with WhatsApp's page. `coberto`: a dialog of the home screen lies over it. */
export function Whatsapp({ coberto }: { coberto: boolean }) {
  const palco = useRef<HTMLDivElement>(null)
  useAndamento()
  const whatsapp = useObservavel(conexao) ?? 'abrindo'
  const atual = useObservavel(campanha)
  const abriu = usePagina(palco, !coberto, whatsapp === 'abrindo')
  return (
    <div className="whatsapp">
      <div className="whatsapp-barra">
        <p className="uma-linha" role="status">
          {whatsapp === 'conectado' ? (
            <>
              <Selo tom="ok">conectado</Selo>{' '}
              {atual?.situacao === 'rodando' ? (
                // The campaign shows here as well, since it is about to take the page to another
                // conversation.
                <>
                  campanha: {atual.enviados} de {atual.total} ·{' '}
                  <span aria-live="off">
                    <Agora {...atual} />
                  </span>
                </>
              ) : (
                'a campanha manda por aqui. sair desta aba não desconecta nem para a fila.'
              )}
            </>
          ) : whatsapp === 'pede-qr' ? (
            <>
              <Selo>não conectado</Selo> leia o QR abaixo com o celular: WhatsApp → Aparelhos conectados →
              Conectar aparelho.
            </>
          ) : abriu ? (
            <span className="so-se-demorar">abrindo o WhatsApp…</span>
          ) : (
            <>
              <Selo tom="ambar">não abriu</Selo> confira a sua internet. o Mivo tenta de novo em alguns
              segundos.
            </>
          )}
        </p>
        {whatsapp === 'conectado' && (
          <Botao tom="elo" onClick={desconectar}>
            desconectar
          </Botao>
        )}
      </div>
      <div ref={palco} className="whatsapp-palco" />
    </div>
  )
}

/** Keeps the page over the stage, and answers whether it could be opened. */
function usePagina(palco: RefObject<Element | null>, mostra: boolean, abrindo: boolean): boolean {
  const [abriu, setAbriu] = useState(true)
  const colocar = useCallback(async (lugar: ReturnType<typeof lugarDe>) => {
    if (!lugar.width) return mivo.scrapper.zapFechar()
    const resposta = await mivo.scrapper.zapAbrir(lugar).catch(() => recusa(''))
    setAbriu(resposta.ok)
  }, [])
  useLugar(palco, mostra, colocar)

  // Only a page that hasn't opened yet is tried again.
  useEffect(() => {
    if (!mostra || !abrindo) return
    const relogio = setInterval(() => colocar(lugarDe(palco.current!)), TENTAR_MS)
    return () => clearInterval(relogio)
  }, [palco, mostra, abrindo, colocar])
  return abriu
}
