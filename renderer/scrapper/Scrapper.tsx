import { useState } from 'react'
import { Abas } from '../controles/Abas'
import { Botao } from '../controles/Botao'
import { semPerderFoco } from '../controles/foco'
import { acompanharAnalises } from './analises'
import { Buscar } from './Buscar'
import { acompanharBusca } from './busca'
import { useEscolhas } from './escolhas'
import { exportarCsv } from './exportar'
import { ListaDeLeads } from './leads/ListaDeLeads'
import type { DoProjeto } from './leads/PreviaDoSite'
import { useBase } from './useBase'
import './scrapper.css'

acompanharBusca()
acompanharAnalises()

type Aba = 'buscar' | 'leads'

/** A dialog of the home screen lies over it: `coberto`. */
export function Scrapper({ coberto, ...doProjeto }: DoProjeto & { coberto: boolean }) {
  const [aba, setAba] = useState<Aba>('buscar')
  const base = useBase(() => semPerderFoco(() => setAba('leads')))
  const escolhas = useEscolhas()
  const { estado, leads } = base

  if (base.falhou && !(estado && leads))
    return (
      <p className="miudo">
        não deu para ler os seus leads.{' '}
        <Botao tom="elo" onClick={base.recarregar}>
          tentar de novo
        </Botao>
      </p>
    )
  if (!estado) return <Carregando />

  const abas = [
    { id: 'buscar', texto: 'Buscar' },
    { id: 'leads', texto: 'Leads', quantos: leads?.length ?? estado.leads },
  ] as const
  return (
    <div className="scrapper" tabIndex={-1}>
      <Abas nome="Scrapper" abas={abas} atual={aba} onTrocar={setAba} />
      <div key={aba} role="tabpanel" aria-label={abas.find(({ id }) => id === aba)!.texto}>
        {aba === 'buscar' ? (
          <Buscar
            estado={estado}
            grupos={base.grupos}
            escolhas={escolhas}
            coberto={coberto}
            onConfigurar={base.recarregar}
          />
        ) : leads ? (
          <ListaDeLeads leads={leads} onExportar={exportarCsv} onApagar={base.apagar} {...doProjeto} />
        ) : (
          <Carregando />
        )}
      </div>
    </div>
  )
}

const Carregando = () => <p className="miudo so-se-demorar">carregando…</p>
