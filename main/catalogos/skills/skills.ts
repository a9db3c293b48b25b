// The public catalog of skills: a registry that the community keeps on GitHub, brought onto this machine when the person asks
// for it and searched here from then on.
import { aoMenos, emUmaLinha, inteiroAparado, mapa, ou, texto, uteis } from '../../../shared/leitores'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import type { EstadoDoCatalogo, ProgressoDoCatalogo } from '../../../shared/registros/skills'
import { emDados, porPasta } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { programa } from '../../base/processos/raiz'
import { Trabalhador } from '../../base/processos/trabalhador'
import { ENDERECOS } from '../../base/rede/enderecos'
import { baixar, baixarJson, type OpcoesDeDownload } from '../../base/rede/rede'
import { ehCaminho } from '../../claude/skills/endereco'
import { paraView } from './apresentar'
import { contar } from './contagens'
import { SKILLS_CURADAS } from './curadas'
import type { Indice } from './indice'
import type { Criterios } from './procurar'

const TETO_RESUMO = 64 * 1024
const TETO_MANIFESTO = 2 * 1024 * 1024
const TETO_FRAGMENTO = 4 * 1024 * 1024
const EM_PARALELO = 6
/** The screen waits for the answer whether there is anything new. */
const PRAZO_DA_NOVIDADE_MS = 1_000

/** What the index on this machine was made from. */
interface EstadoDoIndice {
  /** The registry's own mark of its state. */
  atualizadoEm: string
  baixadoEm: string
  totalNoRegistro: number
  guardadas: number
  livres: number
}

const contagem = ou(0, inteiroAparado(1e9))
const lerEstado = aoMenos<EstadoDoIndice>({
  atualizadoEm: texto,
  baixadoEm: ou('', texto),
  totalNoRegistro: contagem,
  guardadas: contagem,
  livres: contagem,
})
const arquivoDoEstado = () =>
  new Arquivo(emDados('estadoDoIndiceDeSkills'), json(ou<EstadoDoIndice | null>(null, lerEstado)))

/** Built from `indice.ts`. */
const PROGRAMA = programa('indice.js')
const indice = porPasta(() => new Trabalhador<Indice>(PROGRAMA, emDados('indiceDeSkills')))

const semPergunta = ({ texto, categoria, autor, licenca, estrelasMin, estrelasMax, pagina }: Criterios) =>
  !texto?.trim() &&
  !pagina &&
  [categoria, autor, licenca, estrelasMin, estrelasMax].every(um => um === undefined)

/** Who asks for nothing gets the curated ones. */
export const buscarSkills = async (criterios: Criterios) =>
  semPergunta(criterios)
    ? { itens: SKILLS_CURADAS.map(paraView), total: SKILLS_CURADAS.length }
    : indice().chamar('buscar', [criterios])

export const prateleiras = (soLivres: boolean) => indice().chamar('prateleiras', [soLivres])

async function lerResumo(opcoes?: OpcoesDeDownload) {
  const endereco = `${ENDERECOS.registroDeSkills}/registry_summary.json`
  const lido = mapa(await baixarJson(endereco, { tetoBytes: TETO_RESUMO, ...opcoes }))
  const atualizadoEm = emUmaLinha(lido?.registry_updated_at, 40)
  if (!atualizadoEm) throw new Error('resumo sem data')
  return { atualizadoEm, totalNoRegistro: contagem(lido?.total_count) }
}

/** Nobody is told to update what can't be reached. */
const temNovidade = ({ atualizadoEm }: EstadoDoIndice) =>
  lerResumo({ timeoutMs: PRAZO_DA_NOVIDADE_MS, maxRedirecionamentos: 0 }).then(
    resumo => resumo.atualizadoEm !== atualizadoEm,
    () => false,
  )

export async function estado(): Promise<EstadoDoCatalogo> {
  const local = await arquivoDoEstado().ler()
  const [contagens, precisaAtualizar] = await Promise.all(
    local ? [indice().chamar('contar', []), temNovidade(local)] : [contar([]), true],
  )
  return {
    temIndice: local !== null,
    guardadas: local?.guardadas ?? 0,
    livres: local?.livres ?? 0,
    atualizadoEm: local?.atualizadoEm ?? null,
    baixadoEm: local?.baixadoEm ?? null,
    precisaAtualizar,
    ...contagens,
  }
}

const caminhoDoFragmento = (fragmento: unknown) => {
  const { gzip_path, path } = mapa(fragmento) ?? {}
  return emUmaLinha(gzip_path ?? path, 200) || undefined
}

async function lerManifesto(): Promise<string[]> {
  const endereco = `${ENDERECOS.registroDeSkills}/registry-manifest.json`
  const lido = mapa(await baixarJson(endereco, { tetoBytes: TETO_MANIFESTO }))
  return uteis(caminhoDoFragmento)(lido?.shards) ?? []
}

/** Answers how many skills have come so far. */
async function trazerFragmento(caminho: string): Promise<number> {
  if (!ehCaminho(caminho.replace(/\.json(\.gz)?$/, ''))) throw new Error('fragmento fora do registro')
  const { bytes } = await baixar(`${ENDERECOS.registroDeSkills}/${caminho}`, { tetoBytes: TETO_FRAGMENTO })
  const sozinhos = new Uint8Array(bytes)
  return indice().chamar('somar', [sozinhos, caminho.endsWith('.gz')], [sozinhos.buffer])
}

type Avisar = (progresso: ProgressoDoCatalogo) => void

async function trazer(avisar: Avisar): Promise<Resultado> {
  avisar({ fase: 'resumo', feitos: 0, total: 0, indexadas: 0 })
  const resumo = await lerResumo().catch(() => null)
  if (!resumo) return recusa('não consegui falar com o registro de skills')

  avisar({ fase: 'manifesto', feitos: 0, total: 0, indexadas: 0 })
  const fragmentos = await lerManifesto().catch(() => null)
  if (!fragmentos) return recusa('não consegui ler a lista de fragmentos')
  const total = fragmentos.length
  if (!total) return recusa('o registro veio sem fragmentos')

  await indice().chamar('esquecerChegadas', [])
  const fila = fragmentos.values()
  let feitos = 0
  let falhas = 0
  let indexadas = 0
  await Promise.all(
    Array.from({ length: EM_PARALELO }, async () => {
      for (const caminho of fila) {
        await trazerFragmento(caminho).then(
          quantas => (indexadas = Math.max(indexadas, quantas)),
          () => (falhas += 1),
        )
        feitos += 1
        avisar({ fase: 'fragmentos', feitos, total, indexadas })
      }
    }),
  )
  if (falhas > total / 2) {
    await indice().chamar('esquecerChegadas', [])
    return recusa('a maior parte do catálogo não baixou — verifique a conexão')
  }

  avisar({ fase: 'gravando', feitos: total, total, indexadas })
  const { guardadas, livres } = await indice().chamar('concluir', [total - falhas])
  const { atualizadoEm, totalNoRegistro } = resumo
  const baixadoEm = new Date().toISOString()
  await arquivoDoEstado().mudar(() => ({ atualizadoEm, baixadoEm, totalNoRegistro, guardadas, livres }))
  avisar({ fase: 'pronto', feitos: total, total, indexadas: guardadas })
  return { ok: true }
}

let emCurso: Promise<Resultado> | undefined

/** Who asks while it is under way waits for the same end. */
export function sincronizar(avisar: Avisar): Promise<Resultado> {
  emCurso ??= trazer(avisar).finally(() => (emCurso = undefined))
  return emCurso
}
