import { type ReactNode, useEffect, useState } from 'react'
import type { Ajustes } from '../../../shared/registros/aplicacao'
import { Abas } from '../../base/controles/Abas'
import { Botao } from '../../base/controles/Botao'
import { Busca } from '../../base/controles/Campos'
import { focarTitulo } from '../../base/controles/foco'
import { Vazio } from '../../base/controles/Vazio'
import { AbaAvancado } from './AbaAvancado'
import { AbaConta } from './AbaConta'
import { AbaFeatures } from './AbaFeatures'
import { AbaGeral } from './AbaGeral'
import { AbaUso } from './AbaUso'
import { ABAS, type AbaId, procurarAba } from './abas'
import { lerAjustes, useAjustes } from './ajustes'
import './ajustes.css'

/** The settings of the application. Every change holds at once; there is no button to save. */
export function VisaoAjustes() {
  const ajustes = useAjustes()
  const [aba, setAba] = useState<AbaId>('geral')
  const [busca, setBusca] = useState('')
  const achadas = procurarAba(busca)

  // A year's usage takes a moment to add up: it begins while the person is still on the way to its tab.
  useEffect(() => void mivo.uso.extrato().catch(() => undefined), [])

  function procurar(texto: string) {
    setBusca(texto)
    const restam = procurarAba(texto)
    if (restam[0] && !restam.some(({ id }) => id === aba)) setAba(restam[0].id)
  }

  if (!ajustes) return <SemAjustes />
  return (
    <>
      <div className="ajustes-barra">
        <Abas nome="ajustes" abas={achadas} atual={aba} onTrocar={setAba} />
        <Busca placeholder="procurar um ajuste" valor={busca} onMudar={procurar} />
      </div>
      <p className="ajustes-dica" role="status">
        {!achadas.length && 'nada com esse nome por aqui.'}
      </p>
      <div
        key={aba}
        className="ajustes-aba"
        role="tabpanel"
        aria-label={ABAS.find(({ id }) => id === aba)?.texto}
      >
        {CORPOS[aba](ajustes)}
      </div>
    </>
  )
}

/** Shown while the settings haven't come yet, or when they couldn't be read. */
function SemAjustes() {
  const [falhou, setFalhou] = useState(false)
  const ler = () => void lerAjustes().then(leu => setFalhou(!leu))
  useEffect(ler, [])

  function tentarDeNovo() {
    focarTitulo()
    setFalhou(false)
    ler()
  }

  if (!falhou) return <p className="ajustes-dica">carregando…</p>
  return (
    <div className="palco-vazio">
      <Vazio titulo="não deu para ler os ajustes" texto="eles continuam como você deixou.">
        <Botao onClick={tentarDeNovo}>tentar de novo</Botao>
      </Vazio>
    </div>
  )
}

/** The contents of each tab. They are made anew when the tab is chosen, and read again what they show. */
const CORPOS: Record<AbaId, (ajustes: Ajustes) => ReactNode> = {
  geral: ajustes => <AbaGeral ajustes={ajustes} />,
  conta: () => <AbaConta />,
  features: ({ features }) => <AbaFeatures ligadas={features} />,
  uso: () => <AbaUso />,
  avancado: ({ zoom }) => <AbaAvancado zoom={zoom} />,
}
