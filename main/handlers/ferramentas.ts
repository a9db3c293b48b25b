import type { Rectangle } from 'electron'
import type { Atendentes } from '../../shared/contrato'
import type { FerramentaDeConexao } from '../../shared/registros/conexoes'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import { lerUrl } from '../base/security/windows/enderecos'
import { listarBaixadas } from '../claude/conexoes/baixadas'
import type { HandlerDeps } from './deps'

/**
 * The connectors' own addresses, as far as they are for the web. Two connectors at one address are one page.
 */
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

/** Shows a page from outside in the place of the site, for which there is no room meanwhile. */
export async function abrirDeFora(
  { preview, ensureFerramenta }: HandlerDeps,
  url: string,
  bounds: Rectangle,
): Promise<Resultado<{ url: string }>> {
  preview()?.hide()
  try {
    await ensureFerramenta().abrir(url, bounds)
    return { ok: true, url }
  } catch (erro) {
    return recusa(Object(erro).message || 'não deu para abrir')
  }
}

export const ferramentas = (deps: HandlerDeps) =>
  ({
    FERRAMENTAS_LISTAR: listar,

    FERRAMENTAS_ABRIR: async ({ id, bounds }) => {
      const achada = (await listar()).find(ferramenta => ferramenta.id === id)
      return achada ? abrirDeFora(deps, achada.url, bounds) : recusa('essa ferramenta não está instalada')
    },

    FERRAMENTAS_FECHAR: () => {
      deps.ferramenta()?.esconder()
      return { ok: true }
    },
    FERRAMENTAS_BOUNDS: lugar => deps.ferramenta()?.setBounds(lugar),
  }) satisfies Partial<Atendentes>
