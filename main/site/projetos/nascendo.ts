// The folders that Mivo itself makes for a site have a mark until the site is in the list. By that mark the next start knows what
// a sudden end has left, and by nothing else: any other folder may be the person's.
import { readdir, rmdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { ehPastaMesmo, existe } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { apagarTudo } from '../../base/disco/disco'
import { PARCIAL } from '../../base/disco/pastaInteira'
import { trancado } from '../../base/disco/tranca'

/** Beside the site's own folders, so it gets into no copy of them. */
export const marcaDe = (pasta: string): string => join(pasta, `nascendo${PARCIAL}`)

const emCurso = new Map<string, () => void>()

function soltar(pasta: string): void {
  emCurso.get(pasta)?.()
  emCurso.delete(pasta)
}

/** To be called for a folder that was made just now. Until this run ends it's nobody's leftover. */
export function marcar(pasta: string): Promise<void> {
  soltar(pasta) // There may have been another folder of that name.
  return new Promise((marcada, falhou) => {
    const nascer = async () => {
      await writeFile(marcaDe(pasta), '')
      marcada()
      await new Promise<void>(fim => emCurso.set(pasta, fim))
    }
    trancado(marcaDe(pasta), nascer).catch(async erro => {
      // On a full disk there may be room for the folder alone.
      await rmdir(pasta).catch(() => {})
      falhou(erro)
    })
  })
}

export async function desmarcar(pasta: string): Promise<void> {
  await apagarTudo(marcaDe(pasta)).catch(() => {})
  soltar(pasta)
}

/** Removes what was begun for sites that never came to be. */
export async function limparInacabados(temDono: (pasta: string) => boolean): Promise<void> {
  const projetos = emDados('projetos')
  for (const nome of await readdir(projetos).catch(() => [])) {
    const pasta = join(projetos, nome)
    if (!(await ehPastaMesmo(pasta)) || !(await existe(marcaDe(pasta)))) continue
    const limpar = () => apagarTudo(temDono(pasta) ? marcaDe(pasta) : pasta)
    // Another Mivo may be making a site there.
    await trancado(marcaDe(pasta), limpar, async () => {}).catch(() => {})
  }
}
