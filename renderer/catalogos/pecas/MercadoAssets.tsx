/*
 * Shows the gallery of pieces with its search, its type filter and its two tabs, the catalog and
 * what the person has kept. The collection, the chosen type and the kept pieces live in shared
 * observables, while the tab, the page and the open piece are state of the gallery itself. Reading
 * starts on mounting; until it succeeds, a note stands in for the gallery. After that, typing or
 * choosing a type changes an observable, the gallery draws again, usePecas is asked for the
 * matching page, and the cards hand a clicked piece back to be opened in a dialog.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { EstadoDasPecas, PecaDaGaleria, ProgressoDasPecas } from '../../../shared/registros/pecas'
import { AbasDoCatalogo } from '../../base/catalogo/AbasDoCatalogo'
import { AndamentoDoDownload } from '../../base/catalogo/AndamentoDoDownload'
import { contagem } from '../../base/catalogo/contagem'
import { Paginas } from '../../base/catalogo/Paginas'
import { PrimeiroDownload } from '../../base/catalogo/PrimeiroDownload'
import { Botao } from '../../base/controles/Botao'
import { type Observavel, useObservavel } from '../../base/observavel'
import { BarraBusca, Grupo } from './BarraBusca'
import { baixados, guardando, lerBaixados, pecasGuardadas } from './baixados'
import { CartaoDaPeca } from './CartaoDaPeca'
import { colecao, lerColecao, progresso, sincronizar, tipoDePeca, tiposCom } from './colecao'
import { DetalhePeca } from './DetalhePeca'
import { comoAsset } from './detalhe'
import { deFora, POR_PAGINA, usePecas } from './usePecas'
import './pecas.css'

type Props = { busca: Observavel<string> }

/** Everything that a page can be made of, live: what Mivo brings along, and what the public collection adds to it. */
export function MercadoAssets({ busca }: Props) {
  const estado = useObservavel(colecao)
  // Neither promise needs handling here: lerColecao turns a failure into 'falhou', and lerBaixados
  // reports its own in a notice.
  useEffect(() => {
    void lerColecao()
    void lerBaixados()
  }, [])

  if (!estado) return <p className="pecas-nota so-se-demorar">carregando o acervo…</p>
  // Seen only when nothing has been read yet: lerColecao keeps a list that it already has when a
  // later reading fails. The note stays during a new try, until one succeeds.
  if (estado === 'falhou')
    return (
      <p className="pecas-nota">
        não deu para ler o acervo.{' '}
        <Botao tom="elo" onClick={lerColecao}>
          tentar de novo
        </Botao>
      </p>
    )
  // The gallery is shown without the public collection too. The invitation goes once the state
  // that is read after the download has temAcervo set.
  return (
    <>
      {!estado.temAcervo && <Convite />}
      <Galeria estado={estado} busca={busca} />
    </>
  )
}

function Convite() {
  const vindo = useObservavel(progresso)
  return (
    <PrimeiroDownload
      className="acima-da-galeria"
      titulo={<h2 className="titulo">3.363 peças, de graça</h2>}
      texto="o acervo aberto do Uiverse: botões, cartões, campos e carregamentos em CSS puro, sob licença MIT. um arquivo de 4 MB, uma vez — depois funciona sem internet."
      botao="trazer o acervo"
      onBaixar={sincronizar}
      andamento={vindo && <AndamentoDaColecao {...vindo} />}
    />
  )
}

/** The steps of a download, in their order. */
const FASES: readonly (readonly [fase: ProgressoDasPecas['fase'], texto: string])[] = [
  ['conferindo', 'conferindo se há novidade…'],
  ['baixando', 'baixando o acervo — 4 MB'],
  ['lendo', 'lendo as 3.802 peças…'],
  ['gravando', 'guardando na máquina…'],
  ['pronto', 'pronto'],
]

function AndamentoDaColecao({ fase }: ProgressoDasPecas) {
  // The bar counts steps, not bytes: 'lendo' has index 2, so it stands at 100 × 3 / 5 = 60
  // percent. A phase that FASES lacks would give -1 and break the lookup of its text, so a new
  // phase needs its row there.
  const qual = FASES.findIndex(([nome]) => nome === fase)
  return <AndamentoDoDownload nome="acervo" pct={(100 * (qual + 1)) / FASES.length} texto={FASES[qual]![1]} />
}

/**
 * The tab and the page count only for the search they were chosen under, which is why pedido is
 * kept beside them. Pages start at 0.
 */
type Vista = { pedido: string; aba: 'catalogo' | 'baixados'; pagina: number }

