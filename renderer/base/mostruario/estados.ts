// Shows controls as if a pointer or the keyboard were on them. The product's style sheets are applied a second time with
// `:hover` and the like changed to match whatever lies in a `data-estado` too, so nothing is described twice.

const ESTILOS = import.meta.glob<string>(['../estilo/base.css', '../controles/*.css'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

const dentroDe = (estado: string, alvos: string) => `:is([data-estado~="${estado}"] :where(${alvos}))`
const CONTROLES = 'button, input, select, textarea, a'

export function mostrarEstados(): void {
  const folha = new CSSStyleSheet()
  folha.replaceSync(
    Object.values(ESTILOS)
      .join('\n')
      .replace(/@import.*/g, '')
      .replaceAll(':hover', dentroDe('ponteiro', '*'))
      .replaceAll(':active', dentroDe('apertado', '*'))
      .replace(/:focus(-visible)?/g, dentroDe('foco', CONTROLES)),
  )
  document.adoptedStyleSheets.push(folha)
}
