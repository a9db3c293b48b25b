// A section of one site, kept to be put into any other.
import { randomUUID } from 'node:crypto'
import { formatarNumero } from '../../../shared/formatos'
import { comHifens } from '../../../shared/letras'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { ler } from '../../site/editor/arquivoDaPagina'
import { daRaiz, mudarNoMarkup } from '../../site/editor/enderecos'
import { estilosDe } from '../../site/editor/folhas'
import { lerSecoes } from '../../site/editor/leitura'
import { MARCA } from '../../site/editor/marcas'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { guardarArquivos, limparArquivos } from './arquivosDaSecao'
import { estilosDaSecao } from './estilosDaSecao'
import { salvos } from './kitsEBlocos'

const MAX_ID = 40
const MAX_HTML = 40_000

/**
 * Names with the same slug share an id, and `salvos.salvar` then puts the new section in the place
 * of the old one. A name of which nothing is left gets a random id, so that such sections stay
 * apart.
 */
export const slug = (nome: string): string =>
  comHifens(nome).slice(0, MAX_ID) || `item-${randomUUID().slice(0, 8)}`

/** `indice` counts the page's sections as the editor does. */
export async function salvarSecao(
  { id: site, name, realRoot, autor, importadoDe }: ProjectRecord,
  pagina: string,
  indice: number,
  nome: string,
): Promise<Resultado> {
  const lida = await ler(realRoot, pagina)
  // False when the page couldn't be read, undefined when it has no section at `indice`; both end
  // in the same refusal.
  const secao = lida.ok && lerSecoes(lida.texto)[indice]
  if (!secao) return recusa('seção não encontrada')
  const retrato = { pagina, html: lida.texto }
  const levada = comMarcasSuas(
    mudarNoMarkup(lida.texto.slice(secao.inicio, secao.fim), daRaiz(pagina)),
    estilosDaSecao(secao, await estilosDe(realRoot, retrato)),
  )
  const { html, css } = levada
  // Counted after the markup was rewritten, and without the CSS.
  if (html.length > MAX_HTML)
    return recusa(
      `esta seção passa de ${formatarNumero(MAX_HTML)} letras de código e não cabe na biblioteca — peça ao agente para dividi-la`,
    )
  const id = slug(nome)
  const arquivos = await guardarArquivos(realRoot, id, levada)
  if (!arquivos)
    return recusa(
      'as fotos e os vídeos desta seção passam de 25 MB e não cabem na biblioteca — troque os mais pesados antes de salvar',
    )
  const criadoEm = new Date().toISOString()
  const deOutros = !!(autor ?? importadoDe)
  await salvos.salvar({ id, nome, origem: name, site, deOutros, html, css, arquivos, criadoEm })
  // Comes last: if storing the record fails, this step isn't reached.
  await limparArquivos(id, arquivos)
  return { ok: true }
}

/** Gives the section new marks: in another site, the editor may have styled something else under the old ones. */
function comMarcasSuas(html: string, css: string) {
  // Filled while the HTML is rewritten and read for the CSS, so the HTML has to come first. A mark
  // that occurs twice gets the same new value in both places, and one that no rule names is
  // dropped.
  const novas = new Map<string, string>()
  const suas = html.replace(new RegExp(` ${MARCA}="([^"]*)"`, 'g'), (_, marca: string) => {
    if (!css.includes(`[${MARCA}="${marca}"]`)) return ''
    const nova = novas.get(marca) ?? randomUUID().slice(0, 8)
    novas.set(marca, nova)
    return ` ${MARCA}="${nova}"`
  })
  const regra = new RegExp(`(\\[${MARCA}=")([^"]*)`, 'g')
  // A mark that the CSS names but the HTML lacks keeps its old value.
  return { html: suas, css: css.replace(regra, (_, antes, marca) => antes + (novas.get(marca) ?? marca)) }
}
