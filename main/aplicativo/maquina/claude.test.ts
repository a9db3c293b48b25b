/*
 * Starts the agent's program as real processes and checks when they end: on the library's signal,
 * with an application that quits, and at the next start after one was killed. The first test needs
 * a bare node process; the others bundle the modules with Vite, run each application as a node
 * child and have a scripted model answer it. Test and children share one data folder, whose list
 * of processes gives the numbers to look up. Applications need distinct names, which name their
 * site folders and mark their requests.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, readFile, realpath, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from 'vite'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { comoNo } from '../../../test/apoio/sistema'
import { ambienteDoAgente, Modelo, type Resposta } from '../../../test/dubles/modelo'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { encerrarOrfaos, olhar } from '../../base/processos/orfaos'
import { iniciarAgente } from './claude'

/** What the model says first, second and third. The command goes on running while the agent does other things. */
const CONVERSA: Resposta[] = [
  {
    ferramentas: [
      { name: 'Bash', input: { command: 'echo $$ > pid; exec sleep 300', run_in_background: true } },
    ],
  },
  { texto: ['um ', 'momento'], demora: 300, ferramentas: [{ name: 'Read', input: { file_path: 'pid' } }] },
  { texto: Array(100).fill('e mais '), demora: 300 },
]

test('what the agent’s program complains of is heard, and the library can end it', async () => {
  const parar = new AbortController()
  const ouvir = vi.fn()
  // The interval keeps the process alive, so its exit below comes from the abort and not from a
  // script that ran out.
  const args = ['-e', `console.error('ai'); setInterval(() => {}, 1000)`]
  const agente = iniciarAgente({ command: process.execPath, args, env: {}, signal: parar.signal }, ouvir)
  await vi.waitFor(() => expect(ouvir).toHaveBeenCalledWith('ai\n'))
  const fim = new Promise(saiu => agente.once('exit', saiu))
  parar.abort()
  await fim
})

