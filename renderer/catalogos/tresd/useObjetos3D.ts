// What the person looks for among the 3D models.
import { useEffect } from 'react'
import type { Envio } from '../../../shared/contrato'
import type { ResultadoDe3D } from '../../../shared/registros/tresd'
import { avisar } from '../../base/avisos/avisos'
import { usePagina } from '../../base/catalogo/usePagina'
import { comoBusca, useResposta } from '../../base/catalogo/useResposta'

/** Who asks for more gets no answer. */
const MAX_BUSCA = 80

/** The collections are asked with each pause in the typing. */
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
  /** Nobody answered. */
  falhou: boolean
  /** Of which search, and how often that one went on. */
  chave: string
  vez: number
}

const NENHUM: ResultadoDe3D = { itens: [], proximo: 0, consulta: '', incompleto: false }

export interface Procura {
  /** Those of one search, until there are those of the next. Null before the first. */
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
  /** What the next page adds to. */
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
