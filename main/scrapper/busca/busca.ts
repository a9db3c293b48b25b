// One search: every niche around every pin. What nobody needs falls away as early as it can be told, since all that follows
// costs tokens: first what lacks a required contact, then what the base already has. Only the rest is researched and kept.
import { pl } from '../../../shared/formatos'
import type {
  CampoDeIa,
  Lead,
  PedidoDeBusca,
  Pin,
  ProgressoDaBusca,
  ResultadoDaBusca,
} from '../../../shared/registros/scrapper'
import { emLotes } from '../claude/dadosDeFora'
import { type ClaudeDoScrapper, SEM_GASTO, somar } from '../claude/perguntar'
import { falhaRepetida } from '../falhaRepetida'
import { guardarPesquisa, juntar, lerLeads, MAX_LEADS, prepararBusca, separar } from '../leads/leads'
import { LEADS_POR_PESQUISA, pesquisarContatos } from './contatosNaWeb'
import { camposNecessarios, passaNoFiltro, passaNoObrigatorio } from './filtros'
import type { VistaDoMapa } from './googleMaps/vista'
import { type Passo, passoNoGoogleMaps, passoNoGooglePlaces } from './passo'
import { montarResumo } from './resumo'

interface Meios {
  /** The key for Google's service. Reading the map does without. */
  chave: string
  ia: ClaudeDoScrapper | null
  /** The view in which the map is read. */
  vista: VistaDoMapa | null
  /** False once the person has stopped the search, or switched the Scrapper off. */
  continua: () => boolean
}

type AoAndar = (progresso: ProgressoDaBusca) => void

const BASE_CHEIA = `a base guarda ${MAX_LEADS / 1_000} mil leads e está cheia. apague os que já não servem`
const SEM_DISCO =
  'não deu para gravar a base no disco, e o que há de novo some quando o Mivo fechar. libere espaço e procure de novo'
const CONECTE = ' Conecte em Configurações — ou use o modo API, que não usa IA.'

/** The result of a search that doesn't even begin. */
export const recusar = (erro: string, resumo = erro): ResultadoDaBusca => ({
  ok: false,
  novos: 0,
  repetidos: 0,
  filtrados: 0,
  requisicoes: 0,
  tokens: SEM_GASTO,
  erros: [erro],
  resumo,
})

function semIa({ fonte }: PedidoDeBusca): ResultadoDaBusca {
  const motivo =
    fonte === 'local'
      ? 'O modo local precisa da sua conta do Claude: é a IA que lê o mapa.'
      : 'Os campos de pesquisa (Instagram, e-mail, responsável) precisam da sua conta do Claude.'
  return recusar(motivo, motivo + CONECTE)
}

export async function buscar(
  pedido: PedidoDeBusca,
  meios: Meios,
  aoAndar: AoAndar,
): Promise<ResultadoDaBusca> {
  const campos = camposNecessarios(pedido.campos, pedido.obriga)
  if ((pedido.fonte === 'local' || campos.length) && !meios.ia) return semIa(pedido)
  if ((await lerLeads()).length >= MAX_LEADS) return recusar(BASE_CHEIA)
  await prepararBusca()
  return new Busca(pedido, campos, meios, aoAndar).fazer()
}

const PARADA = 'a busca parou antes do fim'

class Busca {
  private readonly total: number
  /** A contact is required that only Claude's research can find, so leads are kept only after it. */
  private readonly soComPesquisa: boolean
  /** How many steps have begun; each is one niche around one area. */
  private feitos = 0
  /** Which areas were searched, by their places in the request. */
  private readonly prontas: number[] = []
  /** Ids of all businesses that this search has come across. */
  private readonly vistos = new Set<string>()
  private readonly aPesquisar: Lead[] = []
  /** How many leads have the required contacts, as far as a map can tell. */
  private achados = 0
  private novos = 0
  private repetidos = 0
  private filtrados = 0
  private semPesquisa = 0
  private sobraram = 0
  private parada = false
  private noDisco = true
  private requisicoes = 0
  private tokens = SEM_GASTO
  private readonly erros = new Set<string>()

  constructor(
    private readonly pedido: PedidoDeBusca,
    private readonly campos: readonly CampoDeIa[],
    private readonly meios: Meios,
    private readonly aoAndar: AoAndar,
  ) {
    this.total = pedido.pins.length * pedido.nichos.length
    this.soComPesquisa = camposNecessarios([], pedido.obriga).length > 0
  }

  async fazer(): Promise<ResultadoDaBusca> {
    await this.percorrer()
    if (this.aPesquisar.length) await this.pesquisar()
    this.dizer('guardando')
    const { parada, sobraram, semPesquisa } = this
    if (parada) this.erros.add(PARADA)
    if (sobraram) this.erros.add(`${BASE_CHEIA}. ${pl(sobraram, 'ficou', 'ficaram')} de fora`)
    if (semPesquisa)
      this.erros.add(`${pl(semPesquisa, 'ficou', 'ficaram')} de fora sem a pesquisa do contato exigido`)
    if (!this.noDisco) this.erros.add(SEM_DISCO)
    this.dizer('pronto', { achados: this.novos })
    return this.resultado()
  }

  /** False once the person has stopped the search, or the base is full. */
  private readonly continua = (): boolean => {
    this.parada ||= !this.meios.continua()
    return !this.parada && !this.sobraram
  }

