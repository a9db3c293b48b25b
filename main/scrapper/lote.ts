// Long jobs, of which only one of a kind runs at a time, and those of many leads, one after the other. The person sees how far
// they are and may stop them.
import type { Lead, ProgressoDoLote } from '../../shared/registros/scrapper'
import { atual } from '../aplicativo/ajustes/ajustes'

/** Keeps the jobs of a kind from running at the same time: they'd take the page from each other, or pay twice. */
export function umDeCadaVez() {
  let emCurso: { parado: boolean } | undefined
  return {
    /** Null while another one runs. A job goes on as long as it may and the person wants the Scrapper. */
    async fazer<T>(trabalho: (continua: () => boolean) => Promise<T>): Promise<T | null> {
      if (emCurso) return null
      const este = (emCurso = { parado: false })
      try {
        return await trabalho(() => !este.parado && atual().features.scrapper)
      } finally {
        emCurso = undefined
      }
    },

    /** Answers whether there was anything to stop. */
    parar() {
      if (emCurso) emCurso.parado = true
      return { ok: emCurso !== undefined }
    },
  }
}

export interface Lote {
  /** Asked before each lead. */
  continua: () => boolean
  avisar: (progresso: ProgressoDoLote) => void
}

/**
 * Calls `fazer` for one lead after the other, also when it fails for some. One that it answers "depois" of comes again after all
 * the others. `avisar` gets each lead's name, with the lead before it as `fazer` has left it. Answers the last progress, which the
 * caller has to pass on.
 */
export async function umAUm(
  leads: readonly Lead[],
  { continua, avisar }: Lote,
  fazer: (lead: Lead) => Promise<Lead | 'depois' | null | undefined>,
): Promise<ProgressoDoLote> {
  let progresso: ProgressoDoLote = { feitos: 0, total: leads.length, atual: '' }
  const fila = [...leads]
  for (const lead of fila) {
    if (!continua()) break
    avisar({ ...progresso, atual: lead.nome })
    const pronto = await fazer(lead).catch(() => null)
    if (pronto === 'depois') {
      fila.push(lead)
      progresso = { ...progresso, pronto: undefined }
    } else progresso = { ...progresso, feitos: progresso.feitos + 1, pronto: pronto ?? undefined }
  }
  return progresso
}
