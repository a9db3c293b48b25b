// Whether a template's site still opens, and where it runs. What its repository calls a homepage may be the site, but also a
// video about it, or the shop of its maker, who shows it elsewhere.
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { vagas } from '../../base/processos/vagas'
import { temRede } from '../../base/rede/conectado'
import { lerUrl } from '../../base/security/windows/enderecos'
import { ehDoDominio } from '../conexoes/publicador'
import { enderecoGuardado } from './demosGuardadas'
import { demoDentroDaFicha } from './paginaDoFabricante'

type Demonstrado = Pick<TemplateDeSite, 'repo' | 'demo' | 'curado' | 'ficha'>

const PAGES = 'github.io'

/** Whoever publishes here publishes the site itself. */
const HOSPEDAGENS = [
  ...[PAGES, 'vercel.app', 'netlify.app', 'netlify.com', 'pages.dev', 'surge.sh', 'fly.dev'],
  ...['onrender.com', 'gitlab.io', 'web.app', 'firebaseapp.com'],
]

const NAO_E_SITE = [
  'github.com',
  ...['youtube.com', 'youtu.be', 'vimeo.com', 'x.com', 'twitter.com', 'facebook.com', 'instagram.com'],
  ...['linkedin.com', 'medium.com', 'dev.to', 'play.google.com', 'apps.apple.com', 'bit.ly'],
  ...['discord.gg', 'patreon.com', 'buymeacoffee.com', 'ko-fi.com'],
]

const ehDeUm = (host: string, dominios: readonly string[]) =>
  dominios.some(dominio => ehDoDominio(host, dominio))

/** On the public web, and neither a social network nor a shop of apps. */
export function ehSitePossivel(endereco: string): boolean {
  const url = lerUrl(endereco)
  // Numbers and names without a dot are machines of the person's own network.
  return (
    url?.protocol === 'https:' && /\.[a-z][a-z\d-]*$/.test(url.hostname) && !ehDeUm(url.hostname, NAO_E_SITE)
  )
}

/** The page of a maker, on a domain of their own. */
function ehVitrine(endereco: string): boolean {
  const host = lerUrl(endereco)?.hostname
  if (!host || ehDeUm(host, HOSPEDAGENS)) return false
  return host.startsWith('www.') || host.split('.').length <= 2
}

/** Where GitHub publishes a repository; empty when its owner can have no such place. */
function paginasDoGithub(repo: string): string {
  const [dono = '', nome] = repo.split('/')
  if (!nome || !/^[a-z\d-]{1,39}$/i.test(dono)) return ''
  const host = `${dono.toLowerCase()}.${PAGES}`
  return nome.toLowerCase() === host ? `https://${host}/` : `https://${host}/${nome}/`
}

/** Makers like to show their templates beside their shop. */
function demoDoFabricante(endereco: string): string {
  if (!ehVitrine(endereco)) return ''
  const dominio = new URL(endereco).hostname.replace(/^www\./, '')
  return dominio.split('.').length === 2 ? `https://demo.${dominio}/` : ''
}

/** The addresses that are worth a try; empty where there is none. */
export function enderecosDoTemplate(template: Demonstrado) {
  const demo = template.demo.trim()
  // Those that were chosen by hand have been looked at.
  const vitrine = template.curado ? template.ficha === true : ehVitrine(demo)
  return {
    demo,
    ehVitrine: vitrine,
    paginasDoRepo: !demo || vitrine ? paginasDoGithub(template.repo) : '',
    demoDaCasa: vitrine ? demoDoFabricante(demo) : '',
  }
}

const PRAZO_MS = 6_000
const CABECALHOS = { 'user-agent': 'Mivo', accept: 'text/html' }

/** What counts is that there is an answer, and which: nobody reads it. */
async function pedir(url: string, signal = AbortSignal.timeout(PRAZO_MS)): Promise<Response> {
  const resposta = await fetch(url, { headers: CABECALHOS, redirect: 'manual', signal })
  void resposta.body?.cancel().catch(() => {})
  return resposta
}

/** Whoever has too many visitors, or too many of ours, is there all the same. */
const estaLa = (status: number) => (status >= 200 && status < 400) || status === 429 || status === 503

