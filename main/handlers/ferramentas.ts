/*
 * Lists the web pages behind the added connectors and shows one of them in place of the site's
 * preview. A listing is worked out anew for each request and keeps one entry per https address.
 * Opening looks the id up in such a listing, so the page sends only an id and bounds and the
 * address comes from here. Closing and moving act on the view if there is one.
 */
import type { Rectangle } from 'electron'
import type { Atendentes } from '../../shared/contrato'
import type { FerramentaDeConexao } from '../../shared/registros/conexoes'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import { lerUrl } from '../base/security/windows/enderecos'
import { listarBaixadas } from '../claude/conexoes/baixadas'
import { temPagina } from '../claude/conexoes/remotas'
import type { HandlerDeps } from './deps'

/**
 * A missing address, a protocol other than https, or a user name or password in the address gives
 * null.
 */
function comoPagina(url: string | null = null): string | null {
  const endereco = lerUrl(url ?? '')
  return endereco?.protocol === 'https:' && !endereco.username && !endereco.password ? endereco.href : null
}

/** The pages of the services behind the added connectors, or else these connectors' own. Two at one address are one page. */
async function listar(): Promise<FerramentaDeConexao[]> {
  const achadas = new Map<string, FerramentaDeConexao>()
  for (const { id, nome, titulo, url, site, logoUrl } of await listarBaixadas()) {
    const servidor = comoPagina(url)
    // Without a usable server address the connector is left out, even if it names a site.
    if (!servidor) continue
    const painel = comoPagina(site)
    const href = painel ?? servidor
    const fonte = painel ? 'painel' : 'servidor'
    // The first connector at an address wins, and the id of a later one isn't found on opening.
    if (!achadas.has(href)) achadas.set(href, { id, nome, titulo, url: href, logoUrl, fonte })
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
    // Object() lets even a thrown null be read; a thrown string has no message and gets the
    // default text.
    return recusa(Object(erro).message || 'não deu para abrir')
  }
}

export const ferramentas = (deps: HandlerDeps) =>
  ({
    FERRAMENTAS_LISTAR: listar,

    FERRAMENTAS_ABRIR: async ({ id, bounds }) => {
      const achada = (await listar()).find(ferramenta => ferramenta.id === id)
      if (!achada) return recusa('essa ferramenta não está instalada')
      // Only a server's own address is checked for a page; a panel is opened directly.
      if (achada.fonte === 'servidor' && !(await temPagina(achada.url)))
        return recusa('esta conexão não tem uma tela: no endereço dela só os programas se entendem')
      return abrirDeFora(deps, achada.url, bounds)
    },

    FERRAMENTAS_FECHAR: () => {
      deps.ferramenta()?.esconder()
      return { ok: true }
    },
    FERRAMENTAS_BOUNDS: lugar => deps.ferramenta()?.setBounds(lugar),
  }) satisfies Partial<Atendentes>
