/*
 * Draws the gallery of site templates and holds what the person has chosen in it. Search text, tab
 * and filters are folded by comoPedido into one request, the page is added to it, and the answer
 * of useTemplates feeds the count, the filters, the cards and the pager. The tab and the running
 * downloads live in observables outside the component, while the filters and the opened template
 * are local state, lost when it unmounts. Starting a site is left to the caller, through
 * onNovoProjeto.
 */
import { useRef, useState } from 'react'
import type { EstadoDosTemplates, TemplateDeSite } from '../../../shared/registros/templates'
import { AbasDoCatalogo } from '../../base/catalogo/AbasDoCatalogo'
import { Catalogo } from '../../base/catalogo/Catalogo'
import { Paginas } from '../../base/catalogo/Paginas'
import { usePagina } from '../../base/catalogo/usePagina'
import { type Observavel, useObservavel } from '../../base/observavel'
import { baixando } from './baixados'
import { CartaoDoTemplate } from './CartaoDoTemplate'
import { Contagem, Nenhum } from './Contagem'
import { Filtros } from './Filtros'
import { PreviaDoTemplate } from './PreviaDoTemplate'
import { type Aba, aba, comoPedido, type Escolha, NENHUMA_ESCOLHA, useTemplates } from './useTemplates'
import { Vistoria } from './Vistoria'

export type PropsDaGaleria = {
  /**
   * The search text belongs to the caller: it is read here through useObservavel and written back
   * by the text field in Filtros.
   */
  busca: Observavel<string>
  /** Id of the template of which a site is being made. */
  criando: string | null
  /** A site is being made, whatever of: nobody begins another one. */
  ocupado: boolean
  /** Asks where the new site goes. */
  onNovoProjeto: (template: TemplateDeSite) => void
}

/**
 * The ids decide what comoPedido asks for: 'populares' sets soCurados, 'baixados' sets soBaixados,
 * and 'catalogo' sets neither.
 */
const ABAS: readonly { id: Aba; texto: string; dica?: string }[] = [
  {
    id: 'populares',
    texto: 'populares',
    dica: 'escolhidos à mão: demo aberta, licença lida no arquivo, pelo menos dois por nicho',
  },
  { id: 'catalogo', texto: 'catálogo' },
  { id: 'baixados', texto: 'baixados' },
]

export function Galeria(props: PropsDaGaleria & { estado: EstadoDosTemplates }) {
  const { estado, busca, criando, ocupado, onNovoProjeto } = props
  const galeria = useRef<HTMLDivElement>(null)
  const texto = useObservavel(busca)
  const onde = useObservavel(aba)
  const vindo = useObservavel(baixando)
  // NENHUMA_ESCOLHA says nothing of licences, so soLivres is set apart. It starts on, and both
  // onTodasAsLicencas handlers turn it off.
  const [escolha, setEscolha] = useState<Escolha>({ ...NENHUMA_ESCOLHA, soLivres: true })
  // Keeps the template as it was when opened. The preview prefers the item with the same id in the
  // current results and falls back to this one, so it stays open when a new search or page no
  // longer holds it.
  const [aberto, setAberto] = useState<TemplateDeSite | null>(null)

  const pedido = comoPedido(texto, onde, escolha)
  // pedido is a new object at each render, but its JSON text stays equal while its content does.
  // The page is left out of that text, so turning a page doesn't change the key.
  const [pagina, virar] = usePagina(JSON.stringify(pedido))
  const achados = useTemplates({ ...pedido, pagina }, estado)

  // Once the opened template has been downloaded, the list knows more of it.
  const visto = aberto && (achados?.itens.find(({ id }) => id === aberto.id) ?? aberto)

  const escolher = (mudou: Partial<Escolha>) => setEscolha({ ...escolha, ...mudou })
  const verTodasAsLicencas = () => escolher({ soLivres: false })
  // The flags that a card and the preview share. With criando 'x', only template x gets criando
  // true, while parado is the same for whichever template is asked about.
  const situacao = ({ id }: TemplateDeSite) => ({
    baixado: estado.baixados.includes(id),
    vindo: vindo.includes(id),
    criando: criando === id,
    parado: ocupado,
  })

  return (
    <div ref={galeria} className="galeria" tabIndex={-1}>
      <Catalogo
        topo={
          <>
            <AbasDoCatalogo nome="modelos" abas={ABAS} atual={onde} onTrocar={id => aba.mudar(id)}>
              {achados && (
                <Contagem
                  achados={achados}
                  estado={estado}
                  onde={onde}
                  tudo={!pedido.busca && !escolha.motor && !escolha.nicho && !escolha.casa}
                  onTodasAsLicencas={verTodasAsLicencas}
                />
              )}
            </AbasDoCatalogo>
            <Vistoria estado={estado} />
          </>
        }
        lado={
          <Filtros
            texto={texto}
            onTexto={novo => busca.mudar(novo)}
            escolha={escolha}
            onEscolher={escolher}
            estado={estado}
            achados={achados}
            comLicenca={!pedido.soBaixados}
          />
        }
      >
        <p role="status">
          {!achados && <span className="so-se-demorar">carregando os modelos…</span>}
          {achados?.total === 0 && (
            <Nenhum
              {...achados}
              nadaBaixado={pedido.soBaixados && !estado.baixados.length}
              onTodasAsLicencas={verTodasAsLicencas}
            />
          )}
        </p>
        {achados?.itens.map(template => (
          <CartaoDoTemplate
            key={template.id}
            template={template}
            {...situacao(template)}
            onAbrir={setAberto}
            onNovoProjeto={onNovoProjeto}
          />
        ))}
        {achados && <Paginas {...achados} galeria={galeria} onVirar={virar} />}
      </Catalogo>
      {visto && (
        <PreviaDoTemplate
          template={visto}
          {...situacao(visto)}
          onUsar={() => {
            // The preview closes before the caller asks for a place. visto belongs to this render,
            // so it still holds the template on the next line.
            setAberto(null)
            onNovoProjeto(visto)
          }}
          onFechar={() => setAberto(null)}
        />
      )}
    </div>
  )
}
