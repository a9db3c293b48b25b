/** A file's text, built into the program. */
declare module '*?raw' {
  const texto: string
  export default texto
}
