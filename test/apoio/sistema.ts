import { onTestFinished, vi } from 'vitest'

/**
 * Has the running test take this system for another one, where the application's own code asks which it is.
 */
export function comoNo(platform: NodeJS.Platform): void {
  vi.stubGlobal('process', Object.create(process, { platform: { value: platform } }))
  onTestFinished(() => void vi.unstubAllGlobals())
}
