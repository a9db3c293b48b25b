/** The signed-in Claude account, as its own files on this machine tell it. */
export interface ContaLocal {
  nome: string
  email: string
  organizacao: string | null
  plano: string | null
}

export interface CredentialStatus {
  assinaturaDetectada: boolean
  /** Only with a subscription and no key: a key carries no identity. */
  conta: ContaLocal | null
  chaveConfigurada: boolean
  modoAtivo: 'chave' | 'assinatura' | 'nenhum'
  hint?: string
}

export interface DiagnosticoDaConta {
  pasta: string
  pastaExiste: boolean
  credencialExiste: boolean
  configExiste: boolean
  /** Signs in from any terminal of this system; null when the agent's program is missing. */
  comandoDeLogin: string | null
}

/** The account as the agent itself reports it; empty texts where it reports nothing. */
export interface ContaDoSdk {
  email: string
  organizacao: string
  plano: string
  provedor: string
  origemDoToken: string
  origemDaChave: string
}
