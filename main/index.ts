import { app } from 'electron'
console.log(app.getVersion(), import.meta.dirname)
