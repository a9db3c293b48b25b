/*
 * Shows a site's folder, model and spending limit in a side panel. The panel asks for the settings
 * to be read when it mounts, and hands the same settings object to the model and limit sections,
 * which write back through its mudar and keep no saved value of their own. The folder section
 * stands apart: it needs only the site's id, calls mivo.projects itself and tells the outcome in
 * notices.
 */
import { type FormEvent, type InputEvent, type MouseEvent, useEffect, useId, useRef, useState } from 'react'
import { dolares, pl, quilobytes } from '../../../shared/formatos'
import { MODELOS } from '../../../shared/modelos'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { Cartao } from '../../base/controles/Cartao'
import { Painel, Secao } from '../../base/controles/Painel'
import type { AjustesDoSite } from '../../claude/compositor/useAjustesDoSite'
import './projeto.css'

type Props = { projeto: ProjectSummary; ajustes: AjustesDoSite; onFechar: () => void }

/** What belongs to the site and not to a turn: its folder, its model, and how much it may cost. */
export function PainelProjeto({ projeto, ajustes, onFechar }: Props) {
  const { leitura, ler } = ajustes
  // ler has to stay the same function between renders, or each new one would start another
  // reading. The void keeps its promise from React, which takes what an effect returns for a
  // cleanup.
  useEffect(() => void ler(), [ler])
  return (
    <Painel titulo="projeto" subtitulo={projeto.displayPath} onFechar={onFechar}>
      <Pasta projectId={projeto.id} />
      {leitura === 'falhou' && (
        <p className="painel-secao">
          não deu para ler o modelo e o teto deste site.
          <Botao onClick={ler}>tentar de novo</Botao>
        </p>
      )}
      <Modelo ajustes={ajustes} />
      <Teto ajustes={ajustes} />
    </Painel>
  )
}

function Pasta({ projectId }: { projectId: string }) {
  const [copiando, setCopiando] = useState(false)
  // Whether VSCode opens is known only after a try. A try that answers false hides the button
  // until the section mounts again.
  const [comEditor, setComEditor] = useState(true)
  const [abrindo, setAbrindo] = useState(false)
  const pegar = useRef<HTMLButtonElement>(null)
  // For calls that reject. An answer that says no is told in words of its own.
  const falhou = () => avisar('não deu. a pasta deste site pode ter mudado de lugar', 'erro')

  const abrir = () =>
    mivo.projects.reveal(projectId).then(() => avisar('abri a pasta do projeto no explorador'), falhou)

  async function exportar() {
    setCopiando(true)
    try {
      // An answer without ok brings its reason, which is shown unless the person cancelled. A
      // rejected call goes to the catch instead.
      const copia = await mivo.projects.exportar(projectId)
      if (copia.ok)
        avisar(`${pl(copia.arquivos, 'arquivo copiado', 'arquivos copiados')} (${quilobytes(copia.bytes)})`)
      else if (copia.motivo !== 'cancelado') avisar(copia.motivo, 'erro')
    } catch {
      falhou()
    }
    setCopiando(false)
  }

  // The button is taken from the event before the first await, because React clears currentTarget
  // once the handler has returned.
  async function abrirNoEditor({ currentTarget }: MouseEvent) {
    setAbrindo(true)
    try {
      if (await mivo.projects.openInVscode(projectId)) avisar('abri o projeto no VSCode')
      else {
        avisar('não deu para abrir o VSCode nesta máquina', 'erro')
        // Comes before the button is hidden, as removing a focused element loses the focus.
        // Someone who has moved elsewhere in the meantime is left where they are.
        if (document.activeElement === currentTarget) pegar.current?.focus()
        setComEditor(false)
      }
    } catch {
      falhou()
    }
    setAbrindo(false)
  }

  return (
    <Secao titulo="PASTA">
      <div className="projeto-pasta">
        <Botao onClick={abrir}>abrir no explorador</Botao>
        <Botao ref={pegar} ocupado={copiando} onClick={exportar}>
          pegar os arquivos
        </Botao>
        {comEditor && (
          <Botao ocupado={abrindo} onClick={abrirNoEditor}>
            abrir no VSCode
          </Botao>
        )}
      </div>
    </Secao>
  )
}

