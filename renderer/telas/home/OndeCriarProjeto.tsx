/*
 * Asks in a dialog where a site made from a template should lie, and answers with one of two fixed
 * places. Before the choices it shows a note if the template's `motor` has one in `ANTES`. It
 * holds no state and starts nothing itself: closing and creating are up to the caller.
 */
import type { ReactNode } from 'react'
import type { Motor } from '../../../shared/registros/templates'
import { Botao } from '../../base/controles/Botao'
import { BotoesDoDialogo, Dialogo } from '../../base/controles/Dialogo'
import type { Onde } from './criar'
import './dialogos.css'

type Props = {
  /** The template's name. */
  nome: string
  /**
   * Picks the note and also ends up in its class name, as in `onde-node`, so the stylesheet
   * depends on these values. A `motor` without an entry gets no note.
   */
  motor: Motor
  onEscolher: (onde: Onde) => void
  onFechar: () => void
}

/** What the person should know before choosing, by how the template is run. */
const ANTES: Partial<Record<Motor, string>> = {
  node: 'este modelo usa pacotes: o Mivo os instala quando o site roda pela primeira vez, e essa vez demora mais.',
  outro:
    'o Mivo não roda este modelo: ele depende de outro motor, como Hugo, Jekyll ou WordPress. os arquivos vêm do mesmo jeito, e você pode pedir ao Claude que os transforme em páginas simples.',
}

/**
 * Drawn in this order, one card each. `onde` is both the card's key, so it must not repeat, and
 * the answer given on a click: the first card answers 'nova', the second 'escolher'.
 */
const ESCOLHAS: readonly { onde: Onde; titulo: string; nota: ReactNode }[] = [
  {
    onde: 'nova',
    titulo: 'criar uma pasta nova',
    nota: (
      <>
        dentro de <code className="mono">projetos/</code>, na pasta do Mivo. não pergunta mais nada — o
        projeto abre pronto.
      </>
    ),
  },
  {
    onde: 'escolher',
    titulo: 'usar uma pasta que já tenho',
    nota: 'abre o seletor do sistema. os arquivos do modelo ficam também lá, numa pasta só deles — no Dropbox, num drive de rede ou junto do material do cliente. o Mivo trabalha numa cópia: o que você mudar fica nela, não lá.',
  },
]

/** Asks where the site that begins with a template is to lie. */
export const OndeCriarProjeto = ({ nome, motor, onEscolher, onFechar }: Props) => (
  <Dialogo
    titulo={`Onde fica “${nome}”?`}
    texto="os arquivos do modelo vão para essa pasta, e o Mivo monta a estrutura do projeto em volta deles."
    onFechar={onFechar}
  >
    {ANTES[motor] && <p className={`onde-antes onde-${motor}`}>{ANTES[motor]}</p>}
    <div className="onde">
      {ESCOLHAS.map(({ onde, titulo, nota }) => (
        <button key={onde} type="button" className="cartao" onClick={() => onEscolher(onde)}>
          <strong>{titulo}</strong>
          <span>{nota}</span>
        </button>
      ))}
    </div>
    <BotoesDoDialogo>
      <Botao tom="quieto" tamanho="grande" onClick={onFechar}>
        cancelar
      </Botao>
    </BotoesDoDialogo>
  </Dialogo>
)
