// The packages of a site, which npm installs before the first preview. An install that was cut off leaves a folder that
// looks like a whole one, so a mark lies in it until npm has finished.
import { mkdir, readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { existe } from '../../base/disco/caminhos'
import { apagarTudo, substituir } from '../../base/disco/disco'

const MARCA = '.mivo-inacabada'

/**
 * Some packages bring a program for the system and the processor that they were installed on, and a site may have moved here
 * with them. Vite has one of these, older and newer versions each their own. Its folder is named for both.
 */
async function saoDaqui(modulos: string): Promise<boolean> {
  const ler = (pasta: string) => readdir(join(modulos, pasta)).catch(() => [])
  const pacotes = (await Promise.all(['@esbuild', '@rolldown'].map(ler))).flat()
  const programas = pacotes.filter(nome => nome.includes('-'))
  return !programas.length || programas.some(nome => nome.includes(`${process.platform}-${process.arch}`))
}

/**
 * On Windows npm starts the programs of packages by scripts that note down where they lie, and without quotes cmd.exe takes
 * the "&" of a folder such as "Pão & Cia" for the end of that line.
 */
async function porAspas(modulos: string): Promise<void> {
  const comandos = join(modulos, '.bin')
  for (const nome of await readdir(comandos).catch(() => [])) {
    if (!nome.endsWith('.cmd')) continue
    const arquivo = join(comandos, nome)
    const script = await readFile(arquivo, 'utf8')
    const comAspas = script.replace('SET dp0=%~dp0', 'SET "dp0=%~dp0"')
    if (comAspas !== script) await substituir(arquivo, comAspas)
  }
}

/** Answers whether the packages are there and can run. `npm` installs them and tells whether it finished well. */
export async function garantirPacotes(realRoot: string, npm: () => Promise<boolean>): Promise<boolean> {
  const modulos = join(realRoot, 'node_modules')
  const prontos = await instalar(realRoot, modulos, npm)
  if (prontos) await porAspas(modulos)
  return prontos
}

async function instalar(realRoot: string, modulos: string, npm: () => Promise<boolean>): Promise<boolean> {
  if (!(await existe(join(realRoot, 'package.json')))) return true
  const restos = await readdir(modulos).catch(() => null)
  if (restos && !restos.includes(MARCA) && (await saoDaqui(modulos))) return true

  // The mark comes first and stays where it is: removing the rest may be cut off as well.
  await mkdir(join(modulos, MARCA), { recursive: true })
  for (const resto of restos ?? []) if (resto !== MARCA) await apagarTudo(join(modulos, resto))
  const instalou = await npm()
  if (instalou) await apagarTudo(join(modulos, MARCA))
  return instalou
}
