// What is said of a business's site, and how much it weighs. These sentences go to its owner, so each has to be true.
import { NAO_VISTO } from '../../../shared/analise'
import { bytesEmTexto } from '../../../shared/formatos'
import type { Analise, Lead } from '../../../shared/registros/scrapper'
import { ajustePorPorte } from '../leads/score'
import { type AberturaDoSite, type MedidasDoSite, TEXTO_MINIMO } from './medidas'

/** The weight of a fault is positive and speaks for a new site; that of a merit is negative. */
export interface Achado {
  id: string
  texto: string
  peso: number
}

const anoAtual = () => new Date().getFullYear()
const ANOS_DE_ATRASO = 4
const JQUERY_VELHO = 2
const IMAGENS_PESADAS = 3_500_000
const IMAGEM_UNICA_PESADA = 1_200_000
const IMAGEM_MEDIA_PESADA = 300_000
const LENTO_MS = 6_000
const RAPIDO_MS = 2_500
const FOLGA_PX = 24
const BASE = 34

/** Generators that nobody sells or mends any more. */
const FORA_DE_LINHA = /frontpage|golive|joomla!? 1\.|drupal 6/i

type Regra = [
  id: string,
  peso: number,
  /** Each comparison has to fail when its measurement is missing: only what was seen counts. */
  vale: (medidas: Partial<MedidasDoSite>) => boolean | undefined,
  texto: string | ((medidas: Partial<MedidasDoSite>) => string),
]

/**
 * Whether the page is too wide for a phone. One that doesn't know of phones is shown there as a whole, and
 * small.
 */
const estoura = ({ temViewport, scrollWidth = 0, innerWidth = 0 }: Partial<MedidasDoSite>) =>
  temViewport !== false && innerWidth > 0 && scrollWidth > innerWidth + FOLGA_PX

export const lento = ({ msAteVer = 0 }: Partial<MedidasDoSite>) => msAteVer > LENTO_MS

export const cabeNoCelular = (medidas: Partial<MedidasDoSite>) =>
  medidas.temViewport === true && !estoura(medidas)

const REGRAS: readonly Regra[] = [
  [
    'estacionado',
    45,
    ({ estacionado }) => estacionado === 'à venda',
    'o endereço está estacionado: no lugar do site há uma página de domínio à venda',
  ],
  [
    'nao_responsivo',
    22,
    estoura,
    'no celular o site estoura a tela: o visitante precisa arrastar para o lado para ler',
  ],
  ['responsivo', -10, cabeNoCelular, 'o site se ajusta ao celular'],
  [
    'sem_viewport',
    10,
    ({ temViewport }) => temViewport === false,
    'o site não avisa o celular de que deve se ajustar à tela',
  ],
  [
    'quase_vazio',
    20,
    ({ estacionado, textoVisivel = TEXTO_MINIMO }) =>
      estacionado === 'provisório' || (estacionado === '' && textoVisivel < TEXTO_MINIMO),
    'a página está quase vazia: não diz o que o negócio faz nem para quem',
  ],
  [
    'frameset',
    10,
    ({ frameset }) => frameset,
    'o site é montado em frames, uma técnica abandonada há mais de vinte anos',
  ],
  ['flash', 12, ({ flash }) => flash, 'o site usa Flash, que nenhum navegador executa desde 2021'],
  [
    'tabelas_de_layout',
    8,
    ({ tabelasDeLayout = 0 }) => tabelasDeLayout >= 2,
    'o site é montado em tabelas, do jeito que se fazia antes de existir celular',
  ],
  [
    'jquery_velho',
    10,
    ({ jquery = '' }) => Number.parseInt(jquery, 10) <= JQUERY_VELHO,
    ({ jquery }) => `o site roda jQuery ${jquery}, uma versão sem correção de segurança há anos`,
  ],
  [
    'sem_telefone_clicavel',
    12,
    ({ telClicavel }) => telClicavel === false,
    // iPhones make a link of any number.
    'o telefone não é um link: em muitos celulares, quem toca no número não consegue ligar',
  ],
  [
    'sem_whatsapp',
    8,
    ({ whatsapp, telClicavel }) => whatsapp === false && !telClicavel,
    'não há botão de WhatsApp em lugar nenhum do site',
  ],
  [
    'sem_agendamento',
    6,
    // Only when there is no way at all: neither form, phone nor WhatsApp.
    ({ formularios, agendamento, telClicavel, whatsapp }) =>
      formularios === 0 && agendamento === false && !telClicavel && whatsapp === false,
    'não há formulário nem botão de agendamento: quem entra não tem como pedir contato',
  ],
  ['form_em_http', 8, ({ formEmHttp }) => formEmHttp, 'o formulário envia os dados sem criptografia'],
  [
    'imagens_pesadas',
    10,
    // Many pictures may weigh much and each be as small as it can.
    ({ imagens }) =>
      imagens &&
      (imagens.maior > IMAGEM_UNICA_PESADA ||
        (imagens.bytes > IMAGENS_PESADAS && imagens.bytes / imagens.n > IMAGEM_MEDIA_PESADA)),
    ({ imagens }) =>
      `as imagens da página pesam ${bytesEmTexto(imagens?.bytes ?? 0)}, muito mais do que um celular precisa baixar`,
  ],
  ['lento', 8, lento, ({ msAteVer = 0 }) => `o site leva ${Math.round(msAteVer / 1_000)}s para aparecer`],
  ['rapido', -4, ({ msAteVer = 0 }) => msAteVer > 0 && msAteVer < RAPIDO_MS, 'o site carrega rápido'],
  [
    'sem_titulo',
    6,
    ({ titulo }) => titulo === '',
    'a página não tem título: a aba do navegador mostra só o endereço',
  ],
  [
    'sem_descricao',
    4,
    ({ descricao }) => descricao === '',
    'a página não tem descrição para o resultado de busca',
  ],
  ['sem_favicon', 2, ({ favicon }) => favicon === false, 'o site não tem ícone na aba do navegador'],
  ['og_image', -3, ({ ogImage }) => ogImage, 'o site tem imagem própria ao ser compartilhado'],
  [
    'schema_localbusiness',
    -4,
    ({ schemaLocalBusiness }) => schemaLocalBusiness,
    'o site declara endereço e horário para o Google',
  ],
  ['tem_analytics', -3, ({ analytics }) => analytics, 'o site mede visitas'],
  [
    'builder_velho',
    6,
    ({ generator = '' }) => FORA_DE_LINHA.test(generator),
    'o site foi feito num programa que saiu de linha',
  ],
  [
    'copyright_velho',
    6,
    ({ anoCopyright = 0 }) => anoCopyright > 0 && anoCopyright <= anoAtual() - ANOS_DE_ATRASO,
    ({ anoCopyright }) => `o rodapé ainda diz ${anoCopyright}`,
  ],
  ['atualizado', -4, ({ anoCopyright = 0 }) => anoCopyright >= anoAtual(), 'o rodapé está no ano corrente'],
]

