/*
 * Lists the kept models and lets the person put one into the open site or delete it from the
 * machine. The outer component hands projectId and the callbacks on to each row, and a row holds
 * its own busy and confirming state, so one row doesn't block another. Using a model changes the
 * site, so it ends in onMudouSite; deleting changes the list, so it ends in recarregar. Failures
 * are told by pedir and tirar, which is why the rows catch nothing themselves.
 */
import { useId, useState } from 'react'
import type { EstudoGuardado } from '../../../shared/registros/estudio'
import { Botao } from '../../base/controles/Botao'
import { Confirmar } from '../../base/controles/Confirmar'
import { contar, pedir, tirar } from './pedir'

type Props = {
  projectId: string
  guardados: readonly EstudoGuardado[]
  recarregar: () => Promise<void>
  /** The site's files have changed. */
  onMudouSite: () => void
}

/** Pages that the person has kept on this machine, for any site. */
export const EstudosGuardados = ({ guardados, ...resto }: Props) => (
  <section className="estudio-secao" tabIndex={-1}>
    <h2>modelos salvos</h2>
    <p className="miudo">guardados nesta máquina — valem em qualquer site.</p>
    <ul className="estudio-guardados">
      {guardados.map(guardado => (
        <Guardado key={guardado.id} guardado={guardado} {...resto} />
      ))}
    </ul>
  </section>
)

type PropsDoGuardado = Omit<Props, 'guardados'> & { guardado: EstudoGuardado }

function Guardado({ projectId, guardado: { id, titulo }, recarregar, onMudouSite }: PropsDoGuardado) {
  const idDoTitulo = useId()
  const [usando, setUsando] = useState(false)
  const [tirando, setTirando] = useState(false)

  async function usar() {
    setUsando(true)
    const posto = await pedir(mivo.estudio.usarModelo(projectId, id))
    // pedir answers null instead of throwing, so this also runs after a failure and the button
    // can't stay busy.
    setUsando(false)
    if (!posto) return
    contar(`${posto.pagina} agora é este modelo`)
    onMudouSite()
  }
  async function esquecer() {
    await tirar(mivo.estudio.removerModelo(id))
    // tirar resolves even when the removal failed, so the list is read again either way and shows
    // what is really kept.
    await recarregar()
  }

  return (
    <li tabIndex={-1}>
      <span id={idDoTitulo}>{titulo}</span>
      <Botao
        tom="elo"
        sobre={idDoTitulo}
        data-dica="substitui a página aberta do site que está aberto agora"
        ocupado={usando}
        onClick={usar}
      >
        usar
      </Botao>
      <Botao tom="elo" sobre={idDoTitulo} onClick={() => setTirando(true)}>
        tirar
      </Botao>
      {tirando && (
        <Confirmar
          titulo={`Tirar “${titulo}”?`}
          texto="O modelo é apagado desta máquina. Os sites que já o usam ficam como estão."
          acao="tirar o modelo"
          onConfirmar={esquecer}
          onFechar={() => setTirando(false)}
        />
      )}
    </li>
  )
}
