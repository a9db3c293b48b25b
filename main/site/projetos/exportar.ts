// Takes a site out of the application: its files as they are in the working copy, and nothing of the application's own.
import { lstat, mkdir, realpath, rm } from 'node:fs/promises'
import { basename, dirname, join, resolve } from 'node:path'
import type { Resposta } from '../../../shared/contrato'
import { ou, texto, uteis } from '../../../shared/leitores'
import { andar, copiarArquivo, DE_GERENCIADORES, PASTA_NA_COPIA } from '../../base/disco/arvore'
import { comBarras, estaEm, realpathOuMesmo } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { DENIED_FILES, DENIED_SUBTREES } from '../../base/security/paths'
import { marcasDe } from './mudancas'
import { essenciaisDaCopia } from './pastas'

const NUNCA = new Set([
  ...[...DENIED_SUBTREES, ...DENIED_FILES],
  ...['node_modules', PASTA_NA_COPIA, ...DE_GERENCIADORES],
])

const DE_UM_SITE = 'essa pasta já faz parte do site ou de outro. escolha outra para salvar os arquivos'

const MAX_ARQUIVOS = 5_000
const MAX_BYTES = 512 * 1024 * 1024

/** Where a folder is, or will be once it is made, whatever links lead there. */
async function lugarReal(pasta: string): Promise<string> {
  const pai = dirname(pasta)
  return realpath(pasta).catch(async () =>
    pai === pasta ? pasta : join(await lugarReal(pai), basename(pasta)),
  )
}

/**
 * Whether a folder is the site's or another one's. In its working copy, an export would copy itself without end; elsewhere
 * among the sites it would write over a project memory, the settings or what is published.
 */
async function ehDeUmSite(realRoot: string, lugar: string): Promise<boolean> {
  return estaEm(lugar, dirname(realRoot)) || estaEm(lugar, await realpathOuMesmo(emDados('projetos')))
}

/** Where this site was exported to before: only there may its files be replaced. */
const destinosDe = (realRoot: string) =>
  new Arquivo(
    join(essenciaisDaCopia(realRoot), 'exportacoes.json'),
    json(ou([], uteis(texto)), { fim: '\n' }),
  )

/**
 * The first file or folder of the site whose place is taken. Where the site was exported to before, that is only a folder
 * in the place of a file, or a file in that of a folder.
 */
async function primeiroOcupado(realRoot: string, pasta: string, conhecida: boolean): Promise<string | null> {
  for await (const { rel, tipo } of andar(realRoot, { pular: NUNCA })) {
    const la = tipo !== 'atalho' && (await lstat(join(pasta, rel)).catch(() => null))
    if (la && (tipo === 'pasta' ? !la.isDirectory() : !conhecida || la.isDirectory())) return rel
  }
  return null
}

/** How often a site is copied that changes meanwhile. */
const VEZES = 3

/** Never throws. What was copied before a refusal stays. */
export async function exportarProjeto(
  realRoot: string,
  destino: string,
): Promise<Resposta<'PROJECTS_EXPORTAR'>> {
  const raiz = resolve(destino)
  let arquivos = 0
  let bytes = 0
  const recusa = (motivo: string) => ({ ok: false, motivo, arquivos, bytes }) as const
  const copiados = new Set<string>()
  const copiar = async () => {
    arquivos = 0
    bytes = 0
    const sobram = new Set(copiados)
    for await (const { rel, caminho, tipo } of andar(realRoot, { pular: NUNCA, exigente: true })) {
      if (tipo === 'atalho') continue
      const para = join(raiz, rel)
      if (tipo === 'pasta') {
        await mkdir(para, { recursive: true })
        continue
      }
      arquivos += 1
      bytes += (await lstat(caminho)).size
      if (arquivos > MAX_ARQUIVOS) throw new Error('a pasta tem arquivos demais para exportar')
      if (bytes > MAX_BYTES) throw new Error('a pasta é grande demais para exportar')
      await copiarArquivo(caminho, para)
      copiados.add(rel)
      sobram.delete(rel)
    }
    for (const rel of sobram) await rm(join(raiz, rel), { force: true })
  }
  try {
    const lugar = await lugarReal(raiz)
    if (await ehDeUmSite(realRoot, lugar)) return recusa(DE_UM_SITE)
    const destinos = destinosDe(realRoot)
    const conhecida = (await destinos.ler()).includes(comBarras(lugar))
    const ocupado = await primeiroOcupado(realRoot, lugar, conhecida)
    if (ocupado) return recusa(`essa pasta já tem "${ocupado}", que o site também tem. escolha uma vazia`)
    if (!conhecida) await destinos.mudar(conhecidos => [...conhecidos, comBarras(lugar)])
    await mkdir(raiz, { recursive: true })
    // The agent may be at work, and half of what it changes would be of no use to anybody.
    for (let vez = 0; vez < VEZES; vez++) {
      const antes = await marcasDe(realRoot, NUNCA)
      const falha = await copiar().catch(erro => erro)
      if (antes !== (await marcasDe(realRoot, NUNCA))) continue
      if (falha) throw falha
      return { ok: true, arquivos, bytes }
    }
    return recusa('o site mudou enquanto era copiado. espere a mudança terminar e salve de novo')
  } catch (erro) {
    return recusa((erro instanceof Error && erro.message) || 'falhou')
  }
}
