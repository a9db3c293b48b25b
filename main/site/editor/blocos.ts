// The sections that a person can insert ready-made. They stay in a client's site for years, so each fits into its page and
// brings along what it needs to look as it should: the styles that all of them share, and the gallery its pictures.
import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { BlocoDoEditor } from '../../../shared/registros/editor'
import { containPath } from '../../base/security/paths'
import type { ProjectRecord } from '../projetos/projeto'
import { porNoSite } from '../projetos/receberArquivo'
import { planoDe } from '../servidor/plano'
import { tokensDoSite } from './aparencia'
import type { Retrato } from './arquivoDaPagina'
import estilo from './blocos/blocos.css?raw'
import contato from './blocos/contato.html?raw'
import depoimentos from './blocos/depoimentos.html?raw'
import foto1 from './blocos/foto-1.webp?inline'
import foto2 from './blocos/foto-2.webp?inline'
import foto3 from './blocos/foto-3.webp?inline'
import galeria from './blocos/galeria.html?raw'
import hero from './blocos/hero.html?raw'
import precos from './blocos/precos.html?raw'
import rodape from './blocos/rodape.html?raw'
import type { Contatos } from './contatos'
import { acharContato, comDestinos, partesDe } from './destinos'
import { aPartirDe, mudarNoMarkup } from './enderecos'
import { acrescentarEstilos, estilosDe } from './folhas'
import { comIdsLivres } from './ids'
import { lerPagina } from './leitura'

export interface Bloco extends BlocoDoEditor {
  markup: string
  /** Pictures that it shows until the person has better ones, by their names at the site's root. */
  fotos?: Record<string, string>
}

export const BLOCOS: readonly Bloco[] = [
  { id: 'hero', nome: 'hero', icone: '▤', markup: hero },
  {
    id: 'galeria',
    nome: 'galeria',
    icone: '▦',
    markup: galeria,
    fotos: { 'foto-1.webp': foto1, 'foto-2.webp': foto2, 'foto-3.webp': foto3 },
  },
  { id: 'depoimentos', nome: 'depoimentos', icone: '❝', markup: depoimentos },
  { id: 'precos', nome: 'preços', icone: '◫', markup: precos },
  { id: 'contato', nome: 'contato', icone: '✉', markup: contato },
  { id: 'rodape', nome: 'rodapé', icone: '▁', markup: rodape },
]

export const acharBloco = (id: string): Bloco | null => BLOCOS.find(bloco => bloco.id === id) ?? null

/**
 * The block's markup as it fits into a page: with ids that the page doesn't have yet, a single `h1` in the whole page, and
 * links that lead to its contact section or to the owner's own addresses. `raiz` is what the page calls the site's root.
 * `dentro` says that the block goes into a section and is none itself.
 */
export function markupPara(
  { markup }: Bloco,
  html: string,
  raiz: string,
  dentro = false,
  contatos: Contatos = {},
): string {
  const nos = partesDe(html)
  const titulo = nos.some(({ localName }) => localName === 'h1') ? 'h2' : 'h1'
  // A page without any of these may still get our contact block.
  const contato = acharContato(nos, contatos) ?? '#contato'
  const comLinks = comDestinos(markup.trimEnd(), nos, { ...contatos, contato })
  return comIdsLivres(mudarNoMarkup(comLinks, aPartirDe(raiz)), html)
    .replace(' class="', dentro ? ' class="bloco-dentro ' : ' class="')
    .replaceAll('h1>', `${titulo}>`)
    .replace('{{ano}}', String(new Date().getFullYear()))
    .replaceAll('\n', dentro ? `\n${' '.repeat(6)}` : '\n')
}

/** The comment above the blocks' styles. Where a sheet has it, the styles are there. */
const AVISO = 'blocos inseridos pelo editor do Mivo'
const TITULOS = '[class*="bloco-"] > :is(h1, h2)'

/**
 * Adds the blocks' styles to the site, if it lacks them. To be called as a step of the site's queue, once a block stands in
 * the page.
 */
export const garantirCssDosBlocos = (site: ProjectRecord, retrato: Retrato): Promise<void> =>
  acrescentarEstilos(site, retrato, async folha =>
    folha.includes(AVISO)
      ? ''
      : estilo + tokensDoSite(await estilosDe(site.realRoot, retrato), lerPagina(retrato.html), TITULOS),
  )

/**
 * Puts pictures into the site, by their names at its root; a file that has the name already stays. To be called as a step
 * of the site's queue.
 */
export async function garantirFotos(
  site: ProjectRecord,
  fotos: ReadonlyMap<string, Uint8Array>,
): Promise<void> {
  const { realRoot } = site
  const pasta = (await planoDe(site)).modo === 'estatico' ? '' : 'public/'
  for (const [nome, bytes] of fotos) {
    const lugar = await containPath({ realRoot, candidate: pasta + nome, intent: 'write' })
    if (!lugar.ok || lugar.existed) continue
    await mkdir(dirname(lugar.canonical), { recursive: true })
    await porNoSite(realRoot, lugar.canonical, bytes)
  }
}

export const garantirFotosDoBloco = (site: ProjectRecord, { fotos = {} }: Bloco): Promise<void> =>
  garantirFotos(
    site,
    new Map(
      Object.entries(fotos).map(([nome, endereco]) => [nome, Buffer.from(endereco.split(',')[1]!, 'base64')]),
    ),
  )
