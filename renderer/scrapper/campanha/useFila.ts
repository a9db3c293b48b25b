import { useCallback, useDeferredValue, useMemo, useState } from 'react'
import { MOLDE_VAZIO } from '../../../shared/mensagem'
import type { Lead } from '../../../shared/registros/scrapper'
import { useObservavel } from '../../observavel'
import type { Campanha } from './andamento'
import { destinoEmCurso, destinosDa, type Filtros, montarFila, separar, temMensagem } from './fila'
import { molde as guardado } from './molde'

const NINGUEM: ReadonlySet<string> = new Set()
const NENHUM: Campanha['feitos'] = []

/**
 * The leads that pass the filters. While a campaign runs, those that it still writes to; otherwise those that the next one may
 * write to.
 */
export function useFila(leads: readonly Lead[], campanha: Campanha | null, agora: Filtros) {
  // A typed letter shows at once, and what it does to thousands of leads right after it.
  const filtros = useDeferredValue(agora)
  const molde = useDeferredValue(useObservavel(guardado)) ?? MOLDE_VAZIO
  const [tirados, setTirados] = useState(NINGUEM)
  const feitos = campanha?.feitos ?? NENHUM
  const emCurso = campanha?.situacao === 'rodando' ? campanha.faltam : null

  const { porEnviar, enviados } = useMemo(() => separar(leads, filtros, feitos), [leads, filtros, feitos])
  const desfechos = useMemo(() => new Map(feitos.map(({ id, desfecho }) => [id, desfecho])), [feitos])
  const visiveis = useMemo(() => {
    const nela = emCurso && new Set(emCurso)
    return porEnviar.filter(({ id }) => (nela ? nela.has(id) : !tirados.has(id)))
  }, [porEnviar, emCurso, tirados])
  const semDele = useMemo(() => visiveis.filter(lead => !temMensagem(lead)), [visiveis])
  const fila = useMemo(
    () =>
      emCurso
        ? { leads: visiveis, semMensagem: NINGUEM, sobram: false }
        : montarFila(visiveis, molde, filtros.limite),
    [emCurso, visiveis, molde, filtros.limite],
  )
  const destinoDe = useMemo(
    () => (emCurso ? destinoEmCurso : destinosDa(fila, molde)),
    [emCurso, fila, molde],
  )

  return {
    filtros,
    molde,
    visiveis,
    /** Those of them without a message of their own. */
    semDele,
    fila,
    destinoDe,
    enviados,
    desfechos,
    tirados: tirados.size,
    tirar: useCallback((id: string) => setTirados(antes => new Set(antes).add(id)), []),
    devolver: () => setTirados(NINGUEM),
  }
}

export type FilaNaTela = ReturnType<typeof useFila>
