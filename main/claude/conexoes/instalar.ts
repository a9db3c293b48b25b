// Switching a connector on for the first time: its package comes to this machine, and the server has to answer.
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { listarBaixadas } from './baixadas'
import { CATALOG } from './catalogo'
import { faltaChave, type LerChave } from './chaves'
import { cumprimentar } from './cumprimentar'
import { anotarCustos, lerCustos } from './custos'
import type { Conexao, ConexaoLocal } from './definicao'
import { desinstalar, instalar, jaInstalado, nomeDoPacote } from './pacotes'
import { conferirEntrada } from './remotas'
import { configLocal, configRemota } from './servidores'

type Log = (texto: string) => void

/** Whether another connector runs from the same package, as all do that speak through the bridge. */
async function dividido({ id, pkg }: ConexaoLocal): Promise<boolean> {
  const daqui = nomeDoPacote(pkg)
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

async function conferirQueSobe(conexao: ConexaoLocal, lerChave: LerChave, log: Log): Promise<Resultado> {
  const { id, name } = conexao
  const semChave = faltaChave(conexao, lerChave)
  if (semChave) log(`[${name} instalado — falta a chave para conferir se ele sobe]\n`)
  const config = await configLocal(conexao, lerChave)
  const resposta = typeof config === 'string' ? recusa(config) : await cumprimentar(config)
  if (resposta.ok) {
    log(`[${name} respondeu: ${resposta.servidor}]\n`)
    if (resposta.tokens !== null) await anotarCustos({ [id]: resposta.tokens })
    return { ok: true }
  }
  if (semChave) return { ok: true }
  log(`[${name} instalou mas não subiu]\n${resposta.motivo}\n`)
  return resposta
}

/** What fails leaves nothing behind: the next try would take it for one that works. */
export async function instalarConexao(conexao: Conexao, lerChave: LerChave, log: Log): Promise<Resultado> {
  if (conexao.transport === 'http')
    return faltaChave(conexao, lerChave) ? { ok: true } : conferirEntrada(configRemota(conexao, lerChave))
  const { id, pkg, name, autorizaNoNavegador } = conexao
  const [deOutras, jaEstava, custos] = await Promise.all([dividido(conexao), jaInstalado(pkg), lerCustos()])
  const instalado = await instalarPacote(pkg, name, log)
  // A package of its own that was here before and has listed its tools needs no other trial. That a shared one starts says
  // nothing of this connector's key.
  if (!instalado.ok || (jaEstava && !deOutras && Object.hasOwn(custos, id))) return instalado
  // To greet such a server opens the browser, which the person expects only when the agent uses it.
  const feito = autorizaNoNavegador ? instalado : await conferirQueSobe(conexao, lerChave, log)
  if (feito.ok) log(`[${name} pronto]\n`)
  else if (!deOutras) await desinstalar(pkg)
  return feito
}

/** A package that another connector needs as well stays. */
export async function removerConexao(conexao: Conexao): Promise<void> {
  if (conexao.transport === 'stdio' && !(await dividido(conexao))) await desinstalar(conexao.pkg)
}
