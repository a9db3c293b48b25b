/*
 * Puts the sidebar beside a stage that shows one view, and keeps the dialogs that lie over both.
 * The view, the family, the busy mark and the dialog for a new site live in `home`, which the
 * parent passes in, while the other dialogs are local state. Each way of making a site runs
 * through `comecar`, which marks the screen busy, reloads the list, opens the result and reports
 * failures. Opening goes through `abrir`, which leaves the site's id behind so that the next mount
 * can give its card the focus.
 */
import { useEffect, useRef, useState } from 'react'
import type { CredentialStatus } from '../../../shared/registros/conta'
import type { ProjectSummary } from '../../../shared/registros/sites'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { useAjustes } from '../../aplicativo/ajustes/ajustes'
import { VisaoAjustes } from '../../aplicativo/ajustes/VisaoAjustes'
import { recarregar } from '../../aplicativo/estado'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { nomeDe } from '../../catalogos/templates/autores'
import { Tardia, Tardio } from '../raiz/Tardia'
import { type Aba, resumoDaAba, tituloDaAba } from './abas'
import { BarraLateral } from './BarraLateral'
import { ConfirmarRemocao } from './ConfirmarRemocao'
import {
  type Alvo,
  criarDeTemplate,
  criarDoLead,
  criarOuTrazer,
  type Identidade,
  type Modo,
  type Onde,
} from './criar'
import { EscolherSite } from './EscolherSite'
import { NovoSite } from './NovoSite'
import { OndeCriarProjeto } from './OndeCriarProjeto'
import { focarVizinho, idDoCartao, Sites } from './Sites'
import type { EstadoDaHome, Ocupacao } from './useHome'
import './home.css'

type Props = {
  home: EstadoDaHome
  cred: CredentialStatus
  /** Newest first. */
  projetos: readonly ProjectSummary[]
  onAbrir: (site: ProjectSummary) => void
}

/**
 * The import sits inside a function, so the catalog's code isn't loaded along with this screen.
 * Both loaders live outside the component, so renders and mounts share them.
 */
const LOJA = new Tardio(async () => (await import('./LojaPrateleiras')).LojaPrateleiras)
const SCRAPPER = new Tardio(async () => (await import('../../scrapper/Scrapper')).Scrapper)

/**
 * `matches` is read at the moment of the scroll, so a change of the system's setting counts
 * without a restart.
 */
const PARADO = matchMedia('(prefers-reduced-motion: reduce)')

