import { type DragEvent, useId, useRef, useState } from 'react'
import { Botao } from '../controles/Botao'
import './upload.css'

type Props = {
  rotulo: string
  dica: string
  /** The kinds of files, as in the `accept` of a field for files. */
  aceita: string
  /** As `ocupado` of a button. Meanwhile nothing can be dropped either. */
  ocupado: boolean | string
  onArquivos: (arquivos: readonly File[]) => void
}

/** Takes files: those that are dropped on it, or picked. */
export function AreaDeEnvio({ rotulo, dica, aceita, ocupado, onArquivos }: Props) {
  const id = useId()
  const seletor = useRef<HTMLInputElement>(null)
  const [arrastando, setArrastando] = useState(false)

  function arrastar(evento: DragEvent) {
    if (!evento.dataTransfer.types.includes('Files')) return
    evento.preventDefault()
    evento.dataTransfer.dropEffect = ocupado ? 'none' : 'copy'
    setArrastando(!ocupado)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its button does the same
    <div
      className="upload"
      data-arrastando={arrastando || undefined}
      onDragEnter={arrastar}
      onDragOver={arrastar}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget as Node | null)) setArrastando(false)
      }}
      onDrop={evento => {
        evento.preventDefault()
        setArrastando(false)
        onArquivos([...evento.dataTransfer.files])
      }}
    >
      <input
        ref={seletor}
        type="file"
        multiple
        accept={aceita}
        hidden
        onChange={({ target }) => {
          onArquivos([...(target.files ?? [])])
          target.value = '' // so that the same file can be picked again
        }}
      />
      <Botao ocupado={ocupado} aria-describedby={id} onClick={() => seletor.current?.click()}>
        {rotulo}
      </Botao>
      <p id={id} className="miudo">
        {dica}
      </p>
    </div>
  )
}
