import { useEffect, useId, useRef, useState } from 'react'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { useFocoDentro } from '../../base/controles/foco'
import { useObservavel } from '../../base/observavel'
import type { Conversa } from '../chat/conversa'
import type { AjustesDoSite } from '../compositor/useAjustesDoSite'
import { focarCampo } from './campo'
import { Estudos } from './Estudos'
import { EstudosGuardados } from './EstudosGuardados'
import { Pedido } from './Pedido'
import { contar } from './pedir'
import { Referencias } from './Referencias'
import { useListas } from './useListas'
import './estudio.css'

/** How many studies can be brought together in new ones. */
const MAX_REFINADOS = 4

type Props = {
  conversa: Conversa
  ajustes: AjustesDoSite
  /** A panel lies over the Studio. */
  coberto: boolean
  /** The site's files have changed. */
  onMudouSite: () => void
  onFechar: () => void
}

/** The Studio: pages that are drawn after what the person finds beautiful. None gets into the site unless they choose it. */
export function Estudio({ conversa, ajustes, coberto, onMudouSite, onFechar }: Props) {
  const { projectId } = conversa
  const titulo = useId()
  const tela = useRef<HTMLElement>(null)
  useFocoDentro(tela)
  const listas = useListas(projectId, useObservavel(conversa.trabalhando))
  const porta = usePorta(projectId, listas.falhou)
  /** Ids of the studies that the next ones start from. Some may be gone by now. */
  const [refinando, setRefinando] = useState<readonly string[]>([])
  const refinados = refinando.flatMap(id => listas.estudos?.find(estudo => estudo.id === id) ?? [])
  const comuns = { projectId, recarregar: listas.recarregar }

  function refinar(id: string, juntar: boolean) {
    const outros = juntar ? refinados.map(({ id }) => id).filter(outro => outro !== id) : []
    if (outros.length === MAX_REFINADOS)
      return avisar(`dá para juntar até ${MAX_REFINADOS} variações`, 'trabalho')
    setRefinando([...outros, id])
    contar('escreva o que mudar e peça de novo')
    focarCampo()
  }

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
        {/* Shown once everything is read, so that nothing moves and the line about the cost is right from the start. */}
        {(listas.estudos || listas.falhou) && (
          <>
            <Referencias {...comuns} referencias={listas.referencias} />
            <Pedido
              conversa={conversa}
              ajustes={ajustes}
              referencias={listas.referencias}
              refinados={refinados}
              onDoZero={() => setRefinando([])}
            />
            {listas.guardados.length > 0 && (
              <EstudosGuardados {...comuns} guardados={listas.guardados} onMudouSite={onMudouSite} />
            )}
          </>
        )}
      </div>
      <Estudos
        {...comuns}
        porta={porta}
        estudos={listas.estudos}
        falhou={listas.falhou}
        refinados={refinados.map(({ id }) => id)}
        onRefinar={refinar}
        onMudouSite={onMudouSite}
      />
    </main>
  )
}

/**
 * The port of the server that shows the studies; null without one. It isn't asked for while `falhou` tells that the site's
 * folder can't be read.
 */
function usePorta(projectId: string, falhou: boolean): number | null {
  const [porta, setPorta] = useState<number | null>(null)
  useEffect(() => {
    if (falhou) return
    mivo.estudio.servir(projectId).then(
      ({ porta }) => setPorta(porta),
      () => undefined,
    )
  }, [projectId, falhou])
  return porta
}
