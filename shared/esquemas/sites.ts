// Sites: creating and opening them, their settings, memory, pages and publishing on this machine.
import { inteiro, numero, objeto, opcional, ouNulo, padrao, textoDe, um } from '../leitores'
import { CarimboSchema, MAX_LOGO, OndeAPastaSchema, ProjectIdSchema, RelPathSchema } from './base'

const projectId = ProjectIdSchema
const nome = textoDe(1, 60)
const logo = opcional(textoDe(0, MAX_LOGO))

export const CreateProjectSchema = objeto({ name: textoDe(1, 120) })
export const CriarComIdentidadeSchema = objeto({ nome, logo, onde: opcional(OndeAPastaSchema) })
/** An existing site comes in by its folder or by one of its pages. */
export const AbrirProjetoSchema = objeto({ alvo: um('pasta', 'arquivo'), nome, logo })
export const RollbackSchema = objeto({ projectId, sha: padrao(/^[\da-f]{7,40}$/i) })

/** Without a port of its own, the site gets a free one. */
export const DevStartSchema = objeto({ projectId, port: ouNulo(inteiro(1_024, 65_535)) })

/** An absent setting stays as it is; a budget of null lifts the spending cap. */
export const SettingsPatchSchema = objeto({
  projectId,
  model: opcional(textoDe(0, 64)),
  forca: opcional(textoDe(0, 24)),
  budgetUsd: opcional(ouNulo(numero(Number.MIN_VALUE, 10_000))),
})

const resposta = opcional(textoDe(0, 8_000))
export const BriefingSchema = objeto({
  projectId,
  sobre: textoDe(1, 20_000),
  publico: resposta,
  estilo: resposta,
  precisa: resposta,
})

export const PaginaRefSchema = objeto({ projectId, rel: RelPathSchema })
export const NomearPaginaSchema = objeto({ projectId, rel: RelPathSchema, nome: textoDe(0, 40) })

export const PubDesfazerSchema = objeto({ projectId, publicacaoId: CarimboSchema })
