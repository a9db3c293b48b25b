import type { Envio } from '../contrato'
import type { Resultado } from './resultado'

/** Where a site is sent; the password lies apart, in the secret store. */
export type AlvoDeEnvio = Omit<Envio<'DEPLOY_SAVE_TARGET'>, 'projectId'>

/** A target as the page sees it. */
export interface AlvoNaTela extends AlvoDeEnvio {
  temSenha: boolean
  /** The last upload to this target, when it didn't come to its end. */
  interrompida?: EnvioInterrompido
}

export interface EnvioInterrompido {
  quando: string
  /** Whether visitors still see the site as it was before, or might see a part of each. */
  noAr: 'anterior' | 'incompleto'
}

/** What somebody else has put into a folder at a host, and a first publication there would delete. */
export interface VaiApagar {
  /** The first few, as the host lists them. */
  nomes: string[]
  /** How many more there are. */
  mais: number
}

/**
 * An upload may fail without saying why. With `vaiApagar` nothing has been touched: the person is asked first, and the
 * request then repeated with `podeApagar`.
 */
export type ResultadoDoEnvio = Resultado<object, { erro?: string; vaiApagar?: VaiApagar }>

export interface BuildDoSite {
  ok: boolean
  /** A sentence for each size limit that was passed, or why there's nothing to weigh. May be empty. */
  estouros: string[]
  /** In bytes; null when the build itself failed. */
  peso: { js: number; css: number; total: number } | null
}

export type PassoDoEnvio =
  | { fase: 'conectando' | 'comparando'; detalhe: string }
  | { fase: 'enviando' | 'trocando' | 'concluido'; detalhe: string; enviados: number; total: number }

export type ProgressoDoEnvio = PassoDoEnvio | { fase: 'erro'; detalhe: string }

/** Names the site, as several may be on their way to a host at once. */
export type ProgressoDoSite = ProgressoDoEnvio & { projectId: string }

/** A site as it was sent to a host, kept so that it can be sent again. */
export interface Release {
  id: string
  at: string
  /** The target's name at that time. */
  target: string
  arquivos: number
}

export interface ReleaseNaTela extends Release {
  /** The names of the targets at which visitors see this one now. */
  noArEm: string[]
}

export interface ChecagemDeDominio {
  dominio: string
  veredito:
    | 'dominio-nao-existe'
    | 'sem-registro'
    | 'sem-alvo'
    | 'aponta-certo'
    | 'propagando'
    | 'aponta-errado'
  resumo: string
  registros: {
    resolvedor: string
    a: string[]
    cname: string[]
    erro?: 'nao-existe' | 'sem-resposta'
  }[]
  ns: string[]
  https:
    | {
        responde: true
        certificadoValido: true
        status: number
        certificadoPara: string
        expiraEm: string
      }
    // A server whose certificate is for another name does respond.
    | { responde: boolean; certificadoValido: false; erro: string }
}
