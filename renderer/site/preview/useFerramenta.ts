/*
 * Opens the tool whose id is set over the given frame, and closes it when the id changes, is
 * cleared or the component goes.
 */
import { type RefObject, useEffect, useState } from 'react'
import { avisar } from '../../base/avisos/avisos'
import { lugarDe } from '../../base/controles/lugar'

/** The page of a connector's tool, which takes the site's place until it's closed. */
export function useFerramenta(moldura: RefObject<Element | null>) {
  const [aberta, setAberta] = useState<string | null>(null)

  useEffect(() => {
    if (!aberta || !moldura.current) return
    let fechada = false
    // The empty reason makes a failed call end in the general message below.
    const falhou = { ok: false, motivo: '' } as const
    mivo.ferramentas
      .abrir(aberta, lugarDe(moldura.current))
      .catch(() => falhou)
      .then(resposta => {
        // An answer that comes after closing must not clear the id of a tool opened since.
        if (resposta.ok || fechada) return
        avisar(resposta.motivo || 'não deu para abrir a ferramenta', 'erro')
        setAberta(null)
      })
    return () => {
      fechada = true
      void mivo.ferramentas.fechar().catch(() => undefined)
    }
  }, [aberta, moldura])

  return {
    ferramentaAberta: aberta !== null,
    abrirFerramenta: (id: string) => setAberta(id),
    fecharFerramenta: () => setAberta(null),
  }
}
