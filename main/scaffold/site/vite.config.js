import { readdirSync } from 'node:fs'
import { defineConfig } from 'vite'

export default defineConfig({
  // Só esta máquina vê o site enquanto ele é feito. Um --host na linha de comando vence este ajuste; por isso o Mivo
  // confere o servidor e encerra o que se abrir para a rede.
  server: { host: '127.0.0.1' },
  build: {
    outDir: 'deploy',
    emptyOutDir: true,
    // Toda página desta pasta é publicada, não só a index.html.
    rollupOptions: { input: readdirSync('.').filter(nome => nome.endsWith('.html')) },
  },
})
