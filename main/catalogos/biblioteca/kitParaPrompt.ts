import type { BrandKit } from '../../../shared/registros/biblioteca'

/** A client's visual identity in words for the agent, which is to use exactly these values. */
export const kitParaPrompt = ({ cliente, cores, fonteTitulo, fonteTexto, tom }: BrandKit): string =>
  [
    `Identidade visual de ${cliente} — use exatamente estes valores:`,
    `  cores: ${cores.join(', ')}`,
    `  fonte de título: ${fonteTitulo}`,
    `  fonte de texto: ${fonteTexto}`,
    ...(tom.trim() ? [`  tom de voz: ${tom.trim()}`] : []),
  ].join('\n')
