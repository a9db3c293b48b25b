// The features that the person can switch off, in the order in which the settings show them.

export const FEATURE_IDS = ['estudio', 'scrapper'] as const
export type FeatureId = (typeof FEATURE_IDS)[number]

export interface Feature {
  id: FeatureId
  nome: string
  icone: 'estudio' | 'alvo'
  /** Where the feature has its tab; a passive one works without any. */
  aparece: 'aba-do-projeto' | 'aba-do-inicio' | 'passiva'
  estado: 'estavel' | 'em-teste'
  /** On until the person decides otherwise. */
  padrao: boolean
  resumo: string
  /** What the feature lets one do. */
  ajuda: readonly string[]
  exemplo: string
  /** What costs money or plan when the feature is used. */
  custo: string | null
}

export const FEATURES: readonly Feature[] = [
  {
    id: 'estudio',
    nome: 'Estúdio de referências',
    icone: 'estudio',
    aparece: 'aba-do-projeto',
    estado: 'estavel',
    padrao: true,
    resumo: 'desenha telas a partir de referências suas e devolve variações prontas.',
    ajuda: [
      'partir de prints de sites que você gosta, em vez de descrever com palavras',
      'ver duas, três ou quatro versões da mesma página lado a lado',
      'levar a que você escolheu direto para o site, com ponto no histórico',
      'guardar a escolhida como modelo e reusar nos outros sites',
    ],
    exemplo:
      'jogue três prints de clínicas que você acha bonitas, escreva "home da Aurora, tom sóbrio" e escolha entre as variações que voltarem.',
    custo:
      'imagem consome a janela do seu plano, ou o crédito da sua chave — a tela mostra a conta antes do botão.',
  },
  {
    id: 'scrapper',
    nome: 'Scrapper',
    icone: 'alvo',
    aparece: 'aba-do-inicio',
    estado: 'estavel',
    padrao: true,
    resumo: 'acha empresas com site ruim, mostra por que é ruim e vira projeto num clique.',
    ajuda: [
      'buscar por nicho e por área no mapa, com o Google ou lendo o Maps aqui dentro',
      'analisar o site do lead e ver o print de celular ao lado do de desktop',
      'virar projeto já briefado, com a pasta pronta, sem redigitar nada',
      'escrever a primeira abordagem a partir do que foi visto no site',
    ],
    exemplo:
      'busque clínicas de estética em Campinas, analise os sites, e mande a mensagem para as três que não abrem no celular.',
    custo:
      'a busca pela API do Google e a abordagem escrita pelo Claude cobram — a tela mostra as duas contas antes de cada botão. analisar site não gasta nada.',
  },
]

export const padroesDasFeatures = () =>
  Object.fromEntries(FEATURES.map(({ id, padrao }) => [id, padrao])) as Record<FeatureId, boolean>
