// Whether a template's site still opens, and where it runs.
import { vagas } from '../../base/processos/vagas'
import { buscar } from '../../base/rede/buscar'
import { temRede } from '../../base/rede/conectado'
import { lerUrl } from '../../base/security/windows/enderecos'
import { ehDoDominio } from '../comum/publicador'
import { enderecoGuardado } from './demosGuardadas'
import { type Demonstrado, ehSitePossivel, enderecosDoTemplate, PAGES, paginasDoGithub } from './enderecos'
import { demoDentroDaFicha } from './paginaDoFabricante'

const PRAZO_MS = 6_000
const CABECALHOS = { 'user-agent': 'Mivo', accept: 'text/html' }

/** Only the status and the headers count, so the body isn't read. */
async function pedir(url: string, signal = AbortSignal.timeout(PRAZO_MS)): Promise<Response> {
  const resposta = await buscar(url, { headers: CABECALHOS, redirect: 'manual', signal })
  void resposta.body?.cancel().catch(() => {})
  return resposta
}

/** A site that turns us away because of too many visitors is there all the same. */
const estaLa = (status: number) => (status >= 200 && status < 400) || status === 429 || status === 503

/** Whether a site is there; undefined when time ran out. */
async function sondar(url: string): Promise<boolean | undefined> {
  const signal = AbortSignal.timeout(PRAZO_MS)
  try {
    const { status } = await pedir(url, signal)
    return estaLa(status)
  } catch {
    return signal.aborted ? undefined : false
  }
}

/** Whether there is a page at this address. Only GitHub's pages and `hostExtra` are asked. */
async function respondeComPagina(endereco: string, hostExtra = ''): Promise<boolean> {
  const url = lerUrl(endereco)
  if (url?.protocol !== 'https:') return false
  if (!ehDoDominio(url.hostname, PAGES) && url.hostname !== hostExtra.toLowerCase()) return false
  // Host names are looked up two at a time: one that nobody knows may have used up the time of this one,
  // which gets a second try.
  return (await sondar(url.href)) ?? (await sondar(url.href)) ?? false
}

const MAX_REDIRECIONAMENTOS = 5

/**
 * The address at which a browser arrives after all redirects; null for a page that is gone. A view has to
 * open it directly, as it never leaves the host on which it began.
 */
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

/**
 * Asks of each template whether its site still opens. Null when this machine has lost its network: then
 * nobody can tell.
 */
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
    // So many silent sites in a row may mean that this machine has lost its network.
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

/** Where a template runs; `alvo` is empty when nobody knows. With `ehFicha`, only a page about it lies there. */
export async function ondeRodaOTemplate(template: Demonstrado): Promise<{ alvo: string; ehFicha: boolean }> {
  const enderecos = enderecosDoTemplate(template)
  const { demo, ehVitrine: ehFicha } = enderecos
  if (demo && !ehFicha) return { alvo: demo, ehFicha }
  const achada = await enderecoGuardado(`onde roda ${template.repo} ${demo}`, () => procurarDemo(enderecos))
  return achada ? { alvo: achada, ehFicha: false } : { alvo: demo, ehFicha }
}
