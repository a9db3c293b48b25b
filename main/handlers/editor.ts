// The requests of the editor's column. `sites.editar` gives a change its turn, shows it in the preview and puts it into the
// history; `editarPagina` carries it into the file. What is done in the site itself comes by `preview/ouvirPagina.ts`.
import type { Atendentes } from '../../shared/contrato'
import type { Mudanca } from '../../shared/mudancas'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import type { Retrato } from '../site/editor/arquivoDaPagina'
import type { Rotulo } from '../site/editor/edicoes'
import type { Alvo } from '../site/editor/rotulos'
import { aspectoDe, doAtributo, OPERACOES } from '../site/editor/rotulosDaColuna'
import type { Edicao } from '../site/editor/trocas'
import { esperarDigitado, paginaEditavel, projetoDoPreview } from '../site/preview/edicao'
import { paginaAtual } from '../site/preview/pagina'
import type { ProjectRecord } from '../site/projetos/projeto'
import { enderecoDe } from '../site/servidor/plano'
import type { HandlerDeps } from './deps'

type Editor = typeof import('../site/editor/editor')
const carregar = (): Promise<Editor> => import('../site/editor/editor')

const OUTRA_PAGINA = 'você abriu outra página — escolha nela o que quer mudar'

/**
 * Reads the page that a request's addresses refer to: as the column was shown it, or else as it is by now.
 */
type LerRetrato = () => Promise<Resultado<{ retrato: Retrato }>>

