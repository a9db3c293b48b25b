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
import { gastar, lerCota } from './cota'
import { camposNecessarios, passaNoFiltro, passaNoObrigatorio } from './filtros'
import { juntar, lerLeads, MAX_LEADS, separar } from './leads'
import { buscarNoLocal } from './local'
import type { NavegadorDoScrapper } from './navegador'
import { enriquecer } from './pesquisa'
import { buscarNoGoogle, CotaEsgotada } from './places'
import { montarResumo } from './resumo'

interface Meios {
  /** The key for Google's service. Reading the map does without. */
  chave: string
  ia: ClaudeDoScrapper | null
  /** The view in which the map is read. */
  local: NavegadorDoScrapper | null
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

class Busca {
  private readonly total: number
  /** Steps begun: one is one niche around one pin. */
  private feitos = 0
  private achados: Lead[] = []
  private filtrados = 0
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
  }

  async fazer(): Promise<ResultadoDaBusca> {
    await this.percorrer()
    const { ineditos, repetidos } = separar(await lerLeads(), this.achados)
    this.achados = ineditos
    await this.pesquisar()
    this.dizer('guardando')
    const juntados = await juntar(this.achados)
    if (juntados.sobraram) this.erros.add(`${BASE_CHEIA}: ${juntados.sobraram} ficaram de fora`)
    this.dizer('pronto', { achados: juntados.entraram })
    return this.resultado(juntados.entraram, repetidos + juntados.repetidos)
  }

  private async percorrer(): Promise<void> {
    const procurar = this.pedido.fonte === 'api' ? this.noGoogle : this.noMapa
    for (const [i, pin] of this.pedido.pins.entries())
      for (const nicho of this.pedido.nichos) {
        this.feitos += 1
        if (!(await procurar(nicho, pin, i))) return
      }
  }

  /** As the next one, false when no further step makes sense. */
  private noGoogle = async (nicho: string, pin: Pin, i: number): Promise<boolean> => {
    this.dizer('buscando', { pin: i, nicho })
    try {
      let cota = await lerCota()
      const leads = await buscarNoGoogle({
        chave: this.meios.chave,
        nicho,
        pin,
        alvo: this.pedido.alvo,
        restam: () => Math.max(0, cota.limite - cota.usadas),
        gastou: async () => {
          this.requisicoes += 1
          cota = await gastar()
        },
      })
      this.guardar(leads)
      return true
    } catch (erro) {
      return this.falhou(`Google: ${(erro as Error).message}`) && !(erro instanceof CotaEsgotada)
    }
  }

  private noMapa = async (nicho: string, pin: Pin, i: number): Promise<boolean> => {
    const { ia, local } = this.meios
    if (!ia || !local) {
      this.erros.add('o navegador do modo local não subiu')
      return false
    }
    const aoAndar = (detalhe: string) => this.dizer('lendo', { pin: i, nicho, detalhe })
    try {
      const lidos = await buscarNoLocal(local, ia, { nicho, pin, alvo: this.pedido.alvo, aoAndar })
      this.tokens = somar(this.tokens, lidos.gasto)
      for (const erro of lidos.erros) this.erros.add(erro)
      this.guardar(lidos.leads)
      return !lidos.barrado
    } catch (erro) {
      return this.falhou(`modo local: ${(erro as Error).message}`)
    }
  }

  /** One step may fail and the next succeed; what fails twice in the same way would do so up to two hundred times. */
  private falhou(erro: string): boolean {
    const repetida = this.erros.has(erro)
    this.erros.add(erro)
    return !repetida
  }

  private guardar(leads: readonly Lead[]): void {
    const { exige, obriga } = this.pedido
    const ficam = leads.filter(lead => passaNoObrigatorio(lead, obriga, false) && passaNoFiltro(lead, exige))
    this.filtrados += leads.length - ficam.length
    this.achados.push(...ficam)
  }

  private async pesquisar(): Promise<void> {
    const { campos, achados: leads } = this
    if (!campos.length || !leads.length) return
    const pesquisados = await enriquecer(this.meios.ia!, {
      leads,
      campos,
      aoAndar: (feitos, total) =>
        this.dizer('pesquisando', { detalhe: `pesquisando ${Math.min(feitos + 1, total)} de ${total}` }),
    })
    this.tokens = somar(this.tokens, pesquisados.gasto)
    for (const erro of pesquisados.erros) this.erros.add(erro)
    this.achados = pesquisados.leads.filter(lead => passaNoObrigatorio(lead, this.pedido.obriga, true))
    this.filtrados += leads.length - this.achados.length
  }

  private dizer(fase: ProgressoDaBusca['fase'], mais: Partial<ProgressoDaBusca> = {}): void {
    const { feitos, total } = this
    const pin = this.pedido.pins.length - 1
    this.aoAndar({ fase, pin, nicho: '', feitos, total, achados: this.achados.length, detalhe: '', ...mais })
  }

  private resultado(novos: number, repetidos: number): ResultadoDaBusca {
    const { filtrados, requisicoes, tokens } = this
    const contas = { novos, repetidos, filtrados, requisicoes, tokens, erros: [...this.erros] }
    return { ok: !contas.erros.length || novos > 0, ...contas, resumo: montarResumo(contas) }
  }
}
