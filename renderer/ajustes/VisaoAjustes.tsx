import { useId } from 'react'
import { ZOOM_PADRAO } from '../../shared/ajustes'
import type { ThemePreference } from '../../shared/registros/aplicacao'
import { Selecao } from '../pecas/Campos'
import { mudarTema, useTema } from '../tema'
import { mudarAjustes, useAjustes } from './ajustes'
import './ajustes.css'

const TEMAS: readonly Opcao<ThemePreference>[] = [
  { valor: 'system', nome: 'seguir o sistema' },
  { valor: 'dark', nome: 'escuro' },
  { valor: 'light', nome: 'claro' },
]

const ZOOMS = [80, 90, 100, 110, 125, 150]

/** Every change is in force at once; there is no button to save. */
export const VisaoAjustes = () => (
  <section className="ajustes-secao">
    <header>
      <h2 className="titulo">A tela</h2>
      <p>como o Mivo se mostra nesta máquina.</p>
    </header>
    <div className="ajustes-linhas">
      <Tema />
      <Zoom />
    </div>
  </section>
)

function Tema() {
  const { preference } = useTema()
  return (
    <Linha
      titulo="tema"
      nota="o Mivo já sabia seguir o tema do sistema; o botão do rodapé só alcançava dois dos três."
      opcoes={TEMAS}
      valor={preference}
      onEscolher={mudarTema}
    />
  )
}

function Zoom() {
  const atual = useAjustes()?.zoom ?? ZOOM_PADRAO
  // The keyboard reaches values between the offered ones.
  const zooms = [...new Set([...ZOOMS, atual])].sort((a, b) => a - b)
  return (
    <Linha
      titulo="zoom da interface"
      nota="atalho: Ctrl + e Ctrl −. Ctrl 0 volta para 100%."
      opcoes={zooms.map(valor => ({ valor, nome: `${valor}%` }))}
      valor={atual}
      onEscolher={zoom => mudarAjustes({ zoom })}
    />
  )
}

type Opcao<T> = { valor: T; nome: string }

type PropsDaLinha<T> = {
  titulo: string
  nota: string
  opcoes: readonly Opcao<T>[]
  valor: T
  onEscolher: (valor: T) => void
}

function Linha<T extends string | number>({ titulo, nota, opcoes, valor, onEscolher }: PropsDaLinha<T>) {
  const id = useId()
  return (
    <div className="ajustes-linha">
      <div>
        <h3 id={id}>{titulo}</h3>
        <p id={`${id}-nota`}>{nota}</p>
      </div>
      <Selecao
        aria-labelledby={id}
        aria-describedby={`${id}-nota`}
        value={valor}
        onChange={({ target }) => onEscolher(opcoes[target.selectedIndex]!.valor)}
      >
        {opcoes.map(opcao => (
          <option key={opcao.valor} value={opcao.valor}>
            {opcao.nome}
          </option>
        ))}
      </Selecao>
    </div>
  )
}
