// Finds the file of a site that pulls in something from outside its folder. Tools tell it in their own words, or not at all.
import { existsSync, readdirSync, readFileSync, realpathSync, statSync } from 'node:fs'
import { dirname, isAbsolute, join, relative, resolve } from 'node:path'

export const FORA = 'fora da pasta do site'

/** Whether a path is that of a folder or of something in it, on Windows whatever the case of its letters. */
export function estaNa(pasta: string, caminho: string): boolean {
  const rel = relative(pasta, caminho)
  return !isAbsolute(rel) && rel.split(/[\\/]/)[0] !== '..'
}

/** An address in a file of the site; without a text, the file is a link. */
interface Endereco {
  arquivo: string
  texto?: string
}

const PALAVRA = /[^\s"'`()<>=,;]+/g
const MAX_ENDERECO = 1_000
/** Begins the part of an address that stands for many. */
const EM_ABERTO = /[*$[{]/

/** What no page is made from, or what tools have made of it. */
const SEM_FONTES =
  /^(?:\..*|node_modules|deploy|dist|build|out|_site|package-lock\.json|(?:readme|claude)\.md)$/i
const MAX_FONTE = 512 * 1_024
const MAX_FONTES = 3_000

/** Those that are absolute or have a way up in them. */
function* enderecos(raiz: string): Generator<Endereco> {
  const pastas = [raiz]
  let lidos = 0
  for (const pasta of pastas)
    for (const entrada of readdirSync(pasta, { withFileTypes: true })) {
      if (SEM_FONTES.test(entrada.name)) continue
      const arquivo = join(pasta, entrada.name)
      if (entrada.isSymbolicLink()) yield { arquivo }
      if (entrada.isDirectory()) pastas.push(arquivo)
      if (!entrada.isFile() || statSync(arquivo).size > MAX_FONTE || ++lidos > MAX_FONTES) continue
      for (const [texto] of readFileSync(arquivo, 'utf8').matchAll(PALAVRA))
        if (texto.length < MAX_ENDERECO && (texto[0] === '/' || texto.includes('../')))
          yield { arquivo, texto }
    }
}

/** As an import may name it: without its ending, and a Sass file without its "_". */
const semFim = (caminho: string) => caminho.replace(/([\\/])_(?=[^\\/]*$)/, '$1').replace(/\.\w+$/, '')

function levaA(raiz: string, lido: string, { arquivo, texto }: Endereco): boolean {
  if (texto === undefined) return existsSync(arquivo) && estaNa(realpathSync(arquivo), lido)
  const caminho = texto.replace(/[?#].*/, '').replace(/^\/@fs(?:\/(?=\w:))?/, '')
  const aberto = caminho.search(EM_ABERTO)
  if (aberto >= 0)
    return caminho.includes('../') && lido.startsWith(resolve(dirname(arquivo), caminho.slice(0, aberto)))
  const inteiro = /^(?:\.|\/(?!\.))/.test(caminho)
  if (inteiro) return [dirname(arquivo), raiz].some(pasta => semFim(resolve(pasta, caminho)) === semFim(lido))
  // What comes before the way up is a name that only the site's configuration knows.
  return semFim(lido).endsWith(semFim(join('/', caminho.split('../').at(-1)!)))
}

const frase = (raiz: string, { arquivo, texto }: Endereco) => {
  const nome = `"${relative(raiz, arquivo).replaceAll('\\', '/')}"`
  return texto
    ? `${nome} puxa "${texto}", que fica ${FORA}. peça ao agente para tirar isso de lá`
    : `${nome} é um atalho para ${FORA}. apague o atalho`
}

/** One that stands for many may lead to thousands of files, one after the other. */
let ultimo: Endereco | undefined

/** A sentence for the person; null when no file of the site is to blame, as when a tool looks for settings of its own. */
export function quemPuxa(raiz: string, lido: string): string | null {
  if (ultimo && levaA(raiz, lido, ultimo)) return frase(raiz, ultimo)
  for (const endereco of enderecos(raiz))
    if (levaA(raiz, lido, endereco)) return frase(raiz, (ultimo = endereco))
  return null
}

/** The same for the first plain address that leads to a file out there, whether anything reads it or not. */
export function quemAponta(raiz: string): string | null {
  for (const endereco of enderecos(raiz)) {
    const caminho = endereco.texto?.replace(/[?#].*/, '') ?? ''
    if (!caminho.includes('../')) continue
    const alvo = resolve(dirname(endereco.arquivo), caminho)
    if (!estaNa(raiz, alvo) && statSync(alvo, { throwIfNoEntry: false })?.isFile())
      return frase(raiz, endereco)
  }
  return null
}
