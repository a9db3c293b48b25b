// The program that holds the index of public skills: it reads, searches and writes tens of thousands of records.
import { gunzipSync } from 'node:zlib'
import type { PrateleiraDeSkills } from '../../../shared/registros/skills'
import { atender } from '../../base/processos/trabalhador'
import { IndiceLocal, lerJson } from '../comum/indiceLocal'
import { cartaoDaSkill } from './cartaoDaSkill'
import { contagensDe } from './contagens'
import { lerFragmento, lerIndice, MAX_INDICE, ordenar, type SkillIndexada } from './indexar'
import { PRATELEIRAS } from './prateleiras'
import { buscar, type Criterios, daPrateleira, procuraveis } from './procurar'

const TETO_DESCOMPRIMIDO = 16 * 1024 * 1024

const indice = new IndiceLocal(lerIndice, procuraveis)
/** What a download that is under way has brought so far, and in how many fragments. */
let chegadas: SkillIndexada[] = []
let fragmentos = 0

const servicos = {
  async buscar(criterios: Criterios) {
    const { itens, total } = buscar(await indice.pronto(), criterios)
    return { itens: itens.map(cartaoDaSkill), total }
  },

  async prateleiras(soLivres: boolean): Promise<PrateleiraDeSkills[]> {
    const skills = await indice.pronto()
    return PRATELEIRAS.map(prateleira => ({
      id: prateleira.id,
      nome: prateleira.nome,
      nota: prateleira.nota,
      itens: daPrateleira(skills, prateleira, soLivres).map(cartaoDaSkill),
    })).filter(({ itens }) => itens.length)
  },

  async contar() {
    return contagensDe((await indice.pronto()).map(({ skill }) => skill))
  },

  /** Before a download, and after one that came to nothing. */
  esquecerChegadas() {
    chegadas = []
    fragmentos = 0
  },

  /** Adds a fragment of the registry; answers how many skills have come so far. */
  somar(bytes: Uint8Array, comprimido: boolean): number {
    const inteiro = comprimido ? gunzipSync(bytes, { maxOutputLength: TETO_DESCOMPRIMIDO }) : bytes
    for (const skill of lerFragmento(lerJson(inteiro))) chegadas.push(skill)
    fragmentos += 1
    // Keeps memory within bounds, whatever a registry sends.
    if (chegadas.length > 5 * MAX_INDICE) chegadas = ordenar(chegadas)
    return chegadas.length
  },

  /**
   * Makes what has come the new index. Fails when fragments are missing, which an earlier thread has taken
   * along when it broke down.
   */
  async concluir(esperados: number) {
    if (fragmentos !== esperados) throw new Error('parte do catálogo se perdeu')
    const skills = ordenar(chegadas)
    chegadas = []
    await indice.trocar(skills)
    return { guardadas: skills.length, livres: skills.filter(({ livre }) => livre).length }
  },
}

export type Indice = typeof servicos

atender(servicos)
