// The sheet with the looks that the person gives to single elements: one rule for each, found by the element's mark. All
// pages of a site share it. What is declared there is important: otherwise, on others' sites, one change in ten would lose
// against the styles that are there and show nothing.
import { join } from 'node:path'
import type { Root, Rule } from 'postcss'
import type { EnderecoDoNo, NoComEstilo } from '../../shared/registros/editor'
import type { Resultado } from '../../shared/registros/resultado'
import { existe } from '../disco/caminhos'
import { apagarTudo } from '../disco/disco'
import { acharHtml } from '../projetos/paginas'
import { editarPagina, gravar, ler, type Retrato, recusa } from './arquivo'
import { declaracoesDe, declarar, emTexto, lerCss, lerValor, novaRegra, regrasDe } from './css'
import { folhasDe } from './folhas'
import { type ElementoDaPagina, lerCabeca, lerPagina } from './leitura'
import { lerNo, noEm } from './nos'
import { type Troca, trocar } from './trocas'

export const FOLHA = 'mivo-estilos.css'

export const CABECALHO = `/* Estilos escritos pelo editor visual do Mivo.
   Há uma regra por elemento, que é achado na página por seu data-mivo.
   Com !important, ela vale mais do que os outros estilos do site.
   Pode mudar este arquivo à mão: o editor o lê antes de escrever nele
   e mantém o que não reconhece. */
`

const PROPS = new Set([
  ...['text-align', 'color', 'background-color', 'font-family', 'font-size', 'font-weight', 'font-style'],
  ...['line-height', 'letter-spacing', 'text-transform', 'text-decoration', 'width', 'max-width', 'height'],
  ...['min-height', 'opacity', 'border-radius', 'border-width', 'border-style', 'border-color', 'box-shadow'],
  ...['margin-top', 'margin-bottom', 'margin-left', 'margin-right', 'padding', 'object-fit'],
  ...['object-position', 'display', 'gap', 'filter', '-webkit-text-stroke-width'],
  ...['-webkit-text-stroke-color', 'text-shadow', 'mix-blend-mode'],
])

const MARCA = 'data-mivo'

const regrasDaMarca = (raiz: Root, marca: string): Rule[] => {
  const seletores = [`"${marca}"`, `'${marca}'`, marca].map(valor => `[${MARCA}=${valor}]`)
  return regrasDe(raiz, seletor => seletores.includes(seletor))
}

/** Null where the page has no such element. */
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

/** To be called as a step of the site's queue. */
export async function estiloNoArquivo(
  realRoot: string,
  retrato: Retrato,
  onde: EnderecoDoNo,
  props: Record<string, string>,
): Promise<Resultado> {
  const no = noEm(retrato.html, onde)
  if (!no) return recusa('elemento não encontrado')
  if (!no.tag)
    return recusa('o navegador acrescenta este elemento, que não está no arquivo — selecione um dentro dele')
  const lugar = join(realRoot, FOLHA)
  const lida = await ler(realRoot, FOLHA)
  if (!lida.ok && (await existe(lugar)))
    return recusa(`não consegui ler ${FOLHA} — peça ao agente para gravá-lo em UTF-8`)
  const antes = lida.ok ? lida.texto : undefined
  const css = lerCss(FOLHA, antes ?? CABECALHO)
  if (!css.ok) return css

  const marca = await marcaPara(realRoot, retrato, onde, no, css.raiz)
  estilizar(css.raiz, marca, props, no.atributos[MARCA])
  const depois = emTexto(css.raiz)

  // The sheet goes first. A rule that no element has yet shows nothing, and is easily taken back.
  const muda = depois !== antes
  if (muda && !(await gravar(realRoot, FOLHA, depois, antes)))
    return recusa('a contenção recusou a escrita da folha')
  let feita: Resultado | undefined
  try {
    feita = await editarPagina(realRoot, retrato, html =>
      trocar(marcar(html, no, marca), ...ligar(html, retrato.pagina)),
    )
    return feita
  } finally {
    if (muda && !feita?.ok)
      await (antes === undefined ? apagarTudo(lugar) : gravar(realRoot, FOLHA, antes, depois))
  }
}

/** `deAntes` is the mark that the element had: the look that it shared with others stays its own. */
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

/** What only looks like a mark is taken for one, too: it costs nothing but a number. */
const marcasEm = (texto: string): string[] =>
  Array.from(texto.matchAll(/data-mivo=["']?([^"'\s\]>]+)/g), ([, marca]) => marca!)

/** An element keeps its mark unless another one has it as well, here or in a page that was copied from this one. */
async function marcaPara(
  realRoot: string,
  { pagina, html }: Retrato,
  { secao, caminho }: EnderecoDoNo,
  { tag, atributos: { [MARCA]: atual } }: ElementoDaPagina,
  raiz: Root,
): Promise<string> {
  const usadas = new Set(marcasEm(html.slice(0, tag?.inicio) + html.slice(tag?.fim)))
  for (const rel of await acharHtml(realRoot)) {
    const outra = rel === pagina ? null : await ler(realRoot, rel)
    if (outra?.ok) for (const marca of marcasEm(outra.texto)) usadas.add(marca)
  }
  if (atual && !/["\\]/.test(atual) && !usadas.has(atual)) return atual

  raiz.walkRules(({ selector }) => {
    for (const marca of marcasEm(selector)) usadas.add(marca)
  })
  const doLugar = `s${secao}-${caminho.join('-')}`
  let marca = doLugar
  for (let n = 2; usadas.has(marca); n++) marca = `${doLugar}-${n}`
  return marca
}

function marcar(html: string, { localName, ...no }: ElementoDaPagina, marca: string): Troca {
  const tag = no.tag!
  const lugar = tag.atributos[MARCA]
  if (lugar)
    return {
      ...lugar,
      texto: no.atributos[MARCA] === marca ? html.slice(lugar.inicio, lugar.fim) : `${MARCA}="${marca}"`,
    }
  // Behind the last attribute, as a "/" at the end of the tag may belong to its value.
  const fins = Object.values(tag.atributos).map(({ fim }) => fim)
  const fim = Math.max(tag.inicio + 1 + localName.length, ...fins)
  return { inicio: fim, fim, texto: ` ${MARCA}="${marca}"` }
}

/** The sheet's link comes after those of the site's own. */
export function ligar(html: string, pagina: string): Troca[] {
  if (folhasDe({ pagina, html }).includes(FOLHA)) return []
  const cabeca = lerCabeca(html)
  const corpo = lerPagina(html)
  const quebra = html.includes('\r\n') ? '\r\n' : '\n'
  const link = `  <link rel="stylesheet" href="/${FOLHA}" />${quebra}`
  const em = (lugar: number, texto: string) => [{ inicio: lugar, fim: lugar, texto }]
  if (cabeca.fechado && cabeca.conteudo) {
    const { fim } = cabeca.conteudo
    const recuo = /(?:^|\n)([ \t]*)$/.exec(html.slice(0, fim))?.[1] ?? ''
    return em(fim, link + recuo)
  }
  if (corpo.tag) return em(corpo.tag.fim, quebra + link)
  // Before the page's declaration, it would change how the whole page is laid out.
  const lugares = [...corpo.children, ...corpo.textos]
    .map(({ inicio }) => inicio)
    .filter(inicio => inicio >= 0)
  return em(Math.min(html.length, ...lugares), link)
}
