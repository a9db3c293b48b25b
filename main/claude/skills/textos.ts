// What the built-in skills teach, for the one time that a machine stores them.
const TEXTOS = import.meta.glob('./embutidas/*.md', { query: '?raw', import: 'default', eager: true })

export const textoDe = (id: string): string => TEXTOS[`./embutidas/${id}.md`]!
