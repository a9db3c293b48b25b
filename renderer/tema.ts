/** Keeps the page's colours on the resolved theme; answers once the first one is in place. */
export async function seguirTema(): Promise<void> {
  mivo.theme.onChanged(aplicar)
  await mivo.theme.get().then(
    tema => aplicar(tema.resolved),
    () => undefined, // the document's own theme, dark, stays
  )
}

function aplicar(tema: 'light' | 'dark'): void {
  document.documentElement.dataset.theme = tema
}
