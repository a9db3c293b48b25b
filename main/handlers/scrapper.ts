/*
 * Handles the page's requests for finding businesses, keeping them as leads, analysing their sites
 * and writing to them. A request names a lead by its id; the handler reads the stored lead and
 * works from that. Searches, analyses and batches of messages each run under a guard of their own,
 * report progress to the window as events, and can be stopped by a separate request. Long lists
 * travel in parts: each answer carries a resto that the page sends back to get the next one.
 * Refusals come back as answers with a reason.
 */
import type { Atendentes } from '../../shared/contrato'
import { curto } from '../../shared/formatos'
import { recusa } from '../../shared/registros/resultado'
import type { Lead, LeadNaTela, Limites, ProgressoDoLote } from '../../shared/registros/scrapper'
import { SEGREDO } from '../../shared/segredos'
import { temCredencial } from '../aplicativo/conta/credencial'
import { acharClaude } from '../aplicativo/maquina/claude'
import { pastaDeDados } from '../base/disco/dados'
import { enviar } from '../base/eventos'
import { agentEnv } from '../base/processos/env'
import { ENDERECOS } from '../base/rede/enderecos'
import { hint } from '../base/security/secrets'
import { openExternalIfSafe } from '../base/security/windows/externo'
import type { ClaudeDoScrapper } from '../scrapper/claude/perguntar'
import { acharLead, apagarLeads, lerLeads, recuperarLeads } from '../scrapper/leads/leads'
import { parteDosLeads } from '../scrapper/leads/lista'
import { telefoneInternacional } from '../scrapper/leads/telefone'
import { umDeCadaVez } from '../scrapper/lote'
import type { HandlerDeps } from './deps'

/**
 * Limits of 3 and 8 give "3 a 8" with the default writer; the token estimate passes curto instead.
 */
const faixa = ({ min, max }: Limites, escrever: (n: number) => string = String) =>
  `${escrever(min)} a ${escrever(max)}`

/** Where the buttons of a lead lead, or why there is no such place. */
const DESTINOS: Record<'site' | 'whatsapp' | 'mapa', (lead: Lead) => { url: string; senao: string }> = {
  // Where nobody knows of a site yet, the map names it if there is one.
  site: ({ site, temSite, mapsUrl }) => ({
    url: site || (temSite ? mapsUrl : ''),
    senao: 'este lead não tem site',
  }),
  // An empty mapsUrl is enough to refuse: SCRAPPER_ABRIR answers senao whenever url is empty.
  mapa: ({ mapsUrl }) => ({ url: mapsUrl, senao: 'sem link do mapa' }),
  // Without a usable number the && hands on the empty string, so no address that lacks its number
  // is ever built.
  whatsapp: ({ telefone }) => {
    const numero = telefoneInternacional(telefone)
    return { url: numero && `${ENDERECOS.whatsappConversa}/${numero}`, senao: 'este lead não tem telefone' }
  },
}

/**
 * Takes out, by name, the fields that the list on screen does without, and returns the rest. A
 * field added to Lead therefore reaches the page unless it is named here too.
 */
const naTela = ({
  perfil,
  siteScan,
  avaliacao,
  numAvaliacoes,
  estado,
  lat,
  lng,
  mapsUrl,
  fonte,
  resumo,
  enriquecido,
  criadoEm,
  ...lead
}: Lead): LeadNaTela => lead