  private async percorrer(): Promise<void> {
    const jaFalhou = falhaRepetida()
    for (const [i, pin] of this.pedido.pins.entries())
      for (const nicho of this.pedido.nichos) {
        if (!this.continua()) return
        this.feitos += 1
        const passo = await this.darPasso(nicho, pin, i)
        this.requisicoes += passo.requisicoes
        this.tokens = somar(this.tokens, passo.gasto)
        for (const erro of passo.erros) this.erros.add(erro)
        this.repetidos += passo.conhecidos.filter(this.primeiraVez).length
        await this.filtrar(passo.leads)
        if (!passo.falha && !this.parada && !this.prontas.includes(i)) this.prontas.push(i)
        if (passo.acabou || jaFalhou(passo.falha)) return
      }
  }

  private async darPasso(nicho: string, pin: Pin, i: number): Promise<Passo> {
    const { chave, ia, vista } = this.meios
    const { fonte, alvo } = this.pedido
    if (fonte === 'api') {
      this.dizer('buscando', { pin: i, nicho })
      return passoNoGooglePlaces(chave, { nicho, pin, alvo })
    }
    const naBase = new Set((await lerLeads()).map(({ id }) => id))
    const conhecido = (id: string) => naBase.has(id) || this.vistos.has(id)
    const aoAndar = (detalhe: string) => this.dizer('lendo', { pin: i, nicho, detalhe })
    return passoNoGoogleMaps(ia, vista, { nicho, pin, alvo, conhecido, continua: this.continua, aoAndar })
  }

  /**
   * Whether this search hasn't met the business before: areas overlap, and some businesses have several
   * trades.
   */
  private readonly primeiraVez = (id: string): boolean => {
    const nova = !this.vistos.has(id)
    this.vistos.add(id)
    return nova
  }

  private async filtrar(achados: readonly Lead[]): Promise<void> {
    const { exige, obriga } = this.pedido
    const leads = achados.filter(({ id }) => this.primeiraVez(id))
    const ficam = leads.filter(lead => passaNoObrigatorio(lead, obriga, false) && passaNoFiltro(lead, exige))
    this.filtrados += leads.length - ficam.length
    this.achados += ficam.length
    if (this.soComPesquisa) {
      const { ineditos, repetidos } = separar(await lerLeads(), ficam)
      this.repetidos += repetidos
      this.aPesquisar.push(...ineditos)
    } else {
      const entraram = await this.gravar(ficam)
      if (this.campos.length) this.aPesquisar.push(...entraram)
    }
  }

  /** Leads are stored as soon as they are found, since a search may take hours and cost money. */
  private async gravar(leads: readonly Lead[]): Promise<Lead[]> {
    const { entraram, repetidos, sobraram, noDisco } = await juntar(leads)
    this.novos += entraram.length
    this.repetidos += repetidos
    this.sobraram += sobraram
    // A write that succeeds also stores what the ones before couldn't.
    if (entraram.length) this.noDisco = noDisco
    return entraram
  }

  private async pesquisar(): Promise<void> {
    const { aPesquisar: todos } = this
    const jaFalhou = falhaRepetida()
    let feitos = 0
    for (const lote of emLotes(todos, LEADS_POR_PESQUISA)) {
      if (!this.continua()) break
      const detalhe = `pesquisando ${feitos + 1} de ${todos.length}`
      this.dizer('pesquisando', { feitos, total: todos.length, detalhe })
      const { leads, gasto, erro } = await pesquisarContatos(this.meios.ia!, lote, this.campos)
      this.tokens = somar(this.tokens, gasto)
      if (erro) this.erros.add(erro)
      if (this.soComPesquisa) await this.gravarPesquisados(leads)
      else await guardarPesquisa(leads).catch(() => (this.noDisco = false))
      feitos += lote.length
      if (jaFalhou(erro)) break
    }
    if (this.soComPesquisa) await this.gravarPesquisados(todos.slice(feitos))
  }

  /**
   * Leads that the research didn't reach are counted apart: they may have the required contact all the same.
   */
  private async gravarPesquisados(leads: readonly Lead[]): Promise<void> {
    const serve = (lead: Lead) => passaNoObrigatorio(lead, this.pedido.obriga, true)
    const fora = leads.filter(lead => !serve(lead))
    const pesquisados = fora.filter(({ enriquecido }) => enriquecido.length > 0)
    this.filtrados += pesquisados.length
    this.semPesquisa += fora.length - pesquisados.length
    await this.gravar(leads.filter(serve))
  }

  private dizer(fase: ProgressoDaBusca['fase'], mais: Partial<ProgressoDaBusca> = {}): void {
    const { feitos, total, achados } = this
    const pin = this.pedido.pins.length - 1
    const prontas = [...this.prontas]
    this.aoAndar({ fase, pin, prontas, nicho: '', feitos, total, achados, detalhe: '', ...mais })
  }

  private resultado(): ResultadoDaBusca {
    const { novos, repetidos, filtrados, requisicoes, tokens } = this
    const contas = { novos, repetidos, filtrados, requisicoes, tokens, erros: [...this.erros] }
    return { ok: !contas.erros.length || novos > 0, ...contas, resumo: montarResumo(contas) }
  }
}
