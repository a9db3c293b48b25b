/*
 * Checks which `width` and `height` an `img` gets when its picture is replaced.
 */
import { expect, test } from 'vitest'
import { medidasNoLugar } from './medidasDaImagem'

const FOTO = { largura: 4000, altura: 3000 }

// With a width of 800, the photo is scaled by 800 / 4000 = 0.2 to 800 × 600, whatever the old
// height. The smaller picture would need 1.33, which is capped at 1.
test.each([
  ['nothing where nothing was told', FOTO, {}, undefined],
  [
    'its own size',
    { largura: 600, altura: 400 },
    { width: '800', height: '800' },
    { width: '600', height: '400' },
  ],
  ['no more room than before', FOTO, { width: '800', height: '800' }, { width: '800', height: '600' }],
  ['no more height than before', FOTO, { height: '300' }, { width: '400', height: '300' }],
  ['a share of the page as before', FOTO, { width: '100%', height: '300' }, { height: '' }],
  ['no size, as a drawing without one', null, { width: '800', height: '800' }, { width: '', height: '' }],
])('a new picture gets %s', (_o, nova, antes, depois) => {
  expect(medidasNoLugar(nova, antes)).toEqual(depois)
})
