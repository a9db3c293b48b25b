import { join } from 'node:path'
import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../eventos'
import { essenciaisDaCopia } from '../projetos/pastas'
import { abrirRevisao, comentariosParaPrompt, type SessaoDeRevisao } from '../revisao/revisao'
import { urlDoDevServer } from '../servidor/servidores'
import type { HandlerDeps } from './deps'

export const revisao = ({ manifest, runtimes, mainWindow }: HandlerDeps) => {
  /** The newest link of each site, also when its time is up. */
  const sessoes = new Map<string, SessaoDeRevisao>()
  const encerrar = (projectId: string) => {
    sessoes.get(projectId)?.parar()
    sessoes.delete(projectId)
  }

  return {
    REVISAO_ABRIR: async ({ projectId, minutos }) => {
      const { realRoot } = await manifest.verify(projectId)
      const alvoUrl = () => urlDoDevServer(projectId)
      if (!alvoUrl()) return { ok: false, motivo: 'rode o preview antes de gerar o link' }
      encerrar(projectId)
      const sessao = await abrirRevisao({
        alvoUrl,
        arquivo: join(essenciaisDaCopia(realRoot), 'comentarios.json'),
        minutos,
        onComentario: comentario => enviar(mainWindow(), 'REVISAO_COMENTARIO', comentario),
        onAviso: aviso => runtimes.get(projectId)?.ledger.anotar('conectou', aviso, 'warn'),
      })
      // Of two that were asked for at once, the first one to be up would go on with nobody to end it.
      encerrar(projectId)
      sessoes.set(projectId, sessao)
      return { ok: true, url: sessao.url, expiraEm: sessao.expiraEm }
    },

    REVISAO_PARAR: ({ projectId }) => encerrar(projectId),

    REVISAO_COMENTARIOS: ({ projectId }) => {
      const comentarios = sessoes.get(projectId)?.comentarios() ?? []
      return { comentarios, prompt: comentariosParaPrompt(comentarios) }
    },
  } satisfies Partial<Atendentes>
}
