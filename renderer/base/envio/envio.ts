import type { Resposta } from '../../../shared/contrato'
import { ehHeic } from '../../../shared/heic'
import { MAX_ENVIO } from '../../../shared/limites'
import { daParaVer, lerBase64 } from './leitura'

export interface Destino {
  projectId: string
  /** Relative to the site's folder. */
  pasta: string
  /** The kinds of files, as in the `accept` of a field for files. */
  aceita: string
  /** Whether photographs stay as the camera left them. */
  original?: boolean
}

const DO_NAVEGADOR = /^image\/(png|jpeg|webp|avif|gif|svg\+xml)$/

/** Why a file need not even be read, in the words of the main process, which judges the others. */
export function recusaDe(
  { name, type, size }: Pick<File, 'name' | 'type' | 'size'>,
  aceita: string,
): string | undefined {
  const extensao = /\.[^.]*$/.exec(name)?.[0].toLowerCase()
  // Few systems know HEIC by its type.
  const forma = type || (ehHeic(name) ? 'image/heic' : '')
  const serve = aceita
    .split(',')
    .some(tipo => (tipo.startsWith('.') ? tipo === extensao : forma.startsWith(tipo.replace('*', ''))))
  if (!serve) return `${extensao ?? 'sem extensão'} não é um tipo aceito`
  if (size === 0) return 'arquivo vazio'
  if (size > MAX_ENVIO) return 'arquivo acima de 14 MB'
}

export async function enviar(
  arquivo: File,
  { projectId, pasta, aceita, original }: Destino,
): Promise<Resposta<'UPLOAD_ARQUIVO'>> {
  const motivo = recusaDe(arquivo, aceita)
  if (motivo) return { ok: false, motivo }
  // Of what no browser shows anyway, such as a phone's HEIC, the main process tells what to do.
  if (DO_NAVEGADOR.test(arquivo.type) && !(await daParaVer(arquivo)))
    return { ok: false, motivo: 'a imagem está danificada' }
  // A name that is too long loses its beginning: at the end is the extension.
  return mivo.upload.arquivo(projectId, arquivo.name.slice(-180), pasta, await lerBase64(arquivo), original)
}
