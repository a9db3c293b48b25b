// The sections of a page file, as the visual editor numbers them, and what can be done with a whole one.
import { cortar } from '../../../shared/letras'
import { recusa } from '../../../shared/registros/resultado'
import { filhosDe, MAX_ROTULO } from '../../../shared/secoes'
import { type ElementoDaPagina, lerPagina, lerSecoes, todosEm } from './leitura'
import { duplicar, escreverTrecho, inserirDepois, inserirNoFim, remover, reordenar } from './mudancas'
import { lerTexto, lerTudo } from './texto'
import type { Edicao } from './trocas'

const NAO_ENCONTRADA = 'seção não encontrada'

/** An element and all in it that count. */
const nosDe = (no: ElementoDaPagina) => todosEm([no], filhosDe)

/** What people call these sections, which often have no heading. */
const PARTES = new Map([
  ['header', 'cabeçalho'],
  ['nav', 'menu'],
  ['footer', 'rodapé'],
])

const dizer = (no: ElementoDaPagina, entre: string) =>
  cortar(lerTudo(no, entre, MAX_ROTULO.secao), MAX_ROTULO.secao)

/** The first heading of an element; it may be one itself. */
export const tituloEm = (no: ElementoDaPagina): ElementoDaPagina | undefined =>
  nosDe(no).find(({ localName }) => /^h[1-6]$/.test(localName))

/** The section's heading, or else its kind, or how it begins. Where nothing is read, its first id or class has to do. */
export function rotuloDe(secao: ElementoDaPagina): string {
  const nos = nosDe(secao)
  const titulo = tituloEm(secao)
  const dito = (titulo && dizer(titulo, '')) || PARTES.get(secao.localName) || dizer(secao, ' ')
  if (dito) return dito
  const id = nos.find(({ atributos }) => atributos.id)?.atributos.id
  if (id) return `#${id}`
  const classes = nos.find(({ atributos }) => atributos.class?.trim())?.atributos.class
  return classes ? `.${classes.trim().split(/\s/)[0]}` : secao.localName
}

export const acharSecoes = (html: string) =>
  lerSecoes(html).map(secao => ({ tag: secao.localName, rotulo: rotuloDe(secao) }))

/**
 * Takes a section to another one's place. It stays among those beside it: a section that left the `main`, or a footer
 * that got into it, would lose its looks.
 */
export function moverSecao(html: string, de: number, para: number): Edicao {
  const secoes = lerSecoes(html)
  const [secao, destino] = [secoes[de], secoes[para]]
  if (!secao || !destino) return recusa('posição fora da lista')
  if (secao.parentElement !== destino.parentElement) return recusa('não há para onde mover')
  const lugares = secoes.filter(({ parentElement }) => parentElement === secao.parentElement)
  return reordenar(html, lugares, lugares.indexOf(secao), lugares.indexOf(destino))
}

export function duplicarSecao(html: string, indice: number): Edicao {
  const secao = lerSecoes(html)[indice]
  return secao ? duplicar(html, secao, '\n') : recusa(NAO_ENCONTRADA)
}

export function removerSecao(html: string, indice: number): Edicao {
  const secao = lerSecoes(html)[indice]
  return secao ? remover(html, secao) : recusa(NAO_ENCONTRADA)
}

/** Puts a new section after another one; null puts it at the end of the page's last `main`. */
export function inserirSecao(html: string, markup: string, depoisDe: number | null): Edicao {
  if (depoisDe !== null) {
    const secao = lerSecoes(html)[depoisDe]
    return secao ? inserirDepois(html, secao, `\n${markup}`) : recusa(NAO_ENCONTRADA)
  }
  const main = nosDe(lerPagina(html)).findLast(({ localName, fechado }) => localName === 'main' && fechado)
  return main ? inserirNoFim(html, main, `${markup}\n  `) : recusa('o arquivo não tem <main>')
}

/** Replaces a text that stands in the page only once. */
export function trocarTexto(html: string, antigo: string, novo: string): Edicao {
  const procurado = antigo.replace(/\s+/g, ' ').trim()
  if (!procurado) return recusa('texto vazio')
  const achados = nosDe(lerPagina(html)).flatMap(no =>
    no.textos.flatMap(texto => {
      const dito = lerTexto([texto])
      return dito
        .split(procurado)
        .slice(1)
        .map(() => ({ no, texto, dito }))
    }),
  )
  const [achado] = achados
  if (!achado) return recusa('texto não encontrado no arquivo')
  if (achados.length > 1) return recusa('texto aparece mais de uma vez; edite pelo chat')
  const { no, texto, dito } = achado
  return escreverTrecho(
    html,
    no,
    [texto],
    dito.replace(procurado, () => novo),
  )
}
