/*
 * The form for a new brand kit. It edits a draft of its own, begun from inicial, and on submit
 * makes a finished kit out of it, with an id from idDoKit, trimmed texts and fallback fonts.
 * Storing is left to onSalvar, which gets the finished kit and the untouched draft side by side.
 */
import { type FormEvent, useState } from 'react'
import type { BrandKit } from '../../../shared/registros/biblioteca'
import { Botao } from '../../base/controles/Botao'
import { AreaDeTexto, Campo } from '../../base/controles/Campos'
import { semPerderFoco } from '../../base/controles/foco'
import { useAVista } from '../../base/controles/useAVista'
import { idDoKit } from './kits'

/**
 * The id is missing because it depends on the client's name, which is settled only on submit.
 */
export type Rascunho = Omit<BrandKit, 'id' | 'logo'>

export const NOVO: Rascunho = {
  cliente: '',
  cores: ['#cc633a', '#1b1917'],
  fonteTitulo: '',
  fonteTexto: '',
  tom: '',
}
const OUTRA_COR = '#888888'
/**
 * The button that adds a colour goes away at six, and the one that removes goes away at one, so a
 * draft that begins with a colour never runs out of them.
 */
const MAX_CORES = 6
const SEM_FONTE = 'system-ui, sans-serif'

type Props = {
  inicial: Rascunho
  kits: readonly BrandKit[]
  /** Gets the kit, and the form as the person has filled it in. */
  onSalvar: (kit: BrandKit, escrito: Rascunho) => Promise<void>
}

export function FormKit({ inicial, kits, onSalvar }: Props) {
  // The draft is replaced and never changed in place: with, slice and spreading all make new
  // arrays. That matters because inicial may be NOVO itself, which later forms begin with too. A
  // later change of inicial doesn't reach an open form.
  const [kit, setKit] = useState(inicial)
  const [salvando, setSalvando] = useState(false)
  // Merges into the newest draft, so a change to one field leaves the others alone.
  const mudar = (novo: Partial<Rascunho>) => setKit(atual => ({ ...atual, ...novo }))
  const formulario = useAVista<HTMLFormElement>()

  async function salvar(evento: FormEvent) {
    evento.preventDefault()
    const cliente = kit.cliente.trim()
    setSalvando(true)
    // For ' Padaria ' with no fonts chosen, cliente becomes 'Padaria' and both fonts become
    // SEM_FONTE. The id is made from the trimmed name and the kits already there, so a client who
    // has a kit gets that kit's id again.
    const pronto = {
      id: idDoKit(cliente, kits),
      cliente,
      cores: kit.cores,
      fonteTitulo: kit.fonteTitulo.trim() || SEM_FONTE,
      fonteTexto: kit.fonteTexto.trim() || SEM_FONTE,
      tom: kit.tom.trim(),
    }
    await onSalvar(pronto, kit)
    // Reached after a failed save too, as long as onSalvar handles its own errors; a rejection
    // would leave the button busy.
    setSalvando(false)
  }

  // The props that the three one-line fields share. The field's name serves both to read the draft
  // and, as a computed key, to write it.
  const campo = (nome: 'cliente' | 'fonteTitulo' | 'fonteTexto', rotulo: string, maxLength: number) => ({
    'aria-label': rotulo,
    placeholder: rotulo,
    maxLength,
    value: kit[nome],
    onChange: ({ target }: { target: HTMLInputElement }) => mudar({ [nome]: target.value }),
  })

  return (
    <form ref={formulario} className="painel-faixa painel-form" onSubmit={salvar}>
      <Campo autoFocus {...campo('cliente', 'nome do cliente', 80)} />
      <div className="biblioteca-cores" tabIndex={-1}>
        {kit.cores.map((cor, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: none moves
          <span key={i} className="cor-amostra" style={{ backgroundColor: cor }}>
            <input
              type="color"
              aria-label={`cor ${i + 1}`}
              data-dica={cor}
              value={cor}
              onChange={({ target }) => mudar({ cores: kit.cores.with(i, target.value) })}
            />
          </span>
        ))}
        {kit.cores.length < MAX_CORES && (
          <Botao
            tom="quieto"
            onClick={() => semPerderFoco(() => mudar({ cores: [...kit.cores, OUTRA_COR] }))}
          >
            + cor
          </Botao>
        )}
        {kit.cores.length > 1 && (
          <Botao
            tom="quieto"
            dica="tirar a última cor"
            onClick={() => semPerderFoco(() => mudar({ cores: kit.cores.slice(0, -1) }))}
          >
            − cor
          </Botao>
        )}
      </div>
      <div className="biblioteca-fontes">
        <Campo {...campo('fonteTitulo', 'fonte de título', 120)} />
        <Campo {...campo('fonteTexto', 'fonte de texto', 120)} />
      </div>
      <AreaDeTexto
        rows={2}
        aria-label="tom de voz"
        placeholder="tom de voz: direto, sem jargão, fala com dono de clínica"
        maxLength={400}
        value={kit.tom}
        onChange={({ target }) => mudar({ tom: target.value })}
      />
      <Botao type="submit" tom="principal" disabled={!kit.cliente.trim()} ocupado={salvando}>
        salvar brand kit
      </Botao>
    </form>
  )
}
