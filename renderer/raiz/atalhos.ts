import { useEffect } from 'react'
import { atalhoDe } from '../../shared/atalhos'
import { mudarAjustes } from '../ajustes/ajustes'
import type { EstadoDaHome } from '../home/useHome'
import { fundo } from '../pecas/foco'
import { siteAberto } from './estado'
import { proximoZoom, type TeclaDeZoom } from './zoom'

function mudarZoom(tecla: TeclaDeZoom): void {
  mivo.ajustes.ler().then(
    ({ zoom }) => {
      const novo = proximoZoom(tecla, zoom)
      if (novo !== zoom) mudarAjustes({ zoom: novo })
    },
    () => undefined, // the person sees that nothing changed
  )
}

/** A dialog is open, and everything but the size of the window waits for its answer. */
const haPergunta = () => fundo().inert

/** The application's keys, on every screen and in every field, with Ctrl or Cmd held. */
export function useAtalhos({ setNovo, setVisao }: Pick<EstadoDaHome, 'setNovo' | 'setVisao'>): void {
  useEffect(() => {
    window.addEventListener('keydown', atalho)
    return () => window.removeEventListener('keydown', atalho)

    function atalho(evento: KeyboardEvent) {
      const tecla = evento.ctrlKey || evento.metaKey ? atalhoDe(evento.key) : undefined
      if (!tecla) return
      evento.preventDefault()
      switch (tecla) {
        case 'n':
          // On another screen it waits for the home screen, which has the dialog.
          if (!haPergunta()) setNovo('criar')
          break
        case ',':
          if (haPergunta()) break
          siteAberto.mudar(null)
          setVisao('ajustes')
          break
        default:
          mudarZoom(tecla)
      }
    }
  }, [setNovo, setVisao])
}
