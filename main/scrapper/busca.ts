// One search: every niche around every pin. What nobody needs falls away as early as it can be told, since all that follows
// costs tokens: first what lacks a required contact, then what the base already has. Only the rest is researched and kept.
import type {
  CampoDeIa,
  Lead,
  PedidoDeBusca,
  Pin,
  ProgressoDaBusca,
  ResultadoDaBusca,
} from '../../shared/registros/scrapper'
import { type ClaudeDoScrapper, SEM_GASTO, somar } from './claude'
import { camposNecessarios, passaNoFiltro, passaNoObrigatorio } from './filtros'
import { type Juntados, juntar, lerLeads, MAX_LEADS, separar, trocarLeads } from './leads'
import type { NavegadorDoScrapper } from './navegador'
import { type Passo, passoNoGoogle, passoNoMapa } from './passos'
import { enriquecer, LEADS_POR_LOTE_DE_IA } from './pesquisa'
import { montarResumo } from './resumo'

interface Meios {
  /** The key for Google's service. Reading the map does without. */
  chave: string
  ia: ClaudeDoScrapper | null
  /** The view in which the map is read. */
  local: NavegadorDoScrapper | null
  /** Whoever switches the Scrapper off stops its search too. */
  ligado: () => boolean
}

type AoAndar = (progresso: ProgressoDaBusca) => void

const BASE_CHEIA = `a base guarda ${MAX_LEADS / 1_000} mil leads e está cheia. apague os que já não servem`
const CONECTE = ' Conecte em Configurações — ou use o modo API, que não usa IA.'

/** A search that doesn't even begin. */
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
  return new Busca(pedido, campos, meios, aoAndar).fazer()
}

const DESLIGADO = 'o Scrapper foi desligado no meio da busca'

