import { createHash } from 'node:crypto'
import { mapa, ou, uteis } from '../../../shared/leitores'
import type { Lead } from '../../../shared/registros/scrapper'
import { Arquivo, type Formato, json } from '../../base/disco/disco'
import { entradas } from './emendas'

/** What leads from older files may lack. */
const PADROES: Partial<Lead> = {
  siteScan: null,
  analise: null,
  enriquecido: [],
  email: '',
  facebook: '',
  responsavel: '',
  resumo: '',
  instagram: '',
  abordagem: '',
  temInstagram: false,
}

function completar(lido: unknown): Lead | undefined {
  const cru = mapa(lido)
  if (typeof cru?.id !== 'string' || typeof cru.nome !== 'string') return undefined
  const faltam = Object.entries(PADROES).filter(([campo]) => cru[campo] == null)
  // A lead that lacks nothing takes no second place in memory.
  return (faltam.length ? { ...cru, ...Object.fromEntries(faltam) } : cru) as unknown as Lead
}

const FORMATO = json<Lead[]>(ou([], uteis(completar)), { recuo: 0 })

const NADA = new Uint8Array()

/** Tells one content of the file from any other. */
export const versaoDe = (bytes: Uint8Array): string => createHash('sha1').update(bytes).digest('base64')
export const SEM_ARQUIVO = versaoDe(NADA)

/** That of no content: of one whose entries aren't all leads, nobody can tell by a lead's place where it stands. */
const NENHUMA = ''
const versaoCom = (bytes: Uint8Array, leads: readonly Lead[]) =>
  entradas(bytes).length === leads.length ? versaoDe(bytes) : NENHUMA

/** The file as any other is stored, and the version of what was last read or written there. */
export function abrirBase(caminho: string) {
  let versao = NENHUMA
  const formato: Formato<Lead[]> = {
    ler(bytes) {
      const { valor, escrever } = FORMATO.ler(bytes)
      versao = versaoCom(bytes ?? NADA, valor)
      return {
        valor,
        escrever(novo) {
          const conteudo = Buffer.from(escrever(novo))
          versao = versaoCom(conteudo, novo)
          return conteudo
        },
      }
    },
  }
  return { arquivo: new Arquivo(caminho, formato, { copiaAnterior: true }), versao: () => versao }
}
