import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { desktopWith } from '../test/dubles/desktop'
import { dialog } from './dialog'
import { options } from './options'

const asked = { title: 'onde criar "$(id)"', properties: ['openFile', 'multiSelections'] as const }
const open = (more = {}) => dialog.showOpenDialog({ ...asked, properties: [...asked.properties], ...more })

describe('pickers of the desktop', () => {
  test.each([
    ['zenity', `printf '/s/-a|b.htm///s/c\\nd e.htm\\n'`],
    ['kdialog', `printf 'file:///s/-a|b.htm\\nfile:///s/c%%0Ad e.htm\\n'`],
  ])('%s gives paths as they are, whatever their names hold', async (program, script) => {
    const { argumentsOf } = desktopWith({ [program]: script })
    // For zenity the text is cut at the first "//" of "htm///s", which leaves the second path its
    // own slash; for kdialog "%0A" decodes to the line break.
    expect(await open()).toEqual({ canceled: false, filePaths: ['/s/-a|b.htm', '/s/c\nd e.htm'] })
    expect(argumentsOf(program)).toContain(`--title=${asked.title}`)
  })

  test('opens inside the folder it is given', async () => {
    const { folder, argumentsOf } = desktopWith({ zenity: 'echo "$HERE/`id`"' })
    const place = join(folder, '`id`')
    mkdirSync(place)
    const answer = await dialog.showOpenDialog({ defaultPath: place, properties: ['openDirectory'] })
    expect(answer.filePaths).toHaveLength(1)
    // The folder exists, so it gains a final slash; novo.zip below doesn't, so its path stays
    // bare.
    expect(argumentsOf('zenity')).toContain(`--filename=${place}/`)
    await dialog.showSaveDialog({ defaultPath: join(place, 'novo.zip') })
    expect(argumentsOf('zenity')).toContain(`--filename=${place}/novo.zip`)
  })

  test('tells a cancelled picker from one that never showed', async () => {
    desktopWith({ zenity: 'exit 1' })
    expect(await open()).toEqual({ canceled: true, filePaths: [] })
    expect(await dialog.showSaveDialog({})).toEqual({ canceled: true, filePath: '' })
    // The exit code is 1 here too; only the "open display" in stderr makes it a failure.
    desktopWith({ zenity: 'echo "Gtk-WARNING: cannot open display: " >&2; exit 1' })
    await expect(open()).rejects.toThrow('janela de escolha')
    desktopWith({})
    await expect(open()).rejects.toThrow('instale o pacote zenity')
  })
})

test('on a machine without a screen no picker is tried, and it says what works there', async () => {
  desktopWith({ zenity: 'echo /de/verdade' })
  options.headless = true
  // The options object is shared, so later tests would find it headless too.
  onTestFinished(() => void (options.headless = false))
  await expect(dialog.showOpenDialog({ properties: ['openDirectory'] })).rejects.toThrow(
    'criar uma pasta nova',
  )
})

test('prepared answers are taken in order, and no picker opens when they run out', async () => {
  const { folder } = desktopWith({ zenity: 'echo /de/verdade' })
  const script = join(folder, 'respostas.json')
  vi.stubEnv('MIVO_RESPOSTAS', script)
  // The position in this list is counted per module, not per script: another test using prepared
  // answers after this one would start at index 6.
  writeFileSync(script, JSON.stringify(['/a', ['/b', '/c'], null, '/d.zip']))
  expect((await open()).filePaths).toEqual(['/a'])
  expect((await open()).filePaths).toEqual(['/b', '/c'])
  expect((await open()).canceled).toBe(true)
  expect((await dialog.showSaveDialog({})).filePath).toBe('/d.zip')
  await expect(open()).rejects.toThrow('acabaram')
  // Parsing comes before the check of the count, so this error wins over "acabaram".
  writeFileSync(script, '["/a"')
  await expect(open()).rejects.toThrow('ler as respostas')
})