function Galeria({ estado, busca }: Props & { estado: EstadoDasPecas }) {
  const texto = useObservavel(busca)
  const tipo = useObservavel(tipoDePeca)
  const minhas = pecasGuardadas(useObservavel(baixados))
  // Holds the piece itself and not its id, so the dialog stays open when the piece leaves the list
  // behind it.
  const [aberta, setAberta] = useState<PecaDaGaleria | null>(null)
  const galeria = useRef<HTMLDivElement>(null)

  // A new search shows the catalog's first page, whatever was shown before.
  const pedido = `${tipo} ${texto}`
  const [vista, setVista] = useState<Vista>({ pedido, aba: 'catalogo', pagina: 0 })
  const { aba, pagina } = vista
  // Set while drawing and not in an effect, so React drops this result and draws again before the
  // old page number reaches the screen. The comparison ends it: in the second pass both texts are
  // equal. Changing tabs keeps pedido and pagina, so coming back to the catalog finds the same
  // page.
  if (vista.pedido !== pedido) setVista({ pedido, aba: 'catalogo', pagina: 0 })
  const achadas = usePecas({ texto, tipo, pagina, baixadoEm: estado.baixadoEm })

  return (
    <div ref={galeria} className="galeria" tabIndex={-1}>
      <BarraBusca
        placeholder="buscar peça por nome, etiqueta ou autor"
        valor={texto}
        onValor={novo => busca.mudar(novo)}
        ligados={tipo ? 1 : 0}
      >
        <Grupo
          rotulo="tipo"
          dica="o que a peça é — é por aqui que se encontra o que se procura"
          opcoes={[
            { id: '', rotulo: 'tudo', quantas: estado.guardadas },
            ...tiposCom(estado).map(({ id, nome, quantas, resumo }) => ({
              id,
              rotulo: nome.toLowerCase(),
              quantas,
              dica: resumo,
            })),
          ]}
          atual={tipo}
          onEscolher={id => tipoDePeca.mudar(id)}
        />
      </BarraBusca>
      <AbasDoCatalogo
        nome="peças"
        abas={[
          { id: 'catalogo', texto: 'catálogo' },
          { id: 'baixados', texto: minhas.length ? `baixados · ${minhas.length}` : 'baixados' },
        ]}
        atual={aba}
        onTrocar={id => setVista({ pedido, aba: id, pagina })}
      >
        {aba === 'catalogo' && achadas && achadas.total > 0 && (
          <>
            {contagem(achadas, POR_PAGINA, 'peça', 'peças')}
            {!tipo && !texto.trim() && deFora(estado.foraSemCss)}
          </>
        )}
      </AbasDoCatalogo>
      {aba === 'baixados' ? (
        <Cartoes pecas={minhas} podeTirar onAbrir={setAberta}>
          nada separado ainda. no catálogo, clique em <strong>baixar</strong> numa peça — ela fica aqui, nesta
          máquina, e atravessa projetos.
        </Cartoes>
      ) : (
        <Cartoes pecas={achadas?.itens} onAbrir={setAberta}>
          {achadas ? (
            'nenhuma peça com esse termo — tente outra palavra'
          ) : (
            <span className="so-se-demorar">carregando as peças…</span>
          )}
        </Cartoes>
      )}
      {aba === 'catalogo' && achadas && (
        <Paginas {...achadas} galeria={galeria} onVirar={pagina => setVista({ pedido, aba, pagina })} />
      )}
      {aberta && <DetalhePeca peca={comoAsset(aberta)} onFechar={() => setAberta(null)} />}
    </div>
  )
}

type PropsDosCartoes = {
  /**
   * Left out while the first results are awaited, which counts as empty; the caller picks the
   * fitting words through children.
   */
  pecas?: readonly PecaDaGaleria[]
  podeTirar?: boolean
  onAbrir: (peca: PecaDaGaleria) => void
  /** Shown in place of the first card when there is none. */
  children: ReactNode
}

/**
 * Reads what is being kept here and not in the gallery, so that a download's start draws only the
 * list again. Each card gets plain booleans, and memo then skips those whose values are the same.
 */
function Cartoes({ pecas = [], podeTirar = false, onAbrir, children }: PropsDosCartoes) {
  const minhas = new Set(useObservavel(baixados).map(({ id }) => id))
  const vindo = useObservavel(guardando)
  // The status paragraph stays in place even when empty, as screen readers announce text that
  // appears in a live region they already know.
  return (
    <div className="pecas-cartoes" data-cartoes tabIndex={-1}>
      <p className="pecas-nota" role="status">
        {!pecas.length && children}
      </p>
      {pecas.map(peca => (
        <CartaoDaPeca
          key={peca.id}
          peca={peca}
          tem={minhas.has(peca.id)}
          vindo={vindo.includes(peca.id)}
          podeTirar={podeTirar}
          onAbrir={onAbrir}
        />
      ))}
    </div>
  )
}
