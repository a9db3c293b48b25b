// What the person looks for among the 3D models.
import { useEffect, useState } from 'react'
import type { Envio } from '../../shared/contrato'
import type { ResultadoDe3D } from '../../shared/registros/tresd'
import { avisar } from '../avisos/avisos'
import { comoBusca, useResposta } from '../catalogo/useResposta'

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

export function useModelos3D(texto: string, escolha: Escolha): Procura {
  const pedido: Pedido = { ...escolha, busca: comoBusca(texto, MAX_BUSCA) }
  const chave = JSON.stringify(pedido)
  const [busca, setBusca] = useState({ chave, vez: 0 })
  if (busca.chave !== chave) setBusca({ chave, vez: 0 })
  const { vez } = busca
  const achados: Achados | null = useResposta(JSON.stringify(busca), procurar, {
    esperaMs: pedido.busca && !vez ? ESPERA_MS : 0,
  })

  async function procurar(): Promise<Achados> {
    const antes = vez && achados?.itens.length ? achados : null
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

  const vindo = achados?.chave !== chave || achados.vez < vez
  return {
    achados,
    procurando: vindo && !(vez && achados?.itens.length),
    vindoMais: vindo,
    onContinuar: () => setBusca({ chave, vez: vez + 1 }),
  }
}
