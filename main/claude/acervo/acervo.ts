// The shared memory of all sites: a folder of Markdown that tells the agent of any site what was made on this machine
// before. Each time, the whole folder is written anew from the sites' own files.
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { andar } from '../../base/disco/arvore'
import { emDados } from '../../base/disco/dados'
import { apagarTudo, poucaPaciencia, substituir } from '../../base/disco/disco'
import { ler } from '../../site/memoria/memoria'
import { nomeDePasta, PASTA_ACERVO } from '../../site/projetos/pastas'
import { lerArquivosDoSite, lerPagina, principais } from './lerSite'
import { detectarRecursos, type Recurso } from './recursos'
import { montarCatalogo, montarLeia, montarResumo, type ProjetoParaAcervo, type SiteNoAcervo } from './textos'

export const SUBPASTA_SITES = 'sites'
export const CATALOGO_DE_RECURSOS = 'features.md'

export const caminhoDoAcervo = (): string => join(emDados('projetos'), PASTA_ACERVO)

export const ehResumo = (nome: string): boolean => nome.endsWith('.md')

/** Two sites may have the same name, and some systems take "Loja.md" and "loja.md" for one file. */
function arquivoLivre(nome: string, sites: readonly SiteNoAcervo[]): string {
  const base = nomeDePasta(nome)
  const tomados = new Set(sites.map(({ arquivo }) => arquivo.toLowerCase()))
  let arquivo = `${base}.md`
  for (let i = 2; tomados.has(arquivo.toLowerCase()); i += 1) arquivo = `${base} (${i}).md`
  return arquivo
}

/** The summary is put into one text right away: titles that are cut from the pages would keep all the pages in memory. */
async function prepararSite(projeto: ProjetoParaAcervo, arquivo: string) {
  const usa = new Set<Recurso>()
  const paginas = []
  for await (const lido of lerArquivosDoSite(projeto.realRoot)) {
    detectarRecursos(lido.texto, usa)
    const pagina = lerPagina(lido)
    if (pagina) paginas.push(pagina)
  }
  const memoria = (await ler(projeto.pasta)) ?? ''
  return {
    nome: projeto.nome,
    arquivo,
    usa,
    resumo: montarResumo(projeto, memoria, principais(paginas), usa),
  }
}

/** Writes the whole folder anew. */
export async function montarAcervo(projetos: readonly ProjetoParaAcervo[]): Promise<void> {
  const pasta = caminhoDoAcervo()
  const pastaDeSites = join(pasta, SUBPASTA_SITES)
  await mkdir(pastaDeSites, { recursive: true })
  const sites: Awaited<ReturnType<typeof prepararSite>>[] = []
  for (const projeto of projetos) sites.push(await prepararSite(projeto, arquivoLivre(projeto.nome, sites)))

  const atuais = new Set(sites.map(({ arquivo }) => arquivo))
  for await (const { nome, caminho, tipo } of andar(pastaDeSites, { fundo: 0 }))
    if (tipo === 'arquivo' && ehResumo(nome) && !atuais.has(nome)) await apagarTudo(caminho)
  for (const { arquivo, resumo } of sites) await substituir(join(pastaDeSites, arquivo), resumo)
  await substituir(join(pasta, CATALOGO_DE_RECURSOS), montarCatalogo(sites))
  await substituir(join(pasta, 'LEIA.md'), montarLeia(sites))
}

export const apagarAcervo = (): Promise<void> => apagarTudo(caminhoDoAcervo(), poucaPaciencia())
