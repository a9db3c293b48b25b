// Runs in the page of a site that the person likes, as one script with all that it imports.
import { semNomes } from '../../../../shared/semNomes'
import { casa, documento, estilo, LETRAS } from '../../../aplicativo/vistas/pagina/leitura'
import type { MedidasDaReferencia, Secao } from '../medidas'
import { cantos, coresDeFundo, letras, tamanho, temLetras } from './aparencia'
import { dentroDe, escrito } from './arvore'
import { blocos } from './blocos'
import { caixa } from './caixa'
import { espaco } from './espaco'
import { faixas, nivelDe, SEM_NIVEL } from './faixas'
import { linksDoMenu } from './menu'

const TETO_SECOES = 14
const TETO_TEXTO = 200

/** The page is a stranger's: what can't be measured there leaves the rest as it is. */
function tentar<T>(senao: T, medir: () => T): T {
  try {
    return medir()
  } catch {
    return senao
  }
}

/** What the element says, with a blank where a line ends. The text inside a web component isn't part of its own text. */
const dito = (elemento: Element) => {
  // biome-ignore lint/performance/useDomNodeTextContent: see above
  const texto = semNomes(elemento as HTMLElement).innerText?.trim()
  return (texto || [elemento, ...dentroDe(elemento)].map(escrito).join(' ')).slice(0, TETO_TEXTO)
}

const SEM_TITULO = { titulo: '', nivel: 0 }
/** From this size on, letters say what a band is about, even where they are no heading. */
const GRANDES = 24

/**
 * The most important heading, above which there may be a lesser one that only leads to it. On pages from a builder the title
 * may be any text, and only the cards below it have headings.
 */
function titulo(faixa: Element): Pick<Secao, 'titulo' | 'nivel'> {
  const dentro = dentroDe(faixa)
  const [cabeca] = dentro
    .filter(elemento => nivelDe(elemento) < SEM_NIVEL && LETRAS.test(dito(elemento)))
    .sort((a, b) => nivelDe(a) - nivelDe(b))
  const ate = cabeca ? dentro.slice(0, dentro.indexOf(cabeca)) : dentro
  const [maior] = ate.filter(temLetras).sort((a, b) => tamanho(b) - tamanho(a))
  const minimo = cabeca ? 1.5 * tamanho(cabeca) : GRANDES
  if (maior && tamanho(maior) >= minimo && !casa(faixa, 'nav, footer'))
    return { titulo: dito(maior), nivel: 0 }
  return cabeca ? { titulo: dito(cabeca), nivel: nivelDe(cabeca) } : SEM_TITULO
}

/** Heroes mostly have their picture in a layer, not in their own background. */
function comFundo(faixa: Element): boolean {
  const { width, height } = caixa(faixa)
  return [faixa, ...dentroDe(faixa)].some(
    elemento =>
      caixa(elemento).width > 0.7 * width &&
      caixa(elemento).height > 0.7 * height &&
      (casa(elemento, 'img, video, canvas') || estilo(elemento).backgroundImage !== 'none'),
  )
}

const secao = (faixa: Element): Secao => ({
  tag: semNomes(faixa).localName,
  papel: semNomes(faixa).getAttribute('role') ?? '',
  alturas: caixa(faixa).height / innerHeight,
  ...tentar({ colunas: 0, repetidos: 0 }, () => blocos(faixa)),
  ...tentar(SEM_TITULO, () => titulo(faixa)),
  comFundo: tentar(false, () => comFundo(faixa)),
})

export default function medir(): Omit<MedidasDaReferencia, 'navGrudada'> {
  const achadas = tentar([], faixas).slice(0, TETO_SECOES)
  const { cores, ...resto } = tentar({ escala: [], fontes: [], cores: [] }, letras)
  const fundos = tentar([], () => coresDeFundo(achadas))
  return {
    titulo: documento.title.slice(0, TETO_TEXTO),
    larguraJanela: innerWidth,
    secoes: achadas.map(secao),
    ...resto,
    cores: [...new Set([...fundos, ...cores])],
    ...tentar({ larguraDoMiolo: 0, respiros: [] }, () => espaco(achadas)),
    itensDeNav: tentar(0, () => linksDoMenu().length),
    cantos: tentar(0, cantos),
  }
}
