/*
 * Offers to look the typed word up in the public registry and lists the servers found, each with a
 * button to download it. Nothing is asked before the click. A server that has been downloaded
 * leaves this list, and its new id goes to the parent through `onVeio`, which can then show its
 * card.
 */
import { useId, useState } from 'react'
import type { ConexaoDoRegistro } from '../../../shared/registros/conexoes'
import { recusa } from '../../../shared/registros/resultado'
import { avisar } from '../../base/avisos/avisos'
import { CartaoDoCatalogo } from '../../base/catalogo/Catalogo'
import { useResposta } from '../../base/catalogo/useResposta'
import { Botao } from '../../base/controles/Botao'
import { Selo } from '../../base/controles/Sinais'
import { useObservavel } from '../../base/observavel'
import { aCaminho, baixar } from './daMaquina'

/**
 * A rejected call and an answer that isn't `ok` both end as an Error whose message is meant for
 * the person, so the caller has one kind of failure to show.
 */
async function procurar(texto: string): Promise<readonly ConexaoDoRegistro[]> {
  const falhou = () => recusa('não deu para consultar o registro')
  const feito = await mivo.catalogo.conexoes({ texto }).catch(falhou)
  if (!feito.ok) throw new Error(feito.motivo)
  return feito.itens
}

type Props = {
  termo: string
  /** Called when a server has come. `esperou` tells that the person has waited for it, and wants to go there. */
  onVeio: (id: string, esperou: boolean) => void
}

/** Searches the public registry for the same word, once the person asks for that. */
export function DoRegistro({ termo, onVeio }: Props) {
  const id = useId()
  const [procurando, setProcurando] = useState(false)
  // The term is handed over only after the click. A failure sets `procurando` back, which brings
  // the button back for another try.
  const achadas = useResposta(procurando ? termo : null, () => procurar(termo), {
    aoFalhar: ({ message }) => {
      avisar(message, 'erro')
      setProcurando(false)
    },
  })
  // Downloads are tracked outside this component, so a card still shows as busy if the search is
  // closed and opened again meanwhile.
  const vindo = useObservavel(aCaminho)
  /** Ids of the servers that have come: they have cards of their own now. */
  const [vieram, setVieram] = useState<readonly string[]>([])

  async function trazer(servidor: ConexaoDoRegistro) {
    // Remembered before the wait, to compare with the focus afterwards.
    const botao = document.activeElement
    const nova = await baixar(servidor)
    if (!nova) return
    // Focus that has moved elsewhere means that the person went on with something else and
    // shouldn't be pulled away.
    const esperou = document.activeElement === botao
    // Two ids are in play: the registry's own, which filters this list, and `nova`, by which the
    // connector is known here.
    setVieram(ids => [...ids, servidor.id])
    onVeio(nova, esperou)
  }

  // Stays undefined until there is an answer, and then the button is drawn instead of the list.
  const restantes = achadas?.filter(servidor => !vieram.includes(servidor.id))
  // The section goes once all its results have been downloaded. An empty answer has length 0 and
  // passes, so that the person reads that nothing was found.
  if (achadas?.length && !restantes?.length) return null
  return (
    <section className="conexoes-registro" tabIndex={-1} aria-labelledby={restantes && id}>
      {restantes ? (
        <>
          <h2 id={id} className="titulo">
            Do registro público
          </h2>
          {!restantes.length && <p role="status">o registro público não tem nada com esse nome.</p>}
          {restantes.map(servidor => (
            <CartaoDoRegistro
              key={servidor.id}
              servidor={servidor}
              vindo={vindo.includes(servidor.id)}
              onBaixar={() => trazer(servidor)}
            />
          ))}
        </>
      ) : (
        <Botao ocupado={procurando && 'procurando…'} onClick={() => setProcurando(true)}>
          <span>procurar "{termo}" no registro público</span>
        </Botao>
      )}
    </section>
  )
}

type PropsDoCartao = { servidor: ConexaoDoRegistro; vindo: boolean; onBaixar: () => void }

function CartaoDoRegistro({ servidor, vindo, onBaixar }: PropsDoCartao) {
  const id = useId()
  const { titulo, descricao, publicador, onde, precisaConfigurar } = servidor
  return (
    <CartaoDoCatalogo
      id={id}
      nome={titulo}
      autor={publicador}
      texto={descricao}
      ligada={false}
      selos={
        <>
          {onde === 'local' ? <Selo>sua máquina</Selo> : <Selo tom="ambar">remoto</Selo>}
          {precisaConfigurar > 0 && <Selo>pede chave</Selo>}
        </>
      }
    >
      <Botao ocupado={vindo && 'baixando…'} sobre={id} onClick={onBaixar}>
        baixar
      </Botao>
    </CartaoDoCatalogo>
  )
}
