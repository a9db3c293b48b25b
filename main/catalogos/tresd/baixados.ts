// The folder of downloaded models, in which each has one of its own.
import { mkdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { comHifens } from '../../../shared/letras'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import type { Baixado3D } from '../../../shared/registros/tresd'
import { andar, arquivosEm, copiarParaNova, DE_GERENCIADORES } from '../../base/disco/arvore'
import { existe } from '../../base/disco/caminhos'
import { emDados, porPasta } from '../../base/disco/dados'
import { apagarTudo, mover } from '../../base/disco/disco'
import { limparParciais, PARCIAL, porInteira } from '../../base/disco/pastaInteira'
import { redact } from '../../base/security/redact'
import { nomeDePasta } from '../../site/projetos/pastas'
import { CREDITO, FONTE, nomeNoCredito } from './creditos'

/** Told how many bytes of a model there are so far, and how many there will be; 0 while nobody knows. */
export type Andamento = (bytes: number, total: number) => void

/** A model's name in the form that it has in addresses. */
export const emEndereco = (nome: string): string => nomeDePasta(comHifens(nome) || 'modelo')

/** Removes, once in a run, what is left of downloads that never ended. */
const limparRestos = porPasta(() => limparParciais(emDados('tresd')))

/**
 * Has a model's folder filled beside its place and moves it there, so that it's there whole or not at all.
 * Files that the person has added to an earlier download stay.
 */
export async function guardarObjeto<T>(id: string, encher: (pasta: string) => Promise<T>): Promise<T> {
  const pasta = join(emDados('tresd'), id)
  const antiga = `${pasta}.antes${PARCIAL}`
  void limparRestos().catch(() => {})
  try {
    const feito = await porInteira(pasta, async parcial => {
      await mkdir(parcial, { recursive: true })
      const novo = await encher(parcial)
      if (!(await existe(pasta))) return novo
      for (const rel of await arquivosEm(pasta, []))
        if (!(await existe(join(parcial, rel)))) await copiarParaNova(join(pasta, rel), join(parcial, rel))
      await mover(pasta, antiga)
      return novo
    })
    await apagarTudo(antiga).catch(() => {})
    return feito
  } catch (erro) {
    if (await existe(antiga)) await mover(antiga, pasta)
    throw erro
  }
}

/** The answer when files can't be written: the disk is full, or another program has the folder. */
export function naoGravou(erro: unknown): Resultado<never> {
  console.error(`[tresd] ${redact(erro)}`)
  return recusa('não deu para gravar o arquivo')
}

const ler = (...partes: string[]) => readFile(join(...partes), 'utf8').catch(() => '')

async function lerBaixado(id: string): Promise<Baixado3D | null> {
  const pasta = join(emDados('tresd'), id)
  let [arquivos, bytes] = [0, 0]
  for await (const { caminho, tipo } of andar(pasta, { pular: new Set(DE_GERENCIADORES) })) {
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
    // The folder of a model of Sketchfab is named by a number, so the name comes from the credit.
    nome: nomeNoCredito(credito) || id.replace(/[_-]+/g, ' '),
    arquivos,
    bytes,
    fonte: fonte.includes('polyhaven') ? 'polyhaven' : credito ? 'sketchfab' : 'desconhecida',
  }
}

/** The downloaded models. Read anew each time, as people also tidy up the folder by hand. */
export async function listarBaixados3D(): Promise<Baixado3D[]> {
  const ids: string[] = []
  for await (const { nome, tipo } of andar(emDados('tresd'), { fundo: 0 }))
    if (tipo === 'pasta' && !nome.endsWith(PARCIAL)) ids.push(nome)
  const { compare } = new Intl.Collator('pt-BR')
  const lidos = await Promise.all(ids.map(lerBaixado))
  return lidos.filter(baixado => baixado !== null).sort((a, b) => compare(a.nome, b.nome))
}
