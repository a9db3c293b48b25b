// The Studio: reference images, the studies made from them, and the templates kept from studies.
import { inteiro, lista, objeto, opcional, textoDe } from '../leitores'
import { id, ProjectIdSchema } from './base'

const projectId = ProjectIdSchema
const nomeDaReferencia = textoDe(1, 200)

export const EstudioRefSchema = objeto({ projectId, nome: nomeDaReferencia, dados: textoDe(1, 20_000_000) })
export const EstudioRefLinkSchema = objeto({ projectId, url: textoDe(3, 2_000) })
export const EstudioRefNomeSchema = objeto({ projectId, nome: nomeDaReferencia })

/** With studies to refine, the new ones start from them. */
export const EstudioGerarSchema = objeto({
  projectId,
  pedido: textoDe(1, 8_000),
  quantas: inteiro(1, 4),
  refinar: opcional(lista(id, 0, 4)),
})
export const EstudioIdSchema = objeto({ projectId, id })

const comNome = { projectId, id, nome: opcional(textoDe(0, 120)) }
export const EstudioAplicarSchema = objeto(comNome)
export const EstudioModeloSalvarSchema = objeto(comNome)
export const EstudioModeloSchema = objeto(comNome)
export const EstudioModeloIdSchema = objeto({ id })
