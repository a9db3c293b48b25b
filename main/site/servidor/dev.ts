// The development server that a site brings with it, run by npm. The agent writes its configuration, so nothing in there
// can be trusted to keep it on this machine: the command line forces the address, and what still opens on the local
// network is ended.
import { setTimeout as pausa } from 'node:timers/promises'
import { stripVTControlCharacters } from 'node:util'
import { killTree } from '../../base/processos/encerrar'
import { iniciar } from '../../base/processos/iniciar'
import { cuidar } from '../../base/processos/orfaos'
import { LOOPBACK_BIND, loopbackOrigin } from '../../base/security/windows/enderecos'
import { cercar } from './cerca'
import type { Servidor } from './estatico'
import { esperarPorta, esperarPortaLivre, lanAddress, probeLanEscape } from './portas'
import { motivoDoFim } from './saida'

/** How long the server may take until it answers. */
const PRAZO_DA_SUBIDA_MS = 60_000
/** How long a server may take to tell its address once something answers there. On Windows npm alone needs a second. */
const PRAZO_DO_ENDERECO_MS = process.platform === 'win32' ? 5_000 : 1_000
/** How long what the server started may outlive it. */
const PRAZO_DO_RESTO_MS = 3_000
/** How long after the start the local network is looked at in any case. */
const VIGIA_MS = 4_000
/** Characters of the latest output in which the reason of its end is looked for. */
const ULTIMAS = 8_000

interface OpcoesDoDevServer {
  cwd: string
  nodePath: string
  npmCliPath: string
  env: Readonly<Record<string, string>>
  port: number
  script: string
  /** Whether the script ends in Vite's own command. */
  vite: boolean
  onLog: (texto: string) => void
  /** The server opened on the local network and is being ended. */
  onEscape: (mensagem: string) => void
}

export interface DevServer extends Servidor {
  /** Whether it answers, and to this machine alone; false when it ended before, or didn't answer in time. */
  noAr: Promise<boolean>
  /** Resolves when nothing of it runs any more, with the reason. */
  fim: Promise<string>
}

export function startDevServer(opcoes: OpcoesDoDevServer): DevServer {
  const { port, script, vite, onLog, onEscape } = opcoes
  const daqui = ['--host', LOOPBACK_BIND, '--port', String(port), '--strictPort']
  // By default Vite lets the pages of every other server of this machine read the site's sources. Other servers may not
  // know this option.
  if (vite) daqui.push('--no-cors')
  const cerca = cercar(opcoes.cwd, opcoes.env)
  const child = cuidar(
    iniciar({
      command: opcoes.nodePath,
      args: [opcoes.npmCliPath, 'run', script, '--', ...daqui],
      cwd: opcoes.cwd,
      env: cerca.env,
      intermediario: true,
    }),
  )
  let vivo = true
  let ultimas = ''
  let escapou: string | undefined
  let disseEndereco = () => {}
  const endereco = new Promise<void>(dito => (disseEndereco = dito))
  for (const canal of [child.stdout, child.stderr])
    canal.setEncoding('utf8').on('data', (pedaco: string) => {
      const texto = stripVTControlCharacters(pedaco)
      ultimas = (ultimas + texto).slice(-ULTIMAS)
      if (RegExp(`//[\\w.]+:${port}\\b`).test(ultimas)) disseEndereco()
      onLog(texto)
    })

  const fim = new Promise<string>(terminar => {
    const acabar = (linha: string) => {
      if (!vivo) return
      vivo = false
      onLog(`\n[${linha}]\n`)
      const porque = motivoDoFim(ultimas)
      terminar(escapou ?? `o servidor do site encerrou${porque && `: ${porque}`}`)
    }
    // There is no code when it was ended from outside, as a person who stops the site does.
    const encerrar = (codigo: number | null) =>
      acabar(codigo === null ? 'dev server encerrado' : `dev server encerrou com código ${codigo}`)
    child.on('error', ({ message }) => {
      if (child.pid === undefined) acabar(`não foi possível iniciar o dev server: ${message}`)
    })
    child.once('close', encerrar)
    // Programs that it has left behind may hold its output open, and "close" wouldn't come.
    child.once('exit', codigo => setTimeout(encerrar, PRAZO_DO_RESTO_MS, codigo).unref())
  })
  fim.then(cerca.desfazer)

  const vigiar = async () => {
    if (!vivo || !(await probeLanEscape(port)) || !vivo) return
    if (!escapou) {
      const onde = `${lanAddress() ?? '?'}:${port}`
      escapou = `o dev server do projeto abriu na rede local (${onde}) e foi encerrado. verifique server.host no vite.config`
      onEscape(escapou)
      killTree(child)
    }
    await fim
  }
  // The local network is looked at as soon as the server answers, however long that takes, and once more for what opens
  // there later or there alone.
  const noAr = esperarPorta(port, PRAZO_DA_SUBIDA_MS, () => vivo).then(async abriu => {
    // What answers may be another program that was quicker to take the port. Then ours ends in a moment.
    if (abriu) await Promise.race([endereco, fim, pausa(PRAZO_DO_ENDERECO_MS)])
    await vigiar()
    return abriu && vivo
  })
  setTimeout(vigiar, VIGIA_MS).unref()

  return {
    port,
    url: loopbackOrigin(port),
    noAr,
    fim,
    stop: async () => {
      if (!vivo) return
      killTree(child)
      await fim
      await esperarPortaLivre(port, PRAZO_DO_RESTO_MS)
    },
  }
}
