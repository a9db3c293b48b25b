// How a block gets into a site: its markup at the end of the page that the site begins with, its styles into the site's sheet.
import { createHash } from 'node:crypto'
import type { BlocoSalvo } from '../../../shared/registros/biblioteca'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { containPath } from '../../base/security/paths'
import { tokensDoSite } from '../../site/editor/aparencia'
import { editarPagina, retratar } from '../../site/editor/arquivoDaPagina'
import { trocarAtributo } from '../../site/editor/atributos'
import { garantirFotos } from '../../site/editor/blocos'
import { type Contatos, contatosDoSite } from '../../site/editor/contatos'
import { acharContato, comDestinos, marcadosEm, partesDe } from '../../site/editor/destinos'
import { aPartirDe, mudarNoCss, mudarNoMarkup } from '../../site/editor/enderecos'
import { acrescentarEstilos, type EstilosPara, estilosDe } from '../../site/editor/folhas'
import { comIdsLivres } from '../../site/editor/ids'
import { lerPagina, lerSecoes } from '../../site/editor/leitura'
import { inserirDepois } from '../../site/editor/mudancas'
import { inserirSecao } from '../../site/editor/secoes'
import { mudarTrecho } from '../../site/editor/trecho'
import type { Edicao } from '../../site/editor/trocas'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { enderecoDe } from '../../site/servidor/plano'
import { enderecoNoSite, levarArquivos } from './arquivosDaSecao'
import type { AssetEmbutido } from './blocos'
import { desenhosDe } from './desenhos'
import { estilosEm } from './estilosDaSecao'
import { levarSecao } from './secaoSalva'

/**
 * Puts markup at the end of the site's first page; `markup` may be a function of that page's HTML. To be
 * called as a step of the site's queue.
 */
export async function inserirMarkup(
  site: ProjectRecord,
  markup: string | ((html: string) => string),
  estilos?: EstilosPara,
): Promise<Resultado> {
  const { realRoot, entrada = 'index.html' } = site
  const lugar = await containPath({ realRoot, candidate: entrada, intent: 'write' })
  if (!lugar.ok)
    return recusa(`o ${entrada} deste site não está onde eu esperava — confira a pasta do projeto`)
  const lido = await retratar(realRoot, entrada)
  if (!lido.ok)
    return lugar.existed
      ? lido
      : recusa(`não achei o ${entrada} na raiz do site; crie a página antes de inserir a peça`)
  const { retrato } = lido
  const raiz = await enderecoDe(site, entrada, '')
  const posto = await editarPagina(realRoot, retrato, html => {
    const pronto = typeof markup === 'string' ? markup : markup(html)
    const daqui = mudarNoMarkup(pronto.replaceAll('\r\n', '\n'), aPartirDe(raiz))
    return noFim(html, comIdsLivres(daqui, html))
  })
  if (posto.ok && estilos) await acrescentarEstilos(site, retrato, estilos)
  return posto
}

/**
 * At the end of the page's `main`. A page without one gets it after its last section that is neither header,
 * menu nor footer.
 */
function noFim(html: string, markup: string): Edicao {
  const noMain = inserirSecao(html, markup, null)
  if (noMain.ok) return noMain
  const secao = lerSecoes(html).findLast(({ localName }) => !/^(footer|nav|header)$/.test(localName))
  return secao ? inserirDepois(html, secao, `\n${markup}`) : noMain
}

/**
 * The block in a section of its own, with headings of the level that comes next in the page, and links that lead to where the
 * site's own do.
 */
function markupPara({ markup }: AssetEmbutido, html: string, contatos: Contatos): string {
  const nos = partesDe(html)
  const ha = (titulo: string) => nos.some(({ localName }) => localName === titulo)
  let seu = comDestinos(markup, nos, { ...contatos, contato: acharContato(nos, contatos) })
  if (ha('h1')) seu = seu.replaceAll('h1>', 'h2>').replaceAll('<h1 ', '<h2 ')
  if (!ha('h2') && !/<h2/.test(seu)) seu = seu.replaceAll('h3>', 'h2>').replaceAll('<h3 ', '<h2 ')
  return `  <section>\n    ${seu.replaceAll('\n', '\n    ')}\n  </section>`
}

/**
 * Puts in one of Mivo's own blocks, with the drawings that it shows until the person has photographs. `faltam` says what its
 * markers ask for.
 */
export async function inserirEmbutido(
  site: ProjectRecord,
  bloco: AssetEmbutido,
): Promise<Resultado<{ faltam: string[] }>> {
  const [nome = ''] = bloco.css.split('\n')
  const contatos = await contatosDoSite(site)
  let markup = ''
  const posto = await inserirMarkup(
    site,
    html => {
      markup = markupPara(bloco, html, contatos)
      return markup
    },
    async (folha, retrato) =>
      !nome || folha.includes(nome)
        ? ''
        : bloco.css + tokensDoSite(await estilosDe(site.realRoot, retrato), lerPagina(retrato.html)),
  )
  if (!posto.ok) return posto
  await garantirFotos(site, desenhosDe(bloco.markup))
  return { ok: true, faltam: marcadosEm(markup) }
}

const comClasse = (html: string, classe: string): string =>
  mudarTrecho(html, ([secao], texto) => [
    secao ? trocarAtributo(texto, secao, 'class', `${secao.atributos.class ?? ''} ${classe}`.trim()) : null,
  ])

/**
 * Many menus lie over the top of their old page, where this one has its own. What somebody else made can't cover anything else
 * either. In a layer, `!important` is stronger than anywhere in the section's styles.
 */
const noLugar = (nome: string, deOutros = false) => `@layer ${nome} {
  .${nome} {
    position: relative !important;${deOutros ? '\n    contain: layout !important;' : ''}
  }
}
`

/**
 * Puts in a section that the person has saved, with a class that keeps its styles from the rest of the page. `faltam` says
 * what it needs to reach this site's owner.
 */
export async function inserirSalvo(
  site: ProjectRecord,
  salvo: BlocoSalvo,
): Promise<Resultado<{ faltam: string[] }>> {
  const { id, css, deOutros } = salvo
  const levar = await levarSecao(site, salvo)
  // Its own site has them already.
  const { arquivos = {} } = salvo.site === site.id ? {} : salvo
  const mudar = enderecoNoSite(arquivos)
  const daqui = mudarNoCss(css, mudar)
  // Another section may have had its name before, so the class depends on the styles. Each of their selectors repeats it,
  // and a site's styles may weigh only so much.
  const versao = createHash('sha256').update(daqui).digest('hex').slice(0, 8)
  const nome = css || deOutros ? `salva-${versao}` : ''
  let faltam: string[] = []
  const posto = await inserirMarkup(
    site,
    pagina => {
      const levada = levar(pagina)
      faltam = levada.faltam
      return mudarNoMarkup(comClasse(levada.html, nome), mudar)
    },
    async (folha, retrato) =>
      !nome || folha.includes(nome)
        ? ''
        : `/* Seção salva: ${id} */\n` +
          noLugar(nome, deOutros) +
          estilosEm(nome, daqui, await estilosDe(site.realRoot, retrato)),
  )
  if (!posto.ok) return posto
  await levarArquivos(site, id, arquivos)
  return { ok: true, faltam }
}
