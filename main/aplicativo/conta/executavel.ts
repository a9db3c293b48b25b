// The agent's program. It comes with the agent library, in a package of its own for each system and processor that an
// installation may leave out.
import { existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

const daqui = createRequire(import.meta.url)
const PACOTE = `@anthropic-ai/claude-agent-sdk-${process.platform}-${process.arch}`
const PROGRAMA = process.platform === 'win32' ? 'claude.exe' : 'claude'

export class ClaudeBinaryNotFoundError extends Error {
  override readonly name = 'ClaudeBinaryNotFoundError'

  constructor(detalhe: string) {
    super(`binário do Claude não encontrado: ${detalhe}`)
  }
}

/** Answers the full path, or fails with `ClaudeBinaryNotFoundError`. */
export function resolveClaudeBinary(resolver: (modulo: string) => string = daqui.resolve): string {
  let manifesto: string
  try {
    manifesto = resolver(`${PACOTE}/package.json`)
  } catch {
    throw new ClaudeBinaryNotFoundError(`pacote ${PACOTE} ausente — reinstale sem --omit=optional`)
  }
  const executavel = join(dirname(manifesto), PROGRAMA)
  if (!existsSync(executavel)) throw new ClaudeBinaryNotFoundError(executavel)
  return executavel
}

/** For whoever can do without it. */
export function acharClaude(): string | null {
  try {
    return resolveClaudeBinary()
  } catch {
    return null
  }
}
