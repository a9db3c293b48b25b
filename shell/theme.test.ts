/*
 * Checks how nativeTheme combines its own source with the desktop's colour scheme, which a gdbus
 * script answers from files in a temporary folder. The tests share the one nativeTheme, so the
 * source and scheme left by the first are still there in the second.
 */
import { once } from 'node:events'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { desktopWith } from '../test/dubles/desktop'
import { nativeTheme } from './theme'

/** Tells the number in a file, and of a change once another file is there. */
const PORTAL = `
case $1 in
  call) read scheme < "$HERE/scheme"; echo "(<<uint32 $scheme>>,)" ;;
  monitor)
    echo $$ > "$HERE/monitor"
    until [ -f "$HERE/changed" ]; do /bin/sleep 0.02; done
    echo "/org: org.Settings.SettingChanged ('org.freedesktop.appearance', 'color-scheme', <uint32 1>)"
    exec /bin/sleep 30 ;;
esac`

test("follows the desktop's choice only while the source is the system", async () => {
  const { folder } = desktopWith({ gdbus: PORTAL })
  writeFileSync(join(folder, 'scheme'), '2\n')
  nativeTheme.themeSource = 'dark'
  expect(nativeTheme.shouldUseDarkColors).toBe(true)
  nativeTheme.themeSource = 'system'
  expect(nativeTheme.shouldUseDarkColors).toBe(false)

  // The scheme is written before the file that releases the monitor, so a read prompted by the
  // change finds the new value too.
  writeFileSync(join(folder, 'scheme'), '1\n')
  writeFileSync(join(folder, 'changed'), '')
  await once(nativeTheme, 'updated')
  expect(nativeTheme.shouldUseDarkColors).toBe(true)

  // The script notes its process id before it reports the change, so the file is there by now. Its
  // final exec keeps that id for the sleep.
  const monitor = Number(readFileSync(join(folder, 'monitor'), 'utf8'))
  nativeTheme.themeSource = 'light'
  expect(nativeTheme.shouldUseDarkColors).toBe(false)
  // Signal 0 only asks whether the process exists; ESRCH means that the monitor is gone, long
  // before its 30 seconds are over.
  await vi.waitFor(() => expect(() => process.kill(monitor, 0)).toThrow('ESRCH'))
})

test('a portal that fails changes nothing', async () => {
  const { folder } = desktopWith({ gdbus: PORTAL })
  writeFileSync(join(folder, 'scheme'), '1\n')
  await nativeTheme.read()
  desktopWith({ gdbus: 'exit 1' })
  // The first test leaves the source at 'light', which would hide the dark scheme read above.
  nativeTheme.themeSource = 'system'
  await nativeTheme.read()
  expect(nativeTheme.shouldUseDarkColors).toBe(true)
})
