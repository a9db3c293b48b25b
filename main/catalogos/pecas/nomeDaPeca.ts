// The collection names its pieces in English and at random. Here each gets a name that says what it is: its kind, and then what
// its author's tags say of it or, failing these, what its styles show.
import type { Categoria } from './categorias'

/**
 * Counted in characters, before translation: a tag of 24 stays, one of 25 is dropped.
 */
const MAX_ETIQUETA = 24
/**
 * How many tags may follow the kind in a name. One of them can bring several words, as
 * 'light&dark' brings 'claro e escuro'.
 */
const MAX_PALAVRAS = 2

/** Tags that say nothing about a piece. */
const INUTEIS = ['css', 'html', 'code', 'tailwind', 'tailwindcss', 'uiverse', 'ui', 'design', 'component']

/** Tags that only repeat what kind of piece it is. */
const PROPRIAS: Readonly<Record<string, readonly string[]>> = {
  botao: [
    ...['button', 'buttons', 'btn', '#button', 'buton', 'botton'],
    ...['hover button', 'button hover effect', '3d button', 'tailwindbutton'],
  ],
  cartao: [
    ...['card', 'cards', 'cardhover', 'card hover', 'card animation'],
    ...['card template', 'cool card', 'card design', 'cardsdesign'],
  ],
  carga: [
    ...['loader', 'loaders', 'loading', 'loading animation'],
    ...['spinner', 'circle loader', 'preloader', 'loading spinner'],
  ],
  chave: ['switch', 'toggle', 'toggle switch', 'switches', 'toggle button', 'switch button'],
  campo: ['input', 'inputs', 'input effect', 'text input', 'input field'],
  form: ['form', 'forms', 'coolform', 'contacts form', 'form design'],
  caixa: ['checkbox', 'checkboxes', 'check', 'checkmark', 'check box'],
  radio: ['radio', 'radio button', 'radio buttons', 'radiobutton'],
  padrao: ['pattern', 'patterns', 'background', 'background pattern', 'bg'],
  dica: ['tooltip', 'tooltips', 'tool tip'],
  aviso: ['notification', 'notifications', 'alert', 'toast'],
}

/** Tags that say little, used when there is nothing better. */
const FRACAS = [
  ...['blue', 'black', 'white', 'green', 'red', 'purple', 'pink', 'yellow', 'orange', 'grey', 'gray'],
  ...['multicolor', 'colorful', 'color', 'colors', 'simple', 'modern', 'cool', 'nice', 'beautiful'],
  ...['awesome', 'custom', 'new'],
]

/** Portuguese words, each with the tags that mean it. */
const PALAVRAS: Readonly<Record<string, readonly string[]>> = {
  botão: ['button', 'buttons', 'btn'],
  'botão com hover': ['hover button', 'button hover effect'],
  'botão 3D': ['3d button'],
  cartão: ['card', 'card template', 'cool card'],
  'cartão com hover': ['cardhover', 'card hover'],
  'cartão animado': ['card animation'],
  carregando: ['loader', 'loading', 'loading animation'],
  'carregando circular': ['circle loader'],
  'roda de carregamento': ['spinner'],
  campo: ['input'],
  'campo com efeito': ['input effect'],
  interruptor: ['switch', 'toggle', 'toggle switch'],
  'caixa de seleção': ['checkbox'],
  'escolha única': ['radio'],
  formulário: ['form'],
  'formulário de login': ['login form'],
  busca: ['search'],
  dica: ['tooltip'],
  aviso: ['notification'],
  mensagem: ['message'],
  textura: ['pattern'],

  simples: ['simple'],
  minimalista: ['minimalist'],
  limpo: ['clean'],
  moderno: ['modern'],
  criativo: ['creative'],
  chamativo: ['flashy'],
  colorido: ['colorful', 'multicolor'],
  azul: ['blue'],
  preto: ['black'],
  branco: ['white'],
  verde: ['green'],
  vermelho: ['red'],
  roxo: ['purple'],
  rosa: ['pink'],
  escuro: ['dark'],
  claro: ['light'],
  'claro e escuro': ['light&dark'],
  arredondado: ['rounded'],
  circular: ['circle'],
  '3D': ['3d'],
  neumorfismo: ['neumorphism'],
  vidro: ['glassmorphism'],
  realista: ['skeuomorphism', 'realistic'],
  degradê: ['gradient', 'gradients'],
  brilho: ['glow'],
  sombra: ['shadow', 'box-shadow'],

  animado: ['animation', 'animated'],
  'texto animado': ['text animation'],
  transição: ['transition'],
  suave: ['smooth'],
  hover: ['hover', 'hoverme'],
  'efeito de hover': ['hover effect'],
  'efeito em CSS': ['css effect'],
  clique: ['click'],
  'efeito de clique': ['click effect'],
  'clique animado': ['click animation'],
  'estado ativo': ['active'],
  ação: ['action'],

  ícone: ['icon'],
  SVG: ['svg'],
  'redes sociais': ['social', 'social media'],
}

