// What the application remembers of a site, as it stands in the registry "projects.json".

export interface Lugar {
  root: string
  /** The canonical path, with every link on the way resolved. */
  realRoot: string
}

export interface ProjectRecord extends Lugar {
  id: string
  /** As the person wrote it. */
  name: string
  /** What the file system knows the working copy by; a folder put in its place has another. */
  fingerprint: { dev: number; ino: number }
  createdAt: string
  /** The official folder. Records of the oldest arrangement have none until they are prepared. */
  origem?: Lugar
  /** The person's own folder that the site came from. It is only ever read. */
  importadoDe?: string
  pasta?: string
  /** Absent means "vite". */
  tipo?: TipoDeSite
  /** File name in the logos folder. */
  logo?: string
  /** The entry page, when it isn't "index.html". */
  entrada?: string
  /** Who made the template that the site began with. */
  autor?: string
  /** The programs that the site has may run on this machine. Sites of earlier versions don't say. */
  liberado?: boolean
}

export type TipoDeSite = 'vite' | 'estatico'

/** Leaves at `para` a copy of the folder `de`, or throws and leaves nothing there. */
export type Copiar = (de: string, para: string, tipo?: TipoDeSite) => Promise<unknown>

/** The request gate knows these errors by their names. */
export class UnknownProjectError extends Error {
  override readonly name = 'UnknownProjectError'

  constructor() {
    super('projeto desconhecido')
  }
}

export class ProjectMovedError extends Error {
  override readonly name = 'ProjectMovedError'

  constructor() {
    super('a pasta do projeto mudou desde a abertura')
  }
}

export class CopiaAusenteError extends Error {
  override readonly name = 'CopiaAusenteError'

  constructor() {
    super('este projeto ainda não tem cópia de trabalho')
  }
}
