import { useEffect } from 'react'
import { flushSync } from 'react-dom'
import { ZOOM_MAX, ZOOM_MIN, ZOOM_PADRAO } from '../../../shared/ajustes'
import { atalhoDe } from '../../../shared/atalhos'
import { ajustes, mudarAjustes } from '../../aplicativo/ajustes/ajustes'
import { siteAberto } from '../../aplicativo/estado'
import { focarTitulo, fundo } from '../../base/controles/foco'
import type { EstadoDaHome } from '../home/useHome'

const PASSO_DO_ZOOM = 10

function mudarZoom(tecla: '=' | '+' | '-' | '0'): void {
  const atual = ajustes.valor?.zoom
  if (!atual) return
  const passo = tecla === '-' ? -PASSO_DO_ZOOM : PASSO_DO_ZOOM
  const zoom = tecla === '0' ? ZOOM_PADRAO : Math.min(Math.max(atual + passo, ZOOM_MIN), ZOOM_MAX)
  if (zoom !== atual) mudarAjustes({ zoom })
}

/** Whether a dialog is open. All keys but those for the zoom wait for its answer. */
const haPergunta = () => fundo().inert

/** The application's keys, on every screen and in every field, with Ctrl or Cmd held. */
export function useAtalhos({ ocupado, setNovo, setVisao }: EstadoDaHome): void {
  useEffect(() => {
    window.addEventListener('keydown', atalho)
    return () => window.removeEventListener('keydown', atalho)

    function atalho(evento: KeyboardEvent) {
      const tecla = evento.ctrlKey || evento.metaKey ? atalhoDe(evento.key) : undefined
      if (!tecla) return
      evento.preventDefault()
      switch (tecla) {
        case 'n':
          // The dialog belongs to the home screen. On another one, it opens when the person comes back.
          if (!haPergunta() && !ocupado) setNovo('criar')
          break
        case ',':
          if (haPergunta()) break
          siteAberto.mudar(null)
          flushSync(() => setVisao('ajustes'))
          // The focus goes into the settings, even if it is in the sidebar.
          if (!document.activeElement?.closest('main')) focarTitulo()
          break
        default:
          mudarZoom(tecla)
      }
    }
  }, [ocupado, setNovo, setVisao])
}
