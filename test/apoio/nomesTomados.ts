/**
 * For the end of a page: gives each of its forms a field, and the page a picture, for every name by which scripts ask a form or
 * the document something. From then on they get the field or the picture.
 */
export const NOMES_TOMADOS = `<script>{
  const nomesDe = tipo => {
    const nomes = new Set()
    for (let de = tipo.prototype; de !== Object.prototype; de = Object.getPrototypeOf(de))
      for (const nome of Object.getOwnPropertyNames(de)) nomes.add(nome)
    return [...nomes]
  }
  const campos = nomesDe(HTMLFormElement).map(name => '<input type="hidden" name="' + name + '">').join('')
  const fotos = nomesDe(HTMLDocument).map(name => '<img hidden alt="" name="' + name + '">').join('')
  const corpo = document.body
  for (const form of document.querySelectorAll('form')) form.insertAdjacentHTML('beforeend', campos)
  corpo.insertAdjacentHTML('beforeend', fotos)
}</script>`
