/*
 * Draws one lead with its score, name, phone and city, and up to three buttons. Opening the chat
 * or the site goes straight through abrirLead with the lead's id, while deleting is handed to the
 * parent with the whole lead.
 */
import { memo, useId } from 'react'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { BotaoIcone } from '../../base/controles/Botao'
import { IconeFechar, IconeLink, IconeZap } from '../../base/controles/icones'
import { Nota } from '../../base/controles/Sinais'
import { abrirLead } from './abrir'

/**
 * Both props are compared by identity in memo, so an onApagar created on each render would redraw
 * every card.
 */
type Props = { lead: LeadNaTela; onApagar: (lead: LeadNaTela) => void }

/**
 * The card of a lead, which isn't drawn anew while its column is scrolled. The keyboard reaches "×" as well,
 * which shows once the focus is in the card.
 */
export const CartaoDeLead = memo(({ lead, onApagar }: Props) => {
  // Ties the site and delete buttons to the lead's name, as their own labels are the same on every
  // card.
  const idDoNome = useId()
  const { id, nome, telefone, cidade, temSite, score } = lead
  // An empty phone shows "sem telefone" and drops the WhatsApp button; the site button depends on
  // temSite alone.
  return (
    <div className="lead">
      <Nota valor={score} />
      <p>
        <strong id={idDoNome} className="uma-linha" title={nome}>
          {nome}
        </strong>
        <small className="uma-linha">
          {telefone || 'sem telefone'}
          {cidade && ` · ${cidade}`}
        </small>
      </p>
      {telefone && (
        <BotaoIcone
          className="botao-zap"
          nome="chamar no WhatsApp"
          dica={`chamar ${nome} no WhatsApp`}
          onClick={() => abrirLead(id, 'whatsapp')}
        >
          <IconeZap />
        </BotaoIcone>
      )}
      {temSite && (
        <BotaoIcone
          className="lead-site"
          nome="ver site"
          dica="abrir o site no navegador"
          aria-describedby={idDoNome}
          onClick={() => abrirLead(id, 'site')}
        >
          <IconeLink />
        </BotaoIcone>
      )}
      <BotaoIcone
        className="lead-apagar"
        nome="apagar"
        dica="apagar este lead"
        aria-describedby={idDoNome}
        onClick={() => onApagar(lead)}
      >
        <IconeFechar />
      </BotaoIcone>
    </div>
  )
})
