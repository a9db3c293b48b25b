import { useRef, useState } from 'react'
import { useAoSair } from '../controles/aoSair'
import { mudarNo, type PropsDaAba } from './aba'

/** CSS properties with their values. An empty one leaves the property to the site's own styles. */
export type Valores = Readonly<Record<string, string>>

/** What a control needs to show one value and to change it. */
export interface Ligacao {
  valor: string
  /** For each step of a movement. Only the panel shows it. */
  onMudar: (valor: string) => void
  /** The end of the movement, after which the site changes. Answers whether it did. */
  onSoltar: () => Promise<boolean>
}

/** The look of the chosen element: what its file says, and over that what the person is changing. */
export function useEstilo(props: PropsDaAba) {
  const { projeto, estilo } = props
  /** Until the file has been read again. */
  const [mudados, setMudados] = useState<Valores>({})
  const pendentes = useRef<Valores>({})

  const valor = (prop: string) => mudados[prop] ?? estilo[prop] ?? ''

  function set(valores: Valores): void {
    pendentes.current = { ...pendentes.current, ...valores }
    setMudados(atuais => ({ ...atuais, ...valores }))
  }

  /** All that has changed since the last time goes along, as one change of the site. */
  async function commit(valores: Valores = {}): Promise<boolean> {
    set(valores)
    const enviados = pendentes.current
    pendentes.current = {}
    if (Object.keys(enviados).length === 0) return true
    const feito = await mudarNo(props, ({ secao, caminho }) =>
      mivo.editor.estiloNo(projeto.id, secao, caminho, enviados),
    )
    // By now the file's values are here. What the person has changed again meanwhile stays over them.
    setMudados(atuais =>
      Object.fromEntries(Object.entries(atuais).filter(([prop, seu]) => seu !== enviados[prop])),
    )
    return feito
  }
  useAoSair(() => void commit())

  const ligar = (prop: string): Ligacao => ({
    valor: valor(prop),
    onMudar: novo => novo === valor(prop) || set({ [prop]: novo }),
    onSoltar: () => commit(),
  })
  return { valor, commit, ligar }
}
