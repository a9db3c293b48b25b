// Every basic piece in every state, in both themes side by side: `npm start -- --pecas`. Not part of what people install.
import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { ListaDeAvisos } from '../avisos/ListaDeAvisos'
import { Dicas } from '../pecas/Dicas'
import { mostrarEstados } from './estados'
import { Pecas } from './Pecas'
import './vitrine.css'

function Vitrine() {
  useEffect(() => {
    // Menus and panels took the focus as they would when they open, and the page went along.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    window.scrollTo(0, 0)
  }, [])
  return (
    <>
      <main id="aplicacao" className="vitrine">
        <Pecas tema="dark" />
        <Pecas tema="light" />
      </main>
      <Dicas />
      <ListaDeAvisos />
    </>
  )
}

mostrarEstados()
createRoot(document.getElementById('root')!).render(<Vitrine />)
