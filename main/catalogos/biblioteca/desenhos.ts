// The drawings that blocks show until the person has photographs. In a site they are files of its own.
const DESENHOS = import.meta.glob('./blocos/img/*.svg', { query: '?raw', import: 'default', eager: true })

const NO_MARKUP = /"\/(img\/[\w-]+\.svg)"/g

const bytesDe = (nome: string) => Buffer.from(DESENHOS[`./blocos/${nome}`]!)

/** The drawings that a block uses, by their paths in the site. */
export const desenhosDe = (markup: string): Map<string, Uint8Array> =>
  new Map(Array.from(markup.matchAll(NO_MARKUP), ([, nome]) => [nome!, bytesDe(nome!)]))

/**
 * The markup with its drawings inside, to be shown outside of a site. The blocks' styles recognise a drawing
 * by the end of its address, ".svg".
 */
export const comDesenhos = (markup: string): string =>
  markup.replace(
    NO_MARKUP,
    (_, nome: string) => `"data:image/svg+xml;base64,${bytesDe(nome).toString('base64')}#.svg"`,
  )
