import { useEffect, useRef, useState } from 'react'
import { Observavel } from '../../base/observavel'
import { aplicarFundo, fundoGuardado } from '../../catalogos/pecas/fundos'
import type { Familia, Visao } from './abas'
import type { Modo } from './criar'

/** What is being done: the same as in the dialog, or a site of the template or lead with this id. */
export type Ocupacao = Modo | { de: string }

/** What the home screen remembers while a site is open. */
export function useHome() {
  const [visao, setVisao] = useState<Visao>('sites')
  const [familia, setFamilia] = useState<Familia>('templates')
  const [lojaAberta, setLojaAberta] = useState(true)
  const [novo, setNovo] = useState<Modo | null>(null)
  /** A site is being created or brought in: until it's there, nobody begins another. */
  const [ocupado, setOcupado] = useState<Ocupacao | null>(null)
  /** Text of the sites' search: a typed key draws the sites, not the whole window. */
  const [filtro] = useState(() => new Observavel(''))
  /** Of the catalog's search, which begins anew with each family. */
  const [buscaDaLoja] = useState(() => new Observavel(''))
  /** Id of the site that was opened last, until the home shows again. */
  const deVolta = useRef<string | null>(null)

  // Also for the pieces in a site's library.
  useEffect(() => aplicarFundo(fundoGuardado()), [])

  return {
    visao,
    setVisao,
    familia,
    setFamilia,
    lojaAberta,
    setLojaAberta,
    novo,
    setNovo,
    ocupado,
    /** Id of what a site is being made of. */
    criando: ocupado && typeof ocupado === 'object' ? ocupado.de : null,
    setOcupado,
    filtro,
    buscaDaLoja,
    deVolta,
  }
}

export type EstadoDaHome = ReturnType<typeof useHome>
