// Style sheets that others have written. A change is made in their rules; every other character stays as it was.
import { type Comment, CssSyntaxError, type Declaration, parse, type Root, Rule } from 'postcss'
import Stringifier from 'postcss/lib/stringifier'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { quebraDe } from './trocas'

export function lerCss(arquivo: string, css: string): Resultado<{ raiz: Root }> {
  try {
    return { ok: true, raiz: parse(css, { map: false }) }
  } catch (erro) {
    if (!(erro instanceof CssSyntaxError)) throw erro
    return recusa(
      `há um erro na linha ${erro.line} de ${arquivo}, e mudar esse arquivo assim estragaria o resto — peça ao agente para corrigir`,
    )
  }
}

/** The sheet as text. The parser's own `toString` would also escape what could end a `style` element. */
export const emTexto = (raiz: Root): string =>
  raiz.toString((no, escrever) => new Stringifier(escrever).stringify(no))

/** The value without "!important", or null for one that wouldn't end where its declaration does. */
export function lerValor(texto: string): string | null {
  const lido = lerCss('', `a{b:${texto}}`)
  const [regra, ...outras] = lido.ok ? lido.raiz.nodes : []
  const [declaracao, ...resto] = regra?.type === 'rule' ? regra.nodes : []
  return declaracao?.type === 'decl' && !outras.length && !resto.length ? declaracao.value || null : null
}

export const ehSeletor = (texto: string): boolean => {
  const lido = lerCss('', `${texto}{}`)
  const [regra, ...outras] = lido.ok ? lido.raiz.nodes : []
  return regra?.type === 'rule' && regra.selector === texto && !regra.nodes.length && !outras.length
}

/** The rules whose selector is accepted, but for those inside a media query. */
export const regrasDe = (raiz: Root, ehEla: (seletor: string) => boolean): Rule[] =>
  raiz.nodes.filter(no => no.type === 'rule').filter(({ selector }) => ehEla(selector))

export const declaracoesDe = (regras: readonly Rule[]): Declaration[] =>
  regras.flatMap(({ nodes }) => nodes.filter(no => no.type === 'decl'))

const quebraEm = (raiz: Root) => quebraDe(raiz.source?.input.css ?? '')

/** An empty rule at the end of the sheet. */
export function novaRegra(raiz: Root, selector: string): Rule {
  const regra = new Rule({ selector, raws: { between: ' ', after: quebraEm(raiz) } })
  porNoFim(raiz, regra)
  return regra
}

/** Puts a rule or a comment at the end of the sheet, after an empty line. */
export function porNoFim(raiz: Root, no: Rule | Comment): void {
  const quebra = quebraEm(raiz)
  no.raws.before = raiz.last ? quebra + quebra : ''
  raiz.append(no)
  raiz.raws.after ||= quebra
}

/**
 * Declares a property in `regras`, which are all the rules of one selector. If it's declared there already, it keeps its
 * place.
 */
export function declarar(regras: readonly Rule[], prop: string, value: string, important = false): void {
  const atual = declaracoesDe(regras).findLast(declaracao => declaracao.prop === prop)
  if (atual) {
    atual.value = value
    atual.important ||= important
    return
  }
  const regra = regras.at(-1)!
  // After other declarations it's indented as they are.
  const linha = regra.last ? {} : { before: `${quebraEm(regra.root() as Root)}  ` }
  regra.append({ prop, value, important, raws: { ...linha, between: ': ' } })
  regra.raws.semicolon = true
}
