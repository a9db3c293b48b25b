// The message that leads without one of their own share. Only this page changes it, so once it was read it is never behind.
import { cortar } from '../../../shared/letras'
import { MOLDE } from '../../../shared/limites'
import { mensagemDoLead, type Variacao, type Variavel, variacaoDaVez } from '../../../shared/mensagem'
import type { LeadNaTela, Molde } from '../../../shared/registros/scrapper'
import { avisar } from '../../base/avisos/avisos'
import { Observavel } from '../../base/observavel'
import { temMensagem } from '../campanha/fila'

/** Null until it was read. Nobody can change it before that. */
export const molde = new Observavel<Molde | null>(null)

export async function lerMolde(): Promise<void> {
  if (!molde.valor) molde.mudar(await mivo.scrapper.moldeLer())
}

/** Whether the last change was stored: each letter is one, and a full disk is told once. */
let guardado = true

export function mudarMolde(mudou: Partial<Molde>): void {
  const novo = { ...molde.valor!, ...mudou }
  molde.mudar(novo)
  mivo.scrapper.moldeGravar(novo).then(
    () => {
      guardado = true
    },
    () => {
      if (guardado) avisar('não deu para guardar a mensagem', 'erro')
      guardado = false
    },
  )
}

const PRIMEIRA: Variacao = { id: 'v1', texto: '', ativa: true }

/** The variations, of which there is always one to write in. The first is stored with its first letter. */
export const variacoesDe = ({ variacoes }: Molde): readonly Variacao[] =>
  variacoes.length ? variacoes : [PRIMEIRA]

export const marca = (variavel: Variavel): string => `{{${variavel}}}`

/** Puts a variable in the place of what is selected. */
export function inserirVariavel(texto: string, de: number, ate: number, variavel: Variavel) {
  const inicio = texto.slice(0, de) + marca(variavel)
  return {
    texto: cortar(inicio + texto.slice(ate), MOLDE.texto),
    cursor: Math.min(inicio.length, MOLDE.texto),
  }
}

export interface Previa {
  texto: string
  lead?: LeadNaTela
  nota: string
}

/** A variation as one lead of the queue gets it, if any does. */
export function previaDe(variacao: Variacao, molde: Molde, fila: readonly LeadNaTela[]): Previa {
  const semDele = fila.flatMap((lead, posicao) => (temMensagem(lead) ? [] : { lead, posicao }))
  const daVez = semDele.find(({ posicao }) => variacaoDaVez(molde, posicao) === variacao)
  const lead = (daVez ?? semDele[0])?.lead
  if (!lead)
    return {
      texto: variacao.texto,
      nota: fila.length
        ? 'nenhum lead da fila usa o molde agora — todos têm mensagem escrita do site'
        : 'ainda não há ninguém na fila',
    }
  const sozinha = { nome: '', variacoes: [{ ...variacao, ativa: true }] }
  return {
    texto: mensagemDoLead(lead, sozinha, 0).texto,
    lead,
    nota: daVez
      ? 'é o que este lead vai receber'
      : variacao.ativa
        ? 'por enquanto, nenhum lead da fila recebe esta variação'
        : 'desligada, esta variação não vai para ninguém',
  }
}
