import { join } from 'node:path'
import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../eventos'
import { essenciaisDaCopia } from '../projetos/pastas'
import { comentariosParaPrompt } from '../revisao/comentarios'
import { abrirLink, encerrarLink, linkDe } from '../revisao/links'
import { urlDoDevServer } from '../servidor/servidores'
import type { HandlerDeps } from './deps'

export const revisao = ({ manifest, runtimes, mainWindow }: HandlerDeps) =>
  ({
    REVISAO_ABRIR: async ({ projectId, minutos }) => {
      const { realRoot } = await manifest.verify(projectId)
      const alvoUrl = () => urlDoDevServer(projectId)
      if (!alvoUrl()) return { ok: false, motivo: 'rode o preview antes de gerar o link' }
      const { url, expiraEm } = await abrirLink(projectId, {
        alvoUrl,
        arquivo: join(essenciaisDaCopia(realRoot), 'comentarios.json'),
        minutos,
        onComentario: comentario => enviar(mainWindow(), 'REVISAO_COMENTARIO', comentario),
        onAviso: aviso => runtimes.get(projectId)?.ledger.anotar('conectou', aviso, 'warn'),
      })
      return { ok: true, url, expiraEm }
    },

    REVISAO_PARAR: ({ projectId }) => encerrarLink(projectId),

    REVISAO_COMENTARIOS: ({ projectId }) => {
      const comentarios = linkDe(projectId)?.comentarios() ?? []
      return { comentarios, prompt: comentariosParaPrompt(comentarios) }
    },
  }) satisfies Partial<Atendentes>
