// Runs in each page of a site that a client looks through, before anything of the site's own, and tells the page around it
// which part was tapped. The site's scripts could say the same, so no more than the name of a part is taken from here.
if (parent === top) {
  const MARCA = 'data-em-revisao'

  const estilo = document.createElement('style')
  // Safari on phones tells only of taps on what looks as if it could be tapped.
  estilo.textContent =
    '* { cursor: pointer !important }' +
    `[${MARCA}] { outline: 2px solid #af609a !important; box-shadow: inset 0 0 0 100vmax #af609a1f !important }`
  // Before the site has said what it forbids, such as styles from elsewhere.
  document.head.append(estilo)

  const marcar = parte => {
    document.querySelector(`[${MARCA}]`)?.removeAttribute(MARCA)
    parte?.setAttribute(MARCA, '')
  }

  /** What a person sees of the part; a picture without a text is known by its file. */
  const trechoDe = parte =>
    // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
    parte.innerText ||
    ['alt', 'aria-label', 'placeholder', 'title'].map(nome => parte.getAttribute(nome)).find(Boolean) ||
    /^http.*\/([^/?#]+)/.exec(parte.currentSrc)?.[1] ||
    ''

  // No keyboard opens for a field of the site's.
  addEventListener('mousedown', evento => evento.preventDefault(), true)
  addEventListener(
    'click',
    evento => {
      // The site's own scripts click, too.
      if (!evento.isTrusted) return
      evento.preventDefault()
      const parte = evento.target
      marcar(parte)
      const id = parte.getAttribute('id')
      const seletor = id ? `#${id}` : parte.tagName.toLowerCase()
      const trecho = trechoDe(parte) || trechoDe(parte.closest('a, button') || parte)
      const curtos = { seletor: seletor.slice(0, 200), trecho: trecho.slice(0, 200) }
      parent.postMessage({ ...curtos, y: evento.clientY }, '*')
    },
    true,
  )
  // The page around asks who is there when the site has loaded, and whenever nothing is pointed at any more.
  addEventListener('message', evento => {
    if (evento.source !== parent) return
    evento.stopImmediatePropagation()
    marcar(null)
    parent.postMessage('aqui', '*')
  })
}
document.currentScript.remove()
