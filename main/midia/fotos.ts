export interface ImagemProcessada {
  original: string
  base: string
  gerados: { largura: number; arquivo: string }[]
  placeholder: string
  srcset: string
  largura: number
  altura: number
}

type Processadas = { ok: true; imagens: ImagemProcessada[] } | { ok: false; imagens: []; erro: string }

export async function processarPasta(
  _realRoot: string,
  _relPasta: string,
  _onLog: (texto: string) => void,
): Promise<Processadas> {
  throw new Error('por fazer')
}

export const markupDe = (_imagem: ImagemProcessada, _alt: string): string => ''
