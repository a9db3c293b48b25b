// A host that takes sites over FTP and FTPS: a real server, with a login and a folder of its own. Each line to it goes
// through here, so that a test can cut it, or have the host refuse something, at the moment it chooses. As with the hosts of
// `hosts.ts`, `desviar(ftp.arquivo)` or `env: { MIVO_HOSTS: ftp.arquivo }` leads its public name here.
import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, realpath, rm, writeFile } from 'node:fs/promises'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { criarCredencial } from '../../main/ensaio/credencial'

const PROFTPD = '/usr/sbin/proftpd'
const MODULOS = '/usr/lib/proftpd'

export const PACOTES_DO_FTP = ['proftpd-core', 'proftpd-mod-crypto']
export const temFtp = () => existsSync(PROFTPD) && existsSync(join(MODULOS, 'mod_tls.so'))

/** Why tests that need the server are left out; on Linux they never are. */
export const SEM_FTP = process.platform !== 'linux' && 'o servidor de FTP dos testes (proftpd) só há no Linux'

export const LOGIN = { host: 'ftp.padaria.example', user: 'padaria', senha: 'segredo' }
/** Another name of the same server, which its certificate doesn't hold for. */
export const OUTRO_NOME = 'padaria.example'
/** A folder in which an old file has to make room before a new one can have its name. */
export const SEM_SOBREPOR = '/sem-sobrepor'
/** The hash of the password "segredo", as crypt(3) stores it. */
const SENHA_GUARDADA = '$5$IvMG63DvstPHaSfL$uzv1H/8Dnh2bqFb8eUOGybbnYX7ZB/eUfRDSuNaqMX.'

/**
 * What happens to a command: the line is cut before the server has heard it or before its answer arrives, or
 * this answer comes in the server's place.
 */
export type Intervencao = 'cortar antes' | 'cortar depois' | `${number} ${string}`

export interface HostFtp {
  /** The account's folder on this disk, with "public_html" in it for the site. */
  pasta: string
  /** What MIVO_HOSTS takes. */
  arquivo: string
  /** The server's port on 127.0.0.1, a name that its certificate doesn't hold for. */
  porta: number
  /** Told of each command that comes in the open, and over which line. The server hears of it only afterwards. */
  aoPedir: (comando: string, linha: number) => unknown
  /** Cuts all lines. */
  cortar(): void
  /** Has the lines that there are stand still, until what it answers is called. */
  deter(): () => void
  fechar(): Promise<void>
}

const configuracao = (casa: string) => `
ServerType inetd
# Or it would ask the network for its own name.
DefaultAddress 127.0.0.1
UseReverseDNS off
ScoreboardFile ${casa}/placar
DelayTable none
WtmpLog off
TransferLog none
SystemLog ${casa}/registro
AuthOrder mod_auth_file.c
AuthUserFile ${casa}/contas
RequireValidShell off
RootLogin on
DefaultRoot ~
AllowOverwrite on
# Links to folders look like folders, as at some hosts.
ShowSymlinks off
# From the second megabyte on, a file takes long enough to be cut in the middle.
TransferRate STOR 500:1048576
# There, as at some hosts on Windows, no file takes the place of another.
<Directory ${casa}/conta${SEM_SOBREPOR}>
  AllowOverwrite off
</Directory>
ModulePath ${MODULOS}
LoadModule mod_tls.c
TLSEngine on
TLSRSACertificateFile ${casa}/certificado.pem
TLSRSACertificateKeyFile ${casa}/chave.pem
# Or each line would begin by reading all the authorities that this machine trusts.
TLSCACertificateFile ${casa}/certificado.pem
`

export async function servirFtp(): Promise<HostFtp> {
  if (!temFtp()) throw new Error(`faltam pacotes: apt install ${PACOTES_DO_FTP.join(' ')}`)
  const casa = await realpath(await mkdtemp(join(tmpdir(), 'mivo-ftp-')))
  const pasta = join(casa, 'conta')
  await mkdir(join(pasta, 'public_html'), { recursive: true })
  const { key, cert } = criarCredencial([LOGIN.host])
  const escrever = (nome: string, texto: string) => writeFile(join(casa, nome), texto, { mode: 0o600 })
  await escrever('proftpd.conf', configuracao(casa))
  await escrever('contas', `${LOGIN.user}:${SENHA_GUARDADA}:0:0::${pasta}:/bin/false\n`)
  await escrever('certificado.pem', cert)
  await escrever('chave.pem', String(key))

  const sessoes = new Set<ChildProcess>()
  const linhas = new Set<Socket>()
  // Each line gets a server of its own, which ends with it. Only root may lock a session into its folder, so
  // the server runs in a namespace where it is root.
  const comando = [
    ...(process.getuid?.() === 0 ? [] : ['unshare', '-r']),
    PROFTPD,
    '-c',
    `${casa}/proftpd.conf`,
  ]
  const servidor = createServer({ pauseOnConnect: true }, linha => {
    const sessao = spawn(comando[0]!, comando.slice(1), { stdio: [linha, linha, 'ignore'] })
    sessoes.add(sessao)
    sessao.on('exit', () => sessoes.delete(sessao))
    linha.destroy()
  })
  const portaDe = async (porta: typeof servidor) => {
    await new Promise<void>(pronta => porta.listen(0, '127.0.0.1', pronta))
    return (porta.address() as AddressInfo).port
  }
  const portaDoServidor = await portaDe(servidor)

  let linhasAteAqui = 0
  const entrada = createServer({ noDelay: true }, cliente => {
    const linha = connect({ port: portaDoServidor, host: '127.0.0.1', noDelay: true })
    const cortar = () => {
      cliente.destroy()
      linha.destroy()
    }
    for (const ponta of [cliente, linha]) {
      linhas.add(ponta)
      ponta.on('error', cortar).on('close', cortar)
      ponta.on('close', () => linhas.delete(ponta))
    }
    const numero = ++linhasAteAqui
    let semResposta = false
    linha.on('data', bytes => (semResposta ? cortar() : cliente.write(bytes)))
    const levar = async () => {
      for await (const bytes of cliente) {
        const pedido = /^[A-Z]{3,4}\b.*(?=\r\n$)/.exec(String(bytes))?.[0]
        const resposta = pedido && ((await host.aoPedir(pedido, numero)) as Intervencao | undefined)
        if (resposta === 'cortar antes') return cortar()
        if (resposta === 'cortar depois') semResposta = true
        else if (resposta) {
          cliente.write(`${resposta}\r\n`)
          continue
        }
        linha.write(bytes)
      }
    }
    levar().catch(cortar)
  })
  const porta = await portaDe(entrada)
  const arquivo = join(casa, 'hosts.json')
  const hosts = { [LOGIN.host]: porta, [OUTRO_NOME]: porta }
  await writeFile(arquivo, JSON.stringify({ hosts, certificado: 'certificado.pem' }))

  const host: HostFtp = {
    pasta,
    arquivo,
    porta,
    aoPedir: () => {},
    cortar() {
      for (const linha of linhas) linha.destroy()
    },
    deter() {
      const detidas = [...sessoes]
      for (const sessao of detidas) sessao.kill('SIGSTOP')
      return () => {
        for (const sessao of detidas) sessao.kill('SIGCONT')
      }
    },
    async fechar() {
      entrada.close()
      servidor.close()
      host.cortar()
      await Promise.all(
        [...sessoes].map(sessao => new Promise(fim => sessao.once('exit', fim).kill('SIGKILL'))),
      )
      await rm(casa, { recursive: true })
    },
  }
  return host
}
