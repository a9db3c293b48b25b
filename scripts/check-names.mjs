// On Windows and macOS, two names that differ in letter case alone are one file or folder.
import { execFileSync } from 'node:child_process'
import { posix } from 'node:path'
import { fail } from './prepare.mjs'

const names = new Map()
for (const file of execFileSync('git', ['ls-files', '-z'], { encoding: 'utf8' }).split('\0'))
  for (let name = file; name && name !== '.'; name = posix.dirname(name)) {
    const other = names.get(name.toLowerCase())
    if (other && other !== name)
      fail(`"${other}" e "${name}" são um só no Windows e no macOS: mude um deles.`)
    names.set(name.toLowerCase(), name)
  }
