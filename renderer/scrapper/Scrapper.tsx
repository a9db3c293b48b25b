/*
 * Draws the four tabs and the panel of the one that is chosen. The tab comes from the shared
 * `lugar`, and a click changes it through irPara. State and leads come from useScrapper and are
 * handed down as props, while the choices of a search are held here, above the panels. The
 * listeners for work in progress start when the module loads, not when the component appears.
 */
import { useEffect } from 'react'
import { Abas } from '../base/controles/Abas'
import { Botao } from '../base/controles/Botao'
import { semPerderFoco } from '../base/controles/foco'
import { useObservavel } from '../base/observavel'
import { acompanharAnalises } from './analise/analises'
import { Buscar } from './busca/Buscar'
import { acompanharBusca } from './busca/busca'
import { useEscolhas } from './busca/escolhas'
import { acompanharCampanha } from './campanha/andamento'
import { TelaDaCampanha } from './campanha/Campanha'
import { Whatsapp } from './campanha/Whatsapp'
import { exportarCsv } from './leads/exportar'
import { ListaDeLeads } from './leads/ListaDeLeads'
import type { DoProjeto } from './leads/previa/PreviaDoSite'
import { irPara, lugar, sair } from './lugar'
import { acompanharRedacao } from './mensagem/redacao'
import { useScrapper } from './useScrapper'
import './scrapper.css'

// Run once, as the module is evaluated. From within the component they would be called again at
// every visit, and acompanharAnalises, for one, is meant to be called a single time in the life of
// the page.
acompanharBusca()
acompanharAnalises()
acompanharRedacao()
acompanharCampanha()

/** The Scrapper's four tabs. `coberto`: a dialog of the home screen lies over them. */
export function Scrapper({ coberto, ...doProjeto }: DoProjeto & { coberto: boolean }) {
  // What remains in doProjeto goes unchanged to the list of leads; `coberto` is taken out because
  // only the search and WhatsApp panels get it.
  const { aba } = useObservavel(lugar)
  // The effect does nothing but return `sair` as its cleanup, so it is called when the component
  // goes away, not when the tab changes.
  useEffect(() => sair, [])
  const base = useScrapper()
  const escolhas = useEscolhas()
  const { estado, leads } = base

  // A failure takes the screen only while something is missing. If a later reading fails with
  // state and leads already here, the tabs stay usable.
  if (base.falhou && !(estado && leads))
    return (
      <p className="miudo">
        não deu para ler os seus leads.{' '}
        <Botao tom="elo" onClick={base.recarregar}>
          tentar de novo
        </Botao>
      </p>
    )
  // Leads may still be null past this point: two of the panels don't need them, and the other two
  // show the loading line until they come.
  if (!estado) return <Carregando />

  // Until the list has arrived, the count is the one that came with the state.
  const abas = [
    { id: 'buscar', texto: 'Buscar' },
    { id: 'leads', texto: 'Leads', quantos: leads?.length ?? estado.leads },
    { id: 'campanha', texto: 'Campanha' },
    { id: 'whatsapp', texto: 'WhatsApp' },
  ] as const
  // The key gives each tab a panel of its own, so whatever state lives inside a panel is lost on
  // changing tabs. What must outlast that has to be held above it.
  return (
    <div className="scrapper" tabIndex={-1}>
      <Abas nome="Scrapper" abas={abas} atual={aba} onTrocar={irPara} />
      <div key={aba} role="tabpanel" aria-label={abas.find(({ id }) => id === aba)!.texto}>
        {aba === 'buscar' ? (
          <Buscar
            estado={estado}
            grupos={base.grupos}
            escolhas={escolhas}
            coberto={coberto}
            onConfigurar={base.recarregar}
          />
        ) : aba === 'whatsapp' ? (
          <Whatsapp coberto={coberto} />
        ) : !leads ? (
          <Carregando />
        ) : aba === 'campanha' ? (
          <TelaDaCampanha leads={leads} onIrParaWhatsapp={() => semPerderFoco(() => irPara('whatsapp'))} />
        ) : (
          <ListaDeLeads
            leads={leads}
            onExportar={exportarCsv}
            onApagar={base.apagar}
            onSair={base.arrumar}
            {...doProjeto}
          />
        )}
      </div>
    </div>
  )
}

const Carregando = () => <p className="miudo so-se-demorar">carregando…</p>
