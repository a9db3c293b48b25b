// The page blocks that Mivo brings along. What each is called, and how it's found, stands in `TODOS`; how it looks, in a file of
// markup and one of styles with its id, in `blocos/`.
import type { LICENCAS } from '../../../shared/licencas'
import type { CartaoDeBloco, Prateleira } from '../../../shared/registros/biblioteca'
import type { Peca } from '../../../shared/registros/pecas'
import { comDesenhos } from './desenhos'
import { folhaDe } from './folhaDoBloco'

/**
 * The five picked fields keep the types they have on the gallery's card, so a change there reaches
 * the blocks too. What is added here is what an insertion needs beyond the card.
 */
export interface AssetEmbutido extends Pick<CartaoDeBloco, 'id' | 'nome' | 'tipo' | 'tags' | 'fonte'> {
  /**
   * Has to be a key of LICENCAS, which the compiler checks. The import is of the type only, so the
   * table itself is not loaded for it.
   */
  licenca: keyof typeof LICENCAS
  /**
   * The text of the block's file without the space around it. Drawings are not filled in yet:
   * pecasEmbutidas passes it through comDesenhos, while a block from acharAsset still has it as
   * written.
   */
  markup: string
  /**
   * What folhaDe makes of the block's stylesheet, not the file's text itself.
   */
  css: string
}

const MARKUPS = import.meta.glob('./blocos/*.html', { query: '?raw', import: 'default', eager: true })
const FOLHAS = import.meta.glob('./blocos/*.css', { query: '?raw', import: 'default', eager: true })

/**
 * Joins an entry of the list with its two files. The id is also the file name, so renaming one
 * means renaming the other, along with the id on its shelf. It runs for the whole list when the
 * module is first imported.
 */
function bloco(id: string, nome: string, tipo: AssetEmbutido['tipo'], tags: string): AssetEmbutido {
  // The exclamation mark only quiets the compiler. Without a markup file for the id, trim is
  // called on undefined and the import of this module fails, so a mistyped id shows at once and
  // not when someone picks the block.
  const markup = MARKUPS[`./blocos/${id}.html`]!.trim()
  // folhaDe gets the trimmed markup along with the styles, so the markup has to be read first.
  const css = folhaDe(id, markup, FOLHAS[`./blocos/${id}.css`]!)
  // Tags are parted at a comma followed by one space. The string "cta, conversão, fim de página"
  // gives three tags, the last with its spaces kept; a comma without a space would leave two tags
  // as one.
  return { id, nome, tipo, tags: tags.split(', '), licenca: 'propria', fonte: 'Mivo', markup, css }
}

