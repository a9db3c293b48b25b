import type { BrandKit } from '../../../shared/registros/biblioteca'

/** A client's identity as the agent is told of it: as decided, not as an idea. */
export const kitParaPrompt = ({ cliente, cores, fonteTitulo, fonteTexto, tom }: BrandKit): string =>
  [
    `Identidade visual de ${cliente} — use exatamente estes valores:`,
    `  cores: ${cores.join(', ')}`,
    `  fonte de título: ${fonteTitulo}`,
    `  fonte de texto: ${fonteTexto}`,
    ...(tom.trim() ? [`  tom de voz: ${tom.trim()}`] : []),
  ].join('\n')
