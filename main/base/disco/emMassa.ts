// Thousands of files at once. On a thread of its own, each step can simply wait for the disk: that takes a fifth of the time
// that as many promises take, and holds up nobody.
import { programa } from '../processos/raiz'
import { Trabalhador } from '../processos/trabalhador'
import type { Arquivos } from './emMassaNoFio'

const fio = new Trabalhador<Arquivos>(programa('arquivos.js'), null)

const noFio =
  <N extends keyof Arquivos>(nome: N) =>
  (...args: Parameters<Arquivos[N]>) =>
    fio.chamar(nome, args)

export const levantar = noFio('levantar')
export const copiarTudo = noFio('copiarTudo')
export const diferentes = noFio('diferentes')
export const resumir = noFio('resumir')
export const parecemIguais = noFio('parecemIguais')
