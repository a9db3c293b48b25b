// What the person looks for among the 3D models.
import { useEffect } from 'react'
import type { Envio } from '../../../shared/contrato'
import type { ResultadoDe3D } from '../../../shared/registros/tresd'
import { avisar } from '../../base/avisos/avisos'
import { usePagina } from '../../base/catalogo/usePagina'
import { comoBusca, useResposta } from '../../base/catalogo/useResposta'

/** In characters: a longer search would be refused. */
const MAX_BUSCA = 80

/** How long the typing must pause before the collections are asked. */
const ESPERA_MS = 240

type Pedido = Omit<Envio<'TRESD_BUSCAR'>, 'cursor'>
/** What is chosen beside the cards. */
export type Escolha = Required<Omit<Pedido, 'busca'>>

export const PRIMEIRA_ESCOLHA: Escolha = {
  familia: 'mockups',
  sub: 'notebook',
  populares: false,
  animados: false,
}

interface Achados extends ResultadoDe3D {
  /** Neither collection answered. */
  falhou: boolean
  /** The search that this answers, and how often it had gone on by then. */
  chave: string
  vez: number
}

const NENHUM: ResultadoDe3D = { itens: [], proximo: 0, consulta: '', incompleto: false }

export interface Procura {
  /** What one search has found, until there is an answer to the next. Null before the first. */
  achados: Achados | null
  procurando: boolean
  /** More of them are on their way. */
  vindoMais: boolean
  /** Brings more of them, or tries again. */
  onContinuar: () => void
}

export function useObjetos3D(texto: string, escolha: Escolha): Procura {
  const pedido: Pedido = { ...escolha, busca: comoBusca(texto, MAX_BUSCA) }
  const chave = JSON.stringify(pedido)
  const [vez, irPara] = usePagina(chave)
  const achados: Achados | null = useResposta(JSON.stringify([chave, vez]), procurar, {
    esperaMs: pedido.busca && !vez ? ESPERA_MS : 0,
  })

  const destaBusca = achados?.chave === chave ? achados : null
  /** The pages so far, to which the next one is added. */
  const antes = destaBusca?.proximo ? destaBusca : null
  const vindo = !destaBusca || destaBusca.vez < vez

  async function procurar(): Promise<Achados> {
    // A letter was typed and taken back: what shows is still the answer.
    if (destaBusca && !vindo) return destaBusca
    const cursor = antes && { cursor: antes.proximo }
    const lidos = await mivo.tresd.buscar({ ...pedido, ...cursor }).catch(() => null)
    const { itens, proximo, consulta, incompleto } = lidos ?? antes ?? NENHUM
    const vistos = new Set(antes?.itens.map(({ uid }) => uid))
    const novos = itens.filter(({ uid }) => !vistos.has(uid))
    return {
      itens: [...(antes?.itens ?? []), ...novos],
      ...{ proximo, consulta, incompleto, chave, vez },
      falhou: !lidos,
    }
  }

  useEffect(() => {
    if (achados?.falhou) avisar('os acervos de modelos não responderam — verifique a conexão', 'erro')
  }, [achados])

  return {
    achados,
    procurando: vindo && !antes,
    vindoMais: vindo,
    onContinuar: () => irPara(vez + 1),
  }
}