function daAbertura({ abriu, status, soHttp, demorou }: AberturaDoSite): Achado {
  if (abriu && status >= 400)
    return { id: 'erro_http', peso: 34, texto: `o site responde com erro ${status}` }
  if (abriu) return { id: 'https_ok', peso: -4, texto: 'o site tem cadeado' }
  if (soHttp)
    return {
      id: 'so_http',
      peso: 48,
      texto: 'o site não tem cadeado: o Chrome escreve "Não seguro" na barra antes de o cliente ver a página',
    }
  if (demorou)
    return {
      id: 'nao_carrega',
      peso: 40,
      texto: 'o site não termina de carregar: passa de quinze segundos, e o visitante desiste antes',
    }
  return { id: 'nao_abre', peso: 50, texto: 'o site não abre — o endereço está no Google e não responde' }
}

/** What is said of a site, the heaviest first. Without measurements, that is only how it opened. */
export function interpretar(lidas: Partial<MedidasDoSite> | null, abertura: AberturaDoSite): Achado[] {
  // On a domain for sale, everything else belongs to the seller.
  const medidas = lidas?.estacionado === 'à venda' ? { estacionado: lidas.estacionado } : lidas
  const daPagina = medidas
    ? REGRAS.filter(([, , vale]) => vale(medidas)).map(([id, peso, , texto]) => ({
        id,
        peso,
        texto: typeof texto === 'string' ? texto : texto(medidas),
      }))
    : abertura.abriu && abertura.status < 400
      ? [{ id: NAO_VISTO, peso: 0, texto: 'não deu para examinar este site por dentro: abra e confira' }]
      : []
  return [daAbertura(abertura), ...daPagina].sort((a, b) => b.peso - a.peso)
}

/** From 6 to 100: the worse the site, the better the opportunity. */
export function scoreDaAnalise(achados: readonly Achado[], lead: Lead): number {
  const soma = achados.reduce((total, { peso }) => total + peso, BASE + ajustePorPorte(lead))
  return Math.round(Math.min(100, Math.max(6, soma)))
}

/** A finding as it is stored. */
export const semPeso = ({ id, texto, peso }: Achado): Analise['achados'][number] => ({
  id,
  texto,
  ruim: peso > 0,
})
