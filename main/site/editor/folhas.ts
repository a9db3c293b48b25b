// The style sheets of a site: the one that new sites have, the editor's own, and whatever else its pages use.
import { join } from 'node:path'
import { unescape as decodificar } from 'node:querystring'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { existe } from '../../base/disco/caminhos'
import type { ProjectRecord } from '../projetos/projeto'
import { enderecoDe } from '../servidor/plano'
import { editarPagina, gravar, ler, type Retrato } from './arquivoDaPagina'
import { aPartirDe, daRaiz, mudarNoCss, SITE } from './enderecos'
import { type ElementoDaPagina, lerCabeca, lerPagina, todosEm } from './leitura'
import { type Edicao, quebraDe, type Troca, trocar } from './trocas'

export const FOLHA_DO_SITE = 'src/style.css'
export const FOLHA_DO_EDITOR = 'mivo-estilos.css'

const CABECALHO = `/* Estilos escritos pelo editor visual do Mivo.
   Há uma regra por elemento, que é achado na página por seu data-mivo.
   Com !important, ela vale mais do que os outros estilos do site.
   Pode mudar este arquivo à mão: o editor o lê antes de escrever nele
   e mantém o que não reconhece. */
`

/** `antes` is what the file holds. Without a file, the text is how the editor's own sheet begins. */
export async function lerFolha(
  realRoot: string,
  rel: string,
): Promise<Resultado<{ texto: string; antes?: string }>> {
  const lida = await ler(realRoot, rel)
  if (lida.ok) return { ...lida, antes: lida.texto }
  if (!(await existe(join(realRoot, rel)))) return { ok: true, texto: CABECALHO }
  return recusa(`não consegui ler ${rel} — peça ao agente para gravá-lo em UTF-8`)
}

const elementosDe = ({ html }: Retrato) => todosEm([lerCabeca(html), lerPagina(html)])

/** The file of the site that an element brings in as a style sheet, by its path there. */
function folhaEm({ localName, atributos }: ElementoDaPagina, pagina: string): string | null {
  const { rel = '', href = '', media } = atributos
  const base = SITE + pagina
  if (localName !== 'link' || !/(^|\s)stylesheet(\s|$)/i.test(rel) || media === 'print') return null
  const endereco = URL.canParse(href, base) ? new URL(href, base) : null
  return endereco?.href.startsWith(SITE) ? decodificar(endereco.pathname.slice(1)) : null
}

const usaFolha = (retrato: Retrato, rel: string): boolean =>
  elementosDe(retrato).some(no => folhaEm(no, retrato.pagina) === rel)

/** The texts of the page's style sheets and `style` elements, in their order, with addresses from the site's root on. */
export async function estilosDe(realRoot: string, retrato: Retrato): Promise<string[]> {
  const estilos = elementosDe(retrato).map(async no => {
    if (no.localName === 'style')
      return mudarNoCss(no.textos.map(({ texto }) => texto).join(''), daRaiz(retrato.pagina))
    const rel = folhaEm(no, retrato.pagina)
    const lida = rel ? await ler(realRoot, rel) : null
    return rel && lida?.ok ? mudarNoCss(lida.texto, daRaiz(rel)) : ''
  })
  return (await Promise.all(estilos)).filter(Boolean)
}

/** Puts styles at the end of a sheet, with the line ends that it has. */
function noFimDaFolha(folha: string, css: string): Edicao {
  const texto = `\n\n${css.trimEnd()}\n`.replaceAll('\n', quebraDe(folha))
  return trocar({ inicio: folha.trimEnd().length, fim: folha.length, texto })
}

/** Links the editor's sheet, by its address there, to a page that doesn't have it yet, after those of the site. */
export function ligar(retrato: Retrato, endereco: string): Troca[] {
  if (usaFolha(retrato, FOLHA_DO_EDITOR)) return []
  const { html } = retrato
  const [cabeca, corpo, quebra] = [lerCabeca(html), lerPagina(html), quebraDe(html)]
  const link = `  <link rel="stylesheet" href="${endereco}" />${quebra}`
  const em = (lugar: number, texto: string) => [{ inicio: lugar, fim: lugar, texto }]
  if (cabeca.fechado && cabeca.conteudo) {
    const { fim } = cabeca.conteudo
    const recuo = /(?:^|\n)([ \t]*)$/.exec(html.slice(0, fim))?.[1] ?? ''
    return em(fim, link + recuo)
  }
  if (corpo.tag) return em(corpo.tag.fim, quebra + link)
  // Before the page's `<!doctype>` the link would change how the whole page is laid out.
  return em(corpo.dentro[0]?.inicio ?? html.length, link)
}

/** What a sheet lacks for something in the page; empty when it has it all. */
export type EstilosPara = (folha: string, retrato: Retrato) => string | Promise<string>

/**
 * Adds styles to the site's own sheet, or else to the editor's. To be called as a step of the site's queue, once the page
 * has what needs them.
 */
export async function acrescentarEstilos(
  site: ProjectRecord,
  retrato: Retrato,
  estilosPara: EstilosPara,
): Promise<void> {
  const { realRoot } = site
  // In a sheet that the page doesn't use, the styles would change nothing.
  const usaADoSite = usaFolha(retrato, FOLHA_DO_SITE) && (await ler(realRoot, FOLHA_DO_SITE)).ok
  const rel = usaADoSite ? FOLHA_DO_SITE : FOLHA_DO_EDITOR
  const folha = await lerFolha(realRoot, rel)
  if (!folha.ok) return
  const { texto, antes } = folha
  const novos = mudarNoCss(await estilosPara(texto, retrato), aPartirDe(await enderecoDe(site, rel, '')))
  if (novos && antes === undefined) await gravar(realRoot, rel, texto)
  // `editarPagina` does it, as the agent may write the sheet at the same time.
  if (novos) await editarPagina(realRoot, { pagina: rel, html: texto }, () => noFimDaFolha(texto, novos))
  if (usaADoSite || !(novos || antes)) return
  const endereco = await enderecoDe(site, retrato.pagina, FOLHA_DO_EDITOR)
  await editarPagina(realRoot, retrato, () => trocar(...ligar(retrato, endereco)))
}
