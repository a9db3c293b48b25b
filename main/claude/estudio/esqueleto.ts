// What was measured of a site that the person likes, and how the agent is told of it. The page is a stranger's, and its words
// go into a request: nothing of it is taken unread.
import {
  aoMenos,
  inteiroAparado,
  type Leitor,
  logico,
  numeroAparado,
  ou,
  padrao,
  texto,
  textoLimpo,
  uteis,
} from '../../../shared/leitores'
import type { MedidasDaReferencia, Secao } from './medidas'

/** A text without what could pass for markup in a request, such as underscores. */
const limpar = (valor: unknown): string => textoLimpo(80)(texto(valor)?.replaceAll('_', ''))

const quantos = (teto: number) => ou(0, inteiroAparado(teto))
const medida = (teto: number) => ou(0, numeroAparado(teto))

/** A list without zeros and empty texts, which tell nothing. */
const cheios = <T>(leitor: Leitor<T>, teto: number) =>
  ou(
    [],
    uteis(valor => leitor(valor) || undefined, teto),
  )

const soLetras =
  (outras: RegExp) =>
  (valor: unknown): string =>
    (texto(valor) ?? '').toLowerCase().replace(outras, '').slice(0, 20)

const lerSecao = aoMenos<Secao>({
  tag: valor => soLetras(/[^a-z\d-]/g)(valor) || undefined,
  papel: soLetras(/[^a-z-]/g),
  alturas: medida(12),
  colunas: quantos(12),
  repetidos: quantos(60),
  titulo: limpar,
  nivel: quantos(6),
  comFundo: ou(false, logico),
})

const lerMedidas = aoMenos<MedidasDaReferencia>({
  titulo: limpar,
  larguraJanela: medida(10_000),
  larguraDoMiolo: medida(10_000),
  secoes: cheios(lerSecao, 14),
  escala: cheios(numeroAparado(400), 10),
  fontes: cheios(limpar, 4),
  cores: cheios(valor => padrao(/^#[\da-f]{6}$/i)(texto(valor)?.trim()), 8),
  respiros: cheios(numeroAparado(2_000), 8),
  navGrudada: ou(false, logico),
  itensDeNav: quantos(40),
  cantos: medida(200),
})

export const normalizar = (cru: unknown): MedidasDaReferencia | null => lerMedidas(cru) ?? null

function alturaEmPalavras(alturas: number): string {
  if (alturas >= 0.92) return `${alturas.toFixed(1)} tela(s) de altura`
  if (alturas >= 0.6) return 'quase uma tela de altura'
  return alturas >= 0.35 ? 'meia tela de altura' : 'faixa baixa'
}

export function descreverSecao(secao: Secao, indice: number): string {
  const { tag, papel, alturas, colunas, repetidos, titulo, nivel, comFundo } = secao
  return [
    `${indice + 1}. <${tag}>`,
    papel && `papel "${papel}"`,
    alturaEmPalavras(alturas),
    colunas > 1 && `${colunas} colunas`,
    repetidos > 1 && `${repetidos} blocos repetidos (cartões)`,
    comFundo && 'imagem/gradiente ocupando o fundo',
    titulo && `${nivel ? `título h${nivel}` : 'rótulo'}: "${titulo}"`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/** Empty when there is nothing that a page could be modelled on. */
export function descrever(endereco: string, medidas: MedidasDaReferencia | null): string {
  if (!medidas?.secoes.length) return ''
  const { titulo, larguraJanela, larguraDoMiolo, secoes, escala, fontes, cores, respiros, cantos } = medidas
  const { itensDeNav, navGrudada } = medidas
  const miolo = `miolo de ${Math.round(larguraDoMiolo)}px numa janela de ${Math.round(larguraJanela)}px`
  return [
    `ESQUELETO DE ${endereco}`,
    ...(titulo ? [`título da página: "${titulo}"`] : []),
    '',
    'seções, na ordem:',
    ...secoes.map((secao, i) => `  ${descreverSecao(secao, i)}`),
    '',
    'medidas:',
    ...[
      larguraDoMiolo > 0 && miolo,
      escala.length > 0 && `escala tipográfica (px): ${escala.join(', ')}`,
      fontes.length > 0 && `fontes: ${fontes.join(', ')}`,
      cores.length > 0 && `cores mais usadas: ${cores.join(', ')}`,
      respiros.length > 0 && `respiro entre seções (px): ${respiros.join(', ')}`,
      cantos > 0 && `raio de canto predominante: ${cantos}px`,
      `navegação: ${itensDeNav} itens, ${navGrudada ? 'grudada no topo' : 'rola com a página'}`,
    ]
      .filter(Boolean)
      .map(linha => `  - ${linha}`),
  ].join('\n')
}
