// The one check that every path inside a site passes before anything reads, writes or serves it. It is the same on
// every system, so a site made on one can be opened on another, and it answers the real path, which is the only one
// that callers may use from then on: the path they asked with may lead elsewhere through a link.
import { readlink, realpath } from 'node:fs/promises'
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path'
import { comBarras, composto } from '../disco/caminhos'

/** What belongs to the application, not to the site: no part of a path may have one of these names. */
export const DENIED_SUBTREES = ['.git', '.mivo', '.claude']
export const DENIED_FILES = ['.mcp.json']
export const MAX_PATH_LENGTH = 32_767

const INVALID_CHARS = /[<>"|?*]/
const DIGITOS = [...'0123456789\u00b9\u00b2\u00b3']
const WINDOWS_RESERVED_STEMS = new Set([
  ...['CON', 'PRN', 'AUX', 'NUL', 'CONIN$', 'CONOUT$'],
  ...['COM', 'LPT'].flatMap(porta => DIGITOS.map(digito => porta + digito)),
])
const DEVICE_PATH_RE = /^[\\/]{2}[?.][\\/]/
const UNC_PATH_RE = /^[\\/]{2}[^?./\\]/

export type MotivoDaRecusa =
  | 'nul-byte'
  | 'control-char'
  | 'too-long'
  | 'device-path'
  | 'unc-path'
  | 'alt-data-stream'
  | 'escapes-root'
  | 'trailing-dot-or-space'
  | 'invalid-char'
  | 'reserved-device-name'
  | 'denied-subtree'
  | 'unreadable-ancestor'
  | 'symlink-loop'
  | 'internal-error'
  | 'root-itself'
  | 'symlink-target-missing'
  | 'symlink-target-escapes'

export type ContainmentResult =
  /** `relative` has "/" on every system. */
  | { ok: true; canonical: string; relative: string; existed: boolean }
  | { ok: false; reason: MotivoDaRecusa; detail: string }

export interface ContainmentOptions {
  /** The site's folder, as a real path. */
  realRoot: string
  /** Relative to the root, or absolute. */
  candidate: string
  intent: 'read' | 'write' | 'create-symlink'
  /** As it would be written into the link. */
  symlinkTarget?: string
}

class WalkDenied extends Error {
  constructor(readonly reason: MotivoDaRecusa) {
    super(reason)
  }
}

const deny = (reason: MotivoDaRecusa, detail: string) => ({ ok: false, reason, detail }) as const

const splitComponents = (caminho: string) =>
  caminho.split(/[\\/]/).filter(parte => parte !== '' && parte !== '.')

/** A name that merely begins with two dots is a name like any other. */
const isInsideLexically = (rel: string) => !isAbsolute(rel) && rel !== '..' && !rel.startsWith('../')

function checkComponent(parte: string): MotivoDaRecusa | null {
  if (parte === '..') return 'escapes-root'
  if (parte === '' || parte === '.') return null
  if (parte.includes(':')) return 'alt-data-stream'
  if (/[ .]$/.test(parte)) return 'trailing-dot-or-space'
  if (INVALID_CHARS.test(parte)) return 'invalid-char'
  // Windows also finds the device when spaces stand between its name and the dot.
  const [stem = ''] = parte.split('.')
  return WINDOWS_RESERVED_STEMS.has(stem.trimEnd().toUpperCase()) ? 'reserved-device-name' : null
}

/** Characters that some file systems leave out when they compare names. */
const IGNORADOS = /[\u00ad\u200b-\u200f\u202a-\u202e\u2060-\u206f\ufeff]/g

/**
 * A name as a file system may compare it. By way of capitals, since some letters have no lower case of their own there:
 * the long s is one with S.
 */
export const dobrar = (parte: string) =>
  parte
    .normalize('NFC')
    .replace(IGNORADOS, '')
    .replace(/[ .]+$/, '')
    .toUpperCase()
    .toLowerCase()

const NEGADOS = new Set([...DENIED_SUBTREES, ...DENIED_FILES])
const deniedHit = (rel: string) => splitComponents(rel).find(parte => NEGADOS.has(dobrar(parte)))

function conferirNomes(rel: string): ContainmentResult | null {
  if (!isInsideLexically(rel)) return deny('escapes-root', rel)
  for (const parte of splitComponents(rel)) {
    const motivo = checkComponent(parte)
    if (motivo) return deny(motivo, parte)
  }
  const negado = deniedHit(rel)
  return negado === undefined ? null : deny('denied-subtree', negado)
}

const MAX_ELOS = 40

const codigo = (erro: unknown) => (erro as NodeJS.ErrnoException).code ?? ''

/** The real path of the nearest ancestor that exists, joined with the names that don't exist yet. */
async function realpathNearestAncestor(absolute: string): Promise<{ canonical: string; existed: boolean }> {
  const faltam: string[] = []
  let atual = absolute
  for (let elos = 0; ; ) {
    try {
      const real = await realpath(atual)
      return { canonical: join(real, ...faltam), existed: faltam.length === 0 }
    } catch (erro) {
      if (['EPERM', 'EACCES'].includes(codigo(erro))) throw new WalkDenied('unreadable-ancestor')
      if (codigo(erro) === 'ELOOP') throw new WalkDenied('symlink-loop')
      if (!['ENOENT', 'ENOTDIR'].includes(codigo(erro))) throw new WalkDenied('internal-error')
    }
    const pai = dirname(atual)
    // A link to something that doesn't exist looks missing as well, but a write through it would create its target.
    const alvo = await readlink(atual).catch(() => null)
    if (alvo !== null) {
      if (++elos > MAX_ELOS) throw new WalkDenied('symlink-loop')
      // The system follows the links inside a target before it climbs its "..", so it may arrive somewhere else.
      const passos = splitComponents(alvo)
      if (passos.some((passo, i) => i > 0 && passo === '..' && passos[i - 1] !== '..'))
        throw new WalkDenied('escapes-root')
      atual = resolve(await realpath(pai), alvo)
      continue
    }
    if (pai === atual) throw new WalkDenied('escapes-root')
    faltam.unshift(basename(atual))
    atual = pai
  }
}

async function conter({
  realRoot,
  candidate,
  intent,
  symlinkTarget,
}: ContainmentOptions): Promise<ContainmentResult> {
  if (candidate.includes('\0')) return deny('nul-byte', 'byte nulo no caminho')
  if (/[\u0000-\u001f]/.test(candidate)) return deny('control-char', 'caractere de controle')
  if (candidate.length > MAX_PATH_LENGTH) return deny('too-long', `${candidate.length} caracteres`)
  if (DEVICE_PATH_RE.test(candidate)) return deny('device-path', 'namespace de dispositivo')
  if (UNC_PATH_RE.test(candidate)) return deny('unc-path', 'caminho UNC')
  if (!isAbsolute(candidate) && candidate.includes(':')) return deny('alt-data-stream', candidate)

  const daRaiz = (caminho: string) => comBarras(relative(composto(realRoot), composto(caminho)))
  const absoluto = resolve(realRoot, candidate)
  const pedido = daRaiz(absoluto)
  const recusa = conferirNomes(pedido)
  if (recusa) return recusa

  let achado: { canonical: string; existed: boolean }
  try {
    achado = await realpathNearestAncestor(absoluto)
  } catch (erro) {
    if (erro instanceof WalkDenied) return deny(erro.reason, absoluto)
    throw erro
  }
  const { canonical, existed } = achado
  const real = daRaiz(canonical)
  // The names are checked again: links may have led to some that nobody could have asked for.
  const recusaDeFato = conferirNomes(real)
  if (recusaDeFato) return recusaDeFato
  if (real === '' && intent !== 'read') return deny('root-itself', realRoot)

  if (intent === 'create-symlink') {
    const recusaDoAlvo = await conferirAlvo(realRoot, dirname(canonical), symlinkTarget)
    if (recusaDoAlvo) return recusaDoAlvo
  }
  return { ok: true, canonical, relative: real, existed }
}

async function conferirAlvo(
  realRoot: string,
  pasta: string,
  alvo?: string,
): Promise<ContainmentResult | null> {
  if (!alvo) return deny('symlink-target-missing', 'alvo não informado')
  const dentro = await containPath({ realRoot, candidate: resolve(pasta, alvo), intent: 'read' })
  if (!dentro.ok) return deny('symlink-target-escapes', `${alvo} -> ${dentro.reason}`)
  if (!dentro.existed) return deny('symlink-target-missing', alvo)
  // The system follows the links inside a target before it climbs its "..", so it may arrive somewhere else.
  const chegada = await realpath(isAbsolute(alvo) ? alvo : `${pasta}${sep}${alvo}`).catch(() => null)
  return chegada === dentro.canonical ? null : deny('symlink-target-escapes', `${alvo} -> escapes-root`)
}

/** Never throws: whatever goes wrong is a refusal. */
export async function containPath(options: ContainmentOptions): Promise<ContainmentResult> {
  try {
    return await conter(options)
  } catch (erro) {
    return deny('internal-error', String(erro))
  }
}
