// Thousands of files at once. On a thread of its own, each step can simply wait for the disk: that takes a fifth of the time
// that as many promises take, and holds up nobody.
import { programa } from '../processos/raiz'
import { Trabalhador } from '../processos/trabalhador'
import type { Arquivos } from './emMassaNoFio'

const fio = new Trabalhador<Arquivos>(programa('arquivos.js'), null)

export const levantar = (...args: Parameters<Arquivos['levantar']>) => fio.chamar('levantar', args)
export const copiarTudo = (...args: Parameters<Arquivos['copiarTudo']>) => fio.chamar('copiarTudo', args)
export const diferentes = (...args: Parameters<Arquivos['diferentes']>) => fio.chamar('diferentes', args)
export const resumir = (...args: Parameters<Arquivos['resumir']>) => fio.chamar('resumir', args)
export const parecemIguais = (...args: Parameters<Arquivos['parecemIguais']>) =>
  fio.chamar('parecemIguais', args)
