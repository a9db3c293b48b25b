// The folder of downloaded models, in which each has one of its own.
import { mkdir, readFile, stat } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { comHifens } from '../../shared/letras'
import type { Baixado3D } from '../../shared/registros/tresd'
import { andar, arquivosEm } from '../disco/arvore'
import { emDados, porPasta } from '../disco/dados'
import { apagarTudo, mover } from '../disco/disco'
import { limparParciais, PARCIAL } from '../disco/inteira'
import { nomeDePasta } from '../projetos/pastas'
import { CREDITO, FONTE, nomeNoCredito } from './creditos'

/** What a model is called where its name stands in addresses. */
export const emEndereco = (nome: string): string => nomeDePasta(comHifens(nome) || 'modelo')

/** What was left of downloads that another run never ended, once. */
const limparRestos = porPasta(() => limparParciais(emDados('tresd')))

/**
 * Has a model's folder filled beside its place, so that a download that fails leaves nothing. Then each file takes the place of
 * an earlier one of its name; whatever else lies there stays.
 */
export async function guardarModelo<T>(id: string, encher: (pasta: string) => Promise<T>): Promise<T> {
  const pasta = join(emDados('tresd'), id)
  const parcial = pasta + PARCIAL
  void limparRestos().catch(() => {})
  await apagarTudo(parcial)
  try {
    await mkdir(parcial, { recursive: true })
    const feito = await encher(parcial)
    for (const rel of await arquivosEm(parcial, [])) {
      await mkdir(dirname(join(pasta, rel)), { recursive: true })
      await mover(join(parcial, rel), join(pasta, rel))
    }
    return feito
  } finally {
    await apagarTudo(parcial).catch(() => {})
  }
}

const ler = (...partes: string[]) => readFile(join(...partes), 'utf8').catch(() => '')

async function lerBaixado(id: string): Promise<Baixado3D | null> {
  const pasta = join(emDados('tresd'), id)
  let [arquivos, bytes] = [0, 0]
  for await (const { caminho, tipo } of andar(pasta)) {
    if (tipo === 'pasta') continue
    arquivos += 1
    bytes += await stat(caminho).then(
      ({ size }) => size,
      () => 0,
    )
  }
  if (!arquivos) return null
  const [credito, fonte] = await Promise.all([ler(pasta, CREDITO), ler(pasta, FONTE)])
  return {
    id,
    // The folder of a model of Sketchfab has a number for a name.
    nome: nomeNoCredito(credito) || id.replace(/[_-]+/g, ' '),
    arquivos,
    bytes,
    fonte: fonte.includes('polyhaven') ? 'polyhaven' : credito ? 'sketchfab' : 'desconhecida',
  }
}

/** Read anew each time: people tidy up by hand. */
export async function listarBaixados3D(): Promise<Baixado3D[]> {
  const ids: string[] = []
  for await (const { nome, tipo } of andar(emDados('tresd'), { fundo: 0 }))
    if (tipo === 'pasta' && !nome.endsWith(PARCIAL)) ids.push(nome)
  const { compare } = new Intl.Collator('pt-BR')
  const lidos = await Promise.all(ids.map(lerBaixado))
  return lidos.filter(baixado => baixado !== null).sort((a, b) => compare(a.nome, b.nome))
}
