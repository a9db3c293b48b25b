// One niche around one pin, read from the map's page that everybody sees: its list is scrolled as a person would, and Claude sorts
// what its cards say.
import { setTimeout as pausa } from 'node:timers/promises'
import type { GastoDeTokens, Lead, Pin } from '../../../../shared/registros/scrapper'
import { ENDERECOS } from '../../../base/rede/enderecos'
import { emLotes } from '../../claude/dadosDeFora'
import { type ClaudeDoScrapper, IaIndisponivel, perguntar, SEM_GASTO, somar } from '../../claude/perguntar'
import { falhaRepetida } from '../../falhaRepetida'
import { comEndereco } from '../../leads/lead'
import SCRIPT_LER from '../../pagina/lerMapa.ts?script'
import SCRIPT_ROLAR from '../../pagina/rolarMapa.ts?script'
import {
  CARTOES_POR_LOTE,
  idDoCartao,
  juntarLeitura,
  type Procura,
  promptDaLeitura,
  semResposta,
  siteDoCartao,
} from './cartoes'
import { enderecoNoMapa } from './ficha'
import {
  type CartaoDoMapa,
  type PaginaDoMapa,
  PROBLEMAS,
  type Situacao,
  situacaoDaPagina,
} from './situacaoDaPagina'
import type { VistaDoMapa } from './vista'

const MAX_ROLAGENS = 15
/**
 * How many scrolls in a row without a new business end the list, if it doesn't say itself that it has ended.
 */
const PACIENCIA = 3
/** Before it scrolls on it waits so long, as a person would. */
const RITMO_MS = 800
/** How long the page may take for more results, and for the first ones. */
const MAIS_MS = 2_000
const PRIMEIROS_MS = 8_000
/** How long the person may take to answer a question of the page. */
const RESPOSTA_MS = 60_000
const OLHADA_MS = 300
const LEITURA_MS = 120_000
/** How many businesses in a row may show nothing before no other one is asked for. */
const MAX_CEGAS = 2

export interface BuscaNoGoogleMaps extends Procura {
  /** How many leads are wanted. */
  alvo: number
  /** Whether the base has the business of this id already: its card isn't read again. */
  conhecido: (id: string) => boolean
  /** Asked before each stage that takes long or costs something. */
  continua: () => boolean
  /** Told of each stage, in words for the person. */
  aoAndar: (etapa: string) => void
}

export interface LidosNoGoogleMaps {
  leads: Lead[]
  /** Ids of the businesses that are known already. */
  conhecidos: string[]
  gasto: GastoDeTokens
  erros: string[]
  /** Why nothing was found, if the next niche would fail for the same reason; else empty. */
  falha: string
  /** Google wants an answer that only a person can give: nothing more may be asked of it now. */
  barrado: boolean
}

/** The map's width on the screen, beside the list. */
const LARGURA_UTIL = 620
/** Metres a pixel at the equator, where the whole world is one tile. */
const METROS_POR_PIXEL = 156_543.03392

/** The map's zoom at which the whole circle around a pin is seen. */
function zoomDoPin({ lat, raioKm }: Pin): number {
  const metrosPorPixel = (Math.max(0.3, raioKm) * 2_000) / LARGURA_UTIL
  const zoom = Math.log2((METROS_POR_PIXEL * Math.cos((lat * Math.PI) / 180)) / metrosPorPixel)
  return Math.min(17, Math.max(10, Math.round(zoom * 100) / 100))
}

export function urlDaBusca({ nicho, pin }: Procura): string {
  const termo = `${nicho} ${pin.rotulo}`.trim().split(/\s+/).map(encodeURIComponent).join('+')
  const onde = `@${pin.lat.toFixed(6)},${pin.lng.toFixed(6)},${zoomDoPin(pin)}z`
  return `${ENDERECOS.google}/maps/search/${termo}/${onde}?hl=pt-BR&gl=BR`
}