/** Nothing when time ran out. */
async function sondar(url: string): Promise<boolean | undefined> {
  const signal = AbortSignal.timeout(PRAZO_MS)
  try {
    const { status } = await pedir(url, signal)
    return estaLa(status)
  } catch {
    return signal.aborted ? undefined : false
  }
}

/** Only on GitHub's pages, and on the one host that is named. */
async function respondeComPagina(endereco: string, hostExtra = ''): Promise<boolean> {
  const url = lerUrl(endereco)
  if (url?.protocol !== 'https:') return false
  if (!ehDoDominio(url.hostname, PAGES) && url.hostname !== hostExtra.toLowerCase()) return false
  // Names are looked up two at a time, so one that nobody knows may have used up another's time.
  return (await sondar(url.href)) ?? (await sondar(url.href)) ?? false
}

const MAX_REDIRECIONAMENTOS = 5

/** Where somebody arrives who opens the address: sites move, and a view stays where it was opened. Null for what is gone. */
export async function destinoDe(endereco: string): Promise<string | null> {
  let url = endereco
  for (let salto = 0; salto < MAX_REDIRECIONAMENTOS; salto++) {
    const resposta = await pedir(url).catch(() => null)
    if (resposta && [404, 410].includes(resposta.status)) return null
    const para = resposta && resposta.status < 400 ? resposta.headers.get('location') : null
    if (!para || !URL.canParse(para, url) || new URL(para, url).protocol !== 'https:') return url
    url = new URL(para, url).href
  }
  return url
}

const EM_PARALELO = 12

export interface Veredito {
  id: string
  vivo: boolean
}

async function conferir({ id, repo, demo }: Demonstrado & { id: string }): Promise<Veredito> {
  for (const url of new Set([demo, paginasDoGithub(repo)]))
    if (ehSitePossivel(url) && (await respondeComPagina(url, new URL(url).hostname)))
      return { id, vivo: true }
  return { id, vivo: false }
}

/** Null when this machine has lost its network: then nobody can tell. */
export async function vistoriar(
  templates: readonly (Demonstrado & { id: string })[],
  avisar: (feitos: number, total: number, vivos: number) => void,
): Promise<Veredito[] | null> {
  let [feitos, vivos, mudosSeguidos, semRede] = [0, 0, 0, false]

  async function julgar(template: Demonstrado & { id: string }): Promise<Veredito> {
    const veredito = semRede ? { id: template.id, vivo: false } : await conferir(template)
    feitos += 1
    vivos += Number(veredito.vivo)
    mudosSeguidos = veredito.vivo ? 0 : mudosSeguidos + 1
    const ultimo = feitos === templates.length
    // So many in a row may well be this machine's doing.
    if (mudosSeguidos === EM_PARALELO || (ultimo && !vivos)) {
      mudosSeguidos = 0
      semRede ||= !(await temRede())
    }
    if (feitos % EM_PARALELO === 0 || ultimo) avisar(feitos, templates.length, vivos)
    return veredito
  }

  const comVaga = vagas(EM_PARALELO)
  const vereditos = await Promise.all(templates.map(template => comVaga(() => julgar(template))))
  return semRede ? null : vereditos
}

async function procurarDemo({ demo, paginasDoRepo, demoDaCasa }: ReturnType<typeof enderecosDoTemplate>) {
  if (await respondeComPagina(paginasDoRepo)) return paginasDoRepo
  if (!ehSitePossivel(demo)) return ''
  if (demoDaCasa && (await respondeComPagina(demoDaCasa, new URL(demoDaCasa).hostname))) return demoDaCasa
  return demoDentroDaFicha(demo)
}

/** `alvo` may be empty. `ehFicha`: it isn't the site that runs there, but a page about it. */
export async function ondeRodaOTemplate(template: Demonstrado): Promise<{ alvo: string; ehFicha: boolean }> {
  const enderecos = enderecosDoTemplate(template)
  const { demo, ehVitrine: ehFicha } = enderecos
  if (demo && !ehFicha) return { alvo: demo, ehFicha }
  const achada = await enderecoGuardado(`onde roda ${template.repo} ${demo}`, () => procurarDemo(enderecos))
  return achada ? { alvo: achada, ehFicha: false } : { alvo: demo, ehFicha }
}
