// Vite 8 and newer have most modules read by rolldown, which does it without Node. A plugin of ours looks at each before.
import { existsSync } from 'node:fs'
import * as modulos from 'node:module'
import { join } from 'node:path'

interface Achado {
  url: string
}
type Seguir = (nome: string, contexto: object) => Achado | Promise<Achado>

/** Puts a module of ours in the place of rolldown. Node may ask this twice. */
function resolver(nome: string, contexto: object, seguir: Seguir): unknown {
  const trocar = (achado: Achado) =>
    nome === 'rolldown' && !achado.url.startsWith('mivo:')
      ? { url: `mivo:${achado.url}`, shortCircuit: true }
      : achado
  const achado = seguir(nome, contexto)
  return achado instanceof Promise ? achado.then(trocar) : trocar(achado)
}

function carregar(url: string, contexto: object, seguir: Seguir): unknown {
  if (!url.startsWith('mivo:')) return seguir(url, contexto)
  const original = JSON.stringify(url.slice('mivo:'.length))
  const source = `
    import { rolldown as original } from ${original}
    export * from ${original}
    export const rolldown = opcoes => original({ ...opcoes, plugins: [globalThis.mivoCerca, opcoes.plugins] })`
  return { format: 'module', source, shortCircuit: true }
}

export function vigiarRolldown(raiz: string, conferir: (caminho: string) => unknown): void {
  // Before Node 22.15, to look at imports takes a thread of its own, which slows every program down.
  if (!['rolldown', '.pnpm'].some(nome => existsSync(join(raiz, 'node_modules', nome)))) return
  const load = {
    filter: { id: { exclude: /\/node_modules\// } },
    handler: (id: string) => void conferir(id.replace(/[?#].*/, '')),
  }
  Object.assign(globalThis, { mivoCerca: { name: 'mivo-cerca', load } })
  if ('registerHooks' in modulos)
    (modulos.registerHooks as (ganchos: object) => void)({ resolve: resolver, load: carregar })
  else
    modulos.register(
      `data:text/javascript,${encodeURIComponent(`export const resolve = ${resolver}\nexport const load = ${carregar}`)}`,
    )
}
