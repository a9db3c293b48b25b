// Runs first, on whatever Node there is: an old one can't even read the other scripts.
const needed = require('../package.json').engines.node.replace('>=', '')
const current = process.versions.node

if (current.localeCompare(needed, 'en', { numeric: true }) < 0) {
  console.error(
    `mivo: é preciso o Node.js ${needed} ou mais novo, de https://nodejs.org; este é o ${current}.`,
  )
  process.exit(1)
}
