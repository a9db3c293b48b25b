// What the tabs of the settings are made of. For a switch there is `LinhaDeChave` in the basic controls.
import { type ReactNode, useId, useState } from 'react'
import { avisar } from '../../base/avisos/avisos'
import { useAoSair } from '../../base/controles/aoSair'
import { AreaDeTexto, Selecao } from '../../base/controles/Campos'
import './ajustes.css'

type Titulos = { titulo: string; nota?: ReactNode }

/** A group of rows, with its heading beside them. */
export const Secao = ({ titulo, nota, children }: Titulos & { children: ReactNode }) => (
  <section className="ajustes-secao">
    <header>
      <h3 className="titulo">{titulo}</h3>
      {nota && <p>{nota}</p>}
    </header>
    <div className="ajustes-linhas">{children}</div>
  </section>
)

/** A row: title and note at the left, the control at the right. */
export const Linha = ({ id, titulo, nota, children }: Titulos & { id?: string; children: ReactNode }) => (
  <div className="ajustes-linha">
    <div>
      <h4 id={id}>{titulo}</h4>
      {nota && <p id={id && `${id}-nota`}>{nota}</p>}
    </div>
    {children}
  </div>
)

export type Opcao<T> = { valor: T; nome: string }

type PropsDaEscolha<T> = Titulos & {
  opcoes: readonly Opcao<T>[]
  valor: T
  onEscolher: (valor: T) => void
  disabled?: boolean
}

/** A row with a list to choose one value from. */
export function Escolha<T extends string | number>(props: PropsDaEscolha<T>) {
  const { titulo, nota, opcoes, valor, onEscolher, disabled } = props
  const id = useId()
  return (
    <Linha id={id} titulo={titulo} nota={nota}>
      <Selecao
        aria-labelledby={id}
        aria-describedby={`${id}-nota`}
        value={valor}
        disabled={disabled}
        onChange={({ target }) => onEscolher(opcoes[target.selectedIndex]!.valor)}
      >
        {opcoes.map(opcao => (
          <option key={opcao.valor} value={opcao.valor}>
            {opcao.nome}
          </option>
        ))}
      </Selecao>
    </Linha>
  )
}

type PropsDoTexto = Titulos & {
  /** The stored text. */
  valor: string
  max: number
  linhas: number
  placeholder?: string
  rodape: string
  ressalva?: string
  /** Answers whether the text was stored. */
  onGravar: (texto: string) => Promise<boolean>
}

/**
 * A field for a long text, which is stored when the person leaves it by whatever way: another field, another screen, the
 * window's end.
 */
export function TextoLongo(props: PropsDoTexto) {
  const { titulo, nota, valor, max, linhas, placeholder, rodape, ressalva, onGravar } = props
  const id = useId()
  /** What is being typed; null while the field shows what is stored. */
  const [rascunho, setRascunho] = useState<string | null>(null)
  const recusa =
    rascunho !== null &&
    rascunho.length > max &&
    `o texto não foi guardado: tem ${rascunho.length} caracteres, e cabem ${max}.`

  async function gravar() {
    if (rascunho === null || rascunho.trim() === valor.trim() || recusa) return
    // The stored text may differ from the typed one. Whoever has gone on typing keeps that.
    if (await onGravar(rascunho)) setRascunho(atual => (atual === rascunho ? null : atual))
  }
  useAoSair(() => {
    if (recusa) avisar(recusa, 'erro')
    void gravar()
  })

  return (
    <div className="ajustes-texto">
      <h4 id={id}>{titulo}</h4>
      <p>{nota}</p>
      <AreaDeTexto
        aria-labelledby={id}
        aria-describedby={`${id}-rodape`}
        rows={linhas}
        placeholder={placeholder}
        aria-invalid={!!recusa || undefined}
        value={rascunho ?? valor}
        onChange={({ target }) => setRascunho(target.value)}
        onBlur={gravar}
      />
      <p id={`${id}-rodape`} className="miudo">
        {recusa ? <strong>{recusa}</strong> : rodape}
        {ressalva && <span>{ressalva}</span>}
      </p>
    </div>
  )
}
