import { useCallback, useDeferredValue, useMemo } from 'react'
import { MOLDE_VAZIO, variacoesAtivas } from '../../../shared/mensagem'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { Observavel, useObservavel } from '../../base/observavel'
import { molde as guardado } from '../mensagem/molde'
import type { Campanha } from './andamento'
import { destinoEmCurso, destinosDa, type Filtros, montarFila, separar, temMensagem } from './fila'

const NINGUEM: ReadonlySet<string> = new Set()

/**
 * The ids of leads that the person has taken out of the queue. They stay out when the tab is left: nobody
 * else is to be written to.
 */
export const tirados = new Observavel(NINGUEM)

const NENHUM: Campanha['feitos'] = []
const NENHUM_ID: Campanha['porUltimo'] = []

/**
 * The leads that pass the filters. While a campaign runs, those that it still writes to; otherwise those that the next one may
 * write to.
 */
export function useFila(leads: readonly LeadNaTela[], campanha: Campanha | null, agora: Filtros) {
  // A typed letter shows at once, and what it does to thousands of leads right after it.
  const filtros = useDeferredValue(agora)
  const molde = useDeferredValue(useObservavel(guardado)) ?? MOLDE_VAZIO
  const fora = useObservavel(tirados)
  const feitos = campanha?.feitos ?? NENHUM
  const porUltimo = campanha?.porUltimo ?? NENHUM_ID
  const emCurso = campanha?.situacao === 'rodando' ? campanha.faltam : null

  const { porEnviar, enviados, desfechoDe } = useMemo(
    () => separar(leads, filtros, feitos, porUltimo),
    [leads, filtros, feitos, porUltimo],
  )
  const visiveis = useMemo(() => {
    if (!emCurso) return porEnviar.filter(({ id }) => !fora.has(id))
    const vez = new Map(emCurso.map((id, i) => [id, i]))
    return porEnviar.filter(({ id }) => vez.has(id)).sort((a, b) => vez.get(a.id)! - vez.get(b.id)!)
  }, [porEnviar, emCurso, fora])
  const fila = useMemo(
    () =>
      emCurso
        ? { leads: visiveis, deFora: new Map(), sobram: false }
        : montarFila(visiveis, molde, filtros.limite),
    [emCurso, visiveis, molde, filtros.limite],
  )
  const destinoDe = useMemo(
    () => (emCurso ? destinoEmCurso : destinosDa(fila, molde)),
    [emCurso, fila, molde],
  )

  const comMolde = emCurso !== null || variacoesAtivas(molde).length > 0
  // The leads whose messages are spoken of: with a template, those beyond the queue get nothing either way.
  const quem = comMolde ? fila.leads : visiveis
  const semDele = useMemo(() => quem.filter(lead => !temMensagem(lead)), [quem])

  const longas = useMemo(
    () => visiveis.filter(({ id }) => fila.deFora.get(id)?.origem === 'longa'),
    [visiveis, fila],
  )

  return {
    filtros,
    molde,
    visiveis,
    /** Leads without a message of their own, and whether the template has something for them. */
    semDele,
    comMolde,
    /** Leads that are left out because their messages are too long. */
    longas,
    fila,
    destinoDe,
    enviados,
    desfechoDe,
    alguemFeito: feitos.length > 0,
    tirados: fora.size,
    tirar: useCallback((id: string) => tirados.mudar(new Set(tirados.valor).add(id)), []),
    devolver: () => tirados.mudar(NINGUEM),
  }
}

export type FilaNaTela = ReturnType<typeof useFila>
