// The project memory: what the agent knows about a site before the first word of a conversation. It is the person's
// text and may have been written by hand, so the application changes no more of it than its own index, and only a
// briefing replaces it.
import { isUtf8 } from 'node:buffer'
import { join } from 'node:path'
import { lerInteiro, naFilaDeTodos, substituir } from '../../base/disco/disco'
import { ARQUIVO_MEMORIA } from '../projetos/pastas'
import { comIndice, removerIndice, type Vizinho } from './indice'

const arquivoDe = (pasta: string) => join(pasta, ARQUIVO_MEMORIA)
/** The text with the mark that some editors begin a file with, so that it is written back as well. */
const emTexto = (bytes: Uint8Array) => new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes)

/** The text of a site's memory, null when there is none. One that can't be read isn't missing: that throws. */
export async function lerDeFato(pasta: string): Promise<string | null> {
  const bytes = await lerInteiro(arquivoDe(pasta))
  return bytes && emTexto(bytes)
}

/** As `lerDeFato`, for who can do without it. */
export const ler = (pasta: string): Promise<string | null> => lerDeFato(pasta).catch(() => null)

/** Whatever the person has written counts, in any form, since a briefing would replace it. */
export const temBriefing = (memoria: string | null): boolean => removerIndice(memoria ?? '').trim() !== ''

/** Replaces the memory. The text from before stays beside it, as ".bak". */
export const gravar = (pasta: string, texto: string): Promise<void> =>
  naFilaDeTodos(arquivoDe(pasta), async () => {
    const atual = await lerDeFato(pasta)
    // Sent twice, a briefing would otherwise take the place of the older text in the ".bak" as well.
    if (atual !== null && removerIndice(atual) === texto) return
    await substituir(arquivoDe(pasta), texto, { copiaAnterior: true })
  })

/** Brings the index of a memory up to date, if there is a memory. */
export const atualizarIndice = (pasta: string, vizinhos: readonly Vizinho[], acervo: string): Promise<void> =>
  naFilaDeTodos(arquivoDe(pasta), async () => {
    const bytes = await lerInteiro(arquivoDe(pasta))
    // Text in an older encoding would lose its accents on the way through.
    if (!bytes || !isUtf8(bytes)) return
    const atual = emTexto(bytes)
    const novo = comIndice(atual, vizinhos, acervo)
    if (novo !== atual) await substituir(arquivoDe(pasta), novo)
  })
