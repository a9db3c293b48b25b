// The program that holds the index of public skills, on a thread of its own: reading, searching and writing tens of thousands
// of records takes longer than a window may stand still.
import { workerData } from 'node:worker_threads'
import { gunzipSync } from 'node:zlib'
import type { PrateleiraDeSkills } from '../../../shared/registros/skills'
import { lerInteiro, substituir } from '../../base/disco/disco'
import { atender } from '../../base/processos/trabalhador'
import { paraView } from './apresentar'
import { contar } from './contagens'
import { lerFragmento, lerIndice, MAX_INDICE, ordenar, type SkillIndexada } from './indexar'
import { PRATELEIRAS } from './prateleiras'
import { buscar, type Criterios, daPrateleira, type Procuravel, procuraveis } from './procurar'

const ARQUIVO: string = workerData
const TETO_DESCOMPRIMIDO = 16 * 1024 * 1024

/** Read when somebody first asks, and kept. */
let lido: Promise<Procuravel[]> | undefined
/** What a download that is under way has brought so far, and in how many fragments. */
let chegadas: SkillIndexada[] = []
let fragmentos = 0

const lerJson = (bytes: Uint8Array): unknown => JSON.parse(new TextDecoder().decode(bytes))

async function lerArquivo(): Promise<Procuravel[]> {
  try {
    const bytes = await lerInteiro(ARQUIVO)
    return procuraveis(lerIndice(bytes && lerJson(bytes)))
  } catch {
    return []
  }
}

const indice = () => (lido ??= lerArquivo())

const servicos = {
  async buscar(criterios: Criterios) {
    const { itens, total } = buscar(await indice(), criterios)
    return { itens: itens.map(paraView), total }
  },

  async prateleiras(soLivres: boolean): Promise<PrateleiraDeSkills[]> {
    const skills = await indice()
    return PRATELEIRAS.map(prateleira => ({
      id: prateleira.id,
      nome: prateleira.nome,
      nota: prateleira.nota,
      itens: daPrateleira(skills, prateleira, soLivres).map(paraView),
    })).filter(({ itens }) => itens.length)
  },

  async contar() {
    return contar((await indice()).map(({ skill }) => skill))
  },

  /** Before a download, and after one that came to nothing. */
  esquecerChegadas() {
    chegadas = []
    fragmentos = 0
  },

  /** A fragment of the registry; answers how many skills have come so far. */
  somar(bytes: Uint8Array, comprimido: boolean): number {
    const inteiro = comprimido ? gunzipSync(bytes, { maxOutputLength: TETO_DESCOMPRIMIDO }) : bytes
    for (const skill of lerFragmento(lerJson(inteiro))) chegadas.push(skill)
    fragmentos += 1
    // More than that are never kept, whatever a registry sends.
    if (chegadas.length > 5 * MAX_INDICE) chegadas = ordenar(chegadas)
    return chegadas.length
  },

  /** Puts what has come in the place of the index, unless a thread that broke down has taken some of it along. */
  async concluir(esperados: number) {
    if (fragmentos !== esperados) throw new Error('parte do catálogo se perdeu')
    const skills = ordenar(chegadas)
    chegadas = []
    await substituir(ARQUIVO, JSON.stringify(skills))
    lido = Promise.resolve(procuraveis(skills))
    return { guardadas: skills.length, livres: skills.filter(({ livre }) => livre).length }
  },
}

export type Indice = typeof servicos

atender(servicos)
