import { availableParallelism, totalmem } from 'node:os'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { pageScript } from './scripts/page-script.mjs'

const root = fileURLToPath(new URL('.', import.meta.url))

/** Many tests wait for a page or a clock most of the time. Those that open the application take some 1 GB. */
const processors = availableParallelism()
const workers = Math.min(processors + Math.floor(processors / 4), Math.floor(totalmem() / 2 ** 30))

export default defineConfig({
  plugins: [pageScript],
  resolve: { alias: { electron: `${root}shell/index.ts` } },
  test: {
    globalSetup: './test/apoio/preparar.ts',
    setupFiles: './test/apoio/esperar.ts',
    maxWorkers: Math.max(1, workers),
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 15_000 } },
    css: { include: [/\?raw$/] }, // Otherwise a style sheet that is built into the program as text would be empty.
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{main,shared,bridge,shell,renderer}/**/*.test.ts'],
        },
      },
      {
        // The whole application, each file with windows and data folders of its own.
        extends: true,
        test: {
          name: 'app',
          include: ['test/**/*.test.ts'],
        },
      },
    ],
  },
})