/** All blocks, in the order in which they are listed and found. */
export const TODOS: readonly AssetEmbutido[] = [
  bloco('card-hover-3d', 'card com hover 3D', 'efeito', 'card, hover, 3d, destaque'),
  bloco('entrada-suave', 'entrada suave ao rolar', 'animacao', 'scroll, fade, entrada'),
  bloco('faq-accordion', 'perguntas frequentes', 'componente', 'faq, accordion, perguntas'),
  bloco('whatsapp-flutuante', 'WhatsApp flutuante', 'componente', 'whatsapp, contato, mobile, conversão'),
  bloco('logos-clientes', 'faixa de logos', 'componente', 'prova social, logos, clientes'),
  bloco('mapa-endereco', 'mapa com endereço', 'componente', 'mapa, endereço, local'),
  bloco('hero-dividido', 'hero dividido', 'componente', 'hero, topo, chamada, cta'),
  bloco('tabela-precos', 'tabela de preços', 'componente', 'preço, planos, venda, comparação'),
  bloco('chamada-final', 'chamada final', 'componente', 'cta, conversão, fim de página'),
  bloco('newsletter', 'captura de e-mail', 'componente', 'newsletter, lista, e-mail, captura'),
  bloco('depoimento-cartao', 'depoimento em cartão', 'componente', 'depoimento, prova social, cliente'),
  bloco('estrelas-avaliacao', 'avaliação em estrelas', 'componente', 'avaliação, nota, prova social'),
  bloco('numeros-prova', 'números em destaque', 'componente', 'estatística, números, prova social'),
  bloco('equipe-grade', 'grade de equipe', 'componente', 'equipe, time, sobre, pessoas'),
  bloco('linha-do-tempo', 'linha do tempo', 'componente', 'processo, etapas, história, timeline'),
  bloco('antes-depois', 'antes e depois', 'componente', 'antes, depois, comparação, estética, reforma'),
  bloco('tabela-comparacao', 'tabela de comparação', 'componente', 'comparação, tabela, planos, diferencial'),
  bloco('horario-hoje', 'horário com aviso de hoje', 'componente', 'horário, aberto, funcionamento'),
  bloco('passos-numerados', 'passos numerados', 'componente', 'processo, como funciona, etapas'),
  bloco('menu-celular', 'menu de celular', 'componente', 'menu, navegação, mobile, hambúrguer'),
  bloco('caminho-migalha', 'caminho de navegação', 'componente', 'breadcrumb, navegação, seo'),
  bloco('abas', 'abas de conteúdo', 'componente', 'abas, tabs, navegação, conteúdo'),
  bloco('voltar-ao-topo', 'voltar ao topo', 'componente', 'topo, scroll, navegação'),
  bloco('galeria-lightbox', 'galeria com ampliar', 'componente', 'galeria, fotos, lightbox, portfólio'),
  bloco('video-capa', 'vídeo com capa', 'componente', 'vídeo, youtube, performance'),
  bloco('carrossel-simples', 'carrossel por rolagem', 'componente', 'carrossel, slider, rolagem, fotos'),
  bloco('aviso-cookies', 'aviso de cookies', 'componente', 'cookies, lgpd, aviso, privacidade'),
  bloco('compartilhar', 'botões de compartilhar', 'componente', 'compartilhar, social, whatsapp'),
  bloco('rodape-completo', 'rodapé em colunas', 'componente', 'rodapé, footer, links, contato'),
  bloco('contagem-regressiva', 'contagem regressiva', 'componente', 'contagem, prazo, promoção, urgência'),
  bloco('aviso-faixa', 'faixa de aviso', 'componente', 'aviso, banner, promoção, topo'),
  bloco('campo-busca', 'campo de busca', 'componente', 'busca, pesquisa, formulário'),
  bloco('contador-animado', 'contador que sobe', 'animacao', 'contador, número, animação, estatística'),
  bloco('texto-revelado', 'título que aparece', 'animacao', 'título, entrada, revelar, scroll'),
  bloco('gradiente-vivo', 'gradiente que respira', 'animacao', 'gradiente, fundo, hero, movimento'),
  bloco('marquee-logos', 'faixa deslizante', 'animacao', 'marquee, logos, parceiros, infinito'),
  bloco('esqueleto-carregando', 'esqueleto de carregamento', 'animacao', 'skeleton, carregando, placeholder'),
  bloco('botao-brilho', 'botão com brilho', 'efeito', 'botão, hover, brilho, cta'),
  bloco('imagem-zoom', 'imagem com zoom suave', 'efeito', 'imagem, hover, zoom, galeria'),
  bloco('borda-gradiente', 'borda em gradiente', 'efeito', 'borda, destaque, card, gradiente'),
  bloco('rolagem-suave', 'rolagem suave entre seções', 'efeito', 'scroll, âncora, navegação, suave'),
  bloco('dica-tooltip', 'dica ao passar o mouse', 'efeito', 'tooltip, dica, ajuda'),
]

