// The looks that the person gives to single elements: one rule for each in the editor's sheet, found by the element's mark.
// What is declared there is important: otherwise, on others' sites, one change in ten would lose against the styles that are
// there and show nothing.
import { join } from 'node:path'
import type { Root, Rule } from 'postcss'
import type { EnderecoDoNo, NoComEstilo } from '../../../shared/registros/editor'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { apagarTudo } from '../../base/disco/disco'
import type { ProjectRecord } from '../projetos/projeto'
import { enderecoDe } from '../servidor/plano'
import { editarPagina, gravar, ler, type Retrato } from './arquivoDaPagina'
import { declaracoesDe, declarar, emTexto, lerCss, lerValor, novaRegra, regrasDe } from './css'
import { FOLHA_DO_EDITOR as FOLHA, lerFolha, ligar } from './folhas'
import { MARCA, marcaPara } from './marcas'
import { escreverAtributos } from './mudancas'
import { lerNo, noEm } from './nos'
import { trocar } from './trocas'

const PROPS = new Set([
  ...['text-align', 'color', 'background-color', 'font-family', 'font-size', 'font-weight', 'font-style'],
  ...['line-height', 'letter-spacing', 'text-transform', 'text-decoration', 'width', 'max-width', 'height'],
  ...['min-height', 'opacity', 'border-radius', 'border-width', 'border-style', 'border-color', 'box-shadow'],
  ...['margin-top', 'margin-bottom', 'margin-left', 'margin-right', 'padding', 'object-fit'],
  ...['object-position', 'display', 'gap', 'filter', '-webkit-text-stroke-width'],
  ...['-webkit-text-stroke-color', 'text-shadow', 'mix-blend-mode'],
])

const regrasDaMarca = (raiz: Root, marca: string): Rule[] => {
  const seletores = [`"${marca}"`, `'${marca}'`, marca].map(valor => `[${MARCA}=${valor}]`)
  return regrasDe(raiz, seletor => seletores.includes(seletor))
}

/** An element with the looks that the editor has given it. Null where the page has no such element. */
export async function noDaPagina(
  realRoot: string,
  html: string,
  onde: EnderecoDoNo,
): Promise<NoComEstilo | null> {
  const no = lerNo(html, onde)
  const marca = no?.atributos[MARCA]
  if (!marca) return no && { no, estilo: {} }
  const lida = await ler(realRoot, FOLHA)
  const css = lida.ok ? lerCss(FOLHA, lida.texto) : lida
  const declaracoes = css.ok ? declaracoesDe(regrasDaMarca(css.raiz, marca)) : []
  // The important ones win, wherever they stand.
  const porForca = declaracoes.toSorted((a, b) => Number(a.important ?? 0) - Number(b.important ?? 0))
  return { no, estilo: Object.fromEntries(porForca.map(({ prop, value }) => [prop, value])) }
}

/** Gives an element CSS properties of its own. To be called as a step of the site's queue. */
export async function estiloNoArquivo(
  site: ProjectRecord,
  retrato: Retrato,
  onde: EnderecoDoNo,
  props: Record<string, string>,
): Promise<Resultado> {
  const { realRoot } = site
  const no = noEm(retrato.html, onde)
  if (!no) return recusa('elemento não encontrado')
  if (!no.tag)
    return recusa('o navegador acrescenta este elemento, que não está no arquivo — selecione um dentro dele')
  const folha = await lerFolha(realRoot, FOLHA)
  if (!folha.ok) return folha
  const css = lerCss(FOLHA, folha.texto)
  if (!css.ok) return css

  const marca = await marcaPara(realRoot, retrato, onde, no, folha.texto)
  estilizar(css.raiz, marca, props, no.atributos[MARCA])
  const endereco = await enderecoDe(site, retrato.pagina, FOLHA)
  const { antes } = folha
  const depois = emTexto(css.raiz)

  // The sheet is written first: a rule whose mark no element has yet shows nothing, and is easily taken back.
  const muda = depois !== antes
  if (muda && !(await gravar(realRoot, FOLHA, depois, antes)))
    return recusa('a contenção recusou a escrita da folha')
  let feita: Resultado | undefined
  try {
    feita = await editarPagina(realRoot, retrato, html => {
      const marcada = escreverAtributos(html, no, { [MARCA]: marca })
      return marcada.ok ? trocar(...marcada.trocas, ...ligar(retrato, endereco)) : marcada
    })
    return feita
  } finally {
    if (muda && !feita?.ok)
      await (antes === undefined ? apagarTudo(join(realRoot, FOLHA)) : gravar(realRoot, FOLHA, antes, depois))
  }
}

/**
 * Writes the properties into the rule of `marca`. If the element had another mark, `deAntes`, which it shared with others,
 * it keeps the looks that they have in common.
 */
function estilizar(raiz: Root, marca: string, props: Record<string, string>, deAntes = marca): void {
  const regras = regrasDaMarca(raiz, marca)
  if (!regras.length) {
    const regra = novaRegra(raiz, `[${MARCA}="${marca}"]`)
    for (const { nodes } of regrasDaMarca(raiz, deAntes)) regra.append(nodes.map(no => no.clone()))
    regras.push(regra)
  }
  for (const [prop, texto] of Object.entries(props)) {
    if (!PROPS.has(prop)) continue
    const valor = lerValor(texto)
    if (valor) declarar(regras, prop, valor, true)
    else if (!texto.trim())
      for (const declaracao of declaracoesDe(regras)) if (declaracao.prop === prop) declaracao.remove()
  }
  for (const regra of regras) if (!regra.nodes.length) regra.remove()
}
