// Sites come into being here, are opened, handed out and forgotten. Pickers come first: no site waits while the person
// makes up their mind.
import { homedir } from 'node:os'
import { basename, dirname } from 'node:path'
import { type OpenDialogOptions, shell } from 'electron'
import type { Atendentes } from '../../shared/contrato'
import { IPC_ERROR, IpcError } from '../../shared/erros'
import { recusa } from '../../shared/registros/resultado'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { findEditor } from '../aplicativo/maquina/editor'
import { enviar } from '../base/eventos'
import { ALCANCE, initRepo, listCheckpoints, marcarChegada, rollback } from '../base/git/checkpoints'
import { desktopEnv } from '../base/processos/env'
import { runSafe } from '../base/processos/processos'
import { redact } from '../base/security/redact'
import { atualizarSkillsDoMivo } from '../claude/skills/ativas'
import { semear } from '../claude/skills/biblioteca'
import { espelharNoProjeto } from '../claude/skills/espelharNoSite'
import { conferirAberta, mostrarSite } from '../site/preview/pagina'
import { entrarEmCena, estaEmCena } from '../site/projetos/cena'
import { ArvoreGrandeDemais, copiarInteira, copiarParaTrabalho, motivoDaCopia } from '../site/projetos/copia'
import { exportarProjeto } from '../site/projetos/exportar'
import { acharSite } from '../site/projetos/importacao'
import { guardarLogo } from '../site/projetos/logos'
import { temTudoDaPessoa, toDisplayPath } from '../site/projetos/pastas'
import type { ProjectRecord } from '../site/projetos/projeto'
import { nascerProjeto, pastaNovaEmProjetos } from '../site/scaffold/nascimento'
import { reconhecer } from '../site/servidor/exame'
import { etapaDoSite, portaDoSite } from '../site/servidor/servidores'
import type { HandlerDeps } from './deps'
import { pararAgente } from './montagem'
import { escolher, ondeCriar } from './seletor'

/**
 * How long the editor's command may take to return, 15 seconds.
 */
const PRAZO_DO_EDITOR_MS = 15_000

/**
 * The keys are the values of `alvo`, by which `PROJECTS_ABRIR` picks its dialog.
 */
const PICKERS = {
  pasta: { title: 'escolha a pasta do site', properties: ['openDirectory'] },
  arquivo: {
    title: 'escolha a página do site',
    properties: ['openFile'],
    filters: [{ name: 'página', extensions: ['html', 'htm'] }],
  },
} satisfies Record<string, OpenDialogOptions>

/**
 * Handlers reach a site's files in three ways: looking at them or launching something on them goes
 * through `sites.olhar`, preparing and exporting take their turn with `sites.naVez`, and a
 * rollback uses `sites.mudar`. What a person may expect, such as a cancelled picker, mostly comes
 * back as a value; the rest is thrown.
 */