/** Businesses that need a site: searched on a map, kept, and reached. The page only ever names them by their id. */
export const scrapper = (deps: HandlerDeps) => {
  const { secrets, sonda, mainWindow } = deps
  // Read from the store at each call, so a key saved by SCRAPPER_CHAVE counts at once. A missing
  // key becomes the empty string, which the checks below treat as no key.
  const chave = () => secrets.get(SEGREDO.google) ?? ''
  // One guard for each kind of work: a search, an analysis and a batch of messages may overlap,
  // but a second of the same kind is turned away. fazer then gives null or undefined, which each
  // caller turns into its own answer with ??.
  const buscas = umDeCadaVez()
  const analises = umDeCadaVez()
  const redacoes = umDeCadaVez()

  /** Claude, for questions outside of any site; null without an account, or without the agent's program. */
  async function claude(): Promise<ClaudeDoScrapper | null> {
    const claudeBinary = acharClaude()
    if (!claudeBinary || !(await temCredencial(secrets))) return null
    // Built anew for each request, so a changed Claude secret is used from the next question on.
    const env = agentEnv(secrets.get(SEGREDO.claude))
    return { claudeBinary, env, cwd: pastaDeDados(), aoGastar: () => sonda.invalidar() }
  }

  return {
    SCRAPPER_ESTADO: async () => {
      // Imported when first asked for, which keeps these modules out of the start of the
      // application. Later requests get the module that is already loaded.
      const [{ lerCota }, { TOTAL_DE_NICHOS }, { enderecoDasImagens }] = await Promise.all([
        import('../scrapper/busca/googlePlaces/cota'),
        import('../scrapper/busca/nichos'),
        import('../scrapper/mapa/imagens'),
      ])
      const [cota, leads, mapa, ia] = await Promise.all([
        lerCota(),
        lerLeads(),
        enderecoDasImagens(),
        claude(),
      ])
      return {
        temChave: chave() !== '',
        chaveHint: chave() && hint(chave()),
        googleCloud: ENDERECOS.googleCloud,
        cota,
        leads: leads.length,
        totalDeNichos: TOTAL_DE_NICHOS,
        mapa,
        temIa: ia !== null,
      }
    },
    // Spread into a new array, so the answer is not the module's own list.
    SCRAPPER_NICHOS: async () => [...(await import('../scrapper/busca/nichos')).GRUPOS],
    SCRAPPER_ESTIMAR: async pedido => {
      const [{ estimarCusto }, { lerCota }] = await Promise.all([
        import('../scrapper/busca/custo'),
        import('../scrapper/busca/googlePlaces/cota'),
      ])
      // The estimate comes from the request alone; only restam depends on what has been used. With
      // a limit of 100 and 120 used the difference is -20, and Math.max makes it 0.
      const estimativa = estimarCusto(pedido)
      const { limite, usadas } = await lerCota()
      const texto = { tokens: faixa(estimativa.tokens, curto), leads: faixa(estimativa.leads) }
      return { ...estimativa, restam: Math.max(0, limite - usadas), texto }
    },

    // palco is where the map view goes on screen; it is split off so that buscar gets only the
    // search itself.
    SCRAPPER_BUSCAR: async ({ palco, ...pedido }) => {
      const [{ buscar, recusar }, { ensureVistaDoMapa, vistaDoMapa }] = await Promise.all([
        import('../scrapper/busca/busca'),
        import('../scrapper/busca/googleMaps/vista'),
      ])
      // Checked before the guard is taken, so a request without a key gets this reason even while
      // another search runs.
      if (pedido.fonte === 'api' && !chave())
        return recusar('configure a chave do Google antes de buscar pela API')
      const resultado = await buscas.fazer(async continua => {
        // Only a local search with a window open gets a map view. Any other search goes on with
        // vista null, which is why the move below is optional.
        const vista = pedido.fonte === 'local' && mainWindow() ? ensureVistaDoMapa() : null
        if (palco) vista?.mover(palco)
        try {
          const meios = { chave: chave(), ia: await claude(), vista, continua }
          return await buscar(pedido, meios, progresso =>
            enviar(mainWindow(), 'SCRAPPER_PROGRESSO', progresso),
          )
        } finally {
          // In finally, so the view is hidden when the search fails as well as when it ends. It
          // must stay inside the guarded work: after it, this could hide the view of the next
          // search.
          vistaDoMapa()?.esconder()
        }
      })
      return resultado ?? recusar('outra busca ainda está em andamento. espere ela terminar')
    },
    SCRAPPER_BUSCA_PARAR: () => buscas.parar(),
    // Follows the page's layout while a search runs. Without a view there is nothing to move, and
    // the answer is still ok.
    SCRAPPER_PALCO: async lugar => {
      ;(await import('../scrapper/busca/googleMaps/vista')).vistaDoMapa()?.mover(lugar)
      return { ok: true }
    },
    SCRAPPER_LUGAR: async ({ lat, lng }) => ({
      rotulo: await (await import('../scrapper/mapa/nomeDoLugar')).nomeDoLugar(lat, lng),
    }),

    SCRAPPER_CHAVE: async ({ chave: nova }) => {
      // The new key is tried before it is stored, so one that fails the test leaves the earlier
      // key in place.
      const prova = await (await import('../scrapper/busca/googlePlaces/googlePlaces')).testarChave(nova)
      if (prova.ok) await secrets.set(SEGREDO.google, nova)
      return prova
    },
    SCRAPPER_TESTAR: async () =>
      chave()
        ? (await import('../scrapper/busca/googlePlaces/googlePlaces')).testarChave(chave())
        : recusa('nenhuma chave configurada'),

    SCRAPPER_LEADS: ({ resto }) => parteDosLeads(resto),
    // Here chave is the resto of the previous part, and it hides the outer chave() that reads the
    // Google key.
    SCRAPPER_LEADS_NA_TELA: async ({ resto: chave }) => {
      const { leads, resto } = await parteDosLeads(chave)
      return { leads: leads.map(naTela), resto }
    },
    SCRAPPER_ABRIR: async ({ id, alvo, texto }) => {
      const lead = await acharLead(id)
      if (!lead) return recusa('este lead não existe mais')
      const { url, senao } = DESTINOS[alvo](lead)
      if (!url) return recusa(senao)
      // Only WhatsApp takes a prepared text. It is encoded so that an & or a line break stays
      // within the parameter: "Oi & tal" becomes "Oi%20%26%20tal".
      const mensagem = alvo === 'whatsapp' && texto ? `?text=${encodeURIComponent(texto)}` : ''
      return openExternalIfSafe(url + mensagem) ? { ok: true } : recusa('este endereço não abre')
    },
    SCRAPPER_HERO: async ({ id, celular }) => {
      // A lead that is gone and a lead without a site both end in null.
      const site = (await acharLead(id))?.site
      if (!site) return null
      const { fotoDoSite, fotoNoCelular } = await import('../scrapper/analise/fotos')
      return celular ? fotoNoCelular(site) : fotoDoSite(site)
    },
    SCRAPPER_SCAN: async ({ id, refazer }) =>
      (await import('../scrapper/analise/analise')).analisarLead(id, refazer),
    SCRAPPER_SCAN_LOTE: async ({ ids }) => {
      const { analisarLeads } = await import('../scrapper/analise/analise')
      const avisar = (progresso: ProgressoDoLote) =>
        enviar(mainWindow(), 'SCRAPPER_SCAN_PROGRESSO', progresso)
      // continua is handed down so that the batch can learn between leads that it should stop. If
      // another analysis holds the guard, the counts come back as zero.
      const feito = await analises.fazer(continua => analisarLeads(ids, { continua, avisar }))
      return feito ?? { analisados: 0, pulados: 0 }
    },
    SCRAPPER_SCAN_PARAR: () => analises.parar(),
    SCRAPPER_PROJETO: async pedido => (await import('./projetoDoLead')).projetoDoLead(deps, pedido),

    SCRAPPER_ABORDAGEM: async ({ id, canal }) => {
      const ia = await claude()
      if (!ia) return recusa('conecte sua conta do Claude para redigir a mensagem')
      const lead = await acharLead(id)
      if (!lead) return recusa('este lead não existe mais')
      const { redigir } = await import('../scrapper/mensagem/redigir')
      try {
        const { mensagem, gasto } = await redigir(ia, lead, canal)
        // The lead is read again because the one above dates from before the writing. Tokens are
        // both directions together: 900 in and 120 out give 1020.
        return { ok: true, mensagem, tokens: gasto.entrada + gasto.saida, lead: await acharLead(id) }
      } catch (erro) {
        return recusa(erro instanceof Error ? erro.message : 'não deu para escrever')
      }
    },
    SCRAPPER_ABORDAGEM_GUARDAR: async ({ id, canal, texto }) => {
      await (await import('../scrapper/mensagem/correcao')).guardarAbordagem(id, canal, texto)
      return { ok: true }
    },
    SCRAPPER_ABORDAGEM_LOTE: async ({ ids, canal }) => {
      const nenhuma = { escritas: 0, pulados: 0, falharam: 0 }
      const ia = await claude()
      if (!ia) return { ...nenhuma, motivo: 'conecte sua conta do Claude' }
      const { redigirLote } = await import('../scrapper/mensagem/redigir')
      const avisar = (progresso: ProgressoDoLote) =>
        enviar(mainWindow(), 'SCRAPPER_ABORDAGEM_PROGRESSO', progresso)
      // The account is checked before the guard, so motivo tells a missing account from a batch
      // already under way.
      const feito = await redacoes.fazer(continua => redigirLote(ia, ids, canal, { continua, avisar }))
      return feito ?? { ...nenhuma, motivo: 'já está escrevendo' }
    },
    SCRAPPER_ABORDAGEM_PARAR: () => redacoes.parar(),
    SCRAPPER_MOLDE_LER: async () => (await import('../scrapper/mensagem/molde')).lerMolde(),
    SCRAPPER_MOLDE_GRAVAR: async molde => {
      await (await import('../scrapper/mensagem/molde')).gravarMolde(molde)
      return { ok: true }
    },

    SCRAPPER_APAGAR: async ({ ids }) => ({ apagados: await apagarLeads(ids) }),
    SCRAPPER_RECUPERAR: async ({ ids }) => ({ recuperados: await recuperarLeads(ids) }),
    SCRAPPER_CSV: async ({ resto: chave }) => {
      const { montarCsv, continuarCsv } = await import('../scrapper/leads/csv')
      const { leads, resto } = await parteDosLeads(chave)
      // The first request has no chave and opens the text with montarCsv; later ones extend it
      // with continuarCsv. linhas counts this part only, so the page has to add the parts up.
      return { texto: (chave ? continuarCsv : montarCsv)(leads), linhas: leads.length, resto }
    },
  } satisfies Partial<Atendentes>
}
