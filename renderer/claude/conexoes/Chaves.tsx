/*
 * Draws the form for a connector's keys, with one password field for each entry of `campos`. What
 * is typed stays in this component until it is submitted; storing and forgetting share one path,
 * which marks the running action and closes the form if it succeeds.
 */
import { type FormEvent, useId, useState } from 'react'
import type { ConexaoNoCatalogo } from '../../../shared/registros/conexoes'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { esquecerChaves, guardarChaves } from './guardarChaves'

type Props = { conexao: ConexaoNoCatalogo; onFechar: () => void }

/** Takes a connector's keys into the system's vault. The page never sees them again, and only knows which are there. */
export function Chaves({ conexao, onFechar }: Props) {
  const { nome, campos } = conexao
  const idBase = useId()
  const [valores, setValores] = useState<Readonly<Record<string, string>>>({})
  const [fazendo, setFazendo] = useState<'guardar' | 'esquecer' | null>(null)
  // Blank fields are dropped, so leaving one empty sends nothing for it, even if its key is
  // already stored. With `{ A: ' x ', B: ' ' }` this gives `[['A', 'x']]`, and with no pair left
  // the submit button is disabled.
  const digitadas = Object.entries(valores).flatMap(([chave, valor]) =>
    valor.trim() ? [[chave, valor.trim()] as const] : [],
  )
  const uma = campos.length === 1

  // The request is already running when it is passed in. It has to answer false on failure and not
  // reject, since a rejection would skip the reset of `fazendo`. After false the form stays open
  // with the typed values, ready for another try.
  async function fazer(oQue: 'guardar' | 'esquecer', pedido: Promise<boolean>) {
    setFazendo(oQue)
    const feito = await pedido
    setFazendo(null)
    if (feito) onFechar()
  }

  function guardar(evento: FormEvent) {
    evento.preventDefault()
    // Pressing Enter again while a request runs must not start a second one.
    if (!fazendo) void fazer('guardar', guardarChaves(conexao, digitadas))
  }

  return (
    <form
      className="conexoes-chaves"
      aria-label={`chave do ${nome}`}
      onSubmit={guardar}
      onKeyDown={({ key }) => key === 'Escape' && onFechar()}
    >
      {campos.map(({ chave, rotulo, dica, opcional, guardado }, i) => {
        // The prefix keeps the ids of label, field and hint apart from those of other forms on the
        // page.
        const id = `${idBase}${chave}`
        // A label with 16 characters in a row without a space is marked as long; `undefined`
        // leaves the attribute out, where `false` would be written as text.
        return (
          <div key={chave} data-comprida={/\S{16}/.test(rotulo) || undefined}>
            {!uma && <label htmlFor={id}>{rotulo}</label>}
            <Campo
              id={id}
              type="password"
              autoFocus={i === 0}
              maxLength={4_096}
              aria-label={uma ? rotulo : undefined}
              aria-describedby={dica && `${id}-dica`}
              placeholder={[uma && rotulo, guardado ? 'já guardada' : opcional && 'opcional']
                .filter(Boolean)
                .join(' · ')}
              value={valores[chave] ?? ''}
              onChange={({ target }) => setValores({ ...valores, [chave]: target.value })}
            />
            {dica && (
              <p id={`${id}-dica`} className="miudo">
                {dica}
              </p>
            )}
          </div>
        )
      })}
      <div className="conexoes-botoes">
        <Botao type="submit" tom="principal" disabled={!digitadas.length} ocupado={fazendo === 'guardar'}>
          guardar
        </Botao>
        <Botao tom="quieto" onClick={onFechar}>
          cancelar
        </Botao>
        {campos.some(({ guardado }) => guardado) && (
          <Botao
            tom="quieto"
            ocupado={fazendo === 'esquecer'}
            disabled={fazendo === 'guardar'}
            onClick={() => fazer('esquecer', esquecerChaves(conexao))}
          >
            esquecer
          </Botao>
        )}
      </div>
    </form>
  )
}
