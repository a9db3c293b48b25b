/*
 * Runs the two ways in which displays become known: an xrandr script whose output is parsed, and
 * screen infos as Chromium gives them. The list is module state, so the second test replaces what
 * the first has found.
 */
import { expect, test, vi } from 'vitest'
import { desktopWith } from '../test/dubles/desktop'
import { prepareScreens, screen, screensAre } from './screen'

/**
 * DP-1 and DP-2 must both drop out: one isn't connected, the other has no size and position, which
 * the pattern in prepareScreens requires.
 */
const TWO_DISPLAYS = `cat <<'END'
Screen 0: minimum 320 x 200, current 4480 x 1440, maximum 16384 x 16384
HDMI-1 connected 2560x1440+0+0 (normal left inverted right x axis y axis) 597mm x 336mm
   2560x1440     59.95*+
eDP-1 connected primary 1920x1080+2560+360 (normal left inverted right x axis y axis) 309mm x 174mm
   1920x1080     60.01*+
DP-1 disconnected (normal left inverted right x axis y axis)
DP-2 connected (normal left inverted right x axis y axis)
END`.replace('cat', '/bin/cat')

test('finds the displays of the X server, and the one that holds most of a window', async () => {
  desktopWith({ xrandr: TWO_DISPLAYS })
  vi.stubEnv('DISPLAY', ':0')
  await prepareScreens()
  const [primary, other, ...rest] = screen.getAllDisplays()
  expect(rest).toEqual([])
  expect(primary).toBe(screen.getPrimaryDisplay())
  expect(primary?.workArea).toEqual({ x: 2560, y: 360, width: 1920, height: 1080 })
  const matching = (x: number) => screen.getDisplayMatching({ x, y: 400, width: 1000, height: 700 })
  // The window spans x 2000 to 3000 and the displays meet at 2560, so 560 columns lie on the other
  // one and 440 on the primary. From 2100 it's 460 against 540; at 9000 nothing overlaps and the
  // first display stays.
  expect(matching(2000)).toBe(other)
  expect(matching(2100)).toBe(primary)
  expect(matching(9000)).toBe(primary)
})

test('takes what Chromium knows better', () => {
  const panel = { left: 0, top: 0, width: 1280, height: 800, availLeft: 0, availTop: 30, availWidth: 1280 }
  screensAre([{ ...panel, id: '60', availHeight: 770, devicePixelRatio: 2, isPrimary: true }])
  expect(screen.getAllDisplays()).toEqual([
    {
      id: 60,
      bounds: { x: 0, y: 0, width: 1280, height: 800 },
      workArea: { x: 0, y: 30, width: 1280, height: 770 },
      scaleFactor: 2,
    },
  ])
})
