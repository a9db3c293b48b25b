// What a shell command looks like from outside: whether it can destroy, take over or run something unseen, and which
// packages it brings in. It helps the person to decide about a command and never decides by itself. A command comes from
// the model and may be very long, so every rule reads it in time proportional to its length.
import type { CommandFlag, InstallIntent } from '../../../../shared/registros/agente'

/** A flag, what it is known by and, with a third entry, what must follow that on the same line. */
const SINAIS: readonly (readonly [CommandFlag, RegExp, RegExp?])[] = [
  ['destrutivo', /\brm\s+(?:-\w+\s+)*-\w*[rf]/i],
  ['destrutivo', /\b(?:remove-item|rmdir|del)\b/i, /-recurse|\/s\b/i],
  ['destrutivo', /\bgit\s+(?:reset\s+--hard|clean\s+-\w*[fd])/i],
  ['privilegio', /(?:^|[\s;&|])(?:sudo|runas|doas)\s/i],
  ['pipe-para-shell', /\|\s*(?:(?:sudo\s+)?(?:sh|bash|zsh|ksh)|iex|invoke-expression)\b/i],
  ['forca-git', /\bgit\s+push\b/i, /--force|\s-f\b/i],
  ['baixa-e-executa', /\b(?:curl|wget|invoke-(?:webrequest|restmethod)|iwr|irm)\b/i, /\|/],
]

/** To look at the first match is enough: what follows a later one on the line also follows the first. */
function temNaLinha(linha: string, inicio: RegExp, depois: RegExp): boolean {
  const achado = inicio.exec(linha)
  return achado !== null && depois.test(linha.slice(achado.index + achado[0].length))
}

export function flagCommand(command: string): CommandFlag[] {
  const linhas = command.split(/[\r\n]/)
  const achados = SINAIS.filter(([, inicio, depois]) =>
    depois ? linhas.some(linha => temNaLinha(linha, inicio, depois)) : inicio.test(command),
  )
  return [...new Set(achados.map(([flag]) => flag))]
}

/** The at sign at the beginning of a scoped name, such as "@ana/pao", separates no version. */
function separarVersao(pacote: string): InstallIntent['packages'][number] {
  const arroba = pacote.lastIndexOf('@')
  return arroba > 0
    ? { name: pacote.slice(0, arroba), version: pacote.slice(arroba + 1) }
    : { name: pacote, version: null }
}

/** The packages that the first install in a command names before any option. */
export function parseInstallIntent(command: string): InstallIntent | null {
  const achado = /\b(npm|pnpm|yarn|bun)\s+(?:install|i|add)\b(.*)/i.exec(command.replace(/\\\r?\n/g, ' '))
  if (!achado) return null
  const [, manager = '', resto = ''] = achado
  const palavras = resto
    .replace(/[;&|].*/, '')
    .split(/\s+/)
    .filter(Boolean)
  const opcao = palavras.findIndex(palavra => palavra.startsWith('-'))
  const packages = palavras.slice(0, opcao < 0 ? undefined : opcao).map(separarVersao)
  return packages.length ? { manager: manager.toLowerCase(), packages } : null
}

const ALLOWLIST_PACOTES: readonly string[] = [
  ...['react', 'react-dom', 'vite', '@vitejs/plugin-react', 'typescript', 'tailwindcss', 'postcss'],
  ...['autoprefixer', 'clsx', 'zod', 'date-fns'],
]

/** One letter added, dropped or changed, or two neighbours swapped. */
function distanciaUm(a: string, b: string): boolean {
  if (a === b) return false
  let i = 0
  while (a[i] === b[i]) i += 1
  const [restoA, restoB] = [a.slice(i), b.slice(i)]
  return (
    restoA.slice(1) === restoB ||
    restoA === restoB.slice(1) ||
    restoA.slice(1) === restoB.slice(1) ||
    (restoA[0] === restoB[1] && restoA[1] === restoB[0] && restoA.slice(2) === restoB.slice(2))
  )
}

/** A name that could be taken for that of a well-known package. */
export const pacoteSuspeito = (name: string): boolean =>
  !ALLOWLIST_PACOTES.includes(name) && ALLOWLIST_PACOTES.some(conhecido => distanciaUm(name, conhecido))