export const projects = (deps: HandlerDeps) => {
  const { manifest, sites, secrets, git, mainWindow, ensurePreview, runtimes } = deps

  // The common end of both ways to a new site. `extras` goes into the new record, and the caller
  // gets a summary rather than the record itself.
  const nascer = async (escolhida: string, nome: string, extras = {}) => {
    // Who chooses "Documents" for a new site means a new folder in there, not all that it holds.
    const destino = (await temTudoDaPessoa(escolhida)) ? await pastaNovaEmProjetos(manifest, nome) : escolhida
    return manifest.toSummary(await nascerProjeto({ manifest, git: await git() }, destino, nome, extras))
  }

  return {
    PROJECTS_LIST: () => manifest.list(),

    PROJECTS_ABRIR: async ({ alvo, nome, logo }) => {
      // Asked first, so that nobody picks a folder just to hear that the credential is missing.
      await exigeCredencial(secrets)
      if (!mainWindow()) return recusa('sem janela')
      const escolhido = await escolher(mainWindow(), PICKERS[alvo])
      if (!escolhido) return recusa('cancelado')
      try {
        // A chosen file settles both root and page: `/sites/loja/contato.html` gives the root
        // `/sites/loja`, the page `contato.html` and depth 0. In a chosen folder the page has to
        // be searched for, and may lie deeper.
        const pagina =
          alvo === 'arquivo'
            ? { raiz: dirname(escolhido), pagina: basename(escolhido), profundidade: 0 }
            : await acharSite(escolhido)
        // Ends before the logo is stored or the manifest is touched, so a folder without pages
        // leaves nothing behind.
        if (!pagina) return recusa('não achei nenhuma página HTML nesta pasta')

        const arquivoDoLogo = await guardarLogo(logo)
        // Spread into the record below, so without a logo the field is left out instead of
        // overwriting one with nothing.
        const doLogo = arquivoDoLogo ? { logo: arquivoDoLogo } : {}
        // When this finds a site for the chosen path, it takes on the new name and logo and is the
        // answer: no second copy is made.
        const antigo = await manifest.retomar(escolhido, { name: nome, ...doLogo })
        if (antigo) return { ok: true, projeto: await manifest.toSummary(antigo), profundidade: 0, raiz: '' }

        const achado = await reconhecer(pagina)
        // The site gets a copy of the folder found, and all later work is on `realRoot`. `entrada`
        // is kept just for a page with another name than the usual one: `contato.html` is stored,
        // `index.html` is not.
        const site = await manifest.registrarComCopia({
          origemRoot: achado.raiz,
          name: nome,
          copiar: copiarInteira,
          extras: {
            tipo: achado.tipo,
            ...doLogo,
            ...(achado.pagina !== 'index.html' && { entrada: achado.pagina }),
          },
        })
        const gitLocal = await git()
        // The arrival is marked on a history that exists, so a site without git, or whose
        // `initRepo` gives nothing, is opened without the mark.
        if (gitLocal && (await initRepo(gitLocal, site.realRoot)))
          await marcarChegada(gitLocal, site.realRoot)
        return {
          ok: true,
          projeto: await manifest.toSummary(site),
          profundidade: achado.profundidade,
          raiz: toDisplayPath(achado.raiz, homedir()),
        }
      } catch (erro) {
        // Errors that `motivoDaCopia` has words for become a refusal the person can read; others
        // go on to the caller.
        const motivo = motivoDaCopia(erro)
        if (!motivo) throw erro
        return recusa(motivo)
      }
    },

    // Null stands for a missing window as well as for a cancelled picker. With `onde` as `nova` no
    // picker opens, as the folder's place follows from the name.
    PROJECTS_PICK_FOLDER: async ({ nome, logo, onde }) => {
      if (!mainWindow()) return null
      const pasta =
        onde === 'nova'
          ? await pastaNovaEmProjetos(manifest, nome)
          : await escolher(mainWindow(), {
              title: PICKERS.pasta.title,
              properties: ['openDirectory', 'createDirectory'],
            })
      if (!pasta) return null
      // After the picker, so that cancelling stores no logo.
      const arquivoDoLogo = await guardarLogo(logo)
      return nascer(pasta, nome, { tipo: 'vite', ...(arquivoDoLogo && { logo: arquivoDoLogo }) })
    },

    PROJECTS_CREATE: async ({ name }) => {
      const pasta = await ondeCriar(mainWindow(), name)
      // Unlike `PROJECTS_PICK_FOLDER`, a missing folder is an error here, not null.
      if (!pasta) throw new IpcError(IPC_ERROR.E_INTERNAL)
      return nascer(pasta, name)
    },

    PROJECTS_PREPARAR: async ({ projectId }) => {
      // Read before `garantirCopia`, as it tells whether the record had an `origem` when the
      // person arrived.
      const migrou = !manifest.resolve(projectId).origem
      // Before the first wait, so that the check further down can tell whether the person has gone
      // to another site meanwhile.
      entrarEmCena(projectId)
      try {
        const site = await manifest.garantirCopia(projectId, copiarParaTrabalho)
        const gitLocal = await git()
        // Done outside the site's turn, as it doesn't take the site: other work on it needn't
        // wait. It comes before the mirroring into the site.
        await semear()
        await sites.naVez(projectId, async ({ realRoot }) => {
          // A site that was made while this machine had no git gets its history now.
          if (gitLocal) await initRepo(gitLocal, realRoot)
          await espelharNoProjeto(realRoot)
        })
        await atualizarSkillsDoMivo()
        await conferirAberta(site)
        // When the person comes back to a site, it may be running, or starting, as they left it. The page is
        // told so again, as it may have heard of another site meanwhile.
        const porta = portaDoSite(projectId)
        // The preparation took several waits. If another site is on stage by now, this one counts
        // as prepared but shows nothing over it.
        if (!estaEmCena(projectId)) return { ok: true, migrou }
        if (porta) void mostrarSite(ensurePreview(), site, porta).catch(() => {})
        else enviar(mainWindow(), 'DEV_ETAPA', etapaDoSite(projectId))
        return { ok: true, migrou }
      } catch (erro) {
        console.error(`[projects] preparar falhou: ${redact(erro)}`)
        // Failures are answered, not thrown. A tree that is too large gets its own sentence,
        // whatever `motivoDaCopia` has said of it.
        let motivo = motivoDaCopia(erro) ?? 'não consegui preparar a cópia de trabalho deste site'
        if (erro instanceof ArvoreGrandeDemais)
          motivo = 'esta pasta tem arquivos demais para o editor trabalhar em cópia'
        return { ok: false, migrou: false, motivo }
      }
    },

    PROJECTS_REMOVER: async ({ projectId }) => ({ ok: await sites.remover(projectId) }),

    PROJECTS_EXPORTAR: async ({ projectId }) => {
      if (!mainWindow()) return recusa('sem janela')
      const destino = await escolher(mainWindow(), {
        title: 'onde salvar os arquivos do site',
        properties: ['openDirectory', 'createDirectory'],
      })
      if (!destino) return recusa('cancelado')
      // The turn is taken after the picker has closed, and held until the export has ended.
      return sites.naVez(projectId, ({ realRoot }) => exportarProjeto(realRoot, destino))
    },

    PROJECTS_REVEAL: async ({ projectId }) => {
      // Nobody waits until a file manager has come up: that may take a while.
      await sites.olhar(projectId, ({ realRoot }) => void shell.openPath(realRoot))
    },

    PROJECTS_OPEN_IN_VSCODE: async ({ projectId }) => {
      const editor = await findEditor()
      if (!editor) return false
      const abrir = ({ realRoot }: ProjectRecord) =>
        runSafe({
          command: editor,
          args: ['.'],
          cwd: realRoot,
          env: desktopEnv(),
          timeoutMs: PRAZO_DO_EDITOR_MS,
        })
      // True means that the command ended with code 0; a missing editor and any other code both
      // give false.
      return (await sites.olhar(projectId, abrir)).code === 0
    },

    PROJECTS_CHECKPOINTS: async ({ projectId }) => {
      const gitLocal = await git()
      if (!gitLocal) return []
      // Puts what the person has changed by hand into the history first, so that the list has it
      // too.
      await sites.fechar(projectId)
      return sites.olhar(projectId, ({ realRoot }) => listCheckpoints(gitLocal, realRoot, ALCANCE))
    },

    // Resolves with nothing when it worked. No git, an agent at work and a failed return all give
    // the same `E_INTERNAL`.
    PROJECTS_ROLLBACK: async ({ projectId, sha }) => {
      const gitLocal = await git()
      if (!gitLocal) throw new IpcError(IPC_ERROR.E_INTERNAL)
      // The agent is looked at within the change, not when the request comes in, as it may have
      // begun to work while this waited.
      const voltou = await sites.mudar(projectId, async ({ realRoot }) => {
        // An agent at work would go on from files that are no longer there, and mix both states.
        if (runtimes.get(projectId)?.trabalhando) return false
        // Nor may the agent now be sent to work on the state that the person leaves.
        pararAgente(deps, projectId)
        // Files first, mirroring second: the other way round, the rollback would undo the
        // mirroring. If the mirroring fails, the rollback still counts as done.
        const feito = await rollback(gitLocal, realRoot, sha)
        // The first checkpoint still has the agent's settings, and perhaps skills, that came with the site.
        await espelharNoProjeto(realRoot).catch(() => {})
        return feito
      })
      if (!voltou) throw new IpcError(IPC_ERROR.E_INTERNAL)
    },
  } satisfies Partial<Atendentes>
}
