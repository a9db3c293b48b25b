import { defineConfig } from 'vite'

export default defineConfig({
  base: './',
  build: {
    outDir: '../out/renderer',
    emptyOutDir: true,
    target: 'chrome130',
    // The page's policy allows no data: styles or scripts, and fonts are better as files of their own.
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
  },
})
