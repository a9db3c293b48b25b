/*
 * Takes files from a drop or from the file picker and sends them one after another into one
 * folder. Both ways end in `enviarTodos`, which counts for the progress line, tells of each
 * failure and reports to the parent once, at the end. While `feitos` is a number the button is
 * busy and a drag is shown as not welcome.
 */
import { type DragEvent, useId, useRef, useState } from 'react'
import type { ProjectSummary } from '../../shared/registros/sites'
import { avisar } from '../avisos/avisos'
import { Botao } from '../controles/Botao'
import { type Destino, enviar } from './envio'
import './upload.css'

type Props = Pick<Destino, 'pasta'> &
  Partial<Pick<Destino, 'aceita'>> & {
    projeto: ProjectSummary
    rotulo?: string
    /** Gets the last file stored, and where the site's pages find it. */
    onEnviado: (arquivo: File, endereco: string) => void
  }

/** Sends files into a folder of the site: those that are dropped on it, or picked. */
export function Upload(props: Props) {
  const { projeto, pasta, aceita = 'image/*', rotulo = 'enviar arquivo', onEnviado } = props
  const dica = useId()
  const seletor = useRef<HTMLInputElement>(null)
  const [arrastando, setArrastando] = useState(false)
  /** How many are done; null while none are on their way. */
  const [feitos, setFeitos] = useState<number | null>(null)

  async function enviarTodos(arquivos: readonly File[]) {
    const enviados: { arquivo: File; caminho: string; endereco: string }[] = []
    for (const [i, arquivo] of arquivos.entries()) {
      // Counts the files already dealt with, failed ones included: during the third the line shows
      // 2.
      setFeitos(i)
      try {
        const enviado = await enviar(arquivo, { projectId: projeto.id, pasta, aceita })
        if (enviado.ok) enviados.push({ ...enviado, arquivo })
        else avisar(`${arquivo.name}: ${enviado.motivo}`, 'erro')
      } catch {
        // Caught inside the loop, so a file that fails doesn't keep the following ones from being
        // sent.
        avisar(`não deu para ler ${arquivo.name}`, 'erro')
      }
    }
    setFeitos(null)
    const ultimo = enviados.at(-1)
    // When nothing was stored the parent isn't called; the failures have been told one by one.
    if (!ultimo) return
    const quantos = enviados.length
    avisar(quantos === 1 ? `${ultimo.caminho} enviado` : `${quantos} arquivos enviados para ${pasta}`)
    onEnviado(ultimo.arquivo, ultimo.endereco)
  }

  function arrastar(evento: DragEvent) {
    // Dragged text or links are left to the browser. For files, `preventDefault` is what makes
    // this element accept a drop at all.
    if (!evento.dataTransfer.types.includes('Files')) return
    evento.preventDefault()
    const livre = feitos === null
    evento.dataTransfer.dropEffect = livre ? 'copy' : 'none'
    setArrastando(livre)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its button does the same
    <div
      className="upload"
      data-arrastando={arrastando || undefined}
      onDragEnter={arrastar}
      onDragOver={arrastar}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        // Leaving also fires when the pointer passes onto a child. Only a target outside the box
        // ends the highlight, or it would flicker.
        if (!currentTarget.contains(relatedTarget as Node | null)) setArrastando(false)
      }}
      onDrop={evento => {
        // Without this the browser would open the dropped file itself.
        evento.preventDefault()
        setArrastando(false)
        void enviarTodos([...evento.dataTransfer.files])
      }}
    >
      <input
        ref={seletor}
        type="file"
        multiple
        accept={aceita}
        hidden
        onChange={({ target }) => {
          // The files are copied into an array first, because clearing the input's value below
          // empties its list.
          void enviarTodos([...(target.files ?? [])])
          target.value = '' // so that the same file can be picked again
        }}
      />
      <Botao ocupado={feitos !== null} aria-describedby={dica} onClick={() => seletor.current?.click()}>
        {rotulo}
      </Botao>
      <p id={dica} className="miudo">
        {feitos === null ? `ou arraste aqui — vai para ${pasta}/` : `enviando ${feitos}…`}
      </p>
    </div>
  )
}