/**
 * PALAVRAS turned round, so that a tag leads to its word in one step: 'gradient' and 'gradients'
 * both give 'degradê'. A tag has to stand under one word only, as a Map keeps just the last value
 * set for a key.
 */
const TRADUCAO = new Map(
  Object.entries(PALAVRAS).flatMap(([palavra, etiquetas]) =>
    etiquetas.map(etiqueta => [etiqueta, palavra] as const),
  ),
)

/** Words for what a style sheet shows, the most telling first. */
const PELO_CSS: readonly [adjetivo: string, sinal: RegExp][] = [
  ['de vidro', /backdrop-filter\s*:/i],
  ['animado', /@keyframes|animation\s*:(?!\s*none)/i],
  ['com degradê', /(?:linear|radial|conic)-gradient/i],
  ['neumórfico', /box-shadow\s*:[^;:]*inset/i],
  ['com brilho', /text-shadow\s*:|filter\s*:\s*drop-shadow/i],
  ['redondo', /border-radius\s*:\s*(?:50%|9\d\d)/i],
  ['com transição', /transition\s*:(?!\s*none)/i],
  ['com contorno', /border\s*:\s*\d+px\s+(?:solid|dashed)/i],
]

/** Words that go without saying for a kind: a loading sign always moves. */
const OBVIOS: Readonly<Record<string, readonly string[]>> = { carga: ['animado', 'com transição'] }

/**
 * The styles are looked at only when no tag leaves a word. With nothing in either, the name is the
 * bare singular, so two pieces can share a name and it can't serve as an id.
 */
export function nomeDaPeca({ id, singular }: Categoria, etiquetas: readonly string[], css: string): string {
  const fora = [...INUTEIS, ...(PROPRIAS[id] ?? [])]
  // Whole tags are compared, letter for letter: for botao, 'button' goes but 'neon button' stays.
  // A kind without a list in PROPRIAS loses only the INUTEIS.
  const servem = etiquetas.filter(etiqueta => etiqueta.length <= MAX_ETIQUETA && !fora.includes(etiqueta))
  const ehFraca = (etiqueta: string) => FRACAS.includes(etiqueta)

  // The kind goes in first so that the check for repeats below covers it as well; it is taken off
  // again before the words are joined.
  const ditas = [singular]
  // Weak tags wait until the others are through, and each group keeps the order it came in.
  // 'blue', 'neon', 'gradient' end in 'neon e degradê', with no room left for blue; 'blue', 'neon'
  // end in 'neon e azul'.
  for (const etiqueta of [...servem.filter(uma => !ehFraca(uma)), ...servem.filter(ehFraca)]) {
    const palavra = TRADUCAO.get(etiqueta) ?? etiqueta
    // Either text inside the other counts as a repeat: after 'animado', 'texto animado' is
    // skipped. An empty tag ends here too, as every string includes the empty one.
    if (ditas.some(dita => dita.includes(palavra) || palavra.includes(dita))) continue
    // push returns the new length, and the kind takes one place: the second word makes it 3, which
    // is over 2 and ends the loop.
    if (ditas.push(palavra) > MAX_PALAVRAS) break
  }
  const palavras = ditas.slice(1)
  if (palavras.length) return `${singular} ${palavras.join(' e ')}`

  const visto = PELO_CSS.find(([adjetivo, sinal]) => !OBVIOS[id]?.includes(adjetivo) && sinal.test(css))
  return visto ? `${singular} ${visto[0]}` : singular
}
