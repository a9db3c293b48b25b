/*
 * Answers the page's requests about a project's review link: opening it, ending it, listing its
 * comments and marking them as handled. Comments are reached through sites.olhar with
 * comentariosDe in each case, whether or not a link is open. While one is open, a new comment goes
 * to the window as an event and a notice goes to the project's ledger.
 */
import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../base/eventos'
import { loopbackOrigin } from '../base/security/windows/enderecos'
import { comentariosParaPrompt } from '../site/revisao/comentarios'
import { comentariosDe } from '../site/revisao/guardados'
import { abrirLink, encerrarLink, linkDe } from '../site/revisao/links'
import { portaDoSite } from '../site/servidor/servidores'
import type { HandlerDeps } from './deps'

export const revisao = ({ sites, runtimes, mainWindow }: HandlerDeps) =>
  ({
    REVISAO_ABRIR: async ({ projectId, minutos }) => {
      // A function, not a value: the port is looked up at each call, so the link can follow a
      // preview that changes port.
      const alvoUrl = () => {
        const porta = portaDoSite(projectId)
        return porta ? loopbackOrigin(porta) : null
      }
      if (!alvoUrl()) return { ok: false, motivo: 'rode o preview antes de gerar o link' }
      const { url, expiraEm } = await abrirLink(projectId, {
        alvoUrl,
        comentarios: await sites.olhar(projectId, comentariosDe),
        minutos,
        onComentario: comentario => enviar(mainWindow(), 'REVISAO_COMENTARIO', { ...comentario, projectId }),
        onAviso: aviso => runtimes.get(projectId)?.ledger.anotar('conectou', aviso, 'warn'),
      })
      return { ok: true, url, expiraEm }
    },

    REVISAO_PARAR: ({ projectId }) => encerrarLink(projectId),

    REVISAO_COMENTARIOS: async ({ projectId }) => {
      const sessao = linkDe(projectId)
      // A session can outlast its link, so the expiry is compared with the clock.
      const noAr = sessao && Date.parse(sessao.expiraEm) > Date.now()
      const comentarios = await (await sites.olhar(projectId, comentariosDe)).ler()
      return {
        link: noAr ? { url: sessao.url, expiraEm: sessao.expiraEm } : null,
        comentarios,
        prompt: comentariosParaPrompt(comentarios.filter(({ tratado }) => !tratado)),
      }
    },

    REVISAO_TRATAR: async ({ projectId, ids, tratado }) => {
      // Ids that match no comment change nothing, and tratado false puts a comment back in the
      // prompt.
      const mudados = new Set(ids)
      const comentarios = await sites.olhar(projectId, comentariosDe)
      await comentarios.mudar(atuais =>
        atuais.map(atual => (mudados.has(atual.id) ? { ...atual, tratado } : atual)),
      )
    },
  }) satisfies Partial<Atendentes>
