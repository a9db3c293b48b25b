// The public catalog of skills: a registry that the community keeps on GitHub, brought onto this machine when the person asks
// for it and searched here from then on.
import { aoMenos, emUmaLinha, inteiroAparado, mapa, ou, texto, uteis } from '../../../shared/leitores'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import type { EstadoDoCatalogo, ProgressoDoCatalogo } from '../../../shared/registros/skills'
import { vagas } from '../../base/processos/vagas'
import { ENDERECOS } from '../../base/rede/enderecos'
import { baixar, baixarJson, type OpcoesDeDownload } from '../../base/rede/rede'
import { ehCaminho } from '../../claude/skills/endereco'
import { CatalogoLocal } from '../comum/catalogoLocal'
import { cartaoDaSkill } from './cartaoDaSkill'
import { contagensDe } from './contagens'
import { SKILLS_CURADAS } from './curadas'
import type { Indice } from './indice'
import type { Criterios } from './procurar'

/**
 * The limits are for what is downloaded. A compressed fragment may still unpack to 16 MiB in
 * `somar`.
 */
const TETO_RESUMO = 64 * 1024
const TETO_MANIFESTO = 2 * 1024 * 1024
const TETO_FRAGMENTO = 4 * 1024 * 1024
const EM_PARALELO = 6
/** Short, as the screen waits for the answer. */
const PRAZO_DA_NOVIDADE_MS = 1_000

/** What the index on this machine was made from. */
interface EstadoDoIndice {
  /** The registry's own mark of its state. */
  atualizadoEm: string
  baixadoEm: string
  /**
   * What the registry says it has. `guardadas` can be far lower, after the selection, the merging
   * of doubles and the cut.
   */
  totalNoRegistro: number
  guardadas: number
  livres: number
}

/**
 * A count that can't be read becomes 0 and doesn't spoil the rest of the record.
 */
const contagem = ou(0, inteiroAparado(1e9))

/**
 * In the stored state only `atualizadoEm` has no fallback, as `temNovidade` has nothing to compare
 * without it.
 */
const catalogo = new CatalogoLocal<Indice, EstadoDoIndice>({
  programa: 'skills.js',
  indice: 'indiceDeSkills',
  estado: 'estadoDoIndiceDeSkills',
  lerEstado: aoMenos<EstadoDoIndice>({
    atualizadoEm: texto,
    baixadoEm: ou('', texto),
    totalNoRegistro: contagem,
    guardadas: contagem,
    livres: contagem,
  }),
})

/**
 * `soLivres` isn't looked at, so by itself it still brings the curated skills. Page 0 counts as no
 * page, but an empty category is a criterion, as only undefined passes.
 */
const semPergunta = ({ texto, categoria, autor, licenca, estrelasMin, estrelasMax, pagina }: Criterios) =>
  !texto?.trim() &&
  !pagina &&
  [categoria, autor, licenca, estrelasMin, estrelasMax].every(um => um === undefined)

/** Without any criteria, the answer is the curated skills. */
export const buscarSkills = async (criterios: Criterios) =>
  semPergunta(criterios)
    ? { itens: SKILLS_CURADAS.map(cartaoDaSkill), total: SKILLS_CURADAS.length }
    : catalogo.pedir('buscar', criterios)

export const prateleiras = (soLivres: boolean) => catalogo.pedir('prateleiras', soLivres)

/**
 * Throws without a date, as the index couldn't be compared with the registry later. Callers turn
 * that into "no news" or a refusal. The options come after the size limit, so one given there
 * would replace it.
 */
async function lerResumo(opcoes?: OpcoesDeDownload) {
  const endereco = `${ENDERECOS.registroDeSkills}/registry_summary.json`
  const lido = mapa(await baixarJson(endereco, { tetoBytes: TETO_RESUMO, ...opcoes }))
  const atualizadoEm = emUmaLinha(lido?.registry_updated_at, 40)
  if (!atualizadoEm) throw new Error('resumo sem data')
  return { atualizadoEm, totalNoRegistro: contagem(lido?.total_count) }
}

/** False when the registry can't be reached, and so the catalog couldn't be updated either. */
const temNovidade = ({ atualizadoEm }: EstadoDoIndice) =>
  lerResumo({ timeoutMs: PRAZO_DA_NOVIDADE_MS, maxRedirecionamentos: 0 }).then(
    resumo => resumo.atualizadoEm !== atualizadoEm,
    () => false,
  )