/** The page as soon as it is `pronta`, or as it is when that takes too long. */
async function olhar(
  vista: VistaDoMapa,
  prazo: number,
  pronta: (pagina: PaginaDoMapa) => boolean,
): Promise<PaginaDoMapa | undefined> {
  const fim = Date.now() + prazo
  for (;;) {
    const pagina: PaginaDoMapa | undefined = await vista.ler(SCRIPT_LER)
    if ((pagina && pronta(pagina)) || Date.now() > fim) return pagina
    await pausa(OLHADA_MS)
  }
}

const INTERROMPIDA = 'a lista do mapa foi interrompida, e parte das empresas ficou de fora'

/** What a page looks like while it is still being built up. */
const AINDA_MUDA: readonly Situacao[] = ['mudou', 'ausente']

/**
 * The page as soon as it shows a result. If it asks about cookies, the person has a minute to answer there.
 */
async function olharPrimeiros(
  vista: VistaDoMapa,
  aoAndar: BuscaNoGoogleMaps['aoAndar'],
): Promise<PaginaDoMapa | undefined> {
  const menos = (fora: readonly Situacao[]) => (pagina: PaginaDoMapa) =>
    !fora.includes(situacaoDaPagina(pagina))
  const pagina = await olhar(vista, PRIMEIROS_MS, menos(AINDA_MUDA))
  if (!pagina || situacaoDaPagina(pagina) !== 'cookies') return pagina
  aoAndar('responda ao Google sobre os cookies, na página acima, para continuar')
  return olhar(vista, RESPOSTA_MS, menos([...AINDA_MUDA, 'cookies']))
}

/** The list's businesses by their ids, at most `alvo`, and how the page was at the end. */
async function percorrer(
  vista: VistaDoMapa,
  { alvo, continua, aoAndar }: BuscaNoGoogleMaps,
): Promise<{ cartoes: Map<string, CartaoDoMapa>; situacao: Situacao }> {
  /** By id: the list names some businesses twice, such as those with an ad. */
  const cartoes = new Map<string, CartaoDoMapa>()
  let situacao: Situacao = 'ausente'
  let semNovos = 0
  let pagina = await olharPrimeiros(vista, aoAndar)
  for (let rolagens = 0; pagina; rolagens++) {
    situacao = situacaoDaPagina(pagina)
    if (situacao !== 'lista') break
    const antes = cartoes.size
    // A business whose site isn't told stays out: it would pass for one that has none.
    for (const cartao of pagina.cartoes.filter(cartao => siteDoCartao(cartao) !== undefined)) {
      const id = idDoCartao(cartao.href)
      if (!cartoes.has(id)) cartoes.set(id, cartao)
    }
    aoAndar(`${cartoes.size} encontrados no mapa`)
    semNovos = cartoes.size > antes ? 0 : semNovos + 1
    if (cartoes.size >= alvo || pagina.fim || semNovos === PACIENCIA || rolagens === MAX_ROLAGENS) break
    if (!continua()) break

    const vistos = pagina.cartoes.length
    await vista.ler(SCRIPT_ROLAR)
    await pausa(RITMO_MS)
    pagina = await olhar(
      vista,
      MAIS_MS - RITMO_MS,
      pagina => pagina.fim || pagina.cartoes.length > vistos || situacaoDaPagina(pagina) !== 'lista',
    )
    if (!pagina) situacao = 'ausente'
  }
  return { cartoes: new Map([...cartoes].slice(0, alvo)), situacao }
}

const BARRAM: readonly Situacao[] = ['barrada', 'cookies']

/** What the person is told of a page that showed no list, or broke it off; empty when all went well. */
function problemaDe(situacao: Situacao, empresas: number): string {
  if (situacao === 'vazia' || (situacao === 'lista' && empresas)) return ''
  return empresas && !BARRAM.includes(situacao) ? INTERROMPIDA : PROBLEMAS[situacao]
}

