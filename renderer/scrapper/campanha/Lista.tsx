/*
 * Shows the campaign's leads under two tabs, those still to be written to and those already done.
 * Nearly everything drawn comes ready-made in `daFila`; only the choice of tab is kept here. While
 * a campaign runs, both lists are locked and the button that brings back removed leads is gone.
 */
import { useState } from 'react'
import { MAX_CAMPANHA } from '../../../shared/limites'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { Abas } from '../../base/controles/Abas'
import { Botao } from '../../base/controles/Botao'
import { semPerderFoco } from '../../base/controles/foco'
import { MensagensLongas, SemMensagem } from '../mensagem/SemMensagem'
import { AlvosDaFila, AlvosFeitos } from './Alvos'
import { devolver } from './andamento'
import type { FilaNaTela } from './useFila'

type Props = { leads: readonly LeadNaTela[]; rodando: boolean; daFila: FilaNaTela }

/** Who gets a message, and who has got one. */
export function Lista({ leads, rodando, daFila }: Props) {
  // The first tab counts `fila.leads`, but its rows come from `visiveis`: whether the empty note
  // shows depends on the rows, not on that count.
  const { filtros, visiveis, fila, enviados, desfechoDe, tirados } = daFila
  // Changing the filters doesn't reset this, because their key sits on the inner lists and not on
  // this component.
  const [vendo, setVendo] = useState<'fila' | 'feitos'>('fila')
  // With other filters, the list begins at its top again.
  const chave = JSON.stringify(filtros)
  // The negative `tabIndex` lets code put the focus on the section without adding a stop for the
  // Tab key.
  return (
    <section className="campanha-lista" aria-label="leads da campanha" tabIndex={-1}>
      <Abas
        nome="leads da campanha"
        abas={[
          { id: 'fila', texto: 'a enviar', quantos: fila.leads.length },
          { id: 'feitos', texto: 'já enviados', quantos: enviados.length },
        ]}
        atual={vendo}
        onTrocar={setVendo}
      />
      {vendo === 'feitos' ? (
        enviados.length ? (
          <AlvosFeitos
            key={chave}
            leads={enviados}
            desfechoDe={desfechoDe}
            travada={rodando}
            onDevolver={devolver}
          />
        ) : (
          <p className="campanha-nota">
            {daFila.alguemFeito ? 'nenhum deles passa por estes filtros' : 'ninguém recebeu mensagem ainda'}
          </p>
        )
      ) : (
        <>
          {tirados > 0 && !rodando && (
            <Botao tom="elo" className="campanha-devolver" onClick={() => semPerderFoco(daFila.devolver)}>
              {tirados === 1 ? 'devolver o tirado' : `devolver os ${tirados} tirados`}
            </Botao>
          )}
          <SemMensagem
            leads={daFila.semDele}
            comMolde={daFila.comMolde}
            ate={filtros.limite || MAX_CAMPANHA}
            rodando={rodando}
          />
          <MensagensLongas leads={daFila.longas} />
          {visiveis.length ? (
            <AlvosDaFila
              key={chave}
              leads={visiveis}
              destinoDe={daFila.destinoDe}
              travada={rodando}
              onTirar={daFila.tirar}
            />
          ) : (
            <p className="campanha-nota">{porqueVazia(leads, enviados.length + tirados)}</p>
          )}
        </>
      )}
    </section>
  )
}

/**
 * `outros` is the sent leads plus the removed ones: 3 sent and 2 removed give 5. The order of the
 * checks matters, as the first reason that holds is the one told.
 */
function porqueVazia(leads: readonly LeadNaTela[], outros: number): string {
  if (!leads.length) return 'nenhum lead ainda. procure negócios na aba Buscar'
  // Somebody did pass the filters here, but all of them have been written to or taken out, so
  // blaming the filters would mislead.
  if (outros) return 'não sobra ninguém nesta fila'
  return leads.some(({ telefone }) => telefone)
    ? 'nenhum lead com telefone passa por estes filtros'
    : 'nenhum lead com telefone entra na fila. escreva a abordagem na aba Leads — ela é uma por lead, a partir do que foi visto no site — ou preencha o molde aqui do lado.'
}
