export interface ReferenciaDoEstudio {
  nome: string
  bytes: number
  /** A data URL. */
  miniatura: string
  em: string
  /** The site that the picture shows, when it came by a link. */
  url?: string
}

/** A page variation that the agent drew. */
export interface Estudo {
  id: string
  titulo: string
  em: string
  bytes: number
}

/** A study that the person has kept on this machine, for any site. */
export interface EstudoGuardado {
  id: string
  titulo: string
  em: string
}
