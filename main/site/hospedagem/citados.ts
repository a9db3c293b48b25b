// Which files the others name, in whatever kind of text: an address in a page, a texture in a 3D model, a film's subtitles. Scripts
// often name only where an address begins ("dados/" + dia + ".json"). A site may have thousands of files, so each is read once,
// and what stands in it is looked up among their names instead of being searched for each of them.
import { readFile } from 'node:fs/promises'
import { dirname, extname, join, posix } from 'node:path'
import { textoDaPagina } from '../../base/disco/codificacao'

/** What names no other file, or only those that it was made from. */
const SEM_NOMES =
  /\.(?:png|jpe?g|gif|webp|avif|ico|bmp|tiff?|heic|woff2?|ttf|otf|eot|mp[34]|m4[av]|mov|avi|webm|og[gv]|wav|glb|bin|wasm|pdf|zip|map)$/i
/** Where addresses are put together. */
const PROGRAMA = /\.(?:html?|m?js|json|php\d?|phtml|inc)$/i
/** Those among whose code stands what people read. */
const COM_PROSA = /\.(?:html?|php\d?|phtml|inc)$/i
const CODIGO = /<script\b[\s\S]*?<\/script>|<\?[\s\S]*?(?:\?>|$)|<[^<>!][^<>]*>/gi
/** Whose addresses begin in their own folder. Those of a script begin in that of a page. */
const PAGINA_OU_FOLHA = /\.(?:html?|css)$/i

/** Nobody gives these away by naming the folder around them: keys, databases, and what editors leave behind. */
const SO_PELO_NOME =
  /(?:^|\/)id_[a-z\d]+$|\.(?:pem|key|p12|pfx|ppk|kdbx?|env|ini|db3?|sqlite3?|mdb|accdb|sql|dump|bak|old|orig|swp|tmp)(?:\.\w+)?$|~$/i
/** "image/" mostly asks what kind of file something is. */
const FAMILIAS = ['image', 'video', 'audio', 'text', 'application', 'font']

