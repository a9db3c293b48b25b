// The file with the base of leads. It may have 35 MB, and to read or write it takes half a second of a thread's time: a thread of
// its own gives that (`arquivoNoFio.ts`), and learns only what has changed.
import { createHash } from 'node:crypto'
import { mapa, ou, uteis } from '../../../shared/leitores'
import type { Lead } from '../../../shared/registros/scrapper'
import { Arquivo, type Formato, json, type Mudanca, naFila } from '../../base/disco/disco'
import { contarIlegivel, contarSeCheio } from '../../base/disco/recados'
import { programa } from '../../base/processos/raiz'
import { Trabalhador } from '../../base/processos/trabalhador'
import type { ArquivoNoFio } from './arquivoNoFio'

/** What leads from older files may lack. */
const PADROES: Partial<Lead> = {
  siteScan: null,
  analise: null,
  enriquecido: [],
  email: '',
  facebook: '',
  responsavel: '',
  resumo: '',
  instagram: '',
  abordagem: '',
  temInstagram: false,
}

function completar(lido: unknown): Lead | undefined {
  const cru = mapa(lido)
  if (typeof cru?.id !== 'string' || typeof cru.nome !== 'string') return undefined
  const faltam = Object.entries(PADROES).filter(([campo]) => cru[campo] == null)
  // A lead that lacks nothing takes no second place in memory.
  return (faltam.length ? { ...cru, ...Object.fromEntries(faltam) } : cru) as unknown as Lead
}

const FORMATO = json<Lead[]>(ou([], uteis(completar)), { recuo: 0 })

/** The file, and which content it had when it was last read or written here; "" when there was none. */
export function abrirArquivo(caminho: string) {
  let versao = ''
  const versaoDe = (bytes: Uint8Array) => createHash('sha1').update(bytes).digest('base64')
  const formato: Formato<Lead[]> = {
    ler(bytes) {
      versao = bytes ? versaoDe(bytes) : ''
      const { valor, escrever } = FORMATO.ler(bytes)
      return {
        valor,
        escrever(novo) {
          const conteudo = Buffer.from(escrever(novo))
          versao = versaoDe(conteudo)
          return conteudo
        },
      }
    },
  }
  return { arquivo: new Arquivo(caminho, formato, { copiaAnterior: true }), versao: () => versao }
}

/** A list as it follows from an earlier one: stretches of that, from one place up to another, and new leads. */
export type Trecho = [de: number, ate: number] | Lead

export function diferenca(antes: readonly Lead[], depois: readonly Lead[]): Trecho[] {
  const lugares = new Map(antes.map((lead, lugar) => [lead, lugar]))
  const trechos: Trecho[] = []
  for (const lead of depois) {
    const lugar = lugares.get(lead)
    const ultimo = trechos.at(-1)
    if (lugar === undefined) trechos.push(lead)
    else if (Array.isArray(ultimo) && ultimo[1] === lugar) ultimo[1] += 1
    else trechos.push([lugar, lugar + 1])
  }
  return trechos
}

export const refazer = (antes: readonly Lead[], trechos: readonly Trecho[]): Lead[] =>
  trechos.flatMap(trecho => (Array.isArray(trecho) ? antes.slice(...trecho) : trecho))

/** So many leads arrive at once, since whatever arrives holds up the rest. */
const POR_VEZ = 1_000

const fio = new Trabalhador<ArquivoNoFio>(programa('leads.js'), null)

/** For `Lembrado`, which keeps the leads in memory. */
export class ArquivoDeLeads {
  private readonly aqui
  /** The content that memory knows. */
  private versao = ''

  constructor(readonly caminho: string) {
    this.aqui = abrirArquivo(caminho)
  }

  ler(): Promise<Lead[]> {
    return naFila(this.caminho, async () => {
      const { quantos, versao, ilegiveis } = await fio.chamar('ler', [this.caminho])
      for (const { guardado, copia } of ilegiveis) contarIlegivel(guardado, copia)
      const leads: Lead[] = []
      while (leads.length < quantos)
        leads.push(...JSON.parse(await fio.chamar('lidos', [leads.length, leads.length + POR_VEZ])))
      this.versao = versao
      return leads
    })
  }

  async trocar(muda: Mudanca<Lead[]>, guardado: Lead[] = []): Promise<Lead[]> {
    const novo = muda(guardado)
    if (novo === guardado) return novo
    const trechos = diferenca(guardado, novo)
    const versao = await fio.chamar('mudar', [this.caminho, this.versao, trechos]).catch(erro => {
      contarSeCheio(erro)
      throw erro
    })
    if (versao !== null) {
      this.versao = versao
      return novo
    }
    // Another run of the application has written there, or the file is damaged or gone. That is rare enough to do it here.
    const { arquivo, versao: deAgora } = this.aqui
    const feito = await arquivo.trocar(muda, guardado)
    this.versao = deAgora()
    return feito
  }
}
