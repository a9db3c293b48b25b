import { useState } from 'react'
import type { Ligacao } from '../../base/controles/useMovimento'
import { mudarNo, type PropsDaAba } from './aba'

/** CSS properties with their values. An empty one leaves the property to the site's own styles. */
export type Valores = Readonly<Record<string, string>>

/** The look of the chosen element: what its file says, and over that what is on its way there. */
export function useEstilo(props: PropsDaAba) {
  const { projeto, estilo } = props
  const [aCaminho, setACaminho] = useState<Valores>({})
  const valor = (prop: string) => aCaminho[prop] ?? estilo[prop] ?? ''

  /** Properties that change together are one change of the site. */
  async function mudar(valores: Valores): Promise<boolean> {
    if (Object.entries(valores).every(([prop, novo]) => novo === valor(prop))) return true
    setACaminho(atuais => ({ ...atuais, ...valores }))
    const feito = await mudarNo(props, ({ secao, caminho }) =>
      mivo.editor.estiloNo(projeto.id, secao, caminho, valores),
    )
    // By now the file's values are here. What the person has changed again meanwhile stays over them.
    setACaminho(atuais =>
      Object.fromEntries(Object.entries(atuais).filter(([prop, seu]) => seu !== valores[prop])),
    )
    return feito
  }

  const ligar = (prop: string): Ligacao => ({
    valor: valor(prop),
    onMudar: novo => mudar({ [prop]: novo }),
  })
  return { valor, mudar, ligar }
}
