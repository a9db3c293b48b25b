/*
 * Shows one lead's message for the chosen channel in a dialog, where it can be typed, written by
 * Claude, copied or opened in WhatsApp. Typing goes two ways: each change is stored at once, while
 * the board gets it through mudado when the box loses focus. A message from Claude goes to mudado
 * as soon as it arrives, even if the dialog was closed meanwhile. The box shows the draft while
 * there is one, and otherwise what the lead holds.
 */
import { useId, useRef, useState } from 'react'
import { MAX_MENSAGEM, MOLDE } from '../../../shared/limites'
import { abordagemDe, type Canal, novaAbordagem } from '../../../shared/mensagem'
import { recusa } from '../../../shared/registros/resultado'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { avisar } from '../../base/avisos/avisos'
import { Botao, BotaoIcone } from '../../base/controles/Botao'
import { AreaDeTexto } from '../../base/controles/Campos'
import { useFocoDentro } from '../../base/controles/foco'
import { IconeFechar } from '../../base/controles/icones'
import { Segmentado } from '../../base/controles/Segmentado'
import { useSaida } from '../../base/controles/saida'
import { useObservavel } from '../../base/observavel'
import { Problemas } from '../analise/Problemas'
import { abrirLead } from '../leads/abrir'
import { mudado } from '../lote'
import { custoDe, escrevendo } from './redacao'
import './abordagem.css'

/**
 * The order counts: the dialog opens on the first of these channels that has a message, or on
 * WhatsApp if none has.
 */
const CANAIS: readonly { valor: Canal; texto: string }[] = [
  { valor: 'whatsapp', texto: 'WhatsApp' },
  { valor: 'email', texto: 'e-mail' },
  { valor: 'instagram', texto: 'Instagram' },
]

const PROBLEMAS = 3

/**
 * The first message to a lead, one for each channel: Claude writes it, the person changes it and sends it. What stands here is
 * what is kept, and what a campaign sends.
 */
export function PainelDaMensagem({ lead, onFechar }: { lead: LeadNaTela; onFechar: () => void }) {
  const { id, nome, telefone, analise } = lead
  const titulo = useId()
  // Also tells escrever, after its wait, whether the dialog is still there: React sets it to null
  // on unmounting.
  const caixa = useRef<HTMLElement>(null)
  // Whoever has a message already isn't asked to pay for another one.
  const [canal, setCanal] = useState<Canal>(
    () => CANAIS.find(({ valor }) => abordagemDe(lead, valor))?.valor ?? 'whatsapp',
  )
  /** What is being typed. The board hears of it when that ends, as it sorts all leads for each change. */
  const [digitado, setDigitado] = useState<string | null>(null)
  // Kept outside the component, so a dialog closed and opened again for the same lead still shows
  // that the writing goes on.
  const indo = useObservavel(escrevendo).includes(id)
  const [copiado, setCopiado] = useState(false)
  // Only null falls back to the kept message. An empty draft stays empty, so the box can be
  // cleared without the old text coming back.
  const texto = digitado ?? abordagemDe(lead, canal)
  const abreConversa = telefone !== ''
  // Counted without the spaces around it, and as 0 for the other channels, so the warning about
  // length comes up for WhatsApp alone. A text of exactly MOLDE.texto letters gets none.
  const letras = canal === 'whatsapp' ? texto.trim().length : 0
  useSaida(caixa)
  useFocoDentro(caixa)

  function digitar(novo: string) {
    setDigitado(novo)
    // The clipboard no longer holds what the box shows.
    setCopiado(false)
    mivo.scrapper
      .abordagemGuardar(id, canal, novo)
      .catch(() => avisar('não deu para guardar a mensagem', 'erro'))
  }
  // Clicking on another channel takes the focus from the box first, so the draft is published
  // under the channel it was typed for. trocarCanal relies on this, as it doesn't clear the draft
  // itself.
  function terminarDeDigitar() {
    // Leaving the box without having typed must not make the board sort all leads again.
    if (digitado === null) return
    // Published before the draft is dropped, because from then on the box shows what the lead
    // holds.
    mudado.mudar({ id, ...novaAbordagem(canal, digitado) })
    setDigitado(null)
  }
  function trocarCanal(novo: Canal) {
    setCanal(novo)
    setCopiado(false)
  }
  async function escrever() {
    escrevendo.mudar([...escrevendo.valor, id])
    // A rejected call becomes a refusal, so the lines below run in that case too and the id
    // doesn't stay in escrevendo, which would keep the box read-only.
    const escrita = await mivo.scrapper.abordagem(id, canal).catch(() => recusa('não deu para escrever'))
    if (escrita.ok && escrita.lead) mudado.mudar(escrita.lead)
    // The list is read anew after the wait, as other leads may have joined or left it meanwhile.
    escrevendo.mudar(escrevendo.valor.filter(outro => outro !== id))
    // Whoever has closed it, or gone on to the next lead, is told nothing of this one.
    if (!caixa.current) return
    // canal is the one from the click. If the person has switched channels during the wait, this
    // brings them back to the one just written.
    if (escrita.ok) trocarCanal(canal)
    else avisar(escrita.motivo || 'não deu para escrever', 'erro')
  }
  const copiar = () =>
    navigator.clipboard.writeText(texto).then(
      () => setCopiado(true),
      () => avisar('não consegui copiar — selecione o texto e use Ctrl+C', 'erro'),
    )

  return (
    <section ref={caixa} className="abordagem" role="dialog" aria-labelledby={titulo} tabIndex={-1}>
      <header>
        <h2 id={titulo} className="titulo uma-linha" title={nome}>
          {nome}
        </h2>
        <BotaoIcone nome="fechar" onClick={onFechar}>
          <IconeFechar />
        </BotaoIcone>
      </header>
      <Segmentado nome="canal" opcoes={CANAIS} valor={canal} onEscolher={trocarCanal} />
      {analise && <Problemas analise={analise} ate={PROBLEMAS} />}
      <AreaDeTexto
        aria-label="mensagem"
        rows={7}
        maxLength={MAX_MENSAGEM}
        placeholder="a mensagem aparece aqui — e dá para editar antes de mandar"
        value={texto}
        // The message that Claude is writing would take the place of what is typed now.
        readOnly={indo}
        onChange={({ target }) => digitar(target.value)}
        onBlur={terminarDeDigitar}
      />
      {letras > MOLDE.texto && (
        <p className="miudo texto-erro">
          são {letras} letras. uma campanha manda até {MOLDE.texto}, e deixa este lead de fora
        </p>
      )}
      <div className="abordagem-botoes">
        <Botao tom={texto ? 'quieto' : 'principal'} ocupado={indo && 'escrevendo…'} onClick={escrever}>
          {texto ? 'refazer · custa de novo' : `escrever · ${custoDe(1)}`}
        </Botao>
        {texto && (
          <Botao tom={abreConversa ? 'simples' : 'principal'} onClick={copiar}>
            {copiado ? 'copiado' : 'copiar'}
          </Botao>
        )}
        {texto && abreConversa && (
          <Botao tom="zap" onClick={() => abrirLead(id, 'whatsapp', texto)}>
            abrir no WhatsApp
          </Botao>
        )}
      </div>
      <p className="miudo">
        {abreConversa
          ? 'abre a conversa com o texto escrito — quem aperta enviar é você'
          : 'copie a mensagem e cole onde for falar com eles'}
      </p>
    </section>
  )
}
