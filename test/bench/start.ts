// An application of nothing but one blank window: what the desktop layer costs by itself. Its page can also send
// messages, one kind straight to its handler and one through the application's gate and a schema.
import { app } from '../../shell/app'

await app.prepare(process.argv)
await import('./main')
app.start()
