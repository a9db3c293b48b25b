// Site templates on this machine, each in a folder named by its id. The folder is what says that one was downloaded: it is there
// whole or not at all.
import { join } from 'node:path'
import { idDaComunidade } from '../../../shared/esquemas/biblioteca'
import { recusa } from '../../../shared/registros/resultado'
import type { DownloadDeTemplate, Motor, TemplateDeSite } from '../../../shared/registros/templates'
import { andar, DE_GERENCIADORES } from '../../base/disco/arvore'
import { emDados, porPasta } from '../../base/disco/dados'
import { apagarTudo } from '../../base/disco/disco'
import { limparParciais, porInteira } from '../../base/disco/pastaInteira'
import { TETO_PACOTE } from '../../base/pacotes/admissao'
import { extrairZip } from '../../base/pacotes/zip'
import { emComum } from '../../base/processos/vagas'
import { baixar, RedeRecusada } from '../../base/rede/rede'
import { examinar } from '../../site/servidor/exame'
import { ehLugar, urlDoZip } from './repos'

const PRAZO_MS = 180_000

const pastaDe = (id: string) => join(emDados('modelosBaixados'), id)

/**
 * The ids of the downloaded templates. A folder that the person has emptied doesn't count, nor one whose
 * download never ended.
 */
export async function templatesNoDisco(): Promise<string[]> {
  const ids = new Set<string>()
  const passeio = { fundo: 1, pular: new Set(DE_GERENCIADORES) }
  for await (const { rel } of andar(emDados('modelosBaixados'), passeio)) {
    const [id, arquivo] = rel.split('/')
    if (arquivo && idDaComunidade(id)) ids.add(id!)
  }
  return [...ids]
}

const motores = porPasta(() => new Map<string, Promise<Motor>>())

/**
 * What it takes to run a downloaded template, as its files say. One that can't be read counts as `outro`, so
 * that it doesn't hide the others.
 */
export async function motorDoBaixado(id: string): Promise<Motor> {
  const achado =
    motores().get(id) ??
    examinar(pastaDe(id)).then(
      ({ motor }) => motor,
      (): Motor => 'outro',
    )
  motores().set(id, achado)
  return achado
}

export const pastaDoTemplateBaixado = async (id: string): Promise<string | null> =>
  (await templatesNoDisco()).includes(id) ? pastaDe(id) : null

/** Removes, once in a run, what is left of downloads that never ended. */
const limparRestos = porPasta(() => limparParciais(emDados('modelosBaixados')))

/** An archive that came and is of no use. The message is meant for the person. */
class PacoteRecusado extends Error {}

async function trazer({ id, repo, ramo }: TemplateDeSite): Promise<DownloadDeTemplate> {
  const pasta = pastaDe(id)
  void limparRestos().catch(() => {})
  try {
    const { bytes } = await baixar(urlDoZip(repo, ramo), { tetoBytes: TETO_PACOTE, timeoutMs: PRAZO_MS })
    const { arquivos, pulados } = await porInteira(pasta, async parcial => {
      const extraido = await extrairZip(bytes, parcial)
      if (!extraido.ok) throw new PacoteRecusado(extraido.motivo)
      // An earlier download stays until there is a new one to take its place.
      await apagarTudo(pasta)
      return extraido
    })
    motores().delete(id)
    return { ok: true, arquivos: arquivos.length, motor: await motorDoBaixado(id), pulados }
  } catch (erro) {
    if (erro instanceof RedeRecusada) return recusa(`não deu para baixar: ${erro.message}`)
    if (erro instanceof PacoteRecusado) return recusa(erro.message)
    throw erro
  }
}

const juntos = emComum<DownloadDeTemplate>()

export async function baixarTemplate(template: TemplateDeSite): Promise<DownloadDeTemplate> {
  const { id, repo, ramo } = template
  if (!idDaComunidade(id)) return recusa('identificador inválido')
  if (!ehLugar(repo, ramo)) return recusa('não deu para baixar')
  return juntos(id, () => trazer(template))
}
