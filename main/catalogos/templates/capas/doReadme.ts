// A template without a site to photograph mostly shows itself in its repository's description.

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

/** A shop for coffee may well have a picture. */
const nomeDe = ({ pathname }: URL) => pathname.split('/').slice(-2).join('/')

/** What shows the template stands near the top. */
const MAX_LIDO = 100_000

/** What the description shows, with what most likely is the template first. `raiz` is the address of its folder. */
export function imagensDoReadme(readme: string, raiz: string, demo: string): string[] {
  const texto = readme.slice(0, MAX_LIDO)
  const casa = dominioDe(lerUrl(demo)?.hostname ?? '')
  const emMarkdown = [...texto.matchAll(EM_MARKDOWN)].map(([, endereco = '']) => endereco)
  const emHtml = [...texto.matchAll(EM_HTML)].map(([, marca = '']) => atributo(marca, 'src'))
  const urls = [...emMarkdown, ...emHtml]
    // There, "/" is the repository.
    .map(endereco => endereco.replace(/^\/(?!\/)/, ''))
    .flatMap(endereco => (URL.canParse(endereco, raiz) ? [new URL(endereco, raiz)] : []))
    .filter(url => EXTENSAO.test(url.pathname) && !PALAVRAS_RUINS.test(nomeDe(url)))
    // Elsewhere lie badges, and pictures of other things.
    .filter(({ hostname }) => HOSTS_PERMITIDOS.includes(hostname) || dominioDe(hostname) === casa)
  const nota = (url: URL) => Number(PALAVRAS_BOAS.test(nomeDe(url))) + 2 * Number(url.href.startsWith(raiz))
  return urls.sort((uma, outra) => nota(outra) - nota(uma)).map(({ href }) => href)
}

/** The host is one that was found good before. */
const buscar = (endereco: string) => capaDe(endereco, lerUrl(endereco)?.hostname)

const TENTATIVAS = 3

async function escolher(repo: string, ramo: string, demo: string): Promise<string> {
  const readme = urlDoArquivo(repo, ramo, 'README.md')
  const imagens = imagensDoReadme(await baixarTexto(readme), new URL('.', readme).href, demo)
  for (const imagem of imagens.slice(0, TENTATIVAS)) if (await buscar(imagem)) return imagem
  return ''
}

/** As a data URL; null when there is none. */
export async function capaDoReadme(repo: string, ramo: string, demo: string): Promise<string | null> {
  const endereco = await enderecoGuardado(`leia-me ${repo} ${ramo}`, () => escolher(repo, ramo, demo))
  return endereco ? buscar(endereco) : null
}
