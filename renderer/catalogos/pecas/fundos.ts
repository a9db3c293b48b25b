// What every piece is shown on. It belongs to the sites that the pieces are made for, not to this page's own look.

export const FUNDOS = [
  { id: 'branco', cor: '#ffffff' },
  { id: 'cinza', cor: '#8e8e93' },
  { id: 'preto', cor: '#0d0d0f' },
] as const

export type Fundo = (typeof FUNDOS)[number]['id']

const CHAVE = 'mivo:fundo-demo'

/** The browser may refuse to store anything: then the choice lasts as long as the page. */
function seDer<T>(fazer: () => T): T | undefined {
  try {
    return fazer()
  } catch {
    return undefined
  }
}

export function fundoGuardado(): Fundo {
  const guardado = seDer(() => localStorage.getItem(CHAVE))
  return FUNDOS.find(({ id }) => id === guardado)?.id ?? 'branco'
}

export function aplicarFundo(id: Fundo): void {
  const { dataset, style } = document.documentElement
  dataset.fundoDemo = id
  style.setProperty('--fundo-demo', FUNDOS.find(fundo => fundo.id === id)!.cor)
}

export function escolherFundo(id: Fundo): void {
  aplicarFundo(id)
  seDer(() => localStorage.setItem(CHAVE, id))
}
