/*
 * Lays out the studio: references, request and saved models in one column, the studies beside
 * them. `useListas` supplies the lists for all of them, and `recarregar` goes to the parts that
 * may change them. The study being refined is held here as an id, because the studies choose it
 * while the request form uses it and can let it go. The port for showing studies is asked for
 * separately and handed down.
 */
import { useEffect, useId, useRef, useState } from 'react'
import { avisar } from '../avisos/avisos'
import type { Conversa } from '../chat/conversa'
import type { AjustesDoSite } from '../compositor/useAjustesDoSite'
import { Botao } from '../controles/Botao'
import { useFocoDentro } from '../controles/foco'
import { useObservavel } from '../observavel'
import { focarCampo } from './campo'
import { Estudos } from './Estudos'
import { ModelosSalvos } from './ModelosSalvos'
import { Pedido } from './Pedido'
import { Referencias } from './Referencias'
import { useListas } from './useListas'
import './estudio.css'

type Props = {
  conversa: Conversa
  ajustes: AjustesDoSite
  /** A panel lies over it. */
  coberto: boolean
  /** The site's files have changed. */
  onMudouSite: () => void
  onFechar: () => void
}

/** Pages drawn after what the person finds beautiful. None gets into the site unless they choose it. */
export function Estudio({ conversa, ajustes, coberto, onMudouSite, onFechar }: Props) {
  const { projectId } = conversa
  const titulo = useId()
  const tela = useRef<HTMLElement>(null)
  useFocoDentro(tela)
  // The hook is told whether the conversation is at work, so this component renders again when
  // that changes.
  const listas = useListas(projectId, useObservavel(conversa.trabalhando))
  const porta = usePorta(projectId, listas.falhou)
  const [refinando, setRefinando] = useState<string | null>(null)
  // Looked up by id at each render, so it is the study as last loaded. If that study is gone from
  // the list, or the list isn't there yet, this is undefined and nothing counts as being refined.
  const refinado = listas.estudos?.find(({ id }) => id === refinando)
  const comuns = { projectId, recarregar: listas.recarregar }

  function refinar(id: string) {
    // Only marks the study and leads the person to the field; nothing is sent until they ask
    // again.
    setRefinando(id)
    avisar('escreva o que mudar e peça de novo')
    focarCampo()
  }

  // `inert` takes the whole studio out of reach of pointer and keyboard while a panel covers it.
  // The tab index of -1 lets code focus it without adding a tab stop.
  return (
    <main ref={tela} className="estudio" aria-labelledby={titulo} tabIndex={-1} inert={coberto}>
      <header className="estudio-cabecalho">
        <h1 id={titulo} className="titulo">
          Estúdio de referências
        </h1>
        <p>telas desenhadas a partir das suas referências. nada entra no site até você escolher.</p>
        <Botao tom="quieto" onClick={onFechar}>
          fechar
        </Botao>
      </header>
      <div className="estudio-coluna">
        {/* All at once: nothing moves, and the cost line is never wrong. */}
        {(listas.estudos || listas.falhou) && (
          <>
            <Referencias {...comuns} referencias={listas.referencias} />
            <Pedido
              conversa={conversa}
              ajustes={ajustes}
              referencias={listas.referencias}
              refinado={refinado}
              onDoZero={() => setRefinando(null)}
            />
            {listas.modelos.length > 0 && (
              <ModelosSalvos {...comuns} modelos={listas.modelos} onMudouSite={onMudouSite} />
            )}
          </>
        )}
      </div>
      <Estudos
        {...comuns}
        porta={porta}
        estudos={listas.estudos}
        falhou={listas.falhou}
        refinado={refinado}
        onRefinar={refinar}
        onMudouSite={onMudouSite}
      />
    </main>
  )
}

/** Of the server that shows the studies; null without one. `falhou` as long as the site's folder can't be read. */
function usePorta(projectId: string, falhou: boolean): number | null {
  const [porta, setPorta] = useState<number | null>(null)
  useEffect(() => {
    // Nothing is asked while the folder can't be read. `falhou` is a dependency, so the request
    // goes out as soon as it turns false. If the request is rejected the port stays as it was,
    // null at first.
    if (falhou) return
    mivo.estudio.servir(projectId).then(
      ({ porta }) => setPorta(porta),
      () => undefined,
    )
  }, [projectId, falhou])
  return porta
}
