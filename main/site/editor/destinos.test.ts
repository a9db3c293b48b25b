/*
 * Runs one block of example links through `comDestinos` twice: for a site that has contacts and a
 * fitting section, and for one with neither, where markers appear.
 */
import { expect, test } from 'vitest'
import { comDestinos, partesDe } from './destinos'

const BLOCO = `<a href="https://wa.me/5500000000000?text=Oi">Falar, 24 h <svg></svg></a>
<a href="tel:+550000000000">(00) 0000-0000</a><a href="#contato"><b>Marcar</b></a><a href="#sobre">Sobre</a>`

test('a block leads to where its site does, and shows what that lacks', () => {
  // The address is passed over for its scheme and “sobremesas” for lacking a word boundary after
  // “sobre”, so `#sobre` ends at “sobre-nos”.
  const nos = partesDe('<a href="https://loja.com/about">1</a><p id="sobremesas"></p><p id="sobre-nos"></p>')
  const whatsapp = 'https://wa.me/5543991238888'
  expect(
    comDestinos(BLOCO, nos, { whatsapp, telefone: 'tel:+554333214455', contato: '/fale' }),
  ).toBe(`<a href="${whatsapp}?text=Oi">Falar, 24 h <svg></svg></a>
<a href="tel:+554333214455">(43) 3321-4455</a><a href="/fale"><b>Marcar</b></a><a href="#sobre-nos">Sobre</a>`)
  expect(
    comDestinos(BLOCO, [], {}),
  ).toBe(`<a tabindex="0">Falar, 24 h <mark>[número do WhatsApp]</mark> <svg></svg></a>
<a tabindex="0"><mark>[telefone]</mark></a><a tabindex="0"><b>Marcar <mark>[contato]</mark></b></a><a href="#sobre">Sobre</a>`)
})
