// Opens the whole application as `npm start` does, without a display, with a home and data folder of its own, and
// drives it from outside. Nothing of this machine's accounts, keyring or desktop reaches it.
import { type ChildProcess, spawn } from 'node:child_process'
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type Browser, chromium, type Page } from 'playwright-core'
import type { Mivo } from '../../bridge/app/api'

const START = fileURLToPath(new URL('../../scripts/start.mjs', import.meta.url))

declare global {
  interface Window {
    mivo: Mivo
  }
}

export type Opcoes = {
  /** The folder for everything that the application writes. To open it twice on the same one is a restart. */
  pasta?: string
  /** Answers of the native pickers, in order. */
  respostas?: (string | string[] | null)[]
  /** Stand-ins for programs of the desktop (`secret-tool`, `xdg-open`): name to shell script. */
  programas?: Record<string, string>
  env?: Record<string, string>
}

export type Aplicacao = {
  pagina: Page
  navegador: Browser
  pasta: string
  /** Where the application keeps what it stores. */
  dados: string
  /** Everything written to standard error so far. */
  erros: () => string
  /** From now on nobody reads what the application writes, as when a terminal is closed. */
  deixarDeLer: () => void
  ler: (arquivo: string) => Promise<string>
  /** What the views over the window show, such as the site in the preview; there is one at least. */
  vistas: () => Promise<Page[]>
  fechar: () => Promise<void>
}

export const pastaNova = () => mkdtemp(join(tmpdir(), 'mivo-'))
export const apagar = (pasta: string) => rm(pasta, { recursive: true, force: true, maxRetries: 5 })

export async function abrir(opcoes: Opcoes = {}): Promise<Aplicacao> {
  const pasta = opcoes.pasta ?? (await pastaNova())
  const dentro = (nome: string) => join(pasta, nome)
  const dados = dentro('dados')
  for (const nome of ['casa', 'claude', 'tmp', 'programas']) await mkdir(dentro(nome), { recursive: true })
  for (const [nome, texto] of Object.entries(opcoes.programas ?? {}))
    await writeFile(join(dentro('programas'), nome), texto, { mode: 0o755 })
  if (opcoes.respostas) await writeFile(dentro('respostas.json'), JSON.stringify(opcoes.respostas))

  const processo = spawn(
    process.execPath,
    [START, '--headless', `--user-data-dir=${dados}`, '--remote-debugging-port=0'],
    {
      env: {
        PATH: [dentro('programas'), process.env.PATH].join(delimiter),
        HOME: dentro('casa'),
        TMPDIR: dentro('tmp'),
        // The same folders by Windows' names, and where Chrome lies there.
        ...{ USERPROFILE: dentro('casa'), TEMP: dentro('tmp'), ProgramFiles: process.env.ProgramFiles },
        CLAUDE_CONFIG_DIR: dentro('claude'),
        DBUS_SESSION_BUS_ADDRESS: 'disabled:',
        ...(opcoes.respostas && { MIVO_RESPOSTAS: dentro('respostas.json') }),
        ...opcoes.env,
      },
    },
  )
  let erros = ''
  processo.stderr.setEncoding('utf8').on('data', texto => (erros += texto))

  try {
    const navegador = await chromium.connectOverCDP(await janelaPronta(processo, () => erros))
    const pagina = navegador.contexts()[0]!.pages()[0]!
    // Without a listener, Playwright itself would let the window close, often before the application has said no.
    pagina.on('dialog', () => {})
    let outro: Browser | undefined
    await pagina.waitForFunction(() => document.querySelector('#root')?.hasChildNodes())
    return {
      pagina,
      navegador,
      pasta,
      dados,
      erros: () => erros,
      deixarDeLer: () => {
        processo.stdout.destroy()
        processo.stderr.destroy()
      },
      ler: arquivo => readFile(join(dados, arquivo), 'utf8'),
      vistas: async () => {
        const onde = await readFile(join(dados, 'navegador/vistas/DevToolsActivePort'), 'utf8')
        outro ??= await chromium.connectOverCDP(`http://127.0.0.1:${onde.split('\n')[0]}`)
        return outro.contexts().flatMap(contexto => contexto.pages())
      },
      fechar: async () => {
        // On Windows, a signal would end the application before it has stored everything.
        if (process.platform === 'win32')
          await encerrar(processo, () => pagina.close({ runBeforeUnload: true }).catch(() => {}))
        await navegador.close()
        await outro?.close()
        await encerrar(processo)
        if (!opcoes.pasta) await apagar(pasta)
      },
    }
  } catch (erro) {
    await encerrar(processo)
    if (!opcoes.pasta) await apagar(pasta)
    throw erro
  }
}

