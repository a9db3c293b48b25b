/*
 * Follows one Preambulo through a conversation, since what it adds depends on the calls before.
 * The site's text goes out once, and comes back only after repetir.
 */
import { expect, test } from 'vitest'
import { Preambulo, sobreOSite } from './preambulo'

test('the first request brings the map, the memory and the page, the next ones only the page', () => {
  // The line break after the memory's title is trimmed, so the spacing before the end marker stays
  // the same.
  const preambulo = new Preambulo(sobreOSite({ mapa: 'index.html\nsrc/style.css', memoria: '# Padaria\n' }))
  expect(preambulo.embrulhar('mude o título', 'sobre.html')).toMatchInlineSnapshot(`
    "[contexto do Mivo: os arquivos deste site. Vá direto ao que interessa —
    não precisa listar a pasta nem procurar.]

    index.html
    src/style.css

    [fim da lista]

    [memória deste site — leia antes de agir]

    # Padaria

    [fim da memória]

    [contexto do Mivo: a pessoa está vendo a página \`sobre.html\`. Pedido sem página dita é sobre ela.]

    mude o título"
  `)
  expect(preambulo.embrulhar('mais curto', 'sobre.html')).toMatchInlineSnapshot(`
    "[contexto do Mivo: a pessoa está vendo a página \`sobre.html\`. Pedido sem página dita é sobre ela.]

    mais curto"
  `)
  // Without a page, and with the site already told, the words pass through untouched.
  expect(preambulo.embrulhar('obrigado', undefined)).toBe('obrigado')

  // The flag is reset here, so the next request carries the map and memory again.
  preambulo.repetir()
  expect(preambulo.embrulhar('de novo', undefined)).toContain('# Padaria')
})

test('a site without files or memory gets no empty markers', () => {
  expect(sobreOSite({ mapa: '', memoria: ' \n' })).toBe('')
})
