import { createRoot } from 'react-dom/client'
import { acompanharAjustes } from './ajustes/ajustes'
import { acompanharAtualizacao } from './atualizacao/atualizacao'
import { acompanharDevolvidos } from './compositor/caixa'
import { App } from './raiz/App'
import { ignorarCliquesPerdidos } from './raiz/cliques'
import { acompanharPerguntas, avisarSemSite, recarregar } from './raiz/estado'
import { seguirTema } from './tema'

const raiz = document.getElementById('root')
if (!raiz) throw new Error('elemento #root ausente no index.html')

avisarSemSite()
acompanharPerguntas()
acompanharDevolvidos()
acompanharAjustes()
acompanharAtualizacao()
ignorarCliquesPerdidos()
void recarregar()
await seguirTema()
createRoot(raiz).render(<App />)
