/** A file's text, built into the program. */
declare module '*?raw' {
  const texto: string
  export default texto
}

/** A module of functions for a page, as a text that answers there what its default function returns. */
declare module '*?script' {
  const texto: string
  export default texto
}

/** A picture as a data URL, built into the program. */
declare module '*?inline' {
  const endereco: string
  export default endereco
}

interface ImportMeta {
  /** The texts of all files that a pattern names, by their paths, built into the program. */
  glob(padrao: string, opcoes: { query: '?raw'; import: 'default'; eager: true }): Record<string, string>
}