/** The shelves, in the order in which they are shown. Each block stands on exactly one. */
export const SECOES_ASSETS: readonly Prateleira[] = [
  {
    id: 'topo',
    nome: 'Topo de página',
    resumo: 'A primeira tela: o que a pessoa vê antes de decidir se fica.',
    itens: ['hero-dividido', 'video-capa', 'texto-revelado', 'gradiente-vivo', 'aviso-faixa'],
  },
  {
    id: 'prova',
    nome: 'Prova social',
    resumo: 'Quem já comprou, quantos são, e o que disseram.',
    itens: [
      'depoimento-cartao',
      'estrelas-avaliacao',
      'numeros-prova',
      'logos-clientes',
      'marquee-logos',
      'contador-animado',
    ],
  },
  {
    id: 'oferta',
    nome: 'Preço e oferta',
    resumo: 'Onde o site pede a decisão.',
    itens: ['tabela-precos', 'tabela-comparacao', 'chamada-final', 'contagem-regressiva'],
  },
  {
    id: 'captacao',
    nome: 'Captação e contato',
    resumo: 'O caminho até a conversa: formulário, WhatsApp, endereço, horário.',
    itens: ['newsletter', 'whatsapp-flutuante', 'campo-busca', 'mapa-endereco', 'horario-hoje'],
  },
  {
    id: 'midia',
    nome: 'Galeria e mídia',
    resumo: 'Mostrar o trabalho em imagem, sem plugin de terceiro.',
    itens: ['galeria-lightbox', 'carrossel-simples', 'antes-depois', 'imagem-zoom'],
  },
  {
    id: 'navegacao',
    nome: 'Navegação',
    resumo: 'Como a pessoa anda pelo site, principalmente no celular.',
    itens: ['menu-celular', 'caminho-migalha', 'abas', 'voltar-ao-topo', 'rolagem-suave'],
  },
  {
    id: 'conteudo',
    nome: 'Conteúdo e institucional',
    resumo: 'Explicar quem é, como funciona e o que costumam perguntar.',
    itens: ['faq-accordion', 'equipe-grade', 'linha-do-tempo', 'passos-numerados'],
  },
  {
    id: 'fundo',
    nome: 'Efeitos e movimento',
    resumo: 'Acabamento: o que separa página pronta de página publicada.',
    itens: [
      'card-hover-3d',
      'botao-brilho',
      'borda-gradiente',
      'dica-tooltip',
      'entrada-suave',
      'esqueleto-carregando',
    ],
  },
  {
    id: 'rodape',
    nome: 'Rodapé e avisos',
    resumo: 'O fim da página e o que a lei pede que esteja nela.',
    itens: ['rodape-completo', 'aviso-cookies', 'compartilhar'],
  },
]

/**
 * The id must match exactly, capitals included. An unknown one gives undefined, which callers have
 * to handle, since ids may also come from pieces that are not built in.
 */
export const acharAsset = (id: string): AssetEmbutido | undefined => TODOS.find(bloco => bloco.id === id)

/** The blocks whose name, type or tags contain the term. */
export function buscarAssets(termo: string): readonly AssetEmbutido[] {
  // An empty term, or one of spaces only, becomes the empty string, which every text contains, so
  // the whole list comes back. Accents count: "preço" finds the price table, "preco" does not, as
  // the id is not searched.
  const procurado = termo.trim().toLowerCase()
  return TODOS.filter(({ nome, tipo, tags }) =>
    [nome, tipo, ...tags].join(' ').toLowerCase().includes(procurado),
  )
}

export const secaoDo = (id: string): Prateleira | undefined =>
  SECOES_ASSETS.find(({ itens }) => itens.includes(id))

/**
 * The blocks in the form of the gallery's pieces. The name of a block's shelf is one of its tags, so that a
 * search finds it.
 */
export const pecasEmbutidas = (): Peca[] =>
  TODOS.map(({ id, nome, tags, markup, css }) => ({
    id,
    nome,
    tipo: TIPO_BLOCO,
    tags: [secaoDo(id)!.nome.toLowerCase(), ...tags],
    autor: 'Mivo',
    markup: comDesenhos(markup),
    css,
  }))

/**
 * Stands for the type of all built-in pieces in the gallery, in place of their own "componente",
 * "animacao" or "efeito". It is declared below pecasEmbutidas, which works because the function
 * reads it only when called; a call while this module is still loading would throw.
 */
export const TIPO_BLOCO = 'bloco'

/**
 * Goes by the id alone, so a piece from elsewhere that had the id of a block would count as built
 * in.
 */
export const ehEmbutida = (id: string): boolean => acharAsset(id) !== undefined
