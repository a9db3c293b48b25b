// Windows and macOS take two names that differ in letter case alone for one, and then nothing builds there.
import { execFileSync } from 'node:child_process'
import { posix } from 'node:path'
import { fail } from './prepare.mjs'

const names = new Map()
// Imports name modules without their ending, so that doesn't count.
for (const file of execFileSync('git', ['ls-files', '-z'], { encoding: 'utf8' }).split('\0'))
  for (let name = file.replace(/\.tsx?$/, ''); name && name !== '.'; name = posix.dirname(name)) {
    const other = names.get(name.toLowerCase()) ?? name
    if (other !== name) fail(`"${other}" e "${name}" são um só no Windows e no macOS: mude um deles.`)
    names.set(name.toLowerCase(), name)
  }