/** From the welcome screen to the home screen. */
export async function conectar({ pagina }: Aplicacao): Promise<void> {
  await pagina.getByRole('button', { name: /usar chave de API/ }).click()
  await pagina.keyboard.type('chave-de-teste')
  await pagina.keyboard.press('Enter')
  await pagina.getByRole('heading', { name: 'Meus sites' }).waitFor()
}

/** Makes a new site, and leaves it open. */
export async function criarSite({ pagina }: Aplicacao, nome: string): Promise<void> {
  await pagina.keyboard.press('Control+n')
  await pagina.keyboard.type(nome)
  await pagina.getByRole('button', { name: 'criar uma pasta nova' }).click()
  await pagina.getByRole('heading', { name: nome }).waitFor()
}

/** Brings in the folder that the next of the pickers' `respostas` names. */
export async function trazerSite({ pagina }: Aplicacao, nome: string): Promise<void> {
  await pagina.getByRole('button', { name: 'abrir site' }).first().click()
  await pagina.getByRole('button', { name: 'trazer um site do disco' }).click()
  await pagina.keyboard.type(nome)
  await pagina.keyboard.press('Enter')
}

/** The application with a site of one page, "Padaria", in its page editor. */
export async function abrirNoEditor(pasta: string, html: string): Promise<Aplicacao> {
  const site = join(pasta, 'site')
  await mkdir(site)
  await writeFile(join(site, 'index.html'), html)
  const app = await abrir({ pasta, respostas: [site] })
  await conectar(app)
  await trazerSite(app, 'Padaria')
  const botao = (name: string) => app.pagina.getByRole('button', { name, exact: true })
  await botao('rodar agora').click()
  await botao('parar o site').waitFor()
  await botao('editar').click()
  return app
}

/** Clicks on an element of the site that the preview shows over the page. */
export async function clicarNoSite({ pagina, vistas }: Aplicacao, seletor: string): Promise<void> {
  const site = (await vistas()).find(vista => /:\d+\/$/.test(vista.url()))!
  const [moldura, alvo] = await Promise.all([
    pagina.locator('.preview-moldura').boundingBox(),
    site.locator(seletor).boundingBox(),
  ])
  await pagina.mouse.click(moldura!.x + alvo!.x + 5, moldura!.y + alvo!.y + 5)
}

/** Sends the agent of the open site a request. */
export async function pedir({ pagina }: Aplicacao, frase: string): Promise<void> {
  const caixa = pagina.getByRole('textbox', { name: 'mensagem para o agente' })
  await caixa.fill(frase)
  await caixa.press('Enter')
}

/** What people could read or press if no notice lay over it. */
export const sobOsAvisos = ({ pagina }: Aplicacao): Promise<string[]> =>
  pagina.evaluate(() => {
    const lidoOuApertado =
      'p, h1, h2, button:not([aria-hidden]), input, textarea, label, [data-coberto] .preview-moldura'
    const sob = new Set<string>()
    const avisos = [...document.querySelectorAll('.avisos .aviso')]
    for (const { left, top, right, bottom } of avisos.map(aviso => aviso.getBoundingClientRect()))
      for (let y = top; y < bottom; y += 6)
        for (let x = left; x < right; x += 6) {
          // Some views lie beside the body, over all of it.
          const alvo = document
            .elementsFromPoint(x, y)
            .find(alvo => document.body.contains(alvo) && !alvo.closest('.avisos'))
          if (alvo?.matches(lidoOuApertado)) sob.add(alvo.textContent || alvo.className)
        }
    return avisos.length ? [...sob] : ['nenhum aviso']
  })

/** Names that several buttons share: nobody can ask for one of them, or knows which one is read out. */
export async function nomesRepetidos({ pagina }: Aplicacao): Promise<string[]> {
  const nomes = [...(await pagina.locator('body').ariaSnapshot()).matchAll(/- button "(.+?)"/g)]
  return nomes.flatMap(([, nome], i) => (nomes.findIndex(outro => outro[1] === nome) < i ? [nome!] : []))
}

function janelaPronta(processo: ChildProcess, erros: () => string): Promise<string> {
  return new Promise((pronta, falhou) => {
    let saida = ''
    processo.stdout!.setEncoding('utf8').on('data', texto => {
      saida += texto
      const endereco = /janela pronta em (http:\S+)/.exec(saida)?.[1]
      if (endereco) pronta(endereco)
    })
    processo.on('exit', codigo => falhou(new Error(`a aplicação terminou com ${codigo}: ${saida}${erros()}`)))
  })
}

async function encerrar(
  processo: ChildProcess,
  pedir: () => unknown = () => processo.kill('SIGTERM'),
): Promise<void> {
  if (processo.exitCode !== null || processo.signalCode !== null) return
  const fim = new Promise(resolver => processo.once('exit', resolver))
  pedir()
  await fim
}
