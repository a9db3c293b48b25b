// The library's tools for the agent, which run here, without a network. Its first answer waits until they are
// there, so what they need is loaded when they are first used.
import { createSdkMcpServer, type McpSdkServerConfigWithInstance, tool } from '@anthropic-ai/claude-agent-sdk'
import { string } from 'zod'
import { simples } from '../../../shared/letras'
import { LICENCAS, type Licenca } from '../../../shared/licencas'
import type { Mudanca } from '../../../shared/mudancas'
import type { Resultado } from '../../../shared/registros/resultado'
import { SERVIDOR_EMBUTIDO } from '../../claude/conexoes/catalogo'
import type { ProjectRecord } from '../../site/projetos/projeto'
import type { AssetEmbutido } from './blocos'
import { kitParaPrompt } from './kitParaPrompt'
import { kits, salvos } from './kitsEBlocos'

/**
 * The module is loaded by the first call. Later calls get the same one again, so each tool can ask
 * for it without loading it twice.
 */
const blocos = () => import('./blocos')
const insercao = () => import('./inserir')

/**
 * The most pieces that one search shows, the first ones in the order in which buscarAssets gives
 * them.
 */
const MAX_ACHADOS = 20

/** A tool answers in words, also when something doesn't work out. */
const dizer = (text: string) => ({ content: [{ type: 'text' as const, text }] })

/**
 * Three lines for a piece, the first beginning with the id that inserir_componente wants back. The
 * warning about client sites is added only where the licence doesn't allow them, so the agent can
 * choose another piece before it tries to insert this one.
 */
function apresentar({ id, nome, tipo, tags }: AssetEmbutido, licenca: Licenca): string {
  const { nome: daLicenca, livreParaCliente } = licenca
  const aviso = livreParaCliente ? '' : ' — NÃO livre para site de cliente'
  return `${id} — ${nome} (${tipo})\n  tags: ${tags.join(', ')}\n  licença: ${daLicenca}${aviso}`
}

/**
 * Each agent needs a server of its own: of two that share one, one is left without its tools. `mudar` makes a
 * change to the site, which the history calls by what was done and the name of what came.
 */