/** What a person sees while no site is open: the sidebar chooses what the stage shows. */
export function Home({ home, cred, projetos, onAbrir }: Props) {
  const [escolhendo, setEscolhendo] = useState(false)
  const [tirando, setTirando] = useState<ProjectSummary | null>(null)
  /** The template of which a site is to be made. */
  const [ondeCriar, setOndeCriar] = useState<TemplateDeSite | null>(null)
  /** What was typed for a site that then couldn't be made or brought in. */
  const [tentado, setTentado] = useState<Identidade>()
  // Also tells whether this screen is still mounted: React sets it to null on unmount, and code
  // after an `await` checks it before it opens anything.
  const palco = useRef<HTMLElement>(null)
  // Fetches the catalog while the browser is idle, so that the first visit needn't wait for it.
  // `void` drops the handle, since an effect may return nothing but a cleanup function.
  useEffect(() => void requestIdleCallback(LOJA.trazer), [])
  // `novo` comes from `home` because the cards in `Sites` open the same dialog as the button in
  // the header.
  const { novo, ocupado, deVolta } = home
  // As long as there are no settings to read, the Scrapper counts as switched on.
  const comScrapper = useAjustes()?.features.scrapper ?? true
  // With the Scrapper switched off, its view falls back to the sites. `home.visao` itself isn't
  // changed, so the view returns if the feature does.
  const visao = home.visao === 'scrapper' && !comScrapper ? 'sites' : home.visao
  // 'loja' gives way to the family in it: view 'loja' with family 'assets' becomes 'assets'. As
  // the key of `main`, this makes a change of family mount a new stage, just as a change of view
  // does.
  const aba = visao === 'loja' ? home.familia : visao

  // When the person comes back from a site, its card has the focus and is scrolled into sight.
  useEffect(() => {
    if (deVolta.current)
      document.getElementById(idDoCartao(deVolta.current))?.querySelector('button')?.focus()
    // Emptied after use, so that a later mount takes the focus only if a site was opened in
    // between.
    deVolta.current = null
  }, [deVolta])

  function abrir(site: ProjectSummary) {
    // Written before `onAbrir`, since this screen may be gone right after it.
    deVolta.current = site.id
    onAbrir(site)
  }

  /** Opens the site as soon as it is there. Answers whether there is one. */
  async function comecar(oQue: Ocupacao, fazer: () => Promise<ProjectSummary | null>) {
    // Stays set across the awaits below, which is what keeps the buttons and cards from starting a
    // second site.
    home.setOcupado(oQue)
    try {
      const site = await fazer()
      // `null` means that no site came of it, without an error. It ends quietly, with no notice.
      if (!site) return false
      // Before opening, so that the new site is already in the list when its screen asks for it or
      // the person returns.
      await recarregar()
      // A person who has gone into another site meanwhile stays there.
      if (palco.current) abrir(site)
      else avisar(`${site.name} está pronto, em Meus sites`)
      return true
    } catch (erro) {
      const semClaude = erro instanceof Error && erro.message === 'E_SEM_CLAUDE'
      const [que, falhou] =
        typeof oQue === 'object'
          ? ['criar', 'não deu para criar o site']
          : ['trazer', 'não deu para abrir a pasta']
      avisar(semClaude ? `conecte o Claude para ${que} um site` : falhou, 'erro')
      if (semClaude) await recarregar()
      return false
    } finally {
      // Runs on each way out, the early `return` included. Otherwise the screen would stay busy
      // for good.
      home.setOcupado(null)
    }
  }

  // Forgets the earlier attempt as well, so that a dialog opened afresh starts empty.
  function fecharNovo() {
    home.setNovo(null)
    setTentado(undefined)
  }

  // Closes the dialog, tries, and opens it again with what was typed if no site came of it.
  // `comecar` catches errors, so a failure and a `null` both arrive here as `false`. If the person
  // has left this screen meanwhile, the dialog stays closed.
  async function criar(modo: Modo, alvo: Alvo, identidade: Identidade) {
    fecharNovo()
    const feito = await comecar(modo, () => criarOuTrazer(modo, alvo, identidade))
    if (feito || !palco.current) return
    // Set along with the mode, because `NovoSite` reads its initial values just once, when it
    // mounts.
    setTentado(identidade)
    home.setNovo(modo)
  }

  // The busy mark carries the template's id instead of a mode, so the catalog can tell which one
  // is being made. Nothing was typed here, so a failure leaves just the notice.
  function usarTemplate(template: TemplateDeSite, onde: Onde) {
    setOndeCriar(null)
    return comecar({ de: template.id }, () => criarDeTemplate(template, onde))
  }

  async function tirar(site: ProjectSummary) {
    try {
      await mivo.projects.remover(site.id)
      // Between removal and reload: a failed removal leaves the focus alone, and the card must
      // still be in the document for its neighbour to be found.
      focarVizinho(site.id)
      await recarregar()
      avisar(`${site.name} saiu do Mivo — a pasta continua no disco`)
    } catch {
      avisar('não deu para tirar o site do Mivo', 'erro')
    }
  }

  return (
    <div className="home">
      <BarraLateral
        home={home}
        visao={visao}
        comScrapper={comScrapper}
        cred={cred}
        sites={projetos.length}
        onTopo={() => palco.current?.scrollTo({ top: 0, behavior: PARADO.matches ? 'auto' : 'smooth' })}
      />
      {/* Each view starts at its top, and with a title that is read out. */}
      <main key={aba} ref={palco} className="palco">
        <header className="palco-cabeca">
          <CabecalhoAba aba={aba} nome={cred.conta?.nome} sites={projetos.length} />
          {visao !== 'scrapper' && (
            <div className="fila palco-botoes">
              <Botao
                tamanho="medio"
                dica="um dos seus sites, ou um que está em outra pasta"
                disabled={ocupado !== null && ocupado !== 'abrir'}
                ocupado={ocupado === 'abrir'}
                onClick={() => setEscolhendo(true)}
              >
                abrir site
              </Botao>
              <Botao
                tom="principal"
                tamanho="medio"
                disabled={ocupado !== null && ocupado !== 'criar'}
                ocupado={ocupado === 'criar'}
                onClick={() => home.setNovo('criar')}
              >
                novo site
              </Botao>
            </div>
          )}
        </header>
        {aba === 'sites' ? (
          <Sites home={home} projetos={projetos} onAbrir={abrir} onTirar={setTirando} />
        ) : aba === 'ajustes' ? (
          <VisaoAjustes />
        ) : aba === 'scrapper' ? (
          <Tardia de={SCRAPPER}>
            {Scrapper => (
              <Scrapper
                coberto={home.novo !== null}
                criando={home.criando}
                ocupado={ocupado !== null}
                onVirarProjeto={id => comecar({ de: id }, () => criarDoLead(id))}
              />
            )}
          </Tardia>
        ) : (
          <Tardia de={LOJA}>
            {LojaPrateleiras => (
              <LojaPrateleiras
                familia={aba}
                home={home}
                projetos={projetos}
                onAbrir={abrir}
                onNovoProjeto={setOndeCriar}
              />
            )}
          </Tardia>
        )}
      </main>

      {escolhendo && (
        <EscolherSite
          titulo="Abrir um site"
          texto="clique para entrar no ambiente de criação dele."
          projetos={projetos}
          onEscolher={site => {
            // The dialog closes first, as the opened site may replace the whole screen.
            setEscolhendo(false)
            abrir(site)
          }}
          onDeFora={() => {
            // One dialog gives way to the other: a site from outside the list needs a name, which
            // `NovoSite` asks for.
            setEscolhendo(false)
            home.setNovo('abrir')
          }}
          onFechar={() => setEscolhendo(false)}
        />
      )}
      {novo && (
        <NovoSite
          modo={novo}
          inicial={tentado}
          onConfirmar={(identidade, alvo) => criar(novo, alvo, identidade)}
          onFechar={fecharNovo}
        />
      )}
      {ondeCriar && (
        <OndeCriarProjeto
          nome={nomeDe(ondeCriar)}
          motor={ondeCriar.motor}
          onEscolher={onde => usarTemplate(ondeCriar, onde)}
          onFechar={() => setOndeCriar(null)}
        />
      )}
      {tirando && (
        <ConfirmarRemocao
          nome={tirando.name}
          caminho={tirando.displayPath}
          onConfirmar={() => tirar(tirando)}
          onFechar={() => setTirando(null)}
        />
      )}
    </div>
  )
}

/**
 * With an account name the heading greets and the title follows in a span. Without one, or with an
 * empty one, the title stands alone, so the view is named either way.
 */
function CabecalhoAba({ aba, nome, sites }: { aba: Aba; nome: string | undefined; sites: number }) {
  const titulo = tituloDaAba(aba)
  return (
    <>
      <h1 className="titulo titulo-grande">
        {nome ? (
          <>
            Olá, {nome} <span>{titulo}</span>
          </>
        ) : (
          titulo
        )}
      </h1>
      <p>{resumoDaAba(aba, sites)}</p>
    </>
  )
}
