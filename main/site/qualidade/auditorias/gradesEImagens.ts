import { pl } from '../../../../shared/formatos'
import type { Caixa, Grade, Imagem, MedidasDaPagina } from '../tipos'
import { type AchadoDaRevisao, achado, amostra, onde, porNome } from './achado'

/** The most columns that the advice names. Where a grid has more already, its cards are small and one more fits. */
const MAX_COLUNAS = 4
/** Longer lists, such as products or photos, grow and shrink by themselves: their last row is never full for long. */
const MAX_CARTOES = 12
const LADO_MINIMO = 120
const LEGENDA_MAXIMA = 80
/** A block this many times as wide as high is a band of colour: no picture has that shape. */
const FORMA_DE_FAIXA = 5
/** No caption is this large, and a number, an initial or a sentence on its own is. */
const TEXTO_QUE_PREENCHE = 24

/** Parts of the addresses of services that lend pictures to unfinished pages. */
const PLACEHOLDERS = [
  'placehold.',
  'placeholder.com',
  'picsum.photos',
  'source.unsplash.com',
  'loremflickr.com',
  'dummyimage.com',
  'pravatar.cc',
  'randomuser.me',
]

function orfa({ seletor, colunas, itens, spansExtras, fioDeCabelo, autoAjuste }: Grade): AchadoDaRevisao {
  const unidades = itens + spansExtras
  const sobra = unidades % colunas
  const vazios = colunas - sobra
  const maximo = colunas > MAX_COLUNAS ? colunas + 1 : MAX_COLUNAS
  const opcoes = Array.from({ length: maximo - 1 }, (_, i) => i + 2)
  const fecham = opcoes.filter(quantas => unidades % quantas === 0)

  const conta = spansExtras
    ? `${pl(itens, 'item', 'itens')} que, com ${pl(spansExtras, 'espaço extra', 'espaços extras')} de span, ocupam ${unidades} lugares`
    : pl(itens, 'item', 'itens')
  // One empty place is left in at least one of them, and one wider item fills it.
  const quase = opcoes.findLast(quantas => unidades % quantas === quantas - 1)
  const saida = fecham.length
    ? `Use ${fecham.join(' ou ')} colunas nesta faixa`
    : `${unidades} não fecham em ${opcoes.slice(0, -1).join(', ')} nem ${maximo} colunas, então use ${quase} e faça o último item ocupar 2 lugares (grid-column: span 2, só onde houver ${quase} colunas)`
  const semSpan = spansExtras > 0 && itens % colunas === 0 ? ', ou tire os spans' : ''
  const semAuto = autoAjuste
    ? '; auto-fit escolhe as colunas pela largura da janela, então fixe o número delas por media query'
    : ''
  return achado(
    'grade-orfa',
    'erro',
    `A grade ${onde(seletor)} tem ${conta} em ${colunas} colunas: ${pl(sobra, 'sobra', 'sobram')} na última linha, ao lado de ${pl(vazios, 'lugar vazio', 'lugares vazios')}${fioDeCabelo ? ', que aparece como um bloco chapado da cor do fundo' : ''}.`,
    `${saida}${semSpan}${semAuto}.`,
  )
}

export function* gradesOrfas({ grades }: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  for (const grade of grades) {
    const unidades = grade.itens + grade.spansExtras
    if (grade.colunas < 2 || grade.itens < 2 || grade.itens > MAX_CARTOES) continue
    if (unidades > grade.colunas && unidades % grade.colunas !== 0) yield orfa(grade)
  }
}

function estaVazia({ largura, altura, temSujeito, ...caixa }: Caixa): boolean {
  if (temSujeito || caixa.maiorTexto >= TEXTO_QUE_PREENCHE) return false
  if (largura < LADO_MINIMO || altura - caixa.alturaOcupada < LADO_MINIMO) return false
  if (largura > altura * FORMA_DE_FAIXA) return false
  return caixa.filhosVisiveis <= 1 && caixa.caracteres <= LEGENDA_MAXIMA
}

/** Blocks that share a name are mended in one place, so they're told in one finding. */
export function* caixasVazias({ caixas }: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  for (const [{ seletor, fundo, largura, altura, caracteres }, ...iguais] of porNome(
    caixas.filter(estaVazia),
  )) {
    const dentro = caracteres
      ? `só com uma legenda de ${pl(caracteres, 'letra', 'letras')}`
      : 'sem nada dentro'
    const outras = iguais.length ? `, e há mais ${iguais.length} assim` : ''
    yield achado(
      'caixa-vazia',
      'erro',
      `${onde(seletor)} é um bloco de ${Math.round(largura)}x${Math.round(altura)}px${fundo && `, na cor ${fundo}`}, ${dentro}${outras}: na tela é um buraco onde deveria haver uma imagem.`,
      'Dê um assunto ao bloco (um desenho em SVG de linha, um fundo de três gradientes radiais, um número gigante ou uma inicial) ou tire-o; a legenda acompanha o assunto e não o substitui, e cor lisa não é imagem.',
    )
  }
}

const nomes = (quais: readonly Imagem[]) => amostra(quais.map(({ src, seletor }) => src || seletor))

export function* imagens({ imagens }: MedidasDaPagina): Iterable<AchadoDaRevisao> {
  const semAlt = imagens.filter(({ temAlt }) => !temAlt)
  const emprestadas = imagens.filter(({ src }) =>
    PLACEHOLDERS.some(servico => src.toLowerCase().includes(servico)),
  )
  const quebradas = imagens.filter(imagem => !imagem.carregou && !emprestadas.includes(imagem))

  if (semAlt.length)
    yield achado(
      'imagem-sem-alt',
      'erro',
      `${pl(semAlt.length, 'imagem está', 'imagens estão')} sem texto alternativo (alt): ${nomes(semAlt)}.`,
      'Descreva a imagem no alt; se ela for só enfeite, escreva alt="": vazio vale, ausente não.',
    )
  if (quebradas.length)
    yield achado(
      'imagem-quebrada',
      'erro',
      `${pl(quebradas.length, 'imagem aponta', 'imagens apontam')} para um arquivo que não abre: ${nomes(quebradas)}.`,
      'Aponte para um arquivo que existe, ou troque a imagem por um desenho em SVG ou gradiente; nunca aponte para um arquivo que você não criou.',
    )
  if (emprestadas.length)
    yield achado(
      'imagem-de-placeholder',
      'erro',
      `${pl(emprestadas.length, 'imagem vem', 'imagens vêm')} de um serviço de imagens provisórias: ${nomes(emprestadas)}.`,
      'Faça a imagem na própria página (SVG, gradientes ou padrão geométrico): a provisória some quando o serviço sai do ar e mostra que o site não foi terminado.',
    )
}
