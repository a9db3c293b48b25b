import { useDeferredValue, useMemo, useState } from 'react'
import type { Lead } from '../../../shared/registros/scrapper'
import { Botao, ChipDeOpcao } from '../../controles/Botao'
import { Busca } from '../../controles/Campos'
import { IconeAlvo } from '../../controles/icones'
import { Vazio } from '../../controles/Vazio'
import { Coluna } from './Coluna'
import { FAIXAS, porFaixa } from './faixas'
import { procurador } from './procurar'
import './leads.css'

type Props = {
  /** The best opportunities first. */
  leads: readonly Lead[]
  onExportar: () => void
  onApagar: (ids: string[]) => void
}

/** Every stored lead as a small card, in one column for each score band. */
export function ListaDeLeads({ leads, onExportar, onApagar }: Props) {
  const [busca, setBusca] = useState('')
  const [soSemSite, setSoSemSite] = useState(false)
  // The typed letter shows at once, and the leads right after it.
  const procurado = useDeferredValue(busca)
  const procurar = useMemo(() => procurador(leads), [leads])
  const visiveis = useMemo(() => procurar(procurado, soSemSite), [procurar, procurado, soSemSite])
  const colunas = useMemo(() => porFaixa(visiveis), [visiveis])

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
      <div className="leads-barra">
        <Busca placeholder="buscar por nome, nicho, cidade ou telefone" valor={busca} onMudar={setBusca} />
        <ChipDeOpcao tamanho="medio" escolhido={soSemSite} onClick={() => setSoSemSite(!soSemSite)}>
          só quem não tem site
        </ChipDeOpcao>
        <p role="status">
          {visiveis.length} de {leads.length}
        </p>
        <Botao tamanho="medio" onClick={onExportar}>
          exportar CSV
        </Botao>
      </div>
      <div className="leads-quadro">
        {colunas.map(({ faixa, leads }) => (
          <Coluna
            // What is found shows from its beginning.
            key={`${faixa.id} ${soSemSite} ${procurado}`}
            faixa={faixa}
            leads={leads}
            maxPorLinha={Math.floor(FAIXAS.length / colunas.length)}
            onApagar={onApagar}
          />
        ))}
      </div>
    </>
  )
}
