// What GitHub tells of the repositories behind the registry's servers. It answers strangers only 60 times an hour, so what it has
// said is kept, and no search waits for it: each takes what is there, and the next one finds more.
import { aoMenos, inteiroAparado, logico, mapa, ou, texto } from '../../../shared/leitores'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { ENDERECOS } from '../../base/rede/enderecos'
import { pausaPedida } from '../../base/rede/github'
import { baixarJson } from '../../base/rede/rede'
import { ehRepo } from '../../claude/skills/endereco'

const HORA_MS = 60 * 60_000
const VALIDADE_OK = 30 * 24 * HORA_MS
const VALIDADE_FALHA = 6 * HORA_MS
const DE_CADA_VEZ = 8
const LIMITES = { tetoBytes: 512 * 1024, timeoutMs: 3_500 }

export interface DadosDoRepo {
  estrelas: number
  /** Whether the repository belongs to an organisation, and not to a person. */
  organizacao: boolean
  avatar: string | null
}

interface Consulta {
  em: number
  /** Null when GitHub has never answered. */
  dados: DadosDoRepo | null
}

/** What was asked of each repository, by "owner/name". */
type Consultas = Readonly<Record<string, Consulta>>

const contagem = inteiroAparado(Number.MAX_SAFE_INTEGER)
const lerConsulta = aoMenos<Consulta>({
  em: contagem,
  dados: ou(null, aoMenos<DadosDoRepo>({ estrelas: contagem, organizacao: logico, avatar: ou(null, texto) })),
})

function lerConsultas(lido: unknown): Consultas {
  const lidas = Object.entries(mapa(lido) ?? {}).map(([chave, valor]) => [chave, lerConsulta(valor)] as const)
  return Object.fromEntries(lidas.filter((lida): lida is [string, Consulta] => lida[1] !== undefined))
}

const FORMATO = json(lerConsultas, { recuo: 0 })

/** "ana/agenda" of "https://github.com/ana/agenda.git"; null for what lies elsewhere. */
export function chaveDoRepo(url: string): string | null {
  const [, dono = '', nome = ''] = /^https?:\/\/(?:www\.)?github\.com\/([^/]+)\/([^/?#]+)/i.exec(url) ?? []
  const repo = `${dono}/${nome.replace(/\.git$/i, '')}`
  return ehRepo(repo) ? repo : null
}

function lerRepo(lido: unknown): DadosDoRepo | null {
  const cru = mapa(lido)
  const estrelas = contagem(cru?.stargazers_count)
  if (estrelas === undefined) return null
  const { type, avatar_url } = mapa(cru?.owner) ?? {}
  const avatar = texto(avatar_url)?.startsWith(`${ENDERECOS.githubAvatares}/`) ? texto(avatar_url)! : null
  return { estrelas, organizacao: type === 'Organization', avatar }
}

/** Until this time GitHub wants no more questions from here. */
let pausaAte = 0

/** Null when GitHub can't tell anything; undefined when it refused because of its limit. */
async function perguntar(repo: string): Promise<DadosDoRepo | null | undefined> {
  try {
    return lerRepo(await baixarJson(`${ENDERECOS.githubApi}/repos/${repo}`, LIMITES))
  } catch (erro) {
    const { cause } = erro as Error
    const pausa = cause instanceof Response ? pausaPedida(cause) : undefined
    if (pausa === undefined) return null
    pausaAte = Date.now() + pausa
    return undefined
  }
}

/**
 * Without a new answer the old one stays, dated so that it's asked for again as soon as after any other
 * failure.
 */
function anotar(antes: Consulta | undefined, dados: DadosDoRepo | null, em: number): Consulta {
  if (dados || !antes?.dados) return { em, dados }
  return { em: em - VALIDADE_OK + VALIDADE_FALHA, dados: antes.dados }
}

let aquecendo = false

async function aquecer(guardadas: Arquivo<Consultas>, repos: readonly string[]): Promise<void> {
  if (aquecendo || !repos.length || Date.now() < pausaAte) return
  aquecendo = true
  try {
    const respostas = await Promise.all(repos.map(async repo => ({ repo, dados: await perguntar(repo) })))
    const em = Date.now()
    await guardadas.mudar(consultas => {
      const novas = { ...consultas }
      for (const { repo, dados } of respostas)
        if (dados !== undefined) novas[repo] = anotar(consultas[repo], dados, em)
      return novas
    })
  } catch {
    // The disk may be full: the next search asks again.
  } finally {
    aquecendo = false
  }
}

/**
 * What is known of these repositories. Some of what is missing or old is asked for in the background, for the
 * next search.
 */
export async function dadosDeVarios(repos: readonly string[]): Promise<ReadonlyMap<string, DadosDoRepo>> {
  const guardadas = new Arquivo(emDados('reposDoGithub'), FORMATO)
  const consultas = await guardadas.ler()
  const vale = ({ em, dados }: Consulta) => Date.now() - em < (dados ? VALIDADE_OK : VALIDADE_FALHA)
  const faltam = repos.filter(repo => !consultas[repo] || !vale(consultas[repo]))
  void aquecer(guardadas, [...new Set(faltam)].slice(0, DE_CADA_VEZ))
  return new Map(repos.flatMap(repo => (consultas[repo]?.dados ? [[repo, consultas[repo].dados]] : [])))
}
