import { useId, useRef, useState } from 'react'
import type { Envio } from '../../../shared/contrato'
import { curto } from '../../../shared/formatos'
import { recusa } from '../../../shared/registros/resultado'
import type { Lead } from '../../../shared/registros/scrapper'
import { avisar } from '../../base/avisos/avisos'
import { Botao, BotaoIcone } from '../../base/controles/Botao'
import { AreaDeTexto } from '../../base/controles/Campos'
import { useFocoDentro } from '../../base/controles/foco'
import { IconeFechar } from '../../base/controles/icones'
import { Segmentado } from '../../base/controles/Segmentado'
import { useSaida } from '../../base/controles/saida'
import { Problemas } from '../analise/Problemas'
import { abrirLead } from '../leads/abrir'
import { mudado } from '../lote'
import { TOKENS_POR_MENSAGEM } from './redacao'
import './abordagem.css'

type Canal = Envio<'SCRAPPER_ABORDAGEM'>['canal']

const CANAIS: readonly { valor: Canal; texto: string }[] = [
  { valor: 'whatsapp', texto: 'WhatsApp' },
  { valor: 'email', texto: 'e-mail' },
  { valor: 'instagram', texto: 'Instagram' },
]

const PROBLEMAS = 3
/** The longest text with which a chat can be opened. */
const MAX_TEXTO = 1_000

/** The first message to a lead: Claude writes it, the person changes it and sends it. */
export function PainelDaMensagem({ lead, onFechar }: { lead: Lead; onFechar: () => void }) {
  const { id, nome, telefone, analise } = lead
  const titulo = useId()
  const caixa = useRef<HTMLElement>(null)
  const [canal, setCanal] = useState<Canal>('whatsapp')
  const [texto, setTexto] = useState('')
  const [indo, setIndo] = useState(false)
  const [copiado, setCopiado] = useState(false)
  const abreConversa = canal === 'whatsapp' && telefone !== ''
  useSaida(caixa)
  useFocoDentro(caixa)

  function mudar(novo: string) {
    setTexto(novo)
    setCopiado(false)
  }
  async function escrever() {
    setIndo(true)
    const escrita = await mivo.scrapper.abordagem(id, canal).catch(() => recusa('não deu para escrever'))
    if (escrita.ok) mudado.mudar({ ...lead, abordagem: escrita.mensagem })
    // Whoever has closed it, or gone on to the next lead, is told nothing of this one.
    if (!caixa.current) return
    setIndo(false)
    if (escrita.ok) mudar(escrita.mensagem)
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
      <Segmentado nome="canal" opcoes={CANAIS} valor={canal} onEscolher={setCanal} />
      {analise && <Problemas analise={analise} ate={PROBLEMAS} />}
      <AreaDeTexto
        aria-label="mensagem"
        rows={7}
        maxLength={MAX_TEXTO}
        placeholder="a mensagem aparece aqui — e dá para editar antes de mandar"
        value={texto}
        // The message that Claude is writing would take the place of what is typed now.
        readOnly={indo}
        onChange={({ target }) => mudar(target.value)}
      />
      <div className="abordagem-botoes">
        <Botao tom={texto ? 'quieto' : 'principal'} ocupado={indo && 'escrevendo…'} onClick={escrever}>
          {texto ? 'refazer · custa de novo' : `escrever · ≈${curto(TOKENS_POR_MENSAGEM)} tokens`}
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