export async function estado(): Promise<EstadoDoCatalogo> {
  const local = await catalogo.estado()
  // The counts and the question to the registry run side by side. Without an index neither is
  // needed: the counts are those of an empty list, and an update is due.
  const [contagens, precisaAtualizar] = await Promise.all(
    local ? [catalogo.pedir('contar'), temNovidade(local)] : [contagensDe([]), true],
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
  // An empty path becomes undefined, which `uteis` leaves out of the list.
  return emUmaLinha(gzip_path ?? path, 200) || undefined
}

async function lerManifesto(): Promise<string[]> {
  const endereco = `${ENDERECOS.registroDeSkills}/registry-manifest.json`
  const lido = mapa(await baixarJson(endereco, { tetoBytes: TETO_MANIFESTO }))
  // A manifest without a readable list gives an empty one, which `baixarRegistro` refuses.
  return uteis(caminhoDoFragmento)(lido?.shards) ?? []
}

/** Downloads a fragment and adds it to the new index. Answers how many skills have come so far. */
async function trazerFragmento(caminho: string): Promise<number> {
  // The path comes from the manifest and is put behind the registry's address, so it is checked
  // before the request. The ending is taken off for the check alone: "shards/3.json.gz" is tested
  // as "shards/3". A path that fails counts as one lost fragment and doesn't stop the others.
  if (!ehCaminho(caminho.replace(/\.json(\.gz)?$/, ''))) throw new Error('fragmento fora do registro')
  const { bytes } = await baixar(`${ENDERECOS.registroDeSkills}/${caminho}`, { tetoBytes: TETO_FRAGMENTO })
  return catalogo.pedir('somar', bytes, caminho.endsWith('.gz'))
}

type Avisar = (progresso: ProgressoDoCatalogo) => void

export async function sincronizar(avisar: Avisar): Promise<Resultado> {
  const feito = await catalogo.sincronizar(() => baixarRegistro(avisar))
  return feito.ok ? { ok: true } : feito
}

/**
 * Goes through summary, manifest, fragments and writing, and tells `avisar` at each step. Every
 * refusal comes before `concluir`, the step that replaces the index, so the old one stays until
 * then.
 */
async function baixarRegistro(avisar: Avisar) {
  avisar({ fase: 'resumo', feitos: 0, total: 0, indexadas: 0 })
  const resumo = await lerResumo().catch(() => null)
  if (!resumo) return recusa('não consegui falar com o registro de skills')

  avisar({ fase: 'manifesto', feitos: 0, total: 0, indexadas: 0 })
  const fragmentos = await lerManifesto().catch(() => null)
  if (!fragmentos) return recusa('não consegui ler a lista de fragmentos')
  const total = fragmentos.length
  if (!total) return recusa('o registro veio sem fragmentos')

  // Has to come before the first fragment: leftovers of a broken download would be counted too,
  // and `concluir` would fail over the number.
  await catalogo.pedir('esquecerChegadas')
  const comVaga = vagas(EM_PARALELO)
  let feitos = 0
  let falhas = 0
  let indexadas = 0
  // Never fails itself, only counts the failure. Otherwise the first lost fragment would end the
  // `Promise.all` below while others are still on their way.
  const trazer = async (caminho: string) => {
    await trazerFragmento(caminho).then(
      quantas => (indexadas = Math.max(indexadas, quantas)),
      () => (falhas += 1),
    )
    feitos += 1
    avisar({ fase: 'fragmentos', feitos, total, indexadas })
  }
  await Promise.all(fragmentos.map(caminho => comVaga(() => trazer(caminho))))
  // Of 8 fragments, 4 may be lost and the index is still made from the rest; with 5 it is refused.
  if (falhas > total / 2) {
    await catalogo.pedir('esquecerChegadas')
    return recusa('a maior parte do catálogo não baixou — verifique a conexão')
  }

  avisar({ fase: 'gravando', feitos: total, total, indexadas })
  // The number of fragments that arrived, which has to match what the other program has counted.
  // If it doesn't, this throws and nothing is replaced.
  const { guardadas, livres } = await catalogo.pedir('concluir', total - falhas)
  // The stamp was read before the fragments, so if the registry changes during the download, the
  // next check finds a difference.
  const { atualizadoEm, totalNoRegistro } = resumo
  const baixadoEm = new Date().toISOString()
  avisar({ fase: 'pronto', feitos: total, total, indexadas: guardadas })
  return { ok: true, estado: { atualizadoEm, baixadoEm, totalNoRegistro, guardadas, livres } } as const
}
