// The connectors of this machine and what is done with them, for the home screen and a site's panel. What was begun in one
// of the two goes on when it is closed.
import type { ConexaoDoRegistro, ConexaoNoCatalogo } from '../../../shared/registros/conexoes'
import type { Resultado } from '../../../shared/registros/resultado'
import { avisar, SITE_MUDOU } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'
import { Observavel, porSite } from '../../base/observavel'

interface DaMaquina {
  /** Empty only when they couldn't be read, as Mivo's own are always there. */
  conexoes: readonly ConexaoNoCatalogo[]
  /** Ids of the connectors that are on for every site. */
  ativas: readonly string[]
  /** Ids of the connectors with a web page to look at. */
  comTela: readonly string[]
}

/** Null until it has been read for the first time. */
export const daMaquina = new Observavel<DaMaquina | null>(null)
/** Ids of the connectors of our own catalog that are on for a site. */
export const doSite = porSite<readonly string[] | null>(null)
/** The id of the connector that is being switched on or off: one at a time. */
export const trocando = new Observavel<string | null>(null)
/** Ids of the public registry's servers that are being downloaded. */
export const aCaminho = new Observavel<readonly string[]>([])

let ultimaLeitura = Promise.resolve()

/** Reads the connectors. Each reading waits for the one before, so that no late answer replaces a newer one. */
export function lerConexoes(projectId?: string): Promise<void> {
  ultimaLeitura = ultimaLeitura.then(() => ler(projectId))
  return ultimaLeitura
}

async function ler(projectId?: string): Promise<void> {
  const [daqui, dali] = await Promise.all([
    lerDaMaquina().catch(erro => {
      // Without any connectors to show, the screen itself tells that they couldn't be read.
      if (daMaquina.valor?.conexoes.length) falhou(erro, 'ler as conexões')
    }),
    projectId && lerDoSite(projectId).catch(erro => falhou(erro, 'ler as conexões deste site')),
  ])
  semPerderFoco(() => {
    daMaquina.mudar(daqui ?? daMaquina.valor ?? { conexoes: [], ativas: [], comTela: [] })
    if (projectId) doSite(projectId).mudar(dali || (doSite(projectId).valor ?? []))
  })
}

async function lerDaMaquina(): Promise<DaMaquina> {
  const { mcp, ferramentas } = mivo
  const [conexoes, ativas, telas] = await Promise.all([mcp.catalogo(), mcp.ativas(), ferramentas.listar()])
  return { conexoes, ativas, comTela: telas.map(({ id }) => id) }
}

async function lerDoSite(projectId: string): Promise<string[]> {
  const conexoes = await mivo.mcp.list(projectId)
  return conexoes.filter(({ enabled }) => enabled).map(({ id }) => id)
}

/** Tells the person what couldn't be done. */
export function falhou(erro: unknown, que: string): void {
  const { message } = erro as Error
  const semClaude = message === 'E_SEM_CLAUDE'
  const texto =
    message === 'E_NO_PROJECT' ? SITE_MUDOU : `${semClaude ? 'conecte o Claude' : 'não deu'} para ${que}`
  avisar(texto, 'erro')
}

/** Where a switch holds, and the words for it. */
interface Onde {
  projectId?: string
  pedir: (id: string, ligar: boolean) => Promise<Resultado>
  /** The stem of "ligar" and "desligar", or of "conectar" and "desconectar". */
  verbo: 'lig' | 'conect'
  /** What is said of a connector that is ready to be used. */
  pronta: string
}

export const alternarEmTodos = (conexao: ConexaoNoCatalogo, ligar: boolean) =>
  alternar(conexao, ligar, { pedir: mivo.mcp.ativar, verbo: 'lig', pronta: 'vale em todos os seus sites' })

export const alternarNoSite = (projectId: string, conexao: ConexaoNoCatalogo, ligar: boolean) =>
  alternar(conexao, ligar, {
    projectId,
    pedir: (id, on) => mivo.mcp.toggle(projectId, id, on),
    verbo: 'conect',
    pronta: 'o agente já pode usar',
  })

async function alternar(conexao: ConexaoNoCatalogo, ligar: boolean, onde: Onde): Promise<void> {
  if (trocando.valor) return
  const { id, nome } = conexao
  const verbo = `${ligar ? '' : 'des'}${onde.verbo}`
  // A connector that is on for every site can't be off in one: it is switched off in all.
  const deTodos = onde.projectId && daMaquina.valor?.ativas.includes(id) ? ' de todos os seus sites' : ''
  trocando.mudar(id)
  try {
    const feito = await onde.pedir(id, ligar)
    await lerConexoes(onde.projectId)
    if (!feito.ok) avisar(`não ${verbo}ou o ${nome}: ${feito.motivo}`, 'erro', id)
    else if (!ligar) avisar(`${nome} ${verbo}ado${deTodos}`, 'ok', id)
    else {
      // Its key may have been stored meanwhile.
      const { configurado, autorizaNoNavegador } = achar(id) ?? conexao
      const noNavegador = autorizaNoNavegador && 'o navegador abre na primeira vez que o agente usar'
      const estado = configurado ? noNavegador || onde.pronta : 'falta colar a chave'
      avisar(`${nome} ${verbo}ado — ${estado}`, configurado ? 'ok' : 'erro', id)
    }
  } catch (erro) {
    falhou(erro, `${verbo}ar o ${nome}`)
  }
  semPerderFoco(() => trocando.mudar(null))
}

const achar = (id: string) => daMaquina.valor?.conexoes.find(conexao => conexao.id === id)

/** Downloads a server of the public registry, and answers the id that it has here. If that fails, the person is told. */
export async function baixar(servidor: ConexaoDoRegistro): Promise<string | undefined> {
  const { id, titulo } = servidor
  if (aCaminho.valor.includes(id)) return
  aCaminho.mudar([...aCaminho.valor, id])
  try {
    const feito = await mivo.catalogo.baixarMcp(servidor)
    if (!feito.ok) return void avisar(`não baixou "${titulo}": ${feito.motivo}`, 'erro')
    await lerConexoes()
    avisar(`"${titulo}" está aqui — ligue no cartão dela`)
    return feito.id
  } catch (erro) {
    falhou(erro, `baixar "${titulo}"`)
  } finally {
    aCaminho.mudar(aCaminho.valor.filter(outro => outro !== id))
  }
}

/** Removes a connector that came from the public registry, with its keys. */
export async function removerDaqui({ id, nome }: ConexaoNoCatalogo): Promise<void> {
  try {
    await mivo.catalogo.removerMcp(id)
    await lerConexoes()
    avisar(`${nome} removido desta máquina`)
  } catch (erro) {
    falhou(erro, `remover o ${nome}`)
  }
}
