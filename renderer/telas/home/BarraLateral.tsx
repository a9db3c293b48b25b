/*
 * Draws the sidebar: entries that change the view held in `home`, then the filter by type of
 * piece, the theme, Claude and the settings. It keeps no state of its own. What is current follows
 * from `visao` and `home.familia`, while the counts and the chosen type come from module-level
 * observables. Mounting it starts the reading of the catalogs, so the numbers appear as the
 * answers arrive. All the rows go through `Entrada`, which settles their markup and what is
 * announced as current.
 */
import { type ComponentProps, type ReactNode, useEffect } from 'react'
import { formatarNumero } from '../../../shared/formatos'
import type { CredentialStatus } from '../../../shared/registros/conta'
import type { EstadoDasPecas } from '../../../shared/registros/pecas'
import { SeloDeAtualizacao } from '../../aplicativo/atualizacao/SeloDeAtualizacao'
import { recarregar } from '../../aplicativo/estado'
import { mudarTema, useTema } from '../../aplicativo/tema'
import { avisar } from '../../base/avisos/avisos'
import {
  IconeAjustes,
  IconeAlvo,
  IconeConexoes,
  IconeDivisa,
  IconeJanela,
  IconeLoja,
  IconePessoa,
  IconeSkills,
  IconeTema,
} from '../../base/controles/icones'
import { Marca } from '../../base/desenhos/Marca'
import { useObservavel } from '../../base/observavel'
import { colecao, lerColecao, tipoDePeca, tiposCom } from '../../catalogos/pecas/colecao'
import { lerTemplates, templates } from '../../catalogos/templates/estado'
import { familias, lerFamilias, quantasPrateleiras } from '../../catalogos/tresd/familias'
import { FAMILIAS, type Familia, tituloDaAba, type Visao } from './abas'
import type { EstadoDaHome } from './useHome'
import './lateral.css'

type Props = {
  home: EstadoDaHome
  /** The view that shows. */
  visao: Visao
  /**
   * Decides whether the Scrapper entry is drawn. `Home` works it out once and uses the same answer
   * for the stage, so the two can't disagree.
   */
  comScrapper: boolean
  cred: CredentialStatus
  /** How many sites the person has. */
  sites: number
  /**
   * Scrolls the stage up. It matters when the sites already show: the view then doesn't change, so
   * nothing else would bring the stage back to its top.
   */
  onTopo: () => void
}

