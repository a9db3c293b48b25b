import type { Atendentes } from '../../shared/contrato'
import type { FerramentaDeConexao } from '../../shared/registros/conexoes'
import { listarBaixadas } from '../conexoes/baixadas'
import { lerUrl } from '../security/windows/enderecos'
import type { HandlerDeps } from './deps'

/** What a connector's own address shows, when it is one for the web. Two connectors at one address are one page. */
async function listar(): Promise<FerramentaDeConexao[]> {
  const achadas = new Map<string, FerramentaDeConexao>()
  for (const { id, nome, titulo, url, logoUrl } of await listarBaixadas()) {
    const endereco = lerUrl(url ?? '')
    if (endereco?.protocol !== 'https:' || endereco.username || endereco.password) continue
    const { href } = endereco
    if (!achadas.has(href)) achadas.set(href, { id, nome, titulo, url: href, logoUrl, fonte: 'servidor' })
  }
  return [...achadas.values()]
}

export const ferramentas = ({ preview, ferramenta, ensureFerramenta }: HandlerDeps) =>
  ({
    FERRAMENTAS_LISTAR: listar,

    FERRAMENTAS_ABRIR: async ({ id, bounds }) => {
      const achada = (await listar()).find(ferramenta => ferramenta.id === id)
      if (!achada) return { ok: false, motivo: 'essa ferramenta não está instalada' }
      preview()?.hide()
      try {
        await ensureFerramenta().abrir(achada.url, bounds)
        return { ok: true, url: achada.url }
      } catch (erro) {
        return { ok: false, motivo: Object(erro).message || 'não deu para abrir' }
      }
    },

    FERRAMENTAS_FECHAR: () => {
      ferramenta()?.esconder()
      return { ok: true }
    },
    FERRAMENTAS_BOUNDS: lugar => ferramenta()?.setBounds(lugar),
  }) satisfies Partial<Atendentes>
