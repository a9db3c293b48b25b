// Connectors and skills: those of a site, those of this machine, and the public catalogs that offer more.
import { inteiro, lista, logico, objeto, opcional, ouNulo, padrao, textoDe, um } from '../leitores'
import {
  ID_CURTO,
  id,
  ProjectIdSchema,
  SecretValueSchema,
  ServerIdSchema,
  SkillIdSchema,
  VARIAVEL,
} from './base'

const projectId = ProjectIdSchema
const idCurto = padrao(ID_CURTO)

export const McpToggleSchema = objeto({ projectId, serverId: ServerIdSchema, on: logico })
export const McpAtivarSchema = objeto({ id, on: logico })
/** `field` is the environment variable that the connector reads. */
export const McpCredentialSchema = objeto({
  serverId: ServerIdSchema,
  field: padrao(VARIAVEL),
  value: SecretValueSchema,
})
export const SkillToggleSchema = objeto({ projectId, skillId: SkillIdSchema, on: logico })

const estrelas = opcional(inteiro(1, 5))
export const CatBuscaSchema = objeto({
  texto: opcional(textoDe(0, 120)),
  categoria: opcional(padrao(/^[a-z\d-]{1,40}$/)),
  soLivres: opcional(logico),
  estrelasMin: estrelas,
  estrelasMax: estrelas,
  autor: opcional(padrao(/^[\w.-]{1,39}$/)),
  licenca: opcional(textoDe(0, 60)),
  pagina: opcional(inteiro(0, 9_999)),
})
export const CatConexoesSchema = objeto({
  texto: opcional(textoDe(0, 120)),
  soLocais: opcional(logico),
  soCertificados: opcional(logico),
  origem: opcional(um('dominio', 'github')),
  publicador: opcional(textoDe(0, 160)),
  semCredencial: opcional(logico),
  estrelasMin: estrelas,
  estrelasMax: estrelas,
})
export const CatPrateleirasSchema = objeto({ soLivres: logico })
export const CatLogoSchema = objeto({ url: textoDe(0, 600), publicador: ouNulo(textoDe(0, 160)) })

/** A server of the public registry: a package to run here, or the address of one that runs elsewhere. */
const servidor = {
  nome: textoDe(1, 160),
  titulo: textoDe(0, 120),
  onde: um('local', 'remoto'),
  pacote: ouNulo(textoDe(0, 220)),
  url: ouNulo(textoDe(0, 500)),
  envKeys: lista(textoDe(0, 64), 0, 30),
  precisaConfigurar: opcional(inteiro(0, 30)),
}
export const CatConectarSchema = objeto({ projectId, ...servidor, consentiuRemoto: logico })
export const CatBaixarMcpSchema = objeto({
  ...servidor,
  descricao: textoDe(0, 400),
  logoUrl: ouNulo(textoDe(0, 600)),
  site: opcional(ouNulo(textoDe(0, 300))),
})
export const CatMcpIdSchema = objeto({ id: idCurto })

/** Where a community skill lies: a folder of a GitHub repository, on one branch. */
export const BibSkillBaixarSchema = objeto({
  nome: textoDe(1, 80),
  descricao: textoDe(0, 400),
  repo: padrao(/^[\w.-]{1,39}\/[\w.-]{1,100}$/),
  caminho: padrao(/^[\w./-]{1,200}$/),
  ramo: padrao(/^[\w./-]{1,100}$/),
  autor: textoDe(0, 80),
  licenca: textoDe(0, 60),
  livre: logico,
})
export const BibSkillIdSchema = objeto({ id: idCurto })
export const BibSkillAlternarSchema = objeto({ id: idCurto, ativa: logico })
