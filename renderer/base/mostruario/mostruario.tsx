// Every basic control in every state, in both themes side by side: `npm start -- --controles`. Not part of what people install.
import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { ListaDeAvisos } from '../avisos/ListaDeAvisos'
import { Dicas } from '../controles/Dicas'
import { Controles } from './Controles'
import { mostrarEstados } from './estados'
import './mostruario.css'

function Mostruario() {
  useEffect(() => {
    // Menus and panels took the focus as they would when they open, and the page went along.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    window.scrollTo(0, 0)
  }, [])
  return (
    <>
      <main id="aplicacao" className="mostruario">
        <Controles tema="dark" />
        <Controles tema="light" />
      </main>
      <Dicas />
      <ListaDeAvisos />
    </>
  )
}

mostrarEstados()
createRoot(document.getElementById('root')!).render(<Mostruario />)
