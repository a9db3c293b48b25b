/*
 * Offers a button whose explanation opens beside it, a numbered list on how to get the Sketchfab
 * token. Pointer, focus and the Escape key all write to one open state, so the latest event
 * decides: a pointer that leaves closes the steps even while the button keeps the focus. The steps
 * are hidden rather than removed, because the button names them as its description.
 */
import { type ReactNode, useId, useState } from 'react'
import { Botao } from '../../base/controles/Botao'
import { Flutuante } from '../../base/controles/Menu'
import './como-pegar-o-token.css'

/**
 * The position in this array is both the number shown and the React key, which works as long as
 * the list stays constant.
 */
const PASSOS: readonly ReactNode[] = [
  <>
    Crie uma conta gratuita em <code>sketchfab.com</code>. Serve a conta grátis — o download por token não
    exige plano pago.
  </>,
  <>
    Confirme o e-mail. Enquanto a conta não é confirmada a API recusa o token com <em>401</em>, e a mensagem
    não diz que o motivo é esse.
  </>,
  <>
    Abra <code>sketchfab.com/settings/password</code> — é a página de senha mesmo, o token fica no fim dela,
    na seção <em>API Token</em>.
  </>,
  <>
    Copie a linha embaixo de <em>Your API Token</em>. São 32 caracteres entre letras e números, sem espaço.
  </>,
  <>Cole no campo aqui embaixo e clique em guardar.</>,
  <>
    Volte à aba 3D. O selo <em>necessário token</em> some dos cartões e o botão de baixar passa a funcionar.
  </>,
]

/** Shows its steps while the pointer or the keyboard is there. They may be pointed at, too, so that an address can be copied. */
export function ComoPegarOToken() {
  // Ties the button's aria-describedby to the steps, and stays unique if the component is shown
  // more than once.
  const id = useId()
  const [aberto, setAberto] = useState(false)
  // The pointer is watched on the span around both button and steps, so moving from one into the
  // other doesn't count as leaving. The focus is watched on the button alone.
  return (
    <span
      className="como-pegar"
      onPointerEnter={() => setAberto(true)}
      onPointerLeave={() => setAberto(false)}
    >
      <Botao
        tom="elo"
        aria-label="como pegar o token do Sketchfab"
        aria-describedby={id}
        onFocus={() => setAberto(true)}
        onBlur={() => setAberto(false)}
        onKeyDown={({ key }) => key === 'Escape' && setAberto(false)}
      >
        como pego esse token?
      </Botao>
      {/* Always in the page, so that a screen reader can read it out. */}
      <div id={id} role="tooltip" className="como-pegar-passos" hidden={!aberto}>
        <Flutuante>
          <p className="menu-titulo miudo">Passo a passo</p>
          <ol>
            {PASSOS.map((passo, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
              <li key={i}>{passo}</li>
            ))}
          </ol>
          <p className="miudo">
            O token fica no cofre do sistema operacional, nunca em arquivo do projeto e nunca no que é enviado
            ao modelo. Para trocá-lo, cole outro por cima; para tirá-lo, use <em>esquecer</em>.
          </p>
        </Flutuante>
      </div>
    </span>
  )
}
