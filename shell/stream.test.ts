/*
 * Drives a Stream with a bare emitter as its DevTools session and records the commands that it
 * tells.
 */
import { EventEmitter } from 'node:events'
import { expect, test } from 'vitest'
import type { CdpSession } from './cdp'
import { Stream } from './stream'

test('a picture that comes after the end of a stream does not start it again', () => {
  const told: string[] = []
  const cdp = Object.assign(new EventEmitter(), {
    tell: (method: string) => told.push(method),
    send: async () => ({ windowId: 1 }),
  })
  const stream = new Stream(cdp as unknown as CdpSession, async () => {})
  // Above the limit of 600,000 characters: if the second picture were taken, within 200 ms of the
  // first, it would be confirmed and start a JPEG stream, so the last command would differ.
  const large = { data: 'x'.repeat(700_000), sessionId: 1 }
  stream.run(true)
  cdp.emit('Page.screencastFrame', large)
  stream.run(false)
  cdp.emit('Page.screencastFrame', large)
  expect(told.at(-1)).toBe('Page.stopScreencast')
})
