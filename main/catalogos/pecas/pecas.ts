// UI pieces to choose from: Mivo's own page blocks, and a public collection that is brought onto this machine when the person asks
// for it.
import type { Envio } from '../../../shared/contrato'
import { aoMenos, inteiroAparado, mapa, ou, padrao, texto } from '../../../shared/leitores'
import type {
  EstadoDasPecas,
  EstadoDoIndiceDePecas,
  ProgressoDasPecas,
} from '../../../shared/registros/pecas'
import { recusa } from '../../../shared/registros/resultado'
import { porPasta } from '../../base/disco/dados'
import { ENDERECOS } from '../../base/rede/enderecos'
import { baixar, baixarJson, type OpcoesDeDownload } from '../../base/rede/rede'
import { CatalogoLocal } from '../comum/catalogoLocal'
import { BLOCOS, CATEGORIAS } from './categorias'
import type { Indice } from './indice'

const TETO_PACOTE = 40 * 1024 * 1024
const PRAZO_DO_PACOTE_MS = 120_000
const TETO_COMMITS = 256 * 1024
/** Short, as the screen waits for the answer. */
const PRAZO_DA_NOVIDADE_MS = 1_000
const NOVIDADE_VALE_MS = 10 * 60_000

const contagem = ou(0, inteiroAparado(1e9))
const contagens = (valor: unknown) =>
  Object.fromEntries(Object.entries(mapa(valor) ?? {}).map(([nome, quantas]) => [nome, contagem(quantas)]))

const colecao = new CatalogoLocal<Indice, EstadoDoIndiceDePecas>({
  programa: 'pecas.js',
  indice: 'indiceDePecas',
  estado: 'estadoDoIndiceDePecas',
  lerEstado: aoMenos<EstadoDoIndiceDePecas>({
    sha: texto,
    baixadoEm: ou('', texto),
    guardadas: contagem,
    descartadas: contagens,
    porTipo: contagens,
  }),
})

/** What this run of the application has found out about the published collection. */
const publicado = porPasta(() => ({
  /** Until somebody looks at the gallery, nobody needs to know whether there is a newer one. */
  interessa: false,
  /** Its newest commit, null when nobody could be asked. */
  sha: Promise.resolve<string | null>(null),
  vistoEm: Number.NEGATIVE_INFINITY,
}))

export const buscar = (pedido: Envio<'MERCADO_ASSETS'>) => {
  publicado().interessa = true
  return colecao.pedir('buscar', pedido)
}

export const acharPeca = (id: string) => colecao.pedir('achar', id)

const lerSha = padrao(/^[\da-f]{7,40}$/)

const perguntarSha = (opcoes?: OpcoesDeDownload): Promise<string | null> =>
  baixarJson(`${ENDERECOS.commitsDasPecas}?per_page=1`, { tetoBytes: TETO_COMMITS, ...opcoes }).then(
    lido => (Array.isArray(lido) && lerSha(mapa(lido[0])?.sha)) || null,
    () => null,
  )

const lembrarSha = (sha: Promise<string | null>) => Object.assign(publicado(), { sha, vistoEm: Date.now() })

/** False when the published collection can't be reached, and so couldn't be updated either. */
async function temNovidade(local: EstadoDoIndiceDePecas): Promise<boolean | null> {
  const { interessa, vistoEm } = publicado()
  if (!interessa) return null
  if (Date.now() - vistoEm > NOVIDADE_VALE_MS)
    lembrarSha(perguntarSha({ timeoutMs: PRAZO_DA_NOVIDADE_MS, maxRedirecionamentos: 0 }))
  const sha = await publicado().sha
  return sha !== null && sha !== local.sha
}

/** The first screen asks for this, so it loads neither the pieces nor the texts of the blocks. */
export async function estado(): Promise<EstadoDasPecas> {
  const local = await colecao.estado()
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

type Avisar = (progresso: ProgressoDasPecas) => void

export const sincronizar = (avisar: Avisar) => colecao.sincronizar(() => baixarColecao(avisar))

async function baixarColecao(avisar: Avisar) {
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
  const lidas = await colecao.pedir('ler', pacote.bytes).catch(() => null)
  if (!lidas) return recusa('o acervo baixou, mas não deu para ler')
  if (!lidas.guardadas) return recusa('o acervo veio sem nenhuma peça')

  avisar({ fase: 'gravando', feitos: 1, total: 1 })
  await colecao.pedir('guardar')
  avisar({ fase: 'pronto', feitos: 1, total: 1 })
  return { ok: true, estado: { sha: sha ?? '', baixadoEm: new Date().toISOString(), ...lidas } } as const
}
