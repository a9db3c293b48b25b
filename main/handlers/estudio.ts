/*
 * Has the site's agent draw designs, keeps the references they follow, and turns a chosen study or
 * saved model into a page. References and studies are found from the folder above the site's own,
 * so most requests go through `pastaDe` first. `ESTUDIO_GERAR` sends the agent a request with
 * pictures, `ESTUDIO_ESTUDOS` collects and lists what came of it, and `porNaPagina` writes the
 * choice into the site with a point in the history. What comes from outside is noted in the
 * agent's ledger if the site has a runtime.
 */
import { dirname } from 'node:path'
import type { Atendentes } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import { acrescentar } from '../aplicativo/conversas/conversas'
import { checkpoint } from '../base/git/checkpoints'
import { aplicar } from '../claude/estudio/aplicar'
import { colher, lerHtml, lerParaUsar, listar, pedirDesenho, remover } from '../claude/estudio/estudos'
import * as guardados from '../claude/estudio/guardados'
import { nomeDePagina, tituloDoEstudo } from '../claude/estudio/paginas'
import { servirEstudos } from '../claude/estudio/servidor'
import { mudarAoVivo } from '../site/preview/escritas'
import { entradaDe, paginaAberta } from '../site/preview/pagina'
import type { ProjectRecord } from '../site/projetos/projeto'
import type { HandlerDeps } from './deps'
import { aCaminhoDoAgente, runtimeDe } from './montagem'

/**
 * Loaded at the first request that needs it; later calls get the same module.
 */
const referencias = () => import('../claude/estudio/referencias')

