// Ports of this machine: which are free, which answer, and whether one can be reached from the local network.
import { once } from 'node:events'
import { type AddressInfo, connect, createServer } from 'node:net'
import { networkInterfaces } from 'node:os'
import { setTimeout as pausa } from 'node:timers/promises'
import { runSafe } from '../../base/processos/processos'
import { LOOPBACK_BIND } from '../../base/security/windows/enderecos'

const PAUSA_MS = 250
const ULTIMA_PORTA = 65_535

function atende(endereco: string, porta: number, prazoMs: number): Promise<boolean> {
  return new Promise(responder => {
    const ligacao = connect({ host: endereco, port: porta, timeout: prazoMs })
    const terminar = (sim: boolean) => () => {
      ligacao.destroy()
      responder(sim)
    }
    ligacao.once('connect', terminar(true)).once('timeout', terminar(false)).once('error', terminar(false))
  })
}

/** Takes a port, any free one for 0, and gives it back at once. Fails when it can't be had. */
async function experimentar(porta: number): Promise<number> {
  const ouvinte = createServer().listen(porta, LOOPBACK_BIND)
  await once(ouvinte, 'listening')
  const { port } = ouvinte.address() as AddressInfo
  ouvinte.close()
  await once(ouvinte, 'close')
  return port
}

export async function portaLivre(porta: number): Promise<boolean> {
  try {
    await experimentar(porta)
  } catch {
    return false
  }
  // Some systems let this address be taken from under a program that listens on all of them, and that program would go
  // on answering until the new one is up.
  return !(await atende(LOOPBACK_BIND, porta, 200))
}

export async function findFreePort(from = 5173, tentativas = 50): Promise<number> {
  for (let porta = from; porta < from + tentativas && porta <= ULTIMA_PORTA; porta++)
    if (await portaLivre(porta)) return porta
  throw new Error('nenhuma porta livre no intervalo')
}

async function insistir(
  prazoMs: number,
  tentar: () => Promise<boolean>,
  vale = () => true,
): Promise<boolean> {
  const fim = performance.now() + prazoMs
  while (vale() && performance.now() < fim) {
    if (await tentar()) return true
    await pausa(PAUSA_MS)
  }
  return false
}

/** Whether something answers on the port in time. Stops asking as soon as `vale` says that it's no use any more. */
export const esperarPorta = (porta: number, prazoMs: number, vale: () => boolean): Promise<boolean> =>
  insistir(prazoMs, () => atende(LOOPBACK_BIND, porta, 1_000), vale)

export const esperarPortaLivre = (porta: number, prazoMs: number): Promise<boolean> =>
  insistir(prazoMs, () => portaLivre(porta))

/** Whether what macOS lists of its connections has a port that others than this machine may reach. */
export const abertaNaRede = (netstat: string, porta: number): boolean =>
  RegExp(`^tcp.* (?!127\\.|::1\\.|fe80::1%)\\S+\\.${porta} .*LISTEN`, 'm').test(netstat)

/**
 * Adapters of virtual machines, containers and VPNs, and those without a network, by name, hardware and address. Windows
 * calls some of them "Ethernet 2".
 */
const SEM_REDE_LOCAL = [
  /docker|podman|^br-|^bridge|virbr|lx[cd]br|vbox|virtualbox|vmnet|vmware|vethernet \((wsl|default)/i,
  /tun|tap|vpn|^wg|^ppp|^zt|zerotier|tailscale|hamachi|nordlynx/i,
  / (0a:00:27|00:ff):| 169\.254\./,
]

/** This machine's address on the local network, where a phone in the same network finds it. */
export function lanAddress(interfaces = networkInterfaces()): string | undefined {
  const enderecos = Object.entries(interfaces).flatMap(([nome, deste = []]) =>
    deste
      .filter(({ family, internal }) => family === 'IPv4' && !internal)
      .map(({ mac, address }) => ({ address, sinais: `${nome} ${mac} ${address}` })),
  )
  const naRede = enderecos.find(({ sinais }) => !SEM_REDE_LOCAL.some(forma => forma.test(sinais)))
  return (naRede ?? enderecos[0])?.address
}

export async function probeLanEscape(porta: number, timeoutMs = 1_500): Promise<boolean> {
  if (process.platform === 'darwin') {
    // On macOS a program that connects to the local network needs the person's permission, even to reach its own machine.
    const args = ['-an', '-p', 'tcp']
    const { stdout } = await runSafe({ command: '/usr/sbin/netstat', args, cwd: '/', env: {} })
    return abertaNaRede(stdout, porta)
  }
  const endereco = lanAddress()
  return endereco !== undefined && atende(endereco, porta, timeoutMs)
}

/** On Windows, Hyper-V and Docker set ports aside by the hundred: when all the usual ones are gone, any will do. */
const umaPorta = (desde?: number) => findFreePort(desde).catch(() => experimentar(0))

/** Who had each port. */
const donos = new Map<number, string>()

/**
 * A free port that only `dono` has had since the application began. Browsers keep what a page stores, and sometimes the
 * page itself, by its address, so a site must not come to stand where another one stood.
 */
export async function portaPara(dono: string, desde?: number): Promise<number> {
  for (let porta = await umaPorta(desde); ; porta = await umaPorta(porta + 1)) {
    if ((donos.get(porta) ?? dono) !== dono) continue
    donos.set(porta, dono)
    return porta
  }
}
