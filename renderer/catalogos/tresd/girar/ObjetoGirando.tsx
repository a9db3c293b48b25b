/*
 * Fetches a Poly Haven model and has it drawn in a div of its own, with the progress of the fetch
 * meanwhile. `fase` leads from waiting to ready or to a reason for failing, and only a ready stage
 * takes the keyboard. Each `uid` has its own run of the effect, which must close what it opened,
 * even when the model arrives after the person has left.
 */
import { useEffect, useRef, useState } from 'react'
import { bytesEmTexto } from '../../../../shared/formatos'
import { recusa } from '../../../../shared/registros/resultado'
import type { ProgressoDe3D } from '../../../../shared/registros/tresd'
import { AndamentoDoDownload } from '../../../base/catalogo/AndamentoDoDownload'
import { porCento } from '../baixados'
import { SemObjeto } from '../SemObjeto'
import './girar.css'

/**
 * The object is a failure; with an empty `motivo`, `SemObjeto` puts its own title.
 */
type Fase = 'vindo' | 'pronto' | { motivo: string }

/** A model of Poly Haven, turning. It fills the stage in which it stands. */
export function ObjetoGirando({ uid, nome }: { uid: string; nome: string }) {
  const quadro = useRef<HTMLDivElement>(null)
  const [fase, setFase] = useState<Fase>('vindo')
  const [veio, setVeio] = useState<ProgressoDe3D | null>(null)

  // `paraVer` tells a fetch for viewing from a download of the same model, which `baixarObjeto`
  // follows. The returned function ends the subscription.
  useEffect(() => mivo.tresd.onProgresso(novo => novo.uid === uid && novo.paraVer && setVeio(novo)), [uid])

  useEffect(() => {
    let saiu = false
    let fechar = () => {}
    async function abrir() {
      // The code that draws models is loaded with the first one that somebody looks at.
      const [vindo, { apresentar }] = await Promise.all([mivo.tresd.verAberto(uid), import('./palco')])
      // After leaving, `quadro.current` may be null, so `vindo` is handed back undrawn.
      return vindo.ok && !saiu ? apresentar(quadro.current!, vindo.arquivos) : vindo
    }
    setFase('vindo')
    abrir()
      .catch(() => recusa(''))
      .then(aberto => {
        // A refusal, or files that came too late to be drawn, have no `fechar`.
        if ('fechar' in aberto) fechar = aberto.fechar
        // The cleanup has already run by then, with the empty `fechar`, so the late stage is
        // closed here or it would hold its graphics context.
        if (saiu) fechar()
        else setFase(aberto.ok ? 'pronto' : aberto)
      })
    return () => {
      saiu = true
      fechar()
    }
  }, [uid])

  return (
    <div className="girando">
      <div
        ref={quadro}
        className="girando-quadro"
        {...(fase === 'pronto' && {
          role: 'application',
          tabIndex: 0,
          'aria-label': `${nome} em 3D`,
          'aria-description': 'as setas giram, mais e menos aproximam e afastam',
        })}
      />
      <div role="status">
        {fase === 'vindo' && <p>abrindo o modelo…</p>}
        {typeof fase === 'object' && <SemObjeto {...fase} colecao="Poly Haven" />}
      </div>
      {fase === 'vindo' && veio && <QuantoVeio {...veio} />}
    </div>
  )
}

/**
 * An unknown total of 0 is filtered out, so only the bytes that came are shown, without " de ",
 * and `porCento` gives 0.
 */
const QuantoVeio = (progresso: ProgressoDe3D) => (
  <AndamentoDoDownload
    nome="modelo"
    pct={porCento(progresso)}
    texto={[progresso.bytes, progresso.total].filter(Boolean).map(bytesEmTexto).join(' de ')}
  />
)