/** Designs to choose from, drawn by the site's agent after what the person likes. */
export const estudio = (deps: HandlerDeps) => {
  const { sites, runtimes, git } = deps

  /** The project folder, whose essentials hold references and studies. */
  const pastaDe = (projectId: string) => sites.olhar(projectId, ({ realRoot }) => dirname(realRoot))

  // The page that the person has open, or else the site's entry. It serves both as the place for a
  // design without a name and as the page named in the request to the agent.
  const alvoDe = (site: ProjectRecord) => paginaAberta(site) ?? entradaDe(site)

  /**
   * Notes in the ledger that something from outside came in. From that line on, the person sees that the
   * agent's work follows it.
   */
  const anotarDeFora = (projectId: string, verb: 'criou' | 'usou', target: string) =>
    runtimes.get(projectId)?.ledger.append({ verb, target, severity: 'normal', downstreamOfExternal: true })

  /** Puts a page in place of the one that the person looks at, or under a name of its own. */
  async function porNaPagina(projectId: string, html: string, nome = '', deOnde: string) {
    // A name of nothing but spaces counts as none, so the design then replaces the page being
    // looked at.
    const pagina = nome.trim() ? nomeDePagina(nome) : await sites.olhar(projectId, alvoDe)
    if (!pagina) return recusa('esse nome não vira endereço')
    return sites.comPonto(projectId, `${deOnde} em ${pagina}`, async site => {
      // What was written outside of Mivo, or by an agent still at work, has no point in the history yet.
      const gitLocal = await git()
      // A failure here is let pass: the design is still put in place, just without this extra
      // point before it. Without git the step is left out.
      if (gitLocal) await checkpoint(gitLocal, site.realRoot, `antes do estúdio em ${pagina}`).catch(() => {})
      return mudarAoVivo(site, () => aplicar(site.realRoot, html, pagina))
    })
  }

  return {
    ESTUDIO_REFERENCIAS: async ({ projectId }) => (await referencias()).listar(await pastaDe(projectId)),
    ESTUDIO_ADICIONAR: async ({ projectId, nome, dados }) => {
      const pasta = await pastaDe(projectId)
      const guardada = await (await referencias()).guardar(pasta, nome, Buffer.from(dados, 'base64'))
      // Noted once the file has been kept; a refused one leaves no line in the ledger.
      if (guardada.ok)
        anotarDeFora(projectId, 'criou', `referência ${guardada.nome} (fora do site, não publicada)`)
      return guardada
    },
    ESTUDIO_POR_LINK: async ({ projectId, url: pedida }) => {
      const pasta = await pastaDe(projectId)
      const visita = await (await import('../claude/estudio/visita')).visitar(pedida)
      if (!visita.ok) return visita
      const { url, print, esqueleto } = visita
      const guardada = await (await referencias()).guardarLink(pasta, url, print, esqueleto)
      if (guardada.ok)
        anotarDeFora(
          projectId,
          'usou',
          `referência do site ${url} — estrutura medida, fora do site e não publicada`,
        )
      // Answers with the address that the visit gave back, which need not be the one asked for,
      // even when the reference was refused.
      return { ...guardada, url }
    },
    ESTUDIO_REMOVER: async ({ projectId, nome }) =>
      (await referencias()).remover(await pastaDe(projectId), nome),

    ESTUDIO_GERAR: async ({ projectId, pedido, quantas, refinar = [] }) => {
      // Starts the work under a signal that `aCaminhoDoAgente` hands over, so that a stop can
      // still reach a request that is being put together.
      const pedir = (parado: AbortSignal) =>
        sites.olhar(projectId, async site => {
          const pasta = dirname(site.realRoot)
          const { paraOTurno, esqueletosParaOTurno } = await referencias()
          // The three don't depend on one another, so they are loaded side by side.
          const [imagens, esqueletos, { montarPedido }] = await Promise.all([
            paraOTurno(pasta),
            esqueletosParaOTurno(pasta),
            import('../claude/estudio/pedido'),
          ])
          const runtime = await runtimeDe(deps, projectId)
          return pedirDesenho(site.realRoot, refinar, refeitas => {
            // Looked at after all the loading, just before anything is sent: a stop that came
            // meanwhile still keeps the request from the agent.
            if (!runtime || parado.aborted) return null
            // Refuses when studies were named and none was found. With two named and one found,
            // the request goes on with that one.
            if (refinar.length && !refeitas.length) return recusa('não achei este estudo')
            const texto = montarPedido({
              nomeDoSite: site.name,
              pedido,
              quantas,
              paginaAtual: alvoDe(site),
              esqueletos,
              refeitas,
            })
            // The conversation gets the person's own words, while the agent gets the longer text
            // made from them. The sending doesn't wait for this note.
            void acrescentar(projectId, 'voce', pedido, new Date().toISOString())
            runtime.enviarComImagens(texto, imagens, `estúdio: ${pedido}`)
            return { ok: true, referencias: imagens.length } as const
          })
        })
      // A null means that nothing was sent, and becomes a refusal that the person can read.
      return (await aCaminhoDoAgente(projectId, pedir)) ?? recusa('o pedido foi parado antes de começar')
    },

    ESTUDIO_ESTUDOS: ({ projectId }) =>
      sites.olhar(projectId, async ({ realRoot }) => {
        // Collects before listing, so that new studies are in the answer. The agent's state is
        // passed as a function and can be asked for at the moment it matters; a site without a
        // runtime counts as idle.
        await colher(realRoot, () => runtimes.get(projectId)?.trabalhando ?? false)
        return listar(dirname(realRoot))
      }),
    ESTUDIO_HTML: async ({ projectId, id }) => ({ html: await lerHtml(await pastaDe(projectId), id) }),
    ESTUDIO_DESCARTAR: async ({ projectId, id }) => ({ ok: await remover(await pastaDe(projectId), id) }),
    ESTUDIO_SERVIR: async ({ projectId }) => ({
      porta: await servirEstudos(projectId, await pastaDe(projectId)),
    }),

    ESTUDIO_APLICAR: async ({ projectId, id, nome }) => {
      const estudo = await lerParaUsar(await pastaDe(projectId), id)
      if (!estudo.ok) return estudo
      // A study without a title goes by its id, both in the history and in the ledger.
      const titulo = tituloDoEstudo(estudo.html) || id
      const posto = await porNaPagina(projectId, estudo.html, nome, `estúdio: ${titulo}`)
      if (posto.ok)
        runtimes
          .get(projectId)
          ?.ledger.anotar('criou', `${posto.pagina} (variação “${titulo}” do Estúdio)`, 'normal')
      return posto
    },
    ESTUDIO_VIRAR_SITE: async pedido => (await import('./siteDeEstudo')).siteDeEstudo(deps, pedido),

    ESTUDIO_MODELOS: () => guardados.listar(),
    ESTUDIO_SALVAR_MODELO: async ({ projectId, id, nome = '' }) => {
      // Reads the study the same way as applying it does, and passes a refusal on as it is.
      const estudo = await lerParaUsar(await pastaDe(projectId), id)
      return estudo.ok ? guardados.guardar(estudo.html, nome) : estudo
    },
    // A model is found by its id alone, whichever site it came from; `projectId` says where it
    // goes. From there it takes the same path as a study, with its own wording in the history.
    ESTUDIO_USAR_MODELO: async ({ projectId, id, nome }) => {
      const html = await guardados.ler(id)
      return html
        ? porNaPagina(projectId, html, nome, `modelo do estúdio: ${tituloDoEstudo(html) || id}`)
        : recusa('não achei este modelo')
    },
    ESTUDIO_REMOVER_MODELO: async ({ id }) => ({ ok: await guardados.remover(id) }),
  } satisfies Partial<Atendentes>
}
