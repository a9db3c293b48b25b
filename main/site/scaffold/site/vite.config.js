import { readdirSync } from 'node:fs'
import { defineConfig } from 'vite'

// Toda página do site é publicada, também as que estão em pastas, menos nestas: elas não são do site ou, como "public",
// já vão inteiras para a publicação.
const FORA = [
  ...['node_modules', '.git', '.mivo', '.claude', 'mivo essentials', 'mivo-estudos', 'public'],
  ...['deploy', 'dist', 'build', '.next', '.cache', 'coverage'],
]

const paginas = (pasta = '') =>
  readdirSync(pasta || '.', { withFileTypes: true }).flatMap(item => {
    const caminho = pasta + item.name
    if (FORA.includes(item.name)) return []
    if (item.isDirectory()) return paginas(`${caminho}/`)
    return item.isFile() && item.name.endsWith('.html') ? caminho : []
  })

export default defineConfig({
  // Só esta máquina vê o site enquanto ele é feito. Um --host na linha de comando vence este ajuste; por isso o Mivo
  // confere o servidor e encerra o que se abrir para a rede.
  server: { host: '127.0.0.1' },
  build: { outDir: 'deploy', emptyOutDir: true, rollupOptions: { input: paginas() } },
})
