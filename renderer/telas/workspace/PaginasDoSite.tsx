import { type KeyboardEvent, useEffect, useState } from 'react'
import type { PaginaDoSite } from '../../../shared/registros/sites'
import { avisar } from '../../base/avisos/avisos'
import { Campo } from '../../base/controles/Campos'
import { Flutuante } from '../../base/controles/Menu'
import type { Coluna } from '../../site/editor/coluna'
import { rotuloLongo, sigla } from './paginas'
import './paginas.css'

type Props = {
  projectId: string
  coluna: Coluna
  /** The pages are listed again whenever this changes. */
  recarregarEm: number
}

type Pagina = PaginaDoSite & { aberta: boolean }

/** The site's pages below its mark: a click shows one in the preview, a double click or F2 names it. */
export function PaginasDoSite({ projectId, coluna, recarregarEm }: Props) {
  const [paginas, setPaginas] = useState<readonly Pagina[]>([])
  const [nomeando, setNomeando] = useState<{ pagina: Pagina; botao: HTMLElement } | null>(null)
  const listar = () => void mivo.paginas.listar(projectId).then(setPaginas, () => undefined)

  // biome-ignore lint/correctness/useExhaustiveDependencies: see `recarregarEm`
  useEffect(listar, [projectId, recarregarEm])

  async function abrir({ rel }: Pagina) {
    // Marked at once: the page itself may take long to load.
    setPaginas(atuais => atuais.map(pagina => ({ ...pagina, aberta: pagina.rel === rel })))
    // Waits until the changes by hand in the page before are written.
    await coluna.naVez(async () => {})
    const resposta = await mivo.paginas.abrir(projectId, rel).catch(() => null)
    if (resposta && !resposta.ok) avisar(resposta.motivo, 'erro')
    listar()
  }

  async function nomear(nome: string) {
    if (!nomeando) return
    const feito = await mivo.paginas.nomear(projectId, nomeando.pagina.rel, nome).catch(() => null)
    if (!feito) return
    nomeando.botao.focus()
    listar()
  }

  if (paginas.length < 2) return null
  return (
    <>
      <ul className="paginas" aria-label="páginas do site">
        {paginas.map(pagina => (
          <li key={pagina.rel}>
            <button
              type="button"
              data-dica={rotuloLongo(pagina)}
              aria-label={rotuloLongo(pagina)}
              aria-current={pagina.aberta ? 'page' : undefined}
              data-entrada={pagina.entrada || undefined}
              // The second click of a double click opens nothing more.
              onClick={evento => evento.detail < 2 && abrir(pagina)}
              onDoubleClick={evento => setNomeando({ pagina, botao: evento.currentTarget })}
              onKeyDown={evento =>
                evento.key === 'F2' && setNomeando({ pagina, botao: evento.currentTarget })
              }
            >
              {pagina.nome ? sigla(pagina.nome) : pagina.numero}
              {pagina.nome && <span className="paginas-numero">{pagina.numero}</span>}
            </button>
          </li>
        ))}
      </ul>
      {nomeando && <CaixaDoNome {...nomeando} onSalvar={nomear} onFechar={() => setNomeando(null)} />}
    </>
  )
}

type PropsDaCaixa = {
  pagina: Pagina
  /** The page's button: the box opens beside it and gives it the focus back. */
  botao: HTMLElement
  onSalvar: (nome: string) => void
  onFechar: () => void
}

/** The box in which a page is named. To leave the field closes it without saving. */
function CaixaDoNome({ pagina, botao, onSalvar, onFechar }: PropsDaCaixa) {
  function tecla(evento: KeyboardEvent<HTMLInputElement>) {
    if (evento.key === 'Enter') onSalvar(evento.currentTarget.value)
    if (evento.key === 'Escape') botao.focus()
  }
  return (
    <div className="paginas-caixa" style={{ top: botao.getBoundingClientRect().top }}>
      <Flutuante>
        <Campo
          aria-label={`nome da página ${pagina.numero}`}
          defaultValue={pagina.nome}
          placeholder={pagina.titulo ?? pagina.rel}
          maxLength={40}
          autoFocus
          onKeyDown={tecla}
          onBlur={onFechar}
        />
        <p className="miudo">enter salva · vazio volta ao número</p>
      </Flutuante>
    </div>
  )
}