class Busca {
  private readonly total: number
  /** Only the research can tell whether they may be kept. */
  private readonly soComPesquisa: boolean
  /** Steps begun. */
  private feitos = 0
  /** Areas searched to their end. */
  private areas = 0
  /** Everybody whom this search has come across. */
  private readonly vistos = new Set<string>()
  /** Leads with the contacts that a map can tell. */
  private readonly mantidos: Lead[] = []
  private readonly gravacoes: Promise<Juntados>[] = []
  private repetidos = 0
  private filtrados = 0
  private semPesquisa = 0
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
    if (this.campos.length) await this.pesquisar()
    this.dizer('guardando')
    const juntados = await Promise.all(this.gravacoes)
    const novos = juntados.flatMap(({ entraram }) => entraram).length
    const sobraram = juntados.reduce((soma, um) => soma + um.sobraram, 0)
    const repetidos = juntados.reduce((soma, um) => soma + um.repetidos, this.repetidos)
    if (sobraram) this.erros.add(`${BASE_CHEIA}: ${sobraram} ficaram de fora`)
    if (this.semPesquisa)
      this.erros.add(
        `${this.semPesquisa} ficaram sem a pesquisa do contato exigido. procure de novo para tê-los`,
      )
    this.dizer('pronto', { achados: novos })
    return this.resultado(novos, repetidos)
  }

  private async percorrer(): Promise<void> {
    let falhaDeAntes = ''
    for (const [i, pin] of this.pedido.pins.entries()) {
      for (const nicho of this.pedido.nichos) {
        if (!this.meios.ligado()) return void this.erros.add(DESLIGADO)
        this.feitos += 1
        const { leads, conhecidos, erros, requisicoes, gasto, acabou } = await this.darPasso(nicho, pin, i)
        this.requisicoes += requisicoes
        this.tokens = somar(this.tokens, gasto)
        this.repetidos += this.ver(conhecidos).length
        for (const erro of erros) this.erros.add(erro)
        this.guardar(leads)
        // What brings nothing, twice in a row and for the same reason, would go on so for up to two hundred steps.
        const falha = leads.length ? '' : erros.join()
        if (acabou || (falha && falha === falhaDeAntes)) return
        falhaDeAntes = falha
      }
      if (!falhaDeAntes) this.areas = i + 1
    }
  }

  private async darPasso(nicho: string, pin: Pin, i: number): Promise<Passo> {
    const { chave, ia, local } = this.meios
    const { fonte, alvo } = this.pedido
    if (fonte === 'api') {
      this.dizer('buscando', { pin: i, nicho })
      return passoNoGoogle(chave, { nicho, pin, alvo })
    }
    const naBase = new Set((await lerLeads()).map(({ id }) => id))
    const conhecido = (id: string) => naBase.has(id) || this.vistos.has(id)
    const aoAndar = (detalhe: string) => this.dizer('lendo', { pin: i, nicho, detalhe })
    return passoNoMapa(ia, local, { nicho, pin, alvo, conhecido, aoAndar })
  }

  /** Of these, whom the search comes across for the first time. */
  private ver(ids: readonly string[]): string[] {
    const novos = ids.filter(id => !this.vistos.has(id))
    for (const id of novos) this.vistos.add(id)
    return novos
  }

  private guardar(achados: readonly Lead[]): void {
    const { exige, obriga } = this.pedido
    const novos = new Set(this.ver(achados.map(({ id }) => id)))
    const leads = achados.filter(({ id }) => novos.has(id))
    const ficam = leads.filter(lead => passaNoObrigatorio(lead, obriga, false) && passaNoFiltro(lead, exige))
    this.filtrados += leads.length - ficam.length
    this.mantidos.push(...ficam)
    if (!this.soComPesquisa) this.gravar(ficam)
  }

  /** At once, since a search may take hours and cost money. Nobody waits for it before the end. */
  private gravar(leads: readonly Lead[]): void {
    const gravacao = juntar(leads)
    gravacao.catch(() => {})
    this.gravacoes.push(gravacao)
  }

  /** Of those who were found only the new ones. */
  private async aPesquisar(): Promise<Lead[]> {
    if (!this.soComPesquisa) return (await Promise.all(this.gravacoes)).flatMap(({ entraram }) => entraram)
    const { ineditos, repetidos } = separar(await lerLeads(), this.mantidos)
    this.repetidos += repetidos
    return ineditos
  }

  private async pesquisar(): Promise<void> {
    const todos = await this.aPesquisar()
    let falhaDeAntes = ''
    for (let feitos = 0; feitos < todos.length; ) {
      if (!this.meios.ligado()) {
        this.erros.add(DESLIGADO)
        return this.guardarPesquisados(todos.slice(feitos))
      }
      const detalhe = `pesquisando ${feitos + 1} de ${todos.length}`
      this.dizer('pesquisando', { feitos, total: todos.length, detalhe })
      const lote = todos.slice(feitos, feitos + LEADS_POR_LOTE_DE_IA)
      const { leads, gasto, erro } = await enriquecer(this.meios.ia!, lote, this.campos)
      this.tokens = somar(this.tokens, gasto)
      if (erro) this.erros.add(erro)
      await this.guardarPesquisados(leads)
      feitos += lote.length
      // As with the steps: a batch may take minutes.
      if (erro && erro === falhaDeAntes) return this.guardarPesquisados(todos.slice(feitos))
      falhaDeAntes = erro
    }
  }

  /** Whom the research didn't reach may have the required contact all the same, so nobody is told that they don't. */
  private async guardarPesquisados(leads: readonly Lead[]): Promise<void> {
    if (!this.soComPesquisa) return trocarLeads(leads)
    const serve = (lead: Lead) => passaNoObrigatorio(lead, this.pedido.obriga, true)
    const fora = leads.filter(lead => !serve(lead))
    const semPesquisa = fora.filter(({ enriquecido }) => !enriquecido.length).length
    this.semPesquisa += semPesquisa
    this.filtrados += fora.length - semPesquisa
    this.gravar(leads.filter(serve))
  }

  private dizer(fase: ProgressoDaBusca['fase'], mais: Partial<ProgressoDaBusca> = {}): void {
    const { feitos, total, mantidos, areas } = this
    const comum = { pin: areas - 1, nicho: '', feitos, total, achados: mantidos.length, detalhe: '' }
    this.aoAndar({ fase, ...comum, ...mais })
  }

  private resultado(novos: number, repetidos: number): ResultadoDaBusca {
    const { filtrados, requisicoes, tokens } = this
    const contas = { novos, repetidos, filtrados, requisicoes, tokens, erros: [...this.erros] }
    return { ok: !contas.erros.length || novos > 0, ...contas, resumo: montarResumo(contas) }
  }
}
