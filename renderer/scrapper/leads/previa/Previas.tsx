import { useEffect, useRef, useState } from 'react'
import type { LeadNaTela } from '../../../../shared/registros/scrapper'
import { useEscape } from '../../../base/controles/foco'
import { PainelDaMensagem } from '../../mensagem/PainelDaMensagem'
import { type DoProjeto, PreviaDoSite } from './PreviaDoSite'
import { type Alvo, vigiar } from './qualPrevia'

/** What shows beside the board of one lead at a time: the preview of its site, and the message that is being written to it. */
export function Previas({ leads, ...doProjeto }: DoProjeto & { leads: readonly LeadNaTela[] }) {
  const [alvo, setAlvo] = useState<Alvo | null>(null)
  const [escrevendo, setEscrevendo] = useState<string | null>(null)
  const previa = useRef<HTMLElement>(null)
  const vigia = useRef<ReturnType<typeof vigiar>>(null)
  useEffect(() => {
    vigia.current = vigiar(previa, setAlvo)
    return vigia.current.parar
  }, [])
  const fechar = () => vigia.current?.fechar()
  useEscape(previa, fechar)

  const visto = alvo && leads.find(({ id }) => id === alvo.id)
  const destinatario = leads.find(({ id }) => id === escrevendo)
  return (
    <>
      {visto && (
        <PreviaDoSite
          caixa={previa}
          lead={visto}
          em={alvo}
          escrevendo={destinatario !== undefined}
          {...doProjeto}
          onEscrever={() => {
            // Closed first, so that the focus goes back to the card: from there it comes back when the
            // message is done.
            fechar()
            setEscrevendo(visto.id)
          }}
        />
      )}
      {destinatario && (
        <PainelDaMensagem key={destinatario.id} lead={destinatario} onFechar={() => setEscrevendo(null)} />
      )}
    </>
  )
}