/**
 * Claude reads the cards, a few at a time. An answer that can't be used costs only the cards that it was
 * about.
 */
async function lerCartoes(ia: ClaudeDoScrapper, cartoes: readonly CartaoDoMapa[], busca: BuscaNoGoogleMaps) {
  const leads: Lead[] = []
  const erros = new Set<string>()
  const jaFalhou = falhaRepetida()
  let gasto = SEM_GASTO
  let falha = ''
  const lotes = emLotes(cartoes, CARTOES_POR_LOTE)
  for (const [i, lote] of lotes.entries()) {
    if (!busca.continua()) break
    busca.aoAndar(`lendo ${i + 1} de ${lotes.length}`)
    falha = ''
    try {
      const resposta = await perguntar(ia, { prompt: promptDaLeitura(lote), timeoutMs: LEITURA_MS })
      gasto = somar(gasto, resposta.gasto)
      const lidos = juntarLeitura(resposta.texto, lote, busca)
      if (lidos?.length) leads.push(...lidos)
      else
        falha = lidos
          ? 'o Claude não reconheceu nenhuma empresa'
          : 'a resposta do Claude veio num formato que não deu para ler'
    } catch (erro) {
      if (!(erro instanceof IaIndisponivel)) throw erro
      gasto = somar(gasto, erro.gasto)
      falha = erro.message
    }
    if (falha) erros.add(`leitura do mapa: ${falha}`)
    if (jaFalhou(falha)) break
  }
  return { leads, erros: [...erros], falha, gasto }
}

/** The leads with what their own pages on the map tell of a site, for those of which the cards told nothing. */
async function conferirSites(
  vista: VistaDoMapa,
  leads: readonly Lead[],
  incertos: ReadonlySet<string>,
  { continua, aoAndar }: BuscaNoGoogleMaps,
): Promise<Lead[]> {
  const aConferir = leads.filter(({ id }) => incertos.has(id))
  const conferidos = new Map<string, Lead>()
  let cegas = 0
  for (const [i, lead] of aConferir.entries()) {
    let endereco: string | undefined
    if (cegas < MAX_CEGAS && continua()) {
      aoAndar(`vendo quem tem site: ${i + 1} de ${aConferir.length}`)
      try {
        endereco = await enderecoNoMapa(vista, lead.mapsUrl)
        cegas = 0
      } catch {
        cegas += 1
      }
    }
    conferidos.set(lead.id, comEndereco(lead, endereco))
  }
  return leads.map(lead => conferidos.get(lead.id) ?? lead)
}

export async function buscarNoGoogleMaps(
  vista: VistaDoMapa,
  ia: ClaudeDoScrapper,
  busca: BuscaNoGoogleMaps,
): Promise<LidosNoGoogleMaps> {
  const { pin, conhecido, aoAndar } = busca
  aoAndar(`abrindo o mapa em ${pin.rotulo || 'sua área'}`)
  await vista.ir(urlDaBusca(busca))
  const { cartoes, situacao } = await percorrer(vista, busca)
  const problema = problemaDe(situacao, cartoes.size)
  const incertos = new Set(semResposta([...cartoes.values()]).map(({ href }) => idDoCartao(href)))
  const conhecidos = [...cartoes.keys()].filter(conhecido)
  for (const id of conhecidos) cartoes.delete(id)
  const { leads: lidos, erros, falha, gasto } = await lerCartoes(ia, [...cartoes.values()], busca)
  const leads = await conferirSites(vista, lidos, incertos, busca)
  /**
   * Nothing at all was on the page, not even a business that is known: the next search would probably fail as
   * well.
   */
  const ninguem = !conhecidos.length && situacao !== 'uma'
  return {
    leads,
    conhecidos,
    gasto,
    erros: problema ? [problema, ...erros] : erros,
    falha: leads.length ? '' : falha || (ninguem ? problema : ''),
    barrado: BARRAM.includes(situacao),
  }
}
