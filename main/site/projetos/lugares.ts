// Where a site's folders lie, and whether what lies there is still the site's.
import { realpath, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { ehPastaMesmo, realpathOuMesmo } from '../../base/disco/caminhos'
import { emDados } from '../../base/disco/dados'
import { ProjectMovedError, type ProjectRecord } from './projeto'

/** The part of a record that tells where its folders are. */
export async function lugares(pasta: string, copia: string, oficial: string) {
  const realRoot = await realpath(copia)
  const { dev, ino } = await stat(realRoot)
  const origem = { root: oficial, realRoot: await realpath(oficial) }
  return { root: copia, realRoot, fingerprint: { dev, ino }, origem, pasta }
}

/** What the file system knows a working copy's folder by. Fails when its path leads somewhere else by now. */
async function fingerprintDe({ root, realRoot }: ProjectRecord): Promise<ProjectRecord['fingerprint']> {
  const achado = (await realpathOuMesmo(root)) === realRoot ? await stat(realRoot).catch(() => null) : null
  if (!achado?.isDirectory()) throw new ProjectMovedError()
  return { dev: achado.dev, ino: achado.ino }
}

/** Fails when somebody has put another folder into a working copy's place. */
export async function conferir(record: ProjectRecord): Promise<void> {
  const { ino } = await fingerprintDe(record)
  // Some file systems number no files, and disks may get another number at any time.
  if (record.fingerprint.ino && ino && record.fingerprint.ino !== ino) throw new ProjectMovedError()
}

/**
 * What is new about where a site's folders are; null when nothing is. Files that come back from a backup, or move to
 * another computer with everything else, have other numbers there, and perhaps another home above them.
 */
export async function reencontrar(
  record: ProjectRecord,
  temDono: (pasta: string) => boolean,
): Promise<Partial<ProjectRecord> | null> {
  const { root, origem, fingerprint } = record
  const pasta = join(emDados('projetos'), basename(dirname(root)))
  if (origem && pasta !== dirname(root) && !temDono(pasta)) {
    const copia = join(pasta, basename(root))
    const oficial = join(pasta, basename(origem.root))
    // A link in the place of any of them could lead anywhere.
    const saoPastas = await Promise.all([pasta, copia, oficial].map(ehPastaMesmo))
    if (saoPastas.every(Boolean)) return lugares(pasta, copia, oficial)
  }
  const { dev, ino } = await fingerprintDe(record)
  return dev === fingerprint.dev && ino === fingerprint.ino ? null : { fingerprint: { dev, ino } }
}
