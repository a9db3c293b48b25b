// The conversation of a site, kept over restarts: what was said, for the page, and the agent's session, so that the next
// one goes on where this one ended. Recording never costs the turn that it records, so nothing in here fails.
import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { mapa } from '../../../shared/leitores'
import type { Fala } from '../../../shared/registros/agente'
import { emDados } from '../../base/disco/dados'
import { apagarTudo, naFilaDeTodos, poucaPaciencia, substituir } from '../../base/disco/disco'
import { acrescentarLinhas, emLinhas, esquecerLinhas, lerLinhas } from '../../base/disco/linhas'

const FALAS_QUE_VOLTAM = 60
const LINHAS_ANTES_DE_COMPACTAR = 600

type Linha = { t: 'sessao'; id: string } | ({ t: 'msg' } & Fala)

/** Runs a step on a site's file, whose name doesn't tell the site, after everything asked for it before. */
function noArquivo<T>(projectId: string, passo: (arquivo: string) => Promise<T>, seFalhar: T): Promise<T> {
  const nome = createHash('sha256').update(projectId).digest('hex').slice(0, 32)
  const arquivo = join(emDados('conversas'), `${nome}.jsonl`)
  return naFilaDeTodos(arquivo, () => passo(arquivo)).catch(() => seFalhar)
}

function ehLinha(lida: object): lida is Linha {
  const { t, id, quem, texto, em } = Object(lida)
  const ehFala = ['voce', 'agente'].includes(quem) && typeof texto === 'string' && typeof em === 'string'
  return t === 'sessao' ? typeof id === 'string' : t === 'msg' && ehFala
}

/** A newer Mivo may have written lines that this one doesn't know. */
async function lerTudo(arquivo: string): Promise<object[]> {
  const linhas: object[] = []
  for await (const lida of lerLinhas(arquivo)) {
    const linha = mapa(lida)
    if (linha) linhas.push(linha)
  }
  return linhas
}

const ler = async (arquivo: string): Promise<Linha[]> => (await lerTudo(arquivo)).filter(ehLinha)

const ultimaSessao = (linhas: readonly Linha[]) => linhas.findLast(linha => linha.t === 'sessao')
const idDaSessao = async (arquivo: string) => ultimaSessao(await ler(arquivo))?.id || null

/** `em` is an ISO time. A blank text isn't recorded. */
export async function acrescentar(
  projectId: string,
  quem: Fala['quem'],
  texto: string,
  em: string,
): Promise<void> {
  const linha: Linha = { t: 'msg', quem, texto: texto.trim(), em }
  if (linha.texto) await noArquivo(projectId, arquivo => escrever(arquivo, linha), undefined)
}

const escrever = (arquivo: string, linha: Linha): Promise<void> =>
  acrescentarLinhas(arquivo, [linha], passo => naFilaDeTodos(arquivo, passo))

/** Remembers the agent's session of a site, when it isn't the one remembered last; null when the next one begins anew. */
export const gravarSessao = (projectId: string, id: string | null): Promise<void> =>
  noArquivo(
    projectId,
    async arquivo => {
      if ((await idDaSessao(arquivo)) !== id) await escrever(arquivo, { t: 'sessao', id: id ?? '' })
    },
    undefined,
  )

export const lerSessao = (projectId: string): Promise<string | null> => noArquivo(projectId, idDaSessao, null)

/** The last messages, oldest first. A file that has grown long is cut down to them, and to the last session. */
export const lerConversa = (projectId: string): Promise<Fala[]> =>
  noArquivo(
    projectId,
    async arquivo => {
      const tudo = await lerTudo(arquivo)
      const linhas = tudo.filter(ehLinha)
      const falas = linhas.filter(linha => linha.t === 'msg').slice(-FALAS_QUE_VOLTAM)
      if (linhas.length > LINHAS_ANTES_DE_COMPACTAR) {
        const nossas = new Set<object | undefined>([ultimaSessao(linhas), ...falas])
        const ficam = tudo.filter(linha => nossas.has(linha) || !ehLinha(linha))
        await substituir(arquivo, emLinhas(ficam), { privado: true }).then(
          () => esquecerLinhas(arquivo),
          () => {},
        )
      }
      return falas.map(({ quem, texto, em }) => ({ quem, texto, em }))
    },
    [],
  )

/** Forgets the conversation and the session: the next one starts anew. */
export const limpar = (projectId: string): Promise<void> =>
  noArquivo(
    projectId,
    arquivo => {
      esquecerLinhas(arquivo)
      return apagarTudo(arquivo, poucaPaciencia())
    },
    undefined,
  )
