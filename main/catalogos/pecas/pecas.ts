// UI pieces to choose from: Mivo's own page blocks, and a public collection that is brought onto this machine when the person asks
// for it.
import type { Envio } from '../../../shared/contrato'
import { aoMenos, inteiroAparado, mapa, ou, padrao, texto } from '../../../shared/leitores'
import type {
  EstadoDasPecas,
  EstadoDoIndiceDePecas,
  ProgressoDoMercado,
} from '../../../shared/registros/mercado'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { existe } from '../../base/disco/caminhos'
import { emDados, porPasta } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { programa } from '../../base/processos/raiz'
import { Trabalhador } from '../../base/processos/trabalhador'
import { ENDERECOS } from '../../base/rede/enderecos'
import { baixar, baixarJson, type OpcoesDeDownload } from '../../base/rede/rede'
import { BLOCOS, CATEGORIAS } from './categorias'
import type { Indice } from './indice'

const TETO_PACOTE = 40 * 1024 * 1024
const PRAZO_DO_PACOTE_MS = 120_000
const TETO_COMMITS = 256 * 1024
/** The screen waits for the answer whether there is anything new. */
const PRAZO_DA_NOVIDADE_MS = 1_000
const NOVIDADE_VALE_MS = 10 * 60_000

const contagem = ou(0, inteiroAparado(1e9))
const contagens = (valor: unknown) =>
  Object.fromEntries(Object.entries(mapa(valor) ?? {}).map(([nome, quantas]) => [nome, contagem(quantas)]))
const lerEstado = aoMenos<EstadoDoIndiceDePecas>({
  sha: texto,
  baixadoEm: ou('', texto),
  guardadas: contagem,
  descartadas: contagens,
  porTipo: contagens,
})
const arquivoDoEstado = () =>
  new Arquivo(emDados('estadoDoIndiceDePecas'), json(ou<EstadoDoIndiceDePecas | null>(null, lerEstado)))

/** Built from `indice.ts`. */
const PROGRAMA = programa('pecas.js')
const indice = porPasta(() => new Trabalhador<Indice>(PROGRAMA, emDados('indiceDePecas')))

/** What this run knows of the collection where it is published. */
const publicado = porPasta(() => ({
  /** Until somebody looks at the gallery, nobody needs to know whether there is a newer one. */
  interessa: false,
  /** Its newest commit, null when nobody could be asked. */
  sha: Promise.resolve<string | null>(null),
  vistoEm: Number.NEGATIVE_INFINITY,
}))

export const buscar = (pedido: Envio<'MERCADO_ASSETS'>) => {
  publicado().interessa = true
  return indice().chamar('buscar', [pedido])
}

export const acharPeca = (id: string) => indice().chamar('achar', [id])

const lerSha = padrao(/^[\da-f]{7,40}$/)

const perguntarSha = (opcoes?: OpcoesDeDownload): Promise<string | null> =>
  baixarJson(`${ENDERECOS.commitsDasPecas}?per_page=1`, { tetoBytes: TETO_COMMITS, ...opcoes }).then(
    lido => (Array.isArray(lido) && lerSha(mapa(lido[0])?.sha)) || null,
    () => null,
  )

const lembrarSha = (sha: Promise<string | null>) => Object.assign(publicado(), { sha, vistoEm: Date.now() })

/** Nobody is told to update what can't be reached. */
async function temNovidade(local: EstadoDoIndiceDePecas): Promise<boolean | null> {
  const { interessa, vistoEm } = publicado()
  if (!interessa) return null
  if (Date.now() - vistoEm > NOVIDADE_VALE_MS)
    lembrarSha(perguntarSha({ timeoutMs: PRAZO_DA_NOVIDADE_MS, maxRedirecionamentos: 0 }))
  const sha = await publicado().sha
  return sha !== null && sha !== local.sha
}

/** The first screen asks for it: it takes neither the pieces nor the texts of the blocks. */
export async function estado(): Promise<EstadoDasPecas> {
  const [guardado, temIndice] = await Promise.all([arquivoDoEstado().ler(), existe(emDados('indiceDePecas'))])
  const local = temIndice ? guardado : null
  return {
    temAcervo: local !== null,
    guardadas: BLOCOS.quantas + (local?.guardadas ?? 0),
    baixadoEm: local?.baixadoEm ?? null,
    precisaAtualizar: local ? await temNovidade(local) : true,
    foraSemCss: local?.descartadas['sem-css'] ?? 0,
    foraGrandes: local?.descartadas['grande-demais'] ?? 0,
    tipos: [
      BLOCOS,
      ...CATEGORIAS.map(({ id, nome, resumo }) => ({ id, nome, resumo, quantas: local?.porTipo[id] ?? 0 })),
    ],
  }
}

type Avisar = (progresso: ProgressoDoMercado) => void
type Sincronizacao = Resultado<{ estado: EstadoDoIndiceDePecas }>

async function trazer(avisar: Avisar): Promise<Sincronizacao> {
  avisar({ fase: 'conferindo', feitos: 0, total: 0 })
  const sha = await perguntarSha()
  lembrarSha(Promise.resolve(sha))

  avisar({ fase: 'baixando', feitos: 0, total: 1 })
  const pacote = await baixar(ENDERECOS.pecas, {
    tetoBytes: TETO_PACOTE,
    timeoutMs: PRAZO_DO_PACOTE_MS,
  }).catch(() => null)
  if (!pacote) return recusa('não consegui baixar o acervo de peças')

  avisar({ fase: 'lendo', feitos: 1, total: 1 })
  const sozinho = new Uint8Array(pacote.bytes)
  const lidas = await indice()
    .chamar('ler', [sozinho], [sozinho.buffer])
    .catch(() => null)
  if (!lidas) return recusa('o acervo baixou, mas não deu para ler')
  if (!lidas.guardadas) return recusa('o acervo veio sem nenhuma peça')

  avisar({ fase: 'gravando', feitos: 1, total: 1 })
  await indice().chamar('guardar', [])
  const estado: EstadoDoIndiceDePecas = { sha: sha ?? '', baixadoEm: new Date().toISOString(), ...lidas }
  await arquivoDoEstado().mudar(() => estado)
  avisar({ fase: 'pronto', feitos: 1, total: 1 })
  return { ok: true, estado }
}

let emCurso: Promise<Sincronizacao> | undefined

/** Who asks while it is under way waits for the same end. */
export function sincronizar(avisar: Avisar): Promise<Sincronizacao> {
  emCurso ??= trazer(avisar).finally(() => (emCurso = undefined))
  return emCurso
}
