/*
 * Starts the page: it finds the root element, calls the set-up functions once each, and renders
 * the app last. They run outside React, so they belong to the page and not to a screen that comes
 * and goes.
 */
import { createRoot } from 'react-dom/client'
import { acompanharAjustes } from './aplicativo/ajustes/ajustes'
import { acompanharAtualizacao } from './aplicativo/atualizacao/atualizacao'
import { acompanharDisco } from './aplicativo/disco'
import { avisarSemSite, recarregar } from './aplicativo/estado'
import { seguirTema } from './aplicativo/tema'
import { acompanharAprovacoes } from './claude/aprovacoes'
import { acompanharDevolvidos } from './claude/compositor/caixa'
import { acompanharComentarios } from './telas/ferramentas/revisao'
import { App } from './telas/raiz/App'
import { ignorarCliquesPerdidos } from './telas/raiz/cliques'

const raiz = document.getElementById('root')
if (!raiz) throw new Error('elemento #root ausente no index.html')

avisarSemSite()
acompanharAprovacoes()
acompanharDevolvidos()
acompanharComentarios()
acompanharAjustes()
acompanharDisco()
acompanharAtualizacao()
ignorarCliquesPerdidos()
// Not awaited: the first render may come before this has finished.
void recarregar()
// Rendering waits for this one. Should it reject, the line below isn't reached and nothing is
// drawn.
await seguirTema()
createRoot(raiz).render(<App />)
