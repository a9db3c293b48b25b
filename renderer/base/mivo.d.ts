import type { Mivo } from '../../bridge/app/api'

declare global {
  /** The page's only way to the main process. */
  const mivo: Mivo
}
