// What the sites of leads look like, as their visitors see them. The pictures stay on this machine: who comes back to a lead
// sees them at once.
import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PrintDoSite } from '../../../shared/registros/scrapper'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import type { Bitmap } from '../../aplicativo/vistas/foto'
import { emDados } from '../../base/disco/dados'
import { substituir } from '../../base/disco/disco'
import { vagas } from '../../base/processos/vagas'
import { umaVez } from '../../base/rede/umaVez'
import { paraJpeg } from '../../site/fotos/imagens'
import { enderecoDoSite } from './endereco'

type Tela = 'desktop' | 'celular'

const QUALIDADE = 72

/** `endereco` is the one that was opened, wherever it led. */
function arquivoDaFoto(endereco: string, tela: Tela): string {
  const nome = createHash('sha256').update(endereco).digest('hex').slice(0, 32)
  return join(emDados('fotosDosLeads'), `${nome}${tela === 'celular' ? '.m' : ''}.jpg`)
}

/** Stores a picture, and answers whether it did. An analysis does without one when it fails. */
export async function guardarFoto(endereco: string, tela: Tela, foto: Bitmap | null): Promise<boolean> {
  const node = await findNodeRuntime()
  try {
    const jpeg = foto && node && (await paraJpeg(node, foto, QUALIDADE))
    return !!jpeg && (await substituir(arquivoDaFoto(endereco, tela), Buffer.from(jpeg, 'base64')))
  } catch {
    return false
  }
}

async function ler(endereco: string, tela: Tela): Promise<string | null> {
  const dados = await readFile(arquivoDaFoto(endereco, tela), 'base64').catch(() => null)
  return dados && `data:image/jpeg;base64,${dados}`
}

/** The picture that the analysis took of the site on a phone; null without an analysis. */
export async function fotoNoCelular(site: string): Promise<PrintDoSite | null> {
  const endereco = enderecoDoSite(site)
  const imagem = endereco && (await ler(endereco, 'celular'))
  return imagem ? { imagem, deCache: true } : null
}

/** Whoever looks through the board may ask for many pictures in a row. */
const comVaga = vagas(4)
/** How long a site that didn't open isn't tried again. */
const VALIDADE_DA_FALHA_MS = 60_000

/** The stored picture of a site on a computer, or else a new one. */
export async function fotoDoSite(site: string): Promise<PrintDoSite | null> {
  const endereco = enderecoDoSite(site)
  if (!endereco) return null
  let deCache = true
  const tirar = async () => {
    deCache = false
    const { olhar } = await import('./visita')
    return guardarFoto(endereco, 'desktop', await comVaga(() => olhar(endereco)))
  }
  const chave = arquivoDaFoto(endereco, 'desktop')
  const imagem = await umaVez(chave, () => ler(endereco, 'desktop'), tirar, VALIDADE_DA_FALHA_MS)
  return imagem === null ? null : { imagem, deCache }
}
