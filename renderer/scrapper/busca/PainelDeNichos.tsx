/*
 * Shows the niches by group in a dialog and narrows them down to what is typed. The text and the
 * chosen niches belong to the caller: each key press and click goes out through a callback, and
 * the new props bring the result back. Enter and a click on a chip share `onAlternar`, so both end
 * in the same list of chosen niches.
 */
import type { FormEvent } from 'react'
import { simples } from '../../../shared/letras'
import type { GrupoDeNichos } from '../../../shared/registros/scrapper'
import { Botao, ChipDeOpcao } from '../../base/controles/Botao'
import { Busca } from '../../base/controles/Campos'
import { Dialogo } from '../../base/controles/Dialogo'
import { semPerderFoco } from '../../base/controles/foco'
import './nichos.css'

type Props = {
  grupos: readonly GrupoDeNichos[]
  escolhidos: readonly string[]
  /**
   * Held by the caller, so whether the text outlives the dialog is the caller's choice.
   */
  digitado: string
  onDigitar: (digitado: string) => void
  /**
   * A toggle: for a niche that is already chosen, it means taking it out.
   */
  onAlternar: (nicho: string) => void
  onLimpar: () => void
  onFechar: () => void
}

/** The trades to search for. */
export function PainelDeNichos(props: Props) {
  const { grupos, escolhidos, digitado, onDigitar, onAlternar, onLimpar, onFechar } = props
  // Both sides of the comparison go through `simples`, so they must keep using the same function.
  // Blank input becomes an empty string, which every niche includes, so the whole list shows.
  const procurado = simples(digitado.trim())
  const visiveis = grupos
    .map(grupo => ({
      ...grupo,
      nichos: grupo.nichos.filter(nicho => simples(nicho).includes(procurado)),
    }))
    .filter(({ nichos }) => nichos.length > 0)
  /** Enter takes the first one that was found, and what is typed next looks for another. */
  function tomarPrimeiro(evento: FormEvent<HTMLFormElement>) {
    // Without this the browser would submit the form itself and reload the page.
    evento.preventDefault()
    // Blank input stops here. Otherwise Enter in an empty box would choose the first niche of the
    // first group.
    const primeiro = procurado && visiveis[0]?.nichos[0]
    if (!primeiro) return
    // `onAlternar` would remove a niche that is already chosen, so Enter skips it and only selects
    // the text.
    if (!escolhidos.includes(primeiro)) onAlternar(primeiro)
    evento.currentTarget.querySelector('input')!.select()
  }
  return (
    <Dialogo titulo="o que procurar" onFechar={onFechar}>
      <form className="nichos-topo" onSubmit={tomarPrimeiro}>
        <Busca placeholder="buscar nicho" valor={digitado} autoFocus onMudar={onDigitar} />
        <Botao tom="principal" tamanho="medio" onClick={onFechar}>
          pronto
        </Botao>
      </form>
      <p className="miudo nichos-total">
        {grupos.reduce((soma, { nichos }) => soma + nichos.length, 0)} nichos
        {escolhidos.length > 0 && (
          <>
            {' · '}
            <Botao tom="elo" onClick={() => semPerderFoco(onLimpar)}>
              {escolhidos.length === 1 ? 'limpar o escolhido' : `limpar os ${escolhidos.length} escolhidos`}
            </Botao>
          </>
        )}
      </p>
      <div className="nichos" tabIndex={-1}>
        {visiveis.map(({ nome, nichos }) => (
          <fieldset key={nome}>
            <legend>{nome}</legend>
            <div>
              {nichos.map(nicho => (
                <ChipDeOpcao
                  key={nicho}
                  escolhido={escolhidos.includes(nicho)}
                  onClick={() => onAlternar(nicho)}
                >
                  {nicho}
                </ChipDeOpcao>
              ))}
            </div>
          </fieldset>
        ))}
        <p role="status">{!visiveis.length && 'nenhum nicho com esse nome.'}</p>
      </div>
    </Dialogo>
  )
}
