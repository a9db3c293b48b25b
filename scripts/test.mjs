// Installs, builds, type-checks and runs every test; arguments go to the test runner (a file's name, `--project unit`).
import { join } from 'node:path'
import { prepare, root, run } from './prepare.mjs'

await prepare()

const node = (...args) => run(process.execPath, args)
const code =
  (await node(join(root, 'scripts', 'typecheck.mjs'))) ||
  (await node(join(root, 'node_modules', 'vitest', 'vitest.mjs'), 'run', ...process.argv.slice(2)))
process.exit(code)
