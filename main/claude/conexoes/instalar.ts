// Switching a connector on for the first time: its package comes to this machine, and the server has to answer.
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { listarBaixadas } from './baixadas'
import { CATALOG } from './catalogo'
import type { LerChave } from './chaves'
import type { Conexao } from './conexoes'
import { cumprimentar } from './cumprimentar'
import type { Servidor } from './definicao'
import { desinstalar, instalar, jaInstalado, nomeDoPacote } from './pacotes'
import { buildServerConfig } from './servidores'

type Log = (texto: string) => void

/** Whether another connector runs from the same package, as all do that speak through the bridge. */
async function dividido({ id, ...servidor }: Servidor): Promise<boolean> {
  if (servidor.transport === 'http') return false
  const daqui = nomeDoPacote(servidor.pkg)
  const outras = [
    ...CATALOG,
    ...(await listarBaixadas()).map(({ id, pacote }) => ({ id, pkg: pacote ?? '' })),
  ]
  return outras.some(outra => outra.id !== id && nomeDoPacote(outra.pkg) === daqui)
}

export async function instalarPacote(spec: string, nome: string, log: Log): Promise<Resultado> {
  const node = await findNodeRuntime()
  if (!node) return recusa('node não encontrado nesta máquina')
  const motivo = await instalar(spec, nome, node, log)
  return motivo ? recusa(motivo) : { ok: true }
}

async function conferirQueSobe(conexao: Conexao, lerChave: LerChave, log: Log): Promise<Resultado> {
  const { id, name, envKeys } = conexao
  if (envKeys.length && !envKeys.some(variavel => lerChave(id, variavel))) {
    log(`[${name} instalado — falta a chave para conferir se ele sobe]\n`)
    return { ok: true }
  }
  const config = await buildServerConfig(conexao, lerChave)
  if (typeof config === 'string') return recusa(config)
  if (!('command' in config)) return { ok: true }
  const resposta = await cumprimentar(config)
  log(
    resposta.ok
      ? `[${name} respondeu: ${resposta.servidor}]\n`
      : `[${name} instalou mas não subiu]\n${resposta.motivo}\n`,
  )
  return resposta.ok ? { ok: true } : resposta
}

/** What fails leaves nothing behind: the next try would take it for one that works. */
export async function instalarEntrada(conexao: Conexao, lerChave: LerChave, log: Log): Promise<Resultado> {
  if (conexao.transport === 'http') return { ok: true }
  const { pkg, name, autorizaNoNavegador } = conexao
  const [deOutras, jaEstava] = await Promise.all([dividido(conexao), jaInstalado(pkg)])
  const instalado = await instalarPacote(pkg, name, log)
  // A package of its own that was here before has been tried already. That a shared one starts says nothing of this
  // connector's key.
  if (!instalado.ok || (jaEstava && !deOutras)) return instalado
  // To greet such a server opens the browser, which the person expects only when the agent uses it.
  const feito = autorizaNoNavegador ? instalado : await conferirQueSobe(conexao, lerChave, log)
  if (feito.ok) log(`[${name} pronto]\n`)
  else if (!deOutras) await desinstalar(pkg)
  return feito
}

/** A package that another connector needs as well stays. */
export async function removerServidor(conexao: Conexao): Promise<void> {
  if (conexao.transport === 'stdio' && !(await dividido(conexao))) await desinstalar(conexao.pkg)
}
