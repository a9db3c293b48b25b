// Models of Poly Haven on their way to this machine, or only to the screen. Each is a glTF file and a handful of others that it
// names: its shape, and the pictures on it.
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { Envio, Resposta } from '../../../../shared/contrato'
import { lerContagem, mapa, padrao, texto } from '../../../../shared/leitores'
import { recusa } from '../../../../shared/registros/resultado'
import type { ArquivoDe3D } from '../../../../shared/registros/tresd'
import { emComum } from '../../../base/processos/vagas'
import { ENDERECOS } from '../../../base/rede/enderecos'
import { baixar, baixarJson, RedeRecusada } from '../../../base/rede/rede'
import { type Andamento, guardarObjeto, naoGravou } from '../baixados'
import { FONTE, fonte } from '../creditos'
import { ehDoObjeto } from '../partes'
import { DO_POLY_HAVEN } from './buscarAbertos'

type Baixado = Resposta<'TRESD_BAIXAR_ABERTO'>
type Visto = Resposta<'TRESD_VER_ABERTO'>
type Resolucao = NonNullable<Envio<'TRESD_BAIXAR_ABERTO'>['resolucao']>

const DE_UM_ARQUIVO = { ...DO_POLY_HAVEN, tetoBytes: 80 * 1024 ** 2, timeoutMs: 60_000 }

interface ArquivoAberto {
  rel: string
  url: string
  bytes: number
}

/**
 * The path of a file beside the main one. It may not lead out of the folder, and has to be valid on any
 * system.
 */
const lerCaminho = padrao(/^(?!.*\.\.)[A-Za-z\d][\w./-]{0,159}$/)

function lerArquivo(rel: string, valor: unknown): ArquivoAberto | null {
  const { url, size } = mapa(valor) ?? {}
  const endereco = texto(url) ?? ''
  const serve = lerCaminho(rel) && ehDoObjeto(rel) && endereco.startsWith(`${ENDERECOS.polyHavenArquivos}/`)
  return serve ? { rel, url: endereco, bytes: lerContagem(size) } : null
}

/** A model's files, the main one first. None at all when one of them can't be had, as the model wouldn't open. */
async function arquivosDe(id: string, resolucao: Resolucao): Promise<ArquivoAberto[]> {
  const lista = mapa(await baixarJson(`${ENDERECOS.polyHavenApi}/files/${id}`, DO_POLY_HAVEN))
  const resolucoes = mapa(lista?.gltf) ?? {}
  const principal = mapa(mapa(resolucoes[resolucao] ?? Object.values(resolucoes).at(-1))?.gltf)
  const aoLado = Object.entries(mapa(principal?.include) ?? {})
  const arquivos = [
    lerArquivo(`${id}.gltf`, principal),
    ...aoLado.map(([rel, valor]) => lerArquivo(rel.replaceAll('\\', '/'), valor)),
  ]
  return arquivos.every(arquivo => arquivo !== null) ? arquivos : []
}

async function* trazer(lista: readonly ArquivoAberto[], avisar: Andamento): AsyncGenerator<ArquivoDe3D> {
  const total = lista.every(({ bytes }) => bytes) ? lista.reduce((soma, { bytes }) => soma + bytes, 0) : 0
  let antes = 0
  for (const { rel, url } of lista) {
    const aoChegar = (bytes: number) => avisar(antes + bytes, total)
    const { bytes } = await baixar(url, { ...DE_UM_ARQUIVO, aoChegar })
    antes += bytes.length
    yield { rel, bytes }
  }
}

/** The answer when the network is at fault; any other error is thrown on. */
function semRede(erro: unknown) {
  if (erro instanceof RedeRecusada) return recusa(`não deu para baixar: ${erro.message}`)
  throw erro
}

const SEM_ARQUIVOS = recusa('o acervo não devolveu arquivo nenhum')

async function trazerEGuardar(id: string, resolucao: Resolucao, avisar: Andamento): Promise<Baixado> {
  const lista = await arquivosDe(id, resolucao)
  if (!lista.length) return SEM_ARQUIVOS
  return guardarObjeto(id, async pasta => {
    let total = 0
    for await (const { rel, bytes } of trazer(lista, avisar)) {
      await mkdir(dirname(join(pasta, rel)), { recursive: true })
      await writeFile(join(pasta, rel), bytes)
      total += bytes.length
    }
    await writeFile(join(pasta, FONTE), fonte(id))
    return { ok: true, arquivos: lista.length, bytes: total }
  })
}

async function soTrazer(id: string, avisar: Andamento): Promise<Visto> {
  const arquivos: ArquivoDe3D[] = []
  for await (const arquivo of trazer(await arquivosDe(id, '1k'), avisar)) arquivos.push(arquivo)
  return arquivos.length ? { ok: true, arquivos } : SEM_ARQUIVOS
}

const baixando = emComum<Baixado>()
const vindo = emComum<Visto>()

export const doPolyHaven = (id: string, resolucao: Resolucao, avisar: Andamento): Promise<Baixado> =>
  baixando(id, () => trazerEGuardar(id, resolucao, avisar).catch(semRede).catch(naoGravou))

/** A model's files in the smallest size, to be looked at without keeping them. */
export const verAberto = (id: string, avisar: Andamento): Promise<Visto> =>
  vindo(id, () => soTrazer(id, avisar).catch(semRede))
