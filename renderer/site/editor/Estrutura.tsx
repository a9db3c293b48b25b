import {
  type CSSProperties,
  type KeyboardEvent,
  memo,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import type { SecaoDaArvore } from '../../../shared/registros/editor'
import { BotaoIcone } from '../../base/controles/Botao'
import { andar } from '../../base/controles/foco'
import { IconeFechar } from '../../base/controles/icones'
import { BordaDaEstrutura, lerAltura } from './BordaDaEstrutura'
import { type Alvo, chaveDe } from './coluna'
import { comReticencias, LinhaDoNo } from './LinhaDoNo'

type Props = {
  arvore: readonly SecaoDaArvore[]
  alvo: Alvo | null
  onAlvo: (alvo: Alvo) => void
  /** Enter on the chosen row: the keyboard goes on in its fields. */
  onEntrar: () => void
  onFechar: () => void
}

/** The page as a tree. For the keyboard its rows are one stop, in which the arrows choose. */
export function Estrutura({ arvore, alvo, onAlvo, onEntrar, onFechar }: Props) {
  const [altura, setAltura] = useState(lerAltura)
  const lista = useRef<HTMLDivElement>(null)
  const chave = alvo && chaveDe(alvo)
  const linhaDe = (chave: string | null) =>
    lista.current?.querySelector<HTMLElement>(`[data-chave="${chave}"]`)

  // There may be thousands of rows. Only the two that change are touched, and none is drawn again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: with another page come other rows
  useLayoutEffect(() => {
    const escolhida = linhaDe(chave)
    const parada = escolhida ?? lista.current?.querySelector('button')
    if (escolhida) escolhida.ariaSelected = 'true'
    if (parada) parada.tabIndex = 0
    return () => {
      if (escolhida) escolhida.ariaSelected = 'false'
      if (parada) parada.tabIndex = -1
    }
  }, [chave, arvore])
  // biome-ignore lint/correctness/useExhaustiveDependencies: only for another choice, as the person may look around
  useEffect(() => {
    // What is written in the chat box takes room from the list: without this, the chosen row would lie below its end.
    const mostrar = new ResizeObserver(() => linhaDe(chave)?.scrollIntoView({ block: 'nearest' }))
    mostrar.observe(lista.current!)
    return () => mostrar.disconnect()
  }, [chave])

  function tecla(evento: KeyboardEvent<HTMLElement>) {
    const linha = andar(evento, 'ArrowUp', 'ArrowDown') ?? aoLado(evento)
    linha?.click()
    if (evento.key !== 'Enter' || (evento.target as Element).ariaSelected !== 'true') return
    evento.preventDefault()
    onEntrar()
  }

  return (
    <section className="estrutura" aria-labelledby="estrutura-titulo" style={{ height: altura }}>
      <BordaDaEstrutura altura={altura} onMudar={setAltura} />
      <header>
        <h3 id="estrutura-titulo">estrutura</h3>
        {/* The keyboard has the button that opened it. */}
        <BotaoIcone nome="fechar a estrutura" dica="fechar" tabIndex={-1} onClick={onFechar}>
          <IconeFechar />
        </BotaoIcone>
      </header>
      <div
        ref={lista}
        className="estrutura-lista"
        role="tree"
        aria-labelledby="estrutura-titulo"
        onKeyDown={tecla}
      >
        {arvore.length === 0 && <p className="miudo">nada para mostrar ainda.</p>}
        <Linhas arvore={arvore} onAlvo={onAlvo} />
      </div>
    </section>
  )
}

/** To the left is what holds the row, to the right the first one in it. */
function aoLado(evento: KeyboardEvent<HTMLElement>): HTMLElement | undefined {
  const linhas = [...evento.currentTarget.querySelectorAll<HTMLElement>('[role="treeitem"]')]
  const atual = linhas.indexOf(evento.target as HTMLElement)
  const nivel = (linha: HTMLElement | undefined) => Number(linha?.ariaLevel)
  const fora = linhas.slice(0, atual).findLast(linha => nivel(linha) < nivel(linhas[atual]))
  const dentro = nivel(linhas[atual + 1]) > nivel(linhas[atual]) ? linhas[atual + 1] : undefined
  const linha = { ArrowLeft: fora, ArrowRight: dentro }[evento.key]
  if (linha) evento.preventDefault()
  linha?.focus()
  return linha
}

/** Rows are laid out in bundles of this many, each when it comes into view. */
const MACO = 50

const Linhas = memo(({ arvore, onAlvo }: Pick<Props, 'arvore' | 'onAlvo'>) => {
  const linhas = arvore.flatMap(({ secao, rotulo, tag, nos }) => [
    {
      secao,
      caminho: [],
      tipo: null,
      rotulo: `seção ${secao + 1} · ${comReticencias(rotulo, 'secao')}`,
      tag,
    },
    ...nos.map(no => ({ ...no, secao })),
  ])
  return Array.from({ length: Math.ceil(linhas.length / MACO) }, (_, maco) => {
    const destas = linhas.slice(maco * MACO, (maco + 1) * MACO)
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: a bundle is its place
      <div key={maco} role="none" style={{ '--linhas': destas.length } as CSSProperties}>
        {destas.map(({ secao, caminho, tipo, rotulo, tag }) => {
          const chave = chaveDe({ secao, caminho })
          return (
            <LinhaDoNo
              key={chave}
              tipo={tipo}
              rotulo={rotulo}
              nota={tag}
              data-chave={chave}
              role="treeitem"
              aria-level={caminho.length + 1}
              tabIndex={-1}
              style={{ '--nivel': caminho.length } as CSSProperties}
              onClick={() => onAlvo({ secao, caminho })}
            />
          )
        })}
      </div>
    )
  })
})