export const servidorDaBiblioteca = (
  site: ProjectRecord,
  mudar: <T extends Resultado>(inserir: () => Promise<T>, feito: Mudanca, nome: string) => Promise<T>,
): McpSdkServerConfigWithInstance =>
  createSdkMcpServer({
    name: SERVIDOR_EMBUTIDO,
    version: '1.0.0',
    // Otherwise the agent would have to search for these tools first, which costs a round and mostly doesn't
    // happen.
    alwaysLoad: true,
    tools: [
      tool(
        'buscar_componente',
        'Busca componentes, animações e efeitos no acervo local do Mivo. Funciona sem rede e sem chave. Devolve id, descrição e a licença de cada um.',
        { termo: string().max(80).describe('o que procurar; vazio lista tudo') },
        async ({ termo }) => {
          const { buscarAssets } = await blocos()
          const achados = buscarAssets(termo).slice(0, MAX_ACHADOS)
          const linhas = achados.map(bloco => apresentar(bloco, LICENCAS[bloco.licenca]))
          // A piece takes several lines, so an empty line parts it from the next. Without any
          // pieces the joined text is empty, and the sentence takes its place.
          return dizer(linhas.join('\n\n') || 'nada no acervo para esse termo')
        },
      ),
      tool(
        'inserir_componente',
        'Insere um componente do acervo na página do projeto, com o CSS dele. Use depois de buscar_componente.',
        { id: string().max(60).describe('id devolvido por buscar_componente') },
        async ({ id }) => {
          const { acharAsset } = await blocos()
          const bloco = acharAsset(id)
          if (!bloco) return dizer(`não existe componente com id ${id}`)
          const { nome, livreParaCliente, nota } = LICENCAS[bloco.licenca]
          // The agent may send any id, also of a piece whose warning it has passed over. This has
          // to stand before `mudar`, so that a refusal changes nothing in the site and leaves
          // nothing in the history.
          if (!livreParaCliente)
            return dizer(`${bloco.nome} está sob ${nome} e não é livre para site de cliente. ${nota}`)
          const { inserirEmbutido } = await insercao()
          // The insertion is handed over as a function and not started here, so that `mudar`
          // decides when it runs. Its result comes back as it is, with `motivo` or `faltam`.
          const posto = await mudar(() => inserirEmbutido(site, bloco), 'peça inserida', bloco.nome)
          if (!posto.ok) return dizer(`não deu: ${posto.motivo}`)
          // The piece is in the page by now, even if something is missing. With "número do
          // WhatsApp" in `faltam`, the answer goes on with what to ask the person for and where to
          // put it.
          const falta = posto.faltam.length
            ? `. falta preencher: ${posto.faltam.join(', ')}. peça à pessoa e ponha no lugar de cada <mark>, com o href do link`
            : ''
          return dizer(`${bloco.nome} inserido na página${falta}`)
        },
      ),
      tool(
        'brand_kit',
        'Devolve a identidade visual salva de um cliente: cores, tipografia e tom de voz. Use ANTES de escolher cor ou fonte quando o site for para um cliente que já tem identidade.',
        { cliente: string().max(60).describe('nome ou id do cliente; vazio lista os kits') },
        async ({ cliente }) => {
          // Read anew at each call, so a kit that was stored during the conversation is found.
          const todos = await kits.listar()
          if (!todos.length) return dizer('nenhum brand kit salvo ainda')
          const nomes = todos.map(kit => kit.cliente).join(', ')
          const procurado = simples(cliente.trim())
          // Has to come before the search: every name includes an empty text, so a blank name
          // would bring the first kit instead of the list.
          if (!procurado) return dizer(`kits salvos: ${nomes}`)
          // An exact id wins over a part of a name. For "joao", a kit with that id is taken even
          // if an earlier client is called "Padaria São João".
          const kit =
            todos.find(({ id }) => id === procurado) ??
            todos.find(kit => simples(kit.cliente).includes(procurado))
          // When nothing fits, the answer repeats the name as the agent wrote it and lists the
          // clients there are, so it can try again without another call for the list.
          return dizer(kit ? kitParaPrompt(kit) : `não achei kit de "${cliente}". salvos: ${nomes}`)
        },
      ),
      tool(
        'blocos_salvos',
        'Lista as seções que a pessoa salvou de outros projetos para reusar.',
        {},
        async () => {
          const linhas = (await salvos.listar()).map(
            ({ id, nome, origem }) => `${id} — ${nome} (de ${origem})`,
          )
          return dizer(linhas.join('\n') || 'nenhum bloco salvo ainda')
        },
      ),
      tool(
        'inserir_bloco',
        'Insere na página um bloco salvo. Use depois de blocos_salvos.',
        { id: string().max(60) },
        async ({ id }) => {
          // The id has to be exactly as blocos_salvos gave it. An unknown one ends here, before
          // anything is loaded or changed.
          const bloco = (await salvos.listar()).find(bloco => bloco.id === id)
          if (!bloco) return dizer(`não existe bloco com id ${id}`)
          // Neither module needs the other to be loaded first, so they are fetched together.
          const [{ inserirSalvo }, { pedidoPara }] = await Promise.all([insercao(), import('./secaoSalva')])
          const posto = await mudar(() => inserirSalvo(site, bloco), 'bloco inserido', bloco.nome)
          if (!posto.ok) return dizer(`não deu: ${posto.motivo}`)
          const pedido = pedidoPara(bloco.nome, posto.faltam)
          // `pedido` is empty when nothing is left to ask for, and then the answer ends after
          // "inserido".
          return dizer(`bloco ${bloco.nome} inserido${pedido && `. ${pedido}`}`)
        },
      ),
    ],
  })
