// `import script from './page/measure.ts?script'` gives a text. Run in a page, it answers what the module's default
// function returns there; whatever the module imports is in it.
import { build } from 'vite'

export const pageScript = {
  name: 'page-script',
  async load(id) {
    const [input, query] = id.split('?')
    if (query !== 'script') return
    const { output } = await build({
      configFile: false,
      logLevel: 'warn',
      build: {
        write: false,
        minify: false,
        target: 'esnext',
        rollupOptions: {
          input,
          preserveEntrySignatures: 'strict',
          output: { format: 'iife', name: 'answer' },
        },
      },
    })
    for (const file of output[0].moduleIds) this.addWatchFile(file)
    return `export default ${JSON.stringify(`(() => {\n${output[0].code}return answer()\n})()`)}`
  },
}