const MAX_NOME = 255
/** What stands around a name, and may also stand in one. */
const SEPARADOR = /[\s"'`()[\]{}<>=,;:&?#|+*!]/

function decodificar(codigo: string): string {
  try {
    return decodeURIComponent(codigo)
  } catch {
    return codigo
  }
}

/** A file's text, with the names in it as the disk has them; empty when the file holds none. */
export async function lerNomes(arquivo: string): Promise<string> {
  const bytes = await readFile(arquivo)
  if (bytes.subarray(0, 1_024).includes(0)) return ''
  return textoDaPagina(bytes)
    .replace(/(?:%[\da-f]{2})+/gi, decodificar)
    .replace(/\\u([\da-f]{4})/gi, (_, codigo) => String.fromCharCode(Number.parseInt(codigo, 16)))
    .replaceAll('\\/', '/')
    .replaceAll('&amp;', '&')
}

type Mapa = Map<string, string[]>

function anotar(mapa: Mapa, chave: string, rel: string): void {
  const lista = mapa.get(chave)
  if (lista) lista.push(rel)
  else mapa.set(chave, [rel])
}

class Indice {
  private readonly arquivos: ReadonlySet<string>
  private readonly extensoes: ReadonlySet<string>
  /** By each end of a path: "a.jpg", "img/a.jpg". */
  private readonly porFim: Mapa = new Map()
  /** By the folder around them, by what comes before a number, and by what comes before the dot: "img", "img/a-", "img/a-1". */
  private readonly porComeco: Mapa = new Map()

  /** Addresses may begin in any of the folders in `bases`. */
  constructor(arquivos: readonly string[], bases: ReadonlySet<string>) {
    this.arquivos = new Set(arquivos)
    this.extensoes = new Set(arquivos.map(extname))
    for (const rel of arquivos) {
      const partes = rel.split('/')
      for (const i of partes.keys()) {
        const daqui = partes.slice(i).join('/')
        anotar(this.porFim, daqui, rel)
        if (!bases.has(partes.slice(0, i).join('/') || '.')) continue
        for (const { index } of daqui.matchAll(/\//g)) anotar(this.porComeco, daqui.slice(0, index), rel)
        const [nome, serie] = [daqui.slice(0, -extname(daqui).length), daqui.replace(/\d[^/]*$/, '')]
        anotar(this.porComeco, nome, rel)
        if (serie !== daqui && serie !== nome && !serie.endsWith('/')) anotar(this.porComeco, serie, rel)
      }
    }
  }

  /** What the text of the file `de` names. */
  *citadosEm(texto: string, de: string): Generator<string> {
    for (const { 0: extensao, index } of texto.matchAll(/\.[a-z\d]+(?![\w-])/gi))
      if (this.extensoes.has(extensao)) yield* this.peloNome(texto, index + extensao.length, de)
    if (PROGRAMA.test(de) && this.porComeco.size)
      yield* this.peloComeco(COM_PROSA.test(de) ? (texto.match(CODIGO) ?? []).join('\n') : texto)
  }

  /** The text has a file's extension that ends at `fim`. */
  private peloNome(texto: string, fim: number, de: string): readonly string[] {
    const trecho = texto.slice(Math.max(0, fim - MAX_NOME), fim)
    const [nome = '', ...pastas] = trecho.split(/[/\\]/).reverse()
    // "foto (2).jpg" may be one name, or another one after a word: the longest that some file has counts.
    let achado = nome
    while (!this.porFim.has(achado)) {
      const corte = achado.search(SEPARADOR)
      if (corte < 0) return []
      achado = achado.slice(corte + 1)
    }
    // In a script, "config.key" is mostly no file.
    if (SO_PELO_NOME.test(achado) && !/["'`/]/.test(texto.charAt(fim - achado.length - 1))) return []
    if (PAGINA_OU_FOLHA.test(de)) {
      const [endereco = ''] = trecho.split(/[\s"'`()<>=,;]/).slice(-1)
      const base = endereco.startsWith('/') ? '.' : dirname(de)
      const exato = posix.join(base, achado === nome ? endereco : achado)
      if (this.arquivos.has(exato)) return [exato]
    }
    // Of several files with this name, those count that lie in the folders that are named with it.
    for (const pasta of achado === nome ? pastas : []) {
      const maior = `${pasta.split(SEPARADOR).at(-1)}/${achado}`
      if (!this.porFim.has(maior)) break
      achado = maior
    }
    const achados = this.porFim.get(achado) ?? []
    // Large lists name thousands of files, and some sites have thousands of the same name.
    this.porFim.set(achado, [])
    return achados
  }

  private *peloComeco(texto: string): Generator<string> {
    /** How addresses end that begin elsewhere. */
    const finais = new Set<string>()
    for (const [, extensao] of texto.matchAll(/(?:[+.]\s*["'`]|\})[\w./%~-]{0,99}(\.[a-z\d]+)["'`]/gi))
      finais.add(extensao!)

    const inteiras = new Set<string>()
    const comecos = new Set<string>([''])
    for (const { 0: pedaco, index } of texto.matchAll(/(?<=["'`}])[^"'`{}<>\n]+/g)) {
      if (pedaco.length > MAX_NOME) continue
      const [comeco = ''] = pedaco.replace(/^(?:\w+:\/\/[^/]+)?(?:\.{0,2}\/)*/, '').split('$')
      const pasta = comeco.replace(/\/$/, '')
      const chave = this.porComeco.has(pasta) ? pasta : pasta.replace(/\d+$/, '')
      if (!this.porComeco.has(chave)) continue
      // A link to a folder means the page in it.
      if (/(?:href|action)\s*=\s*\\?["']$/i.test(texto.slice(Math.max(0, index - 12), index))) continue
      const comBarra = pasta !== comeco && !FAMILIAS.includes(pasta)
      ;(comBarra ? inteiras : comecos).add(chave)
    }
    for (const pasta of inteiras) yield* this.em(pasta)
    // A mere word, such as "docs", stands only for the kinds of file that the script asks for.
    if (finais.size)
      for (const comeco of comecos) yield* this.em(comeco).filter(rel => finais.has(extname(rel)))
  }

  private readonly em = (comeco: string) =>
    (this.porComeco.get(comeco) ?? []).filter(rel => !SO_PELO_NOME.test(rel))
}

/** Which of the files in `procurados` are named by those in `de`, or by others that these name. */
export async function citados(
  raiz: string,
  de: readonly string[],
  procurados: readonly string[],
): Promise<ReadonlySet<string>> {
  const bases = new Set(['.', ...de.filter(rel => PROGRAMA.test(rel)).map(rel => dirname(rel))])
  const indice = new Indice(procurados, bases)
  const achados = new Set<string>()
  const fila = [...de]
  for (const rel of fila) {
    if (achados.size === procurados.length) break
    if (SEM_NOMES.test(rel)) continue
    for (const outro of indice.citadosEm(await lerNomes(join(raiz, rel)), rel)) {
      if (achados.has(outro)) continue
      achados.add(outro)
      fila.push(outro)
    }
  }
  return achados
}
