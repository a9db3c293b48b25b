// The folders that Mivo itself makes for a site have a mark until the site is in the list. By that mark the next start knows what
// a sudden end has left, and by nothing else: any other folder may be the person's.
import { readdir, readFile, rm, rmdir, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { criarPasta, ehPastaMesmo, existe } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { apagarTudo } from '../../base/disco/disco'
import { PARCIAL } from '../../base/disco/pastaInteira'
import { trancado } from '../../base/disco/tranca'
import { ESSENCIAIS, REGISTRO } from './pastas'

/** Beside the site's own folders, so it gets into no copy of them. */
export const marcaDe = (pasta: string): string => join(pasta, `nascendo${PARCIAL}`)

/** What this disk knows a folder by: one that came from another computer, or out of a backup, has another number here. */
const numeroDe = async (pasta: string) => String((await stat(pasta)).ino)

/** One path can be written in several ways, and what the disk lists may be another one than what Mivo has asked for. */
const trancaDe = async (pasta: string) => `/nascendo/${await numeroDe(pasta)}`

const emCurso = new Map<string, () => void>()

function soltar(pasta: string): void {
  emCurso.get(pasta)?.()
  emCurso.delete(pasta)
}

/** Makes a project folder with its mark, and tells whether it did. Until this run ends it's nobody's leftover. */
export async function criarMarcada(pasta: string): Promise<boolean> {
  if (!(await criarPasta(pasta))) return false
  await marcar(pasta)
  return true
}

async function marcar(pasta: string): Promise<void> {
  soltar(pasta) // There may have been another folder of that name.
  const tranca = await trancaDe(pasta)
  return new Promise((marcada, falhou) => {
    const nascer = async () => {
      await writeFile(marcaDe(pasta), await numeroDe(pasta))
      marcada()
      await new Promise<void>(fim => emCurso.set(pasta, fim))
    }
    trancado(tranca, nascer).catch(async erro => {
      // On a full disk there may be room for the folder alone, or for an empty mark.
      await rm(marcaDe(pasta), { force: true }).catch(() => {})
      await rmdir(pasta).catch(() => {})
      falhou(erro)
    })
  })
}

export async function desmarcar(pasta: string): Promise<void> {
  await apagarTudo(marcaDe(pasta)).catch(() => {})
  soltar(pasta)
}

/** Whether a marked folder was begun here and never became a site, not even one that was removed from the list since. */
const nuncaFoiSite = async (pasta: string) =>
  (await readFile(marcaDe(pasta), 'utf8')) === (await numeroDe(pasta)) &&
  !(await existe(join(pasta, ESSENCIAIS, REGISTRO)))

/** Removes what was begun for sites that never came to be. */
export async function limparInacabados(temDono: (pasta: string) => boolean): Promise<void> {
  const projetos = emDados('projetos')
  for (const nome of await readdir(projetos).catch(() => [])) {
    const pasta = join(projetos, nome)
    if (!(await ehPastaMesmo(pasta)) || !(await existe(marcaDe(pasta)))) continue
    // Another Mivo may be making a site there, and have finished it by the time that this one gets its turn.
    const limpar = async () => {
      if (!(await existe(marcaDe(pasta)))) return
      await apagarTudo(!temDono(pasta) && (await nuncaFoiSite(pasta)) ? pasta : marcaDe(pasta))
    }
    await trancado(await trancaDe(pasta), limpar, async () => {}).catch(() => {})
  }
}
