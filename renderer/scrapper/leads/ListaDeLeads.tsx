import { useDeferredValue, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { pl } from '../../../shared/formatos'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { Botao, ChipDeOpcao } from '../../base/controles/Botao'
import { Busca } from '../../base/controles/Campos'
import { IconeAlvo } from '../../base/controles/icones'
import { Vazio } from '../../base/controles/Vazio'
import { useObservavel } from '../../base/observavel'
import { aAnalisar, minutosDoLote } from '../analise/aAnalisar'
import { analisarLote, analises } from '../analise/analises'
import { BarraDaAnalise } from '../analise/BarraDaAnalise'
import { deixarQuadro, estreitar, lugar, voltarAoQuadro } from '../lugar'
import { Coluna } from './Coluna'
import { FAIXAS, porFaixa } from './faixas'
import type { DoProjeto } from './previa/PreviaDoSite'
import { Previas } from './previa/Previas'
import { procurador } from './procurar'
import './leads.css'

type Props = DoProjeto & {
  /** The best opportunities first. */
  leads: readonly LeadNaTela[]
  onExportar: () => void
  /** The same function while somebody types, so that no card is drawn again. */
  onApagar: (lead: LeadNaTela) => void
  /** The pointer has left the board, or the board goes. */
  onSair: () => void
}

/** Every stored lead as a small card, in one column for each score band. */
export function ListaDeLeads({ leads, onExportar, onApagar, onSair, ...doProjeto }: Props) {
  const { digitado, soSemSite } = useObservavel(lugar)
  // The typed letter shows at once, and the leads right after it.
  const procurado = useDeferredValue(digitado)
  const procurar = useMemo(() => procurador(leads), [leads])
  const visiveis = useMemo(() => procurar(procurado, soSemSite), [procurar, procurado, soSemSite])
  const colunas = useMemo(() => porFaixa(visiveis), [visiveis])
  const semAnalise = useMemo(() => aAnalisar(visiveis), [visiveis])
  const andamento = useObservavel(analises.andamento)
  const quadro = useRef<HTMLDivElement>(null)
  // Keeps the room of the batch's bar as long as the pointer is on the board, so that no other lead comes to
  // lie under it.
  const [vaga, setVaga] = useState(false)
  useEffect(() => {
    const { andamento } = analises
    return andamento.ouvir(() => setVaga(!andamento.valor && !!quadro.current?.matches(':hover')))
  }, [])

  useEffect(() => onSair, [onSair])

  const { criando } = doProjeto
  useLayoutEffect(() => () => deixarQuadro(criando), [criando])
  // Once the columns know how many cards have room on a line.
  useLayoutEffect(() => queueMicrotask(voltarAoQuadro), [])

  if (!leads.length)
    return (
      <div className="palco-vazio">
        <Vazio
          icone={<IconeAlvo />}
          titulo="nenhum lead ainda"
          texto="marque uma área no mapa, escolha o nicho e procure. cada negócio encontrado vem com um score: quanto mais alto, pior a presença digital dele — e melhor a conversa."
        />
      </div>
    )
  return (
    <>
      {andamento ? <BarraDaAnalise {...andamento} /> : vaga && <div className="barra-do-scan" />}
      <div className="leads-barra">
        <Busca
          placeholder="buscar por nome, nicho, cidade ou telefone"
          valor={digitado}
          onMudar={digitado => estreitar({ digitado })}
        />
        <ChipDeOpcao
          tamanho="medio"
          escolhido={soSemSite}
          onClick={() => estreitar({ soSemSite: !soSemSite })}
        >
          só quem não tem site
        </ChipDeOpcao>
        <p role="status">
          {visiveis.length} de {leads.length}
        </p>
        {semAnalise.length > 0 && (
          <Botao
            tamanho="medio"
            ocupado={andamento !== null && 'analisando…'}
            dica="abre cada site aqui dentro e diz o que está errado — não gasta requisição nem token"
            onClick={() => analisarLote(semAnalise)}
          >
            {`analisar ${pl(semAnalise.length, 'site', 'sites')} · ${minutosDoLote(semAnalise.length)}`}
          </Botao>
        )}
        <Botao tamanho="medio" onClick={onExportar}>
          exportar CSV
        </Botao>
      </div>
      <div
        ref={quadro}
        className="leads-quadro"
        onPointerLeave={() => {
          setVaga(false)
          onSair()
        }}
      >
        {!visiveis.length && <p className="miudo">nenhum lead passa por essa busca.</p>}
        {colunas.map(({ faixa, leads }) => (
          <Coluna
            // With another search, each column begins at its top again.
            key={`${faixa.id} ${soSemSite} ${procurado}`}
            faixa={faixa}
            leads={leads}
            maxPorLinha={Math.floor(FAIXAS.length / colunas.length)}
            onApagar={onApagar}
          />
        ))}
      </div>
      <Previas leads={leads} {...doProjeto} />
    </>
  )
}
