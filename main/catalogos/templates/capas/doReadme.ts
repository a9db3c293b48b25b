// A template's cover, made from a picture in its repository's README. For templates without a demo to
// photograph.

import { HOSTS_PERMITIDOS } from '../../../base/rede/enderecos'
import { baixarTexto } from '../../../base/rede/rede'
import { lerUrl } from '../../../base/security/windows/enderecos'
import { capaDe } from '../../comum/logos'
import { enderecoGuardado } from '../demosGuardadas'
import { atributo, dominioDe } from '../paginaDoFabricante'
import { urlDoArquivo } from '../repos'

const EM_MARKDOWN = /!\[[^[\]]{0,200}\]\(\s*([^\s()]{1,500})(?:\s+["'][^()]{0,200})?\s*\)/g
const EM_HTML = /<img\s([^<>]{0,1000})>/gi

const EXTENSAO = /\.(?:png|jpe?g|gif|webp)$/i
const PALAVRAS_BOAS = /screenshot|preview|demo|banner|hero|thumb|cover|capa|home|desktop/i
const PALAVRAS_RUINS = /badge|shield|logo|icon|favicon|avatar|sponsor|patreon|coffee/i

/** Only the end of the path is judged: the template itself may be called "coffee". */
const nomeDe = ({ pathname }: URL) => pathname.split('/').slice(-2).join('/')

/** In characters: pictures of the template stand near the top. */
const MAX_LIDO = 100_000

/**
 * The pictures in a README, with what most likely is the template first. `raiz` is the address of the
 * README's folder.
 */
export function imagensDoReadme(readme: string, raiz: string, demo: string): string[] {
  const texto = readme.slice(0, MAX_LIDO)
  const casa = dominioDe(lerUrl(demo)?.hostname ?? '')
  const emMarkdown = [...texto.matchAll(EM_MARKDOWN)].map(([, endereco = '']) => endereco)
  const emHtml = [...texto.matchAll(EM_HTML)].map(([, marca = '']) => atributo(marca, 'src'))
  const urls = [...emMarkdown, ...emHtml]
    // In a README, an address that begins with "/" begins at the repository's top.
    .map(endereco => endereco.replace(/^\/(?!\/)/, ''))
    .flatMap(endereco => (URL.canParse(endereco, raiz) ? [new URL(endereco, raiz)] : []))
    .filter(url => EXTENSAO.test(url.pathname) && !PALAVRAS_RUINS.test(nomeDe(url)))
    // Pictures on other hosts are badges, or show other things.
    .filter(({ hostname }) => HOSTS_PERMITIDOS.includes(hostname) || dominioDe(hostname) === casa)
  const nota = (url: URL) => Number(PALAVRAS_BOAS.test(nomeDe(url))) + 2 * Number(url.href.startsWith(raiz))
  return urls.sort((uma, outra) => nota(outra) - nota(uma)).map(({ href }) => href)
}

/** The picture may come from its own host, which `imagensDoReadme` has checked. */
const buscar = (endereco: string) => capaDe(endereco, lerUrl(endereco)?.hostname)

const TENTATIVAS = 3

async function escolher(repo: string, ramo: string, demo: string): Promise<string> {
  const readme = urlDoArquivo(repo, ramo, 'README.md')
  const imagens = imagensDoReadme(await baixarTexto(readme), new URL('.', readme).href, demo)
  for (const imagem of imagens.slice(0, TENTATIVAS)) if (await buscar(imagem)) return imagem
  return ''
}

/** The cover as a data URL; null when the README has no picture for it. */
export async function capaDoReadme(repo: string, ramo: string, demo: string): Promise<string | null> {
  const endereco = await enderecoGuardado(`leia-me ${repo} ${ramo}`, () => escolher(repo, ramo, demo))
  return endereco ? buscar(endereco) : null
}
