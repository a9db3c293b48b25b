import { contextBridge } from 'electron'
contextBridge.exposeInMainWorld('mivo', {})
