/*
 * Plays a browser whose zoom reading the test sets, and checks which zoom `followZoom` settles on.
 */
import { EventEmitter, once } from 'node:events'
import { expect, test } from 'vitest'
import type { WebContents } from './contents'
import { followZoom } from './zoom'

test('of several steps close together the last holds, and what the person zooms by other ways is followed', async () => {
  let real = 1
  const cdp = { send: async () => ({ visualViewport: { zoom: real } }) }
  const contents = Object.assign(new EventEmitter(), { zoom: 1, seenZoom: 1, cdp })
  followZoom(contents as unknown as WebContents)
  const pass = async (zoom: number) => {
    real = zoom
    contents.emit('content-size')
    await once(contents, 'zoomed')
    return contents.zoom
  }
  // With 1.3 asked for, 1.1 is a passing step, 1.3 arrives, and 1.5 is then the person's own.
  contents.zoom = 1.3
  expect([await pass(1.1), await pass(1.3), await pass(1.5)]).toEqual([1.3, 1.3, 1.5])
})
