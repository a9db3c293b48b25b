import { useEffect, useEffectEvent, useState } from 'react'
import { semPerderFoco } from '../controles/foco'

/** The longest search that gets an answer. */
const MAX_BUSCA = 120

/** What was typed, as it is searched for. */
export const comoBusca = (texto: string, maximo = MAX_BUSCA): string => texto.trim().slice(0, maximo)

/** How long a search waits: a word is still being typed, everything else is chosen with a click. */
export const esperaDaBusca = (busca: string): number => (busca ? 180 : 0)

type Opcoes = {
  /** The wait before a question is asked, for what is being typed. */
  esperaMs?: number
  aoFalhar?: (erro: Error) => void
}

/**
 * The answer to a question, asked again whenever `pergunta` is another one; null as long as that is null. What shows stays until
 * the next answer, and a late one never takes the place of a newer one.
 */
export function useResposta<T>(
  pergunta: string | null,
  perguntar: () => Promise<T>,
  { esperaMs = 0, aoFalhar }: Opcoes = {},
): T | null {
  const [resposta, setResposta] = useState<T | null>(null)
  const fazer = useEffectEvent(perguntar)
  const falhar = useEffectEvent((erro: Error) => aoFalhar?.(erro))
  const espera = useEffectEvent(() => esperaMs)
  useEffect(() => {
    if (pergunta === null) return setResposta(null)
    let atual = true
    const relogio = setTimeout(() => {
      fazer().then(
        lida => atual && semPerderFoco(() => setResposta(lida)),
        erro => atual && falhar(erro),
      )
    }, espera())
    return () => {
      atual = false
      clearTimeout(relogio)
    }
  }, [pergunta])
  return resposta
}
