import { pl } from '../../../shared/formatos'
import type { FotoPronta } from '../../../shared/registros/preview'
import { avisar } from '../../base/avisos/avisos'
import { comMotivo } from '../../base/avisos/discoCheio'
import { porSite } from '../../base/observavel'

interface Fotos {
  convertendo: boolean
  /** How far that is; null until the first one is ready. */
  andamento: { feitas: number; total: number } | null
  /** What came of the last conversion. */
  recado: { texto: string; tom: 'ok' | 'erro' } | null
  imagens: readonly FotoPronta[]
}

const NADA: Fotos = { convertendo: false, andamento: null, recado: null, imagens: [] }

/**
 * The photos that a site has ready. To convert them takes a while, so the state is kept here: who goes elsewhere finds it on
 * coming back.
 */
export const fotosDe = porSite(NADA)

let ultima = Promise.resolve()
/** Folders that wait for their turn, each once: it is looked through anew then, for all that has come meanwhile. */
const esperam = new Set<string>()

/** One folder after another: photos may arrive while others are still converted. */
export function converter(projectId: string, pasta: string): void {
  const chave = `${projectId} ${pasta}`
  if (esperam.has(chave)) return
  esperam.add(chave)
  ultima = ultima.then(async () => {
    if (esperam.delete(chave)) await processar(projectId, pasta)
  })
}

/** What is ready stays, and isn't made again the next time. */
export function parar(projectId: string): void {
  for (const chave of esperam) if (chave.startsWith(projectId)) esperam.delete(chave)
  void mivo.midia.parar(projectId)
}

/** The site is as it was at an earlier time, which may not have them. */
export const esquecer = (projectId: string): void => fotosDe(projectId).mudar(NADA)

async function processar(projectId: string, pasta: string): Promise<void> {
  const fotos = fotosDe(projectId)
  const { imagens } = fotos.valor
  const terminar = (texto: string, tom: 'ok' | 'erro', prontas = imagens) => {
    fotos.mudar({ ...NADA, recado: { texto, tom }, imagens: prontas })
    avisar(texto, tom, 'envio')
  }

  fotos.mudar({ ...NADA, convertendo: true, imagens })
  const deixar = mivo.midia.onProgresso(({ projectId: de, feitas, total }) => {
    if (de === projectId) fotos.mudar({ ...fotos.valor, andamento: { feitas, total } })
  })
  try {
    const feito = await mivo.midia.processar(projectId, pasta)
    if (!feito.ok) return terminar(feito.erro, 'erro')
    const { imagens: prontas, ilegiveis, faltam } = feito
    const textos = [
      prontas.length > 0 &&
        pl(prontas.length, 'imagem em WebP, pronta em public/img', 'imagens em WebP, prontas em public/img'),
      faltam > 0 && pl(faltam, 'ficou por converter', 'ficaram por converter'),
      ilegiveis.length > 0 && `não deu para ler ${ilegiveis.join(', ')}`,
    ].filter(Boolean)
    terminar(textos.join('. ') || 'nenhuma imagem nessa pasta', ilegiveis.length ? 'erro' : 'ok', prontas)
  } catch {
    terminar(comMotivo('não deu. tente de novo'), 'erro')
  } finally {
    deixar()
  }
}
