import { ipcRenderer } from 'electron'
import { PREVIEW_SEND } from '../../shared/canais'
import type { EdicaoPreviewSchema } from '../../shared/esquemas/editor'
import type { Valor } from '../../shared/leitores'

type Mensagem = Valor<typeof EdicaoPreviewSchema>

const VAZIA = { tipo: 'secao', secao: 0, indice: 0, caminho: [], tag: '', texto: '', antes: '' } as const

type Feito = Pick<Mensagem, 'acao'> & Partial<Mensagem>

/** What the person did in the edit mode; fields that say nothing may be left out. */
export const enviar = (feito: Feito): void => ipcRenderer.send(PREVIEW_SEND.EDICAO, { ...VAZIA, ...feito })