describe.skipIf(process.platform === 'win32')('the agent at work', { timeout: 20_000 }, () => {
  let pasta: string
  let modelo: Modelo
  const filhos: ChildProcess[] = []
  beforeAll(async () => {
    pasta = await realpath(await mkdtemp(join(tmpdir(), 'agentes-')))
    usarPastaDeDados(pasta)
    modelo = await Modelo.subir()
    // The answers already in the conversation choose the next one: a request without any gets
    // CONVERSA[0], one that carries a single answer gets CONVERSA[1].
    modelo.responder = ({ messages }) => CONVERSA[messages.filter(({ role }) => role === 'assistant').length]
    // One build for all three entries lets them share their common modules. Built apart, each
    // would hold its own copy, and the folder set through dados.mjs wouldn't reach claude.mjs.
    await build({
      configFile: false,
      logLevel: 'error',
      build: {
        ssr: true,
        outDir: pasta,
        rollupOptions: {
          input: [
            join(import.meta.dirname, 'claude.ts'),
            join(import.meta.dirname, '../../base/disco/dados.ts'),
            join(import.meta.dirname, '../../base/processos/encerrar.ts'),
          ],
          output: { entryFileNames: '[name].mjs' },
        },
      },
    })
  })
  afterAll(async () => {
    await Promise.all(filhos.map(sair))
    modelo.fechar()
    await rm(pasta, { recursive: true, force: true, maxRetries: 5 })
  })

  const rodar = (script: string) => {
    const filho = spawn(process.execPath, ['--input-type=module', '-e', script], { stdio: 'inherit' })
    filhos.push(filho)
    return filho
  }
  async function sair(filho: ChildProcess): Promise<void> {
    // A process that has ended emits no second exit, so waiting for one would hang. After SIGKILL
    // exitCode stays null and signalCode alone tells of the end, hence both checks.
    if (filho.exitCode !== null || filho.signalCode !== null) return
    filho.kill('SIGTERM')
    await once(filho, 'exit')
  }

  const anotados = async (): Promise<{ pid: number; pai: number }[]> =>
    JSON.parse(await readFile(emDados('processos'), 'utf8'))
  const vivos = async (...pids: number[]) => (await Promise.all(pids.map(pid => olhar(pid)))).map(Boolean)

  /** An application with one site, in which the agent is in the middle of its second answer. */
  async function aplicativo(nome: string) {
    const site = join(pasta, nome)
    await mkdir(site)
    const modulo = (arquivo: string) => `await import('${pathToFileURL(join(pasta, arquivo))}')`
    // The prompt yields one message and then waits forever, which keeps the conversation open. On
    // SIGTERM the script exits once allEnded resolves, so waiting for its exit also waits for
    // that.
    const filho = rodar(`
      import { query } from '@anthropic-ai/claude-agent-sdk'
      const { iniciarAgente } = ${modulo('claude.mjs')}
      const { usarPastaDeDados } = ${modulo('dados.mjs')}
      const { allEnded, killAll } = ${modulo('encerrar.mjs')}
      process.once('SIGTERM', () => {
        killAll()
        void allEnded().then(() => process.exit())
      })
      usarPastaDeDados(${JSON.stringify(pasta)})
      async function* conversa() {
        yield { type: 'user', message: { role: 'user', content: 'site ${nome}' }, parent_tool_use_id: null }
        await new Promise(() => {})
      }
      const options = {
        cwd: ${JSON.stringify(site)},
        env: ${JSON.stringify(ambienteDoAgente(modelo, site))},
        settingSources: [],
        tools: ['Bash', 'Read'],
        canUseTool: async (_nome, updatedInput) => ({ behavior: 'allow', updatedInput }),
        spawnClaudeCodeProcess: opcoes => iniciarAgente(opcoes, console.error),
      }
      try {
        for await (const _ of query({ prompt: conversa(), options }));
      } catch {}`)
    const pedidos = () =>
      modelo.pedidos.filter(({ messages }) => JSON.stringify(messages).includes(`site ${nome}`)).length
    // The second request carries the result of the Bash call, so by then the command has been
    // started and the second answer is under way.
    await vi.waitFor(() => expect(pedidos()).toBe(2), 10_000)
    // The shell writes its own number and then becomes sleep through exec, so this is the number
    // of the running command itself.
    const comando = Number(await readFile(join(site, 'pid'), 'utf8'))
    // The list also holds agents of other applications, so the parent's number picks this one's.
    // Reading is retried until the entry is there.
    const [agente] = await vi.waitFor(async () => {
      const dele = (await anotados()).filter(({ pai }) => pai === filho.pid)
      expect(dele).toHaveLength(1)
      return dele
    })
    return { filho, pedidos, agente: agente!, comando }
  }

  test('ends with the application that quits, and so does the command that it is running', async () => {
    const { filho, agente, comando } = await aplicativo('fechado')
    // Without this check, processes that never ran would pass the one after the end.
    expect(await vivos(agente.pid, comando)).toEqual([true, true])
    await sair(filho)
    expect(await vivos(agente.pid, comando)).toEqual([false, false])
  })

  test('goes on when the application is killed, until the next start; nobody else’s processes are touched', async () => {
    // One after the other, as two applications don't wait for each other to write the file that they share.
    const outro = await aplicativo('outro')
    const morto = await aplicativo('morto')
    // SIGKILL can't be handled, so killAll doesn't run and the agent stays in the list with a
    // parent that is gone.
    morto.filho.kill('SIGKILL')
    await vi.waitFor(() => expect(morto.pedidos()).toBe(3), 10_000)

    // As if the number of an agent that has ended had been given to another program.
    const alheio = rodar('setInterval(() => {}, 1000)').pid!
    // The added entry differs from the dead application's agent in its number alone, so the number
    // by itself must not be enough to end a process.
    await writeFile(
      emDados('processos'),
      JSON.stringify([...(await anotados()), { ...morto.agente, pid: alheio }]),
    )

    await encerrarOrfaos()
    expect(await vivos(morto.agente.pid, morto.comando)).toEqual([false, false])
    expect(await vivos(outro.agente.pid, outro.comando, alheio)).toEqual([true, true, true])
    expect(await anotados()).toEqual([outro.agente])
  })

  test('is told from other programs on macOS too', async () => {
    // Matches a start time followed by a command, such as "Tue Mar  4 10:15:02 2025 /bin/node".
    const quem = expect.stringMatching(/ \d\d:\d\d:\d\d \d{4} +\S/)
    comoNo('darwin')
    expect(await olhar(process.pid)).toEqual({ pai: process.ppid, quem })
    // 2 ** 30 is 1,073,741,824, far above the highest process number that Linux or macOS gives
    // out.
    expect(await olhar(2 ** 30)).toBeNull()
  })
})
