// Runs the application over the desktop layer: the layer first, then the application, which finds under the name
// 'electron' what it would find in Electron.
import { app } from './app'

await app.prepare(process.argv)
await import('../main/index')
await app.start()
