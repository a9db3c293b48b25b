// For tests: small scripts in place of the desktop's programs, in a folder that is the whole PATH, so that none of
// the machine's own can answer.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished, TestRunner, vi } from 'vitest'

export interface Desktop {
  /** The folder of the scripts, which know it as $HERE. */
  folder: string
  /** What a program was last started with. */
  argumentsOf(name: string): string[]
}

/** `scripts` holds the body of a shell script for each program. Windows has neither: there the test is skipped. */
export function desktopWith(scripts: Record<string, string>): Desktop {
  if (process.platform === 'win32') TestRunner.getCurrentTest()?.context.skip()
  const folder = mkdtempSync(join(tmpdir(), 'mivo-desktop-'))
  for (const [name, body] of Object.entries(scripts)) {
    const lines = ['#!/bin/sh', `HERE='${folder}'`, `printf '%s\\0' "$@" > "$HERE/${name}.args"`, body, '']
    writeFileSync(join(folder, name), lines.join('\n'), { mode: 0o755 })
  }
  vi.stubEnv('PATH', folder)
  onTestFinished(() => {
    vi.unstubAllEnvs()
    rmSync(folder, { recursive: true })
  })
  return {
    folder,
    argumentsOf: name =>
      readFileSync(join(folder, `${name}.args`), 'utf8')
        .split('\0')
        .slice(0, -1),
  }
}

/** A `secret-tool` that keeps one item in a file beside it and tells of it in the real program's words. */
export const KEYRING = `#!/bin/sh
item="\${0%/*}/item"
case $1 in
  store) /bin/cat > "$item" ;;
  search) [ ! -f "$item" ] || printf '[/1]\\nlabel = Mivo\\nsecret = %s\\ncreated = hoje\\n' "$(/bin/cat "$item")" ;;
esac`