/**
 * No model is checked until the settings have been read, so a value from before the reading
 * doesn't pass for the site's choice.
 */
function Modelo({ ajustes: { model, leitura, mudar } }: { ajustes: AjustesDoSite }) {
  // Also the name that the radio cards share, which makes them one group.
  const id = useId()
  return (
    <Secao id={id} titulo="MODELO">
      <div className="projeto-modelos" role="radiogroup" aria-labelledby={id} aria-describedby={`${id}nota`}>
        {MODELOS.map(modelo => (
          <Cartao
            key={modelo.id}
            name={id}
            titulo={modelo.nome}
            texto={modelo.nota}
            checked={leitura === 'lidos' && modelo.id === model}
            onChange={() => mudar({ model: modelo.id })}
          />
        ))}
      </div>
      <p id={`${id}nota`} className="miudo">
        o modelo nunca muda sozinho — é o seu dinheiro. Sonnet é o padrão porque equilibra custo e capacidade
        para construção de site.
      </p>
    </Secao>
  )
}

/** The system's decimal separator, comma or point. A field for numbers drops the other one: "2,5" would become 25. */
const VIRGULA = (1.5).toLocaleString().charAt(1)

/**
 * Swaps a typed point or comma for the system's separator before it reaches the field. Where that
 * is a comma, the "." of "2.5" goes in as ",".
 */
function trocarVirgula(evento: InputEvent<HTMLInputElement>) {
  const texto = evento.data.replace(/[.,]/, VIRGULA)
  // Text that needs no swap is left to the browser. The swapped text would also stop here, should
  // its insertion raise this event again.
  if (texto === evento.data) return
  evento.preventDefault()
  // Inserts at the caret, which a number field doesn't let code read, and raises the input event
  // that onChange waits for.
  document.execCommand('insertText', false, texto)
}

function Teto({ ajustes: { budgetUsd, gastoUsd, leitura, mudar } }: { ajustes: AjustesDoSite }) {
  const id = useId()
  /** What is being typed; null before that. */
  const [digitado, setDigitado] = useState<string | null>(null)

  function salvar(evento: FormEvent) {
    evento.preventDefault()
    // Nothing has been typed, so the saved limit stays as it is.
    if (digitado === null) return
    const teto = Number(digitado)
    // An emptied field gives 0, and 0 means no limit, as do negative and infinite numbers. A
    // number field hands over its value with a point, so "2,5" on the screen arrives as "2.5" and
    // is saved as 2.5.
    void mudar({ budgetUsd: teto > 0 && Number.isFinite(teto) ? teto : null })
  }

  // noValidate lets amounts through that don't fit the step of 0.5, such as 2.30; salvar sorts out
  // the values itself.
  return (
    <Secao id={id} titulo="TETO DE GASTO">
      <form className="fila projeto-teto" noValidate onSubmit={salvar}>
        <Campo
          type="number"
          min={0}
          step={0.5}
          placeholder="sem teto"
          aria-labelledby={id}
          aria-describedby={`${id}nota ${id}gasto`}
          value={digitado ?? budgetUsd ?? ''}
          onBeforeInput={trocarVirgula}
          onChange={({ target }) => setDigitado(target.value)}
        />
        <span id={`${id}nota`} className="miudo">
          dólares neste projeto
        </span>
        <Botao type="submit">salvar</Botao>
      </form>
      {leitura === 'lidos' && (
        <p id={`${id}gasto`} className="miudo" role="status">
          gasto até agora: <span className="mono">{dolares(gastoUsd, 4)}</span>
          {budgetUsd !== null && (
            <>
              {' de '}
              <span className="mono">{dolares(budgetUsd)}</span>
            </>
          )}
          . ao atingir o teto o turno para sozinho, em vez de a conta crescer.
        </p>
      )}
    </Secao>
  )
}