/** Where to go in the home screen, and below it what holds for the whole application. */
export function BarraLateral({ home, visao, comScrapper, cred, sites, onTopo }: Props) {
  // The resolved theme, so that the entry at the foot can name and set the opposite one: while
  // dark shows, it offers "Tema claro" and sets 'light'.
  const escuro = useTema().resolved === 'dark'
  const naLoja = visao === 'loja'

  const lido = useObservavel(colecao)
  // The observable may also hold something that isn't an object, which counts as not read. `null`
  // passes the `typeof` test too, but stays `null`.
  const pecas = typeof lido === 'object' ? lido : null
  const catalogo = useObservavel(templates)
  const de3D = useObservavel(familias)
  // A family gets a key here once its catalog is read, and its entry tests for `undefined`, not
  // for zero. With `guardadas` at 0 the entry shows "0", while an empty `de3D` spreads a 0, which
  // adds no key, and so shows no number.
  const contagem: Partial<Record<Familia, number>> = {
    ...(pecas && { assets: pecas.guardadas }),
    ...(typeof catalogo === 'object' && catalogo && { templates: catalogo.livres }),
    ...(de3D.length && { mockups: quantasPrateleiras(de3D) }),
  }

  // Runs once per mount. Pieces and templates are skipped if a value is already there, but the 3D
  // families are asked for each time.
  useEffect(() => {
    if (!colecao.valor) void lerColecao()
    if (!templates.valor) void lerTemplates()
    void lerFamilias()
  }, [])

  // Gives the props that the family entries share, to be spread into `Entrada`. A click sets both
  // the view and the family, since the family shows only inside 'loja', and empties the search so
  // that words typed for one family don't filter the next.
  const entradaDaFamilia = (familia: Familia) => ({
    nome: tituloDaAba(familia),
    atual: naLoja && home.familia === familia,
    onClick: () => {
      home.setVisao('loja')
      home.setFamilia(familia)
      home.buscaDaLoja.mudar('')
    },
  })

  function irParaSites() {
    home.setVisao('sites')
    onTopo()
  }

  function irParaCatalogo() {
    home.setVisao('loja')
    // Coming from another view, the list of families always opens. Inside the catalog a click
    // toggles it: open gives `false || false` and closes, closed gives `false || true` and opens.
    home.setLojaAberta(!naLoja || !home.lojaAberta)
  }

  return (
    <aside className="lateral">
      <div className="lateral-marca titulo titulo-medio" role="img" aria-label="Mivo">
        <Marca largura={27} />
        mivo
      </div>
      <SeloDeAtualizacao />

      <nav aria-label="início">
        <Entrada icone={<IconeJanela />} nome="Meus sites" atual={visao === 'sites'} onClick={irParaSites}>
          <small>{sites}</small>
        </Entrada>
        <Entrada
          icone={<IconeLoja />}
          nome="Catálogo"
          aria-current={naLoja}
          aria-expanded={home.lojaAberta}
          onClick={irParaCatalogo}
        >
          <IconeDivisa />
        </Entrada>
        <div className="lateral-familias" data-aberta={home.lojaAberta}>
          <div>
            {FAMILIAS.map(familia => (
              <Entrada key={familia} {...entradaDaFamilia(familia)}>
                {contagem[familia] !== undefined && <small>{formatarNumero(contagem[familia])}</small>}
              </Entrada>
            ))}
          </div>
        </div>
        <Entrada icone={<IconeConexoes />} {...entradaDaFamilia('conexoes')} />
        <Entrada icone={<IconeSkills />} {...entradaDaFamilia('skills')} />
        {comScrapper && (
          <Entrada
            icone={<IconeAlvo />}
            nome="Scrapper"
            atual={visao === 'scrapper'}
            onClick={() => home.setVisao('scrapper')}
          />
        )}
      </nav>
      {naLoja && home.familia === 'assets' && pecas && <Tipos estado={pecas} />}

      <div className="lateral-pe">
        <Entrada
          icone={<IconeTema escuro={escuro} />}
          nome={escuro ? 'Tema claro' : 'Tema escuro'}
          onClick={() => mudarTema(escuro ? 'light' : 'dark')}
        />
        <Entrada
          icone={<IconePessoa />}
          {...(cred.modoAtivo === 'nenhum'
            ? { nome: 'Conectar o Claude', onClick: recarregar }
            : {
                nome: 'Claude conectado',
                className: 'lateral-claude',
                // Already connected, so the click changes nothing and just says so.
                onClick: () => avisar('o Claude já está conectado nesta máquina'),
              })}
        />
        <Entrada
          icone={<IconeAjustes />}
          nome="Configurações"
          atual={visao === 'ajustes'}
          onClick={() => home.setVisao('ajustes')}
        />
        <p className="miudo">
          {comoConecta(cred)}
          <br />
          nada sai desta máquina
        </p>
      </div>
    </aside>
  )
}

/** The types of pieces, to filter the gallery by. A second click on the chosen one shows all again. */
function Tipos({ estado }: { estado: EstadoDasPecas }) {
  // Shared with whoever else reads the observable, so the choice outlives this list, which goes
  // away when another family shows.
  const atual = useObservavel(tipoDePeca)
  return (
    <fieldset className="lateral-tipos" data-dicas-ao-lado>
      <legend className="so-leitor">tipo de peça</legend>
      {tiposCom(estado).map(({ id, nome, resumo, quantas }) => (
        <Entrada
          key={id}
          nome={nome}
          data-dica={resumo}
          aria-pressed={id === atual}
          onClick={() => tipoDePeca.mudar(id === atual ? '' : id)}
        >
          <small>{formatarNumero(quantas)}</small>
        </Entrada>
      ))}
    </fieldset>
  )
}

/**
 * Builds the three sentences and picks one by `modoAtivo`. Without a hint the key's line reads
 * "chave configurada".
 */
const comoConecta = ({ modoAtivo, hint }: CredentialStatus) =>
  ({
    chave: `chave ${hint || 'configurada'}`,
    assinatura: 'assinatura Claude desta máquina',
    nenhum: 'sem Claude conectado',
  })[modoAtivo]

type PropsDaEntrada = ComponentProps<'button'> & {
  icone?: ReactNode
  nome: string
  /** Whether the stage shows this entry. */
  atual?: boolean
}

/**
 * `resto` is spread after `aria-current`, so an entry that passes its own value wins. The catalog
 * relies on this: it announces true or false, where the others announce 'page'.
 */
const Entrada = ({ icone, nome, atual, className = '', children, ...resto }: PropsDaEntrada) => (
  <button
    type="button"
    className={`lateral-entrada ${className}`}
    aria-current={atual ? 'page' : undefined}
    {...resto}
  >
    {icone}
    <span>{nome}</span>
    {children}
  </button>
)
