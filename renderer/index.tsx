import { createRoot } from 'react-dom/client'
import { Inicio } from './inicio/Inicio'
import { acompanharRegistro } from './registro'
import { seguirTema } from './tema'

const raiz = document.getElementById('root')
if (!raiz) throw new Error('elemento #root ausente no index.html')

acompanharRegistro()
await seguirTema()
createRoot(raiz).render(<Inicio />)
