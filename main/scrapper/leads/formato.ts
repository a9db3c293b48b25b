import { createHash } from 'node:crypto'
import { mapa, ou, uteis } from '../../../shared/leitores'
import type { Lead } from '../../../shared/registros/scrapper'
import { Arquivo, type Formato, json } from '../../base/disco/disco'
import { SEM_PESQUISA } from './lead'

function completar(lido: unknown): Lead | undefined {
  const cru = mapa(lido)
  if (typeof cru?.id !== 'string' || typeof cru.nome !== 'string') return undefined
  const faltam = Object.entries(SEM_PESQUISA).filter(([campo]) => cru[campo] == null)
  // A lead that lacks nothing takes no second place in memory.
  return (faltam.length ? { ...cru, ...Object.fromEntries(faltam) } : cru) as unknown as Lead
}

const FORMATO = json<Lead[]>(ou([], uteis(completar)), { recuo: 0 })

/** Tells one content of the file from any other. */
const versaoDe = (conteudo: string | Uint8Array) => createHash('sha1').update(conteudo).digest('base64')
export const SEM_ARQUIVO = versaoDe('')

/** The file as any other is stored, and the version of what was last read or written there. */
export function abrirArquivo(caminho: string) {
  let versao = SEM_ARQUIVO
  const formato: Formato<Lead[]> = {
    ler(bytes) {
      const { valor, escrever } = FORMATO.ler(bytes)
      versao = versaoDe(bytes ?? '')
      return {
        valor,
        escrever(novo) {
          const conteudo = escrever(novo)
          versao = versaoDe(conteudo)
          return conteudo
        },
      }
    },
  }
  return { arquivo: new Arquivo(caminho, formato, { copiaAnterior: true }), versao: () => versao }
}
