/*
 * Collects pictures and site links as references and shows them with a button to remove each.
 * Chosen, dropped and pasted pictures all end in mandar, which queues them behind earlier batches;
 * links go through their own form, one at a time. The list isn't changed here: after each batch,
 * link or removal the component calls recarregar and waits for new props.
 */
import { type FormEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { ReferenciaDoEstudio } from '../../../shared/registros/estudio'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { IconeFechar } from '../../base/controles/icones'
import { AreaDeEnvio } from '../../base/envio/AreaDeEnvio'
import { imagensColadas, mandarImagem } from './imagens'
import { contar, pedir, tirar } from './pedir'
import './referencias.css'

type Props = {
  projectId: string
  referencias: readonly ReferenciaDoEstudio[]
  recarregar: () => Promise<void>
}

/** What the person finds beautiful: pictures, and sites by their address. */
export function Referencias({ projectId, referencias, recarregar }: Props) {
  // Counts batches, not pictures, and isn't a boolean because batches overlap: with two queued it
  // is 2, and when the first ends it is 1, so the area stays busy until the second is done.
  const [enviando, setEnviando] = useState(0)
  // The end of the queue. It is a ref because a new batch must chain onto the latest promise at
  // once, without waiting for a render.
  const ultima = useRef(Promise.resolve())

  /** Sends pictures one at a time, even when more are chosen before the last ones have arrived. */
  function mandar(imagens: readonly File[]) {
    if (!imagens.length) return
    setEnviando(antes => antes + 1)
    // What is awaited here must not reject, or the batches chained after it would be skipped.
    // mandarImagem keeps to that: it tells of a failure and resolves, so one bad picture doesn't
    // stop the next.
    ultima.current = ultima.current.then(async () => {
      for (const imagem of imagens) await mandarImagem(projectId, imagem)
      setEnviando(antes => antes - 1)
      await recarregar()
    })
  }

  const secao = useRef<HTMLElement>(null)
  // An effect event sees the current projectId through mandar, though the listener below is added
  // only once.
  const aoColar = useEffectEvent((evento: ClipboardEvent) => {
    // What is pasted while a panel or a dialog is open is meant for that.
    if (secao.current?.closest('[inert]')) return
    const imagens = imagensColadas(evento)
    // The browser's own paste is stopped only when pictures were taken. Plain text, or text that
    // office programs copy along with a picture, still reaches the field it was pasted into.
    if (imagens.length) evento.preventDefault()
    mandar(imagens)
  })
  useEffect(() => {
    const colar = (evento: ClipboardEvent) => aoColar(evento)
    window.addEventListener('paste', colar)
    return () => window.removeEventListener('paste', colar)
  }, [])

  async function tirarUma(nome: string) {
    await tirar(mivo.estudio.remover(projectId, nome))
    await recarregar()
  }

  return (
    <section ref={secao} className="estudio-secao" tabIndex={-1}>
      <h2>referências</h2>
      <p className="miudo">
        prints ou links de sites que você acha bonitos. ficam fora do site e nunca são publicados.
      </p>
      <AreaDeEnvio
        rotulo="escolher imagens"
        dica="ou arraste aqui — ou cole com Ctrl+V"
        aceita="image/*"
        ocupado={enviando > 0 && 'enviando'}
        onArquivos={mandar}
      />
      <PorLink projectId={projectId} recarregar={recarregar} />
      <p className="miudo">
        o Mivo abre o site aqui dentro e mede a estrutura — ordem das seções, colunas, respiro, escala. o
        agente usa esse esqueleto e põe a SUA ideia dentro dele.
      </p>
      {referencias.length > 0 && (
        <ul className="referencias">
          {referencias.map(({ nome, miniatura, url }) => (
            <li key={nome} tabIndex={-1} data-dica={url}>
              <img src={miniatura} alt={url ? '' : nome} />
              {url && <span className="uma-linha">{dominioDe(url)}</span>}
              <button
                type="button"
                aria-label={`tirar ${nome}`}
                data-dica={`tirar ${nome}`}
                onClick={() => tirarUma(nome)}
              >
                <IconeFechar />
              </button>
            </li>
          ))}
        </ul>
      )}
    </section>
  )
}

const dominioDe = (url: string): string => URL.parse(url)?.hostname.replace(/^www\./, '') ?? url.slice(0, 40)

function PorLink({ projectId, recarregar }: Omit<Props, 'referencias'>) {
  const [link, setLink] = useState('')
  const [visitando, setVisitando] = useState(false)

  async function analisar(evento: FormEvent) {
    evento.preventDefault()
    const pedido = link.trim()
    // The field is only read-only during a visit, so Enter can still submit the form; visitando
    // turns that second request away.
    if (!pedido || visitando) return
    setVisitando(true)
    const lido = await pedir(mivo.estudio.porLink(projectId, pedido), 'não consegui abrir este site')
    setVisitando(false)
    if (!lido) return
    // The link is cleared only after a success, so a failed one can be corrected and sent again.
    setLink('')
    contar(`li a estrutura de ${lido.url}`)
    await recarregar()
  }

  return (
    <form className="fila referencias-link" onSubmit={analisar}>
      <Campo
        inputMode="url"
        aria-label="link de um site"
        placeholder="ou cole o link de um site…"
        maxLength={2_000}
        value={link}
        // A field that is disabled outright would drop the keyboard's focus.
        readOnly={visitando}
        aria-disabled={visitando || undefined}
        onChange={({ target }) => setLink(target.value)}
      />
      <Botao type="submit" tamanho="medio" disabled={!link.trim()} ocupado={visitando && 'abrindo o site'}>
        analisar
      </Botao>
    </form>
  )
}
