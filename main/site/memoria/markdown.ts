// Texts of one site end up in Markdown that the agent of another one reads. What goes into a line stays in that line,
// whatever is in it: it can't open a code block, close one of our comments or pass for a heading.
import { cortar } from '../../../shared/letras'

const MAX_LINHA = 200

export function emLinha(texto: string, max = MAX_LINHA): string {
  const limpo = texto
    .replace(/<!--|-->/g, ' ')
    .replaceAll('`', "'")
    .replace(/[\s\u0000-\u001f\u007f-\u009f]+/g, ' ')
    .trim()
  return limpo.length > max ? `${cortar(limpo, max - 3)}…` : limpo
}

/** A path as code. It is left as it is, so a name with backticks in it gets more of them around it. */
export function emCodigo(caminho: string): string {
  const texto = caminho.replace(/[\u0000-\u001f]/g, ' ')
  const maior = Math.max(0, ...(texto.match(/`+/g) ?? []).map(({ length }) => length))
  const cerca = '`'.repeat(maior + 1)
  return maior ? `${cerca} ${texto} ${cerca}` : `\`${texto}\``
}

/** What stands below a level-two heading; empty without it. */
export function secaoDoMarkdown(texto: string, nome: string): string {
  const linhas = texto.split(/\r?\n/)
  const titulos = linhas.map(linha => /^##[ \t](.*)/.exec(linha)?.[1]?.trim().toLowerCase())
  const inicio = titulos.indexOf(nome.toLowerCase())
  if (inicio < 0) return ''
  const fim = titulos.findIndex((titulo, i) => i > inicio && titulo !== undefined)
  const corpo = linhas.slice(inicio + 1, fim < 0 ? undefined : fim)
  return corpo.join('\n').trim()
}
