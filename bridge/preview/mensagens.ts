import { ipcRenderer } from 'electron'
import { PREVIEW_SEND } from '../../shared/canais'
import type { EdicaoPreviewSchema } from '../../shared/esquemas/editor'
import type { Valor } from '../../shared/leitores'

type Mensagem = Valor<typeof EdicaoPreviewSchema>

const VAZIA = { tipo: 'secao', secao: 0, indice: 0, caminho: [], tag: '', texto: '', antes: '' } as const

type Feito = Pick<Mensagem, 'acao'> & Partial<Mensagem>

/** What the person did in the edit mode; fields that say nothing may be left out. */
export const enviar = (feito: Feito): void => ipcRenderer.send(PREVIEW_SEND.EDICAO, { ...VAZIA, ...feito })

const textos: Feito[] = []

/** A change of its file makes the site load again. So a text that is done waits while the person types in the next one. */
export const guardarTexto = (texto: Feito): void => void textos.push(texto)

export const enviarTextos = (): void => textos.splice(0).forEach(enviar)
