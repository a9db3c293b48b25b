// Nothing the application logs or shows of its own doings may carry a credential. Two nets: the values the person
// stored here, and the shapes of well-known tokens, which also catch what came in some other way.

export const MASCARA = '[redigido]'

/** Shorter values are never masked: they would also hide ordinary words. */
export const MIN_LENGTH = 8

export class SecretValues {
  /** Each value, and whether it is a credential. */
  private readonly valores = new Map<string, boolean>()

  /** Longest first, so that a value that contains another one is masked whole. */
  ordenados: readonly string[] = []

  /** Other values, such as a folder's name, are masked as well, but may stand on a command line. */
  add(valor: string, credencial = true): void {
    if (valor.length < MIN_LENGTH) return
    // The same value may also be stored as a credential, under another name.
    this.valores.set(valor, credencial || this.valores.get(valor) === true)
    this.ordenar()
  }

  /** Whether a text holds a credential. */
  estaEm(texto: string): boolean {
    return this.ordenados.some(valor => this.valores.get(valor) && texto.includes(valor))
  }

  delete(valor: string): void {
    this.valores.delete(valor)
    this.ordenar()
  }

  private ordenar(): void {
    this.ordenados = [...this.valores.keys()].sort((a, b) => b.length - a.length)
  }
}

export const secretValues = new SecretValues()

/** What each token shape becomes; every one is read in time proportional to the text. */
const FORMAS: readonly (readonly [RegExp, string])[] = [
  [/sk-ant-[\w-]{16,}/g, MASCARA],
  [/sk-[A-Za-z\d]{20,}/g, MASCARA],
  [/\bgh[pousr]_[A-Za-z\d]{20,}/g, MASCARA],
  [/\bgithub_pat_\w{20,}/g, MASCARA],
  [/\b[sr]k_(?:live|test)_[A-Za-z\d]{16,}/g, MASCARA],
  [/\bxox[abprs]-[A-Za-z\d-]{10,}/g, MASCARA],
  [/\bAKIA[A-Z\d]{16}\b/g, MASCARA],
  // A JSON Web Token may begin at any dash of a longer word. Looking first whether two more parts follow, once for
  // each word, spares a search from every one of those dashes.
  [/(?<![\w-])(?=[\w-]+\.[\w-]{8,}\.[\w-]{8})([\w-]*?)\beyJ[\w-]{5,}\.[\w-]{8,}\.[\w-]{8,}/g, `$1${MASCARA}`],
  [/authorization[^\S\r\n]*:.*/gi, MASCARA],
]

function texto(valor: unknown): string {
  try {
    return String(valor)
  } catch {
    return Object.prototype.toString.call(valor)
  }
}

/** The text of any value, with every known secret and everything shaped like a token masked. */
export function redact(input: unknown): string {
  let saida = texto(input)
  for (const valor of secretValues.ordenados) saida = saida.replaceAll(valor, MASCARA)
  for (const [forma, mascara] of FORMAS) saida = saida.replace(forma, mascara)
  return saida
}

const semCaixa = (trecho: string) => new RegExp(trecho.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'), 'gi')

/** The project goes first: most lie inside the home folder. */
export function redactPaths(input: string, homedir: string, projectRoot = ''): string {
  const semProjeto = projectRoot ? input.replace(semCaixa(projectRoot), '<projeto>') : input
  return homedir ? semProjeto.replace(semCaixa(homedir), '~') : semProjeto
}
