// Short notices for the person. Any code of the page raises one with `avisar`; they go by themselves.
import { Observavel, useObservavel } from '../observavel'
import { comMotivo } from './discoCheio'

export interface Aviso {
  id: number
  texto: string
  tom: 'ok' | 'erro' | 'trabalho'
  acao?: Acao
}

/** What can be done for as long as the notice shows. */
export interface Acao {
  nome: string
  fazer: () => void
}

export const VIDA_MS = 4_200
/** Milliseconds that each character of a long text, such as a program's own words, takes to read. */
const LEITURA_MS = 50
const MAX_AVISOS = 4

/** What E_NO_PROJECT means to the person. */
export const SITE_MUDOU = 'a pasta deste site mudou de lugar. volte para os sites e abra-o de novo'

let ultimoId = 0

/** The oldest first. */
export const avisos = new Observavel<readonly Aviso[]>([])

export const useAvisos = () => useObservavel(avisos)

export function avisar(texto: string, tom: Aviso['tom'] = 'ok'): void {
  mostrar({ texto: tom === 'erro' ? comMotivo(texto) : texto, tom })
}

/** A notice of something done, with what can be done about it. Answers its id. */
export const oferecer = (texto: string, acao: Acao): number => mostrar({ texto, tom: 'ok', acao })

function mostrar(aviso: Omit<Aviso, 'id'>): number {
  const id = ++ultimoId
  avisos.mudar([...avisos.valor, { id, ...aviso }].slice(-MAX_AVISOS))
  setTimeout(() => dispensar(id), Math.max(VIDA_MS, aviso.texto.length * LEITURA_MS))
  return id
}

export function dispensar(id: number): void {
  avisos.mudar(avisos.valor.filter(aviso => aviso.id !== id))
}

/** Does what a notice offers, once. */
export function aceitar({ id, acao }: Aviso): void {
  dispensar(id)
  acao?.fazer()
}
