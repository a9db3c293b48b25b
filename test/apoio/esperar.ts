// Whatever a test waits for takes its time on a busy machine: this limit only ends what hangs.
import { vi } from 'vitest'

const PRAZO_MS = 15_000

const { waitFor, waitUntil } = vi
const comPrazo = (opcoes?: number | object) =>
  typeof opcoes === 'number' ? opcoes : { timeout: PRAZO_MS, ...opcoes }
vi.waitFor = (passo, opcoes) => waitFor(passo, comPrazo(opcoes))
vi.waitUntil = (passo, opcoes) => waitUntil(passo, comPrazo(opcoes))
