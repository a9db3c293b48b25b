/*
 * Lays a view with its own session partition over a window and answers no to whatever `permitida`
 * is asked; callers can only place it, hide it or reach its `view`.
 */
import type { BrowserWindow, Rectangle } from 'electron'
import { sobrepor } from '../vistas/sobreposta'
import { uma } from '../vistas/uma'

export type NavegadorDoScrapper = ReturnType<typeof criarNavegador>

export function criarNavegador(janela: BrowserWindow) {
  const vista = sobrepor(janela, { particao: 'mivo-scrapper', permitida: () => false })
  return {
    view: vista.view,
    mover: (lugar: Rectangle) => vista.colocar(lugar),
    esconder: () => vista.esconder(),
  }
}

export const [navegador, ensureNavegador] = uma(criarNavegador)
