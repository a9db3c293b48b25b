// The data folder: what the application keeps on this machine, beside what lies in the sites themselves. Whoever stores
// something there gives it a line in this table and asks `emDados` for its path.
import { join } from 'node:path'

/** The names stay as they are: people's data folders have them. */
const LUGARES = {
  ajustes: 'ajustes.json',
  tema: 'prefs.json',
  layout: 'layout.json',
  // Electron and our own desktop layer can't read what the other has encrypted, and people come to run both.
  segredosDoElectron: 'secrets.v1.bin',
  segredosDaCamada: 'secrets.camada.v1.bin',

  sites: 'projects.json',
  projetos: 'projetos',
  logos: 'logos',
  conversas: 'historico',
  uso: 'uso',
  lugaresNosHosts: 'no-ar.json',

  baixados: 'biblioteca/baixados.json',
  kits: 'biblioteca/brand-kits.json',
  blocos: 'biblioteca/blocos.json',
  arquivosDosBlocos: 'biblioteca/arquivos',

  skills: 'skills',
  skillsAtivas: 'skills/estado.json',
  skillsSemeadas: 'skills/semeadas.json',
  conexoesAtivas: 'conexoes-ativas.json',
  conexoesBaixadas: 'skills/mcp-baixados.json',
  pacotesDeConexoes: 'mcp-servers',
  autorizacoesDeConexoes: 'mcp-autorizacoes',
  dadosDeConexoes: 'mcp-dados',
  custosDeConexoes: 'mcp-custos.json',
  indiceDeSkills: 'catalogo/skills-indice.json',
  estadoDoIndiceDeSkills: 'catalogo/skills-estado.json',
  logosDoCatalogo: 'catalogo/logos',
  reposDoGithub: 'catalogo/repos-github.json',
  indiceDePecas: 'mercado/mercado-assets.json',
  estadoDoIndiceDePecas: 'mercado/mercado-assets-estado.json',
  indiceDeModelos: 'mercado/mercado-modelos.json',
  estadoDoIndiceDeModelos: 'mercado/mercado-modelos-estado.json',
  modelosBaixados: 'mercado/pacotes/modelo',
  herosDoCatalogo: 'catalogo/heros',
  tresd: 'tresd',
  modelosDoEstudio: 'modelos-estudio',
  leads: 'scrapper/leads.json',
  campanha: 'scrapper/campanha.json',
  moldeDaMensagem: 'scrapper/molde.json',
  cotaDoMapa: 'scrapper/cota.json',
  lugaresDoMapa: 'scrapper/lugares.json',
  fotosDosLeads: 'scrapper/heros',
  imagensDoMapa: 'scrapper/mapa',

  processos: 'processos.json',
  programasDoNpm: 'npm-global',
} as const

/** Until start-up has named the folder, it is one that no system can have: nothing is found there, and nothing stored. */
let dados = { pasta: '\0' }

/** Start-up calls this before anything else is stored or read. */
export function usarPastaDeDados(pasta: string): void {
  dados = { pasta }
}

export const pastaDeDados = (): string => dados.pasta

export const emDados = (lugar: keyof typeof LUGARES): string => join(dados.pasta, LUGARES[lugar])

/**
 * What a store keeps in memory of the data folder: made when it is first asked for, and anew for each folder.
 */
export function porPasta<T>(fazer: () => T): () => T {
  let feito: { de: typeof dados; valor: T } | undefined
  return () => {
    if (feito?.de !== dados) feito = { de: dados, valor: fazer() }
    return feito.valor
  }
}