export const editor = ({ sites, preview }: HandlerDeps) => {
  /** The page as the editor's column was last shown it. */
  let daColuna: { projectId: string; retrato: Retrato } | undefined
  let leituras = 0
  let lida = 0

  /**
   * Shows the column the page as it is now. When a later reading has answered first, this one no longer
   * counts, neither here nor in the column.
   */
  async function mostrar(projectId: string): Promise<Retrato | undefined> {
    const leitura = ++leituras
    await esperarDigitado(preview())
    const lido = await sites.olhar(projectId, async site => {
      const editavel = await paginaEditavel(site)
      return editavel.ok ? (await carregar()).retratar(site.realRoot, editavel.pagina) : editavel
    })
    const retrato = lido.ok ? lido.retrato : undefined
    if (leitura > lida) {
      lida = leitura
      daColuna = retrato && { projectId, retrato }
    }
    return retrato
  }

  /**
   * The page that the column shows, which is there only as long as the site is being edited. To be noted before
   * anything is waited for, as it may show another one afterwards.
   */
  const mostradaAgora = (projectId: string): Retrato | undefined =>
    projetoDoPreview() === projectId && daColuna?.projectId === projectId ? daColuna.retrato : undefined

  async function paginaDoPedido(
    site: ProjectRecord,
    mostrada: Retrato | undefined,
  ): Promise<Resultado<{ lerRetrato: LerRetrato }>> {
    const editavel = await paginaEditavel(site)
    if (!editavel.ok) return editavel
    const { pagina } = editavel
    if (mostrada && mostrada.pagina !== pagina) return recusa(OUTRA_PAGINA)
    const lerRetrato: LerRetrato = async () =>
      mostrada ? { ok: true, retrato: mostrada } : (await carregar()).retratar(site.realRoot, pagina)
    return { ok: true, lerRetrato }
  }

  /** Looks at the page; answers `senao` when it can't be read. */
  async function ver<T>(
    projectId: string,
    senao: T,
    olhar: (editor: Editor, html: string, site: ProjectRecord) => T | Promise<T>,
  ): Promise<T> {
    const mostrada = mostradaAgora(projectId)
    return sites.olhar(projectId, async site => {
      const pedida = await paginaDoPedido(site, mostrada)
      const lido = pedida.ok ? await pedida.lerRetrato() : pedida
      return lido.ok ? olhar(await carregar(), lido.retrato.html, site) : senao
    })
  }

  /** A change by hand. The history, the preview and its edit mode follow it by themselves. */
  async function mudar<T>(
    projectId: string,
    rotulo: Rotulo,
    editar: (editor: Editor, site: ProjectRecord, lerRetrato: LerRetrato) => Promise<Resultado<T>>,
  ): Promise<Resultado<T>> {
    const mostrada = mostradaAgora(projectId)
    const pedida = await sites.olhar(projectId, site => paginaDoPedido(site, mostrada))
    if (!pedida.ok) return pedida
    const editor = await carregar()
    return sites.editar(projectId, rotulo, site => editar(editor, site, pedida.lerRetrato))
  }

  const mudarPaginaEFolhas = (
    projectId: string,
    feito: Mudanca,
    alvo: Alvo,
    editar: (editor: Editor, site: ProjectRecord, retrato: Retrato) => Promise<Resultado>,
  ): Promise<Resultado> => {
    let rotulo: string = feito
    return mudar(
      projectId,
      () => rotulo,
      async (editor, site, lerRetrato) => {
        const lido = await lerRetrato()
        if (!lido.ok) return lido
        rotulo = editor.nomear(feito, alvo, lido.retrato.html)
        return editar(editor, site, lido.retrato)
      },
    )
  }

  const mudarPagina = (
    projectId: string,
    feito: Mudanca,
    alvo: Alvo,
    mudanca: (editor: Editor, html: string) => Edicao,
  ): Promise<Resultado> =>
    mudarPaginaEFolhas(projectId, feito, alvo, (editor, { realRoot }, retrato) =>
      editor.editarPagina(realRoot, retrato, html => mudanca(editor, html)),
    )

  /** `por` puts the block's markup into the page; `dentro` says that it becomes a part of a section. */
  async function inserir(
    projectId: string,
    blocoId: string,
    dentro: boolean,
    por: (editor: Editor, html: string, markup: string) => Edicao,
  ): Promise<Resultado> {
    const bloco = (await carregar()).acharBloco(blocoId)
    if (!bloco) return recusa('bloco desconhecido')
    return mudarPaginaEFolhas(projectId, 'bloco inserido', bloco.nome, async (editor, site, retrato) => {
      const raiz = await enderecoDe(site, retrato.pagina, '')
      const contatos = await editor.contatosDoSite(site)
      const posto = await editor.editarPagina(site.realRoot, retrato, html =>
        por(editor, html, editor.markupPara(bloco, html, raiz, dentro, contatos)),
      )
      if (posto.ok) {
        await editor.garantirCssDosBlocos(site, retrato)
        await editor.garantirFotosDoBloco(site, bloco)
      }
      return posto
    })
  }

  return {
    EDITOR_SECOES: ({ projectId }) =>
      ver(projectId, [], (editor, html) =>
        editor.acharSecoes(html).map(({ rotulo, tag }, indice) => ({ indice, rotulo, tag })),
      ),
    EDITOR_BLOCOS: async () => (await carregar()).BLOCOS.map(({ id, nome, icone }) => ({ id, nome, icone })),
    EDITOR_SECAO: ({ projectId, op, de = -1, para = -1, indice = null, blocoId = '' }) => {
      switch (op) {
        case 'mover':
          return mudarPagina(projectId, 'seção movida', de, (editor, html) =>
            editor.moverSecao(html, de, para),
          )
        case 'duplicar':
          return mudarPagina(projectId, 'seção duplicada', indice ?? -1, (editor, html) =>
            editor.duplicarSecao(html, indice ?? -1),
          )
        case 'remover':
          return mudarPagina(projectId, 'seção removida', indice ?? -1, (editor, html) =>
            editor.removerSecao(html, indice ?? -1),
          )
        case 'inserir':
          return inserir(projectId, blocoId, false, (editor, html, markup) =>
            editor.inserirSecao(html, markup, indice),
          )
      }
    },
    EDITOR_TEXTO: ({ projectId, antigo, novo }) =>
      mudarPagina(projectId, 'texto alterado', novo || antigo, (editor, html) =>
        editor.trocarTexto(html, antigo, novo),
      ),
    EDITOR_ESTILO: ({ projectId, ...mudanca }) =>
      mudar(projectId, `estilo alterado: ${aspectoDe(mudanca.prop)}`, (editor, { realRoot }) =>
        editor.editarEstilo(realRoot, mudanca),
      ),

    EDITOR_ELEMENTOS: ({ projectId, secao }) =>
      ver(projectId, [], (editor, html) => editor.listarElementos(html, secao)),
    EDITOR_MOVER_ELEMENTO: ({ projectId, secao, de, para }) =>
      mudarPagina(projectId, 'elemento movido', { secao, caminho: [] }, (editor, html) =>
        editor.moverElemento(html, secao, de, para),
      ),
    EDITOR_REMOVER_ELEMENTO: ({ projectId, secao, indice }) =>
      mudarPagina(projectId, 'elemento removido', { secao, caminho: [] }, (editor, html) =>
        editor.removerElemento(html, secao, indice),
      ),
    EDITOR_INSERIR_ELEMENTO: ({ projectId, secao, blocoId, depoisDe }) =>
      inserir(projectId, blocoId, true, (editor, html, markup) =>
        editor.inserirElemento(html, secao, markup, depoisDe),
      ),
    EDITOR_TEXTO_DO_ELEMENTO: ({ projectId, secao, indice, texto }) =>
      mudarPagina(projectId, 'texto alterado', { secao, caminho: [], dito: texto }, (editor, html) =>
        editor.editarTextoDoElemento(html, secao, indice, texto),
      ),
    EDITOR_ATRIBUTO: ({ projectId, secao, indice, nome, valor }) =>
      mudarPagina(projectId, ...doAtributo(nome, valor, { secao, caminho: [] }), (editor, html) =>
        editor.editarAtributo(html, secao, indice, nome, valor),
      ),

    EDITOR_ARVORE: async ({ projectId }) => {
      const retrato = await mostrar(projectId)
      return retrato ? (await carregar()).arvoreDaPagina(retrato.html) : []
    },
    /** Reads the element that is chosen in the column, and has the preview mark it. */
    EDITOR_NO: async ({ projectId, secao, caminho }) => {
      const onde = secao === null ? null : { secao, caminho }
      if (projetoDoPreview() === projectId) preview()?.escolher(onde)
      return (
        onde && ver(projectId, null, (editor, html, { realRoot }) => editor.noDaPagina(realRoot, html, onde))
      )
    },
    EDITOR_TEXTO_NO: async ({ projectId, texto, ...onde }) => {
      let antes = ''
      const feito = await mudarPagina(
        projectId,
        'texto alterado',
        { ...onde, dito: texto },
        (editor, html) => {
          antes = editor.lerNo(html, onde)?.texto ?? ''
          return editor.editarTextoNo(html, onde, texto)
        },
      )
      if (feito.ok && projetoDoPreview() === projectId) preview()?.escrever({ onde, antes, texto })
      return feito
    },
    EDITOR_ATRIBUTO_NO: ({ projectId, nome, valor, junto, ...onde }) =>
      mudarPagina(projectId, ...doAtributo(nome, valor, onde), (editor, html) =>
        editor.editarAtributosNo(html, onde, { [nome]: valor, ...junto }),
      ),
    EDITOR_OP_NO: ({ projectId, op, delta, ...onde }) =>
      mudarPagina(projectId, OPERACOES[op], onde, (editor, html) => {
        switch (op) {
          case 'mover':
            return editor.moverNo(html, onde, delta)
          case 'duplicar':
            return editor.duplicarNo(html, onde)
          case 'remover':
            return editor.removerNo(html, onde)
        }
      }),
    EDITOR_ESTILO_NO: ({ projectId, props, ...onde }) => {
      // Of what changes together the last tells best: a picture is aligned by its `display` and two margins.
      const alvo = { ...onde, parte: aspectoDe(Object.keys(props).at(-1)) }
      return mudarPaginaEFolhas(projectId, 'estilo alterado', alvo, (editor, site, retrato) =>
        editor.estiloNoArquivo(site, retrato, onde, props),
      )
    },
    EDITOR_IMAGEM: async ({ projectId, src }) => {
      const { imagemDoProjeto } = await carregar()
      return sites.olhar(projectId, site => imagemDoProjeto(site.realRoot, paginaAtual(site), src))
    },
  } satisfies Partial<Atendentes>
}
