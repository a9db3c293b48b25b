/*
 * Lets the person decide how a search is made, for what, how many per area and what a lead must
 * have. It holds no state: it draws `escolhas` and sends each change up through onMudar as the
 * fields that differ. Two conditions lock parts of it: a running search locks every group, and
 * without Claude the local mode and the AI's fields are out of reach. The estimate of the cost
 * comes in as children, beside the button.
 */
import type { ReactNode } from 'react'
import { Botao, ChipDeOpcao } from '../../base/controles/Botao'
import type { Escolhas } from './busca'
import { alternar, alternarCampo, obrigarCampo } from './escolhas'
import { Filtro } from './Filtro'
import './barra.css'

/**
 * Compared with the chosen number by ===, so a number that isn't in this list would leave every
 * chip unmarked.
 */
const ALVOS = [30, 60, 100, 200]

/**
 * These words are at once the values kept in `exige` and `obriga` and the names shown on the
 * chips. Changing one changes both.
 */
const CONTATOS = ['telefone', 'site'] as const

/**
 * Shown in this order. `id` is what the choices hold, `nome` and `nota` are only for the eye.
 * Where `exigivel` is false, the filter gets no onObrigar and never shows as required: a summary
 * can be asked for, but no lead is dropped for lacking one. `as const` keeps each id a literal
 * type instead of a plain string.
 */
const CAMPOS = [
  { id: 'instagram', nome: 'Instagram', nota: 'o @ oficial da empresa', exigivel: true },
  { id: 'email', nome: 'e-mail', nota: 'o e-mail de contato publicado', exigivel: true },
  { id: 'facebook', nome: 'Facebook', nota: 'a página oficial', exigivel: true },
  { id: 'responsavel', nome: 'responsável', nota: 'dono, sócio ou responsável técnico', exigivel: true },
  { id: 'resumo', nome: 'resumo', nota: 'o que a empresa faz e como é a presença dela', exigivel: false },
] as const

type Props = {
  escolhas: Escolhas
  /**
   * False turns off the local chip and the whole group of fields that the AI looks up, and changes
   * their hints to say what is needed.
   */
  temIa: boolean
  rodando: boolean
  /**
   * Decided by the caller. It matters only while nothing runs; during a search the button shows
   * that it is busy instead.
   */
  podeBuscar: boolean
  /**
   * Gets only what changed, such as { alvo: 60 }, and the caller has to put it together with the
   * rest.
   */
  onMudar: (mudou: Partial<Escolhas>) => void
  onAbrirNichos: () => void
  onBuscar: () => void
  /** What the search will cost, on the line of its button. */
  children: ReactNode
}

/** Every decision of a search. What is chosen has the colour of what it costs. */
export function BarraDeBusca(props: Props) {
  const { escolhas, temIa, rodando, podeBuscar, onMudar, onAbrirNichos, onBuscar, children } = props
  // `exige` holds the contacts of which any one will do, `obriga` what must all be there. `obriga`
  // is shared: contacts and AI fields both put their ids into it, so replacing it for one group
  // must keep the entries of the other.
  const { fonte, nichos, alvo, exige, obriga, campos } = escolhas
  // The niche button names a single choice, counts several ("3 nichos") and invites when there is
  // none. A contact is toggled in one list at a time, while an AI field goes through alternarCampo
  // and obrigarCampo, which get all the choices and may answer with more than one changed field.
  // The search button is disabled only when a search is neither possible nor running, so that a
  // running one can show "procurando…".
  return (
    <div className="barra">
      <div className="barra-dupla">
        <Grupo titulo="COMO CAPTAR" travado={rodando}>
          <ChipDeOpcao
            escolhido={fonte === 'api'}
            className="custa-nada"
            dica="a API do Places. Rápida, e cada consulta sai da cota de 1.000 grátis por mês."
            onClick={() => onMudar({ fonte: 'api' })}
          >
            API do Google
          </ChipDeOpcao>
          <ChipDeOpcao
            escolhido={fonte === 'local'}
            className="custa-ia"
            disabled={!temIa}
            dica={
              temIa
                ? 'abre o Google Maps aqui dentro e o Claude lê os resultados. Não gasta requisição nenhuma — gasta token.'
                : 'precisa da sua conta do Claude: é a IA que lê o mapa'
            }
            onClick={() => onMudar({ fonte: 'local' })}
          >
            local (o Claude lê o mapa)
          </ChipDeOpcao>
        </Grupo>
        <Grupo titulo="O QUE PROCURAR" travado={rodando}>
          <Botao className="barra-nichos" onClick={onAbrirNichos}>
            {nichos.length > 1 ? `${nichos.length} nichos` : (nichos[0] ?? 'escolher nichos')}
          </Botao>
        </Grupo>
      </div>
      <Grupo titulo="QUANTOS POR ÁREA" travado={rodando}>
        {ALVOS.map(numero => (
          <ChipDeOpcao
            key={numero}
            escolhido={numero === alvo}
            className="custa-nada"
            onClick={() => onMudar({ alvo: numero })}
          >
            {String(numero)}
          </ChipDeOpcao>
        ))}
      </Grupo>
      <Grupo
        titulo="O QUE O LEAD PRECISA TER"
        nota="o chip é desejável (qualquer um) · a caixinha é obrigatório (todos)"
        travado={rodando}
      >
        {CONTATOS.map(contato => (
          <Filtro
            key={contato}
            nome={contato}
            ligado={exige.includes(contato)}
            obrigatorio={obriga.includes(contato)}
            onAlternar={() => onMudar({ exige: alternar(exige, contato) })}
            onObrigar={() => onMudar({ obriga: alternar(obriga, contato) })}
          />
        ))}
      </Grupo>
      <Grupo
        titulo="A IA TAMBÉM PESQUISA"
        nota={!temIa && 'precisa da sua conta do Claude'}
        travado={rodando || !temIa}
      >
        {CAMPOS.map(campo => (
          <Filtro
            key={campo.id}
            nome={campo.nome}
            ia
            ligado={campos.includes(campo.id)}
            obrigatorio={campo.exigivel && obriga.includes(campo.id)}
            dica={`${campo.nota} — o Claude pesquisa sobre a empresa. Gasta token.`}
            onAlternar={() => onMudar(alternarCampo(escolhas, campo.id))}
            onObrigar={campo.exigivel ? () => onMudar(obrigarCampo(escolhas, campo.id)) : undefined}
          />
        ))}
      </Grupo>
      <div className="barra-fim">
        <Botao
          tom="principal"
          tamanho="grande"
          disabled={!podeBuscar && !rodando}
          ocupado={rodando && 'procurando…'}
          onClick={onBuscar}
        >
          procurar
        </Botao>
        {children}
      </div>
    </div>
  )
}

/**
 * `nota` may be false, so that a caller can write a condition before the text and get no note when
 * it doesn't hold.
 */
type PropsDoGrupo = { titulo: string; nota?: string | false; travado: boolean; children: ReactNode }

/**
 * A disabled fieldset disables the native controls inside it, which is why the chips and filters
 * carry no lock of their own for a running search.
 */
const Grupo = ({ titulo, nota, travado, children }: PropsDoGrupo) => (
  <fieldset className="barra-grupo" disabled={travado}>
    <legend>
      <span className="legenda">{titulo}</span>
      {nota && <span className="miudo"> · {nota}</span>}
    </legend>
    <div>{children}</div>
  </fieldset>
)
