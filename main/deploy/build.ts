/*
 * Describes what a build answers: whether it went well, its output and folder, and its weight in
 * bytes, which may be null.
 */
import type { NodeRuntime } from '../maquina/node'

export interface ResultadoDoBuild {
  ok: boolean
  saida: string
  peso: Peso | null
  estouros: string[]
  dir: string
}

/** In bytes. */
export interface Peso {
  js: number
  css: number
  total: number
  maiorImagem: { nome: string; bytes: number } | null
}

export async function buildProjeto(
  _root: string,
  _rt: NodeRuntime,
  _onLog: (texto: string) => void,
): Promise<ResultadoDoBuild> {
  throw new Error('por fazer')
}
