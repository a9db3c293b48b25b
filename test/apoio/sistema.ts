import { onTestFinished, vi } from 'vitest'

/** Has the running test take this system for another one, as far as the application decides that itself. */
export function comoNo(platform: NodeJS.Platform): void {
  vi.stubGlobal('process', Object.create(process, { platform: { value: platform } }))
  onTestFinished(() => void vi.unstubAllGlobals())
}
