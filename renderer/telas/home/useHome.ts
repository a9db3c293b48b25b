import { useEffect, useRef, useState } from 'react'
import { Observavel } from '../../base/observavel'
import { aplicarFundo, fundoGuardado } from '../../catalogos/pecas/fundos'
import type { Familia, Visao } from './abas'
import type { Modo } from './criar'

/** What the home screen is busy with: creating or bringing in a site, or making one of the template or lead with this id. */
export type Ocupacao = Modo | { de: string }

/** What the home screen remembers while a site is open. */
export function useHome() {
  const [visao, setVisao] = useState<Visao>('sites')
  const [familia, setFamilia] = useState<Familia>('templates')
  const [lojaAberta, setLojaAberta] = useState(true)
  const [novo, setNovo] = useState<Modo | null>(null)
  /** A site is being created or brought in: until it's there, nobody begins another. */
  const [ocupado, setOcupado] = useState<Ocupacao | null>(null)
  /** Text of the sites' search. It is no state of React, so that a typed key draws the sites and not the whole window. */
  const [filtro] = useState(() => new Observavel(''))
  /** Text of the catalog's search, which begins anew with each family. */
  const [buscaDaLoja] = useState(() => new Observavel(''))
  /** Id of the site that was opened last, until the home shows again. */
  const deVolta = useRef<string | null>(null)

  // Not only the home screen shows pieces on this ground, but a site's library too.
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
    /** Id of the template or lead that a site is being made of. */
    criando: ocupado && typeof ocupado === 'object' ? ocupado.de : null,
    setOcupado,
    filtro,
    buscaDaLoja,
    deVolta,
  }
}

export type EstadoDaHome = ReturnType<typeof useHome>
