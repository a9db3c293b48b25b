import type { Atendentes } from '../../shared/contrato'
import type { Resultado } from '../../shared/registros/resultado'
import type { Retrato } from '../editor/arquivo'
import type { Edicao } from '../editor/trocas'
import { paginaEditavel } from '../preview/edicao'
import { naFilaDoSite } from '../projetos/fila'
import type { ProjectRecord } from '../projetos/projeto'
import type { HandlerDeps } from './deps'

type Editor = typeof import('../editor/editor')
const carregar = (): Promise<Editor> => import('../editor/editor')

export const editor = ({ manifest, edicoes, preview }: HandlerDeps) => {
  /** The page as the editor's column was last shown it. */
  let daColuna: { projectId: string; retrato: Retrato } | undefined

  /** The column's addresses count in the page that it was shown, as long as that one is open. */
  async function retratoPara(site: ProjectRecord): Promise<Resultado<{ retrato: Retrato }>> {
    const editavel = await paginaEditavel(site)
    if (!editavel.ok) return editavel
    if (daColuna?.projectId === site.id && daColuna.retrato.pagina === editavel.pagina)
      return { ok: true, retrato: daColuna.retrato }
    return (await carregar()).retratar(site.realRoot, editavel.pagina)
  }

  /** Answers `senao` for a page that can't be read. */
  async function ver<T>(
    projectId: string,
    senao: T,
    olhar: (editor: Editor, retrato: Retrato, site: ProjectRecord) => T | Promise<T>,
  ): Promise<T> {
    const site = await manifest.verify(projectId)
    const lido = await retratoPara(site)
    return lido.ok ? olhar(await carregar(), lido.retrato, site) : senao
  }

  /** A change by hand: it has a point of its own in the history, and the preview shows it. */
  async function mudar<T>(
    projectId: string,
    rotulo: string,
    editar: (editor: Editor, site: ProjectRecord, retrato: Retrato) => Promise<Resultado<T>>,
  ): Promise<Resultado<T>> {
    const site = await manifest.verify(projectId)
    await edicoes.fechar(projectId)
    const feita = await edicoes.anotar(
      site,
      rotulo,
      naFilaDoSite(site, async () => {
        const lido = await retratoPara(site)
        return lido.ok ? editar(await carregar(), site, lido.retrato) : lido
      }),
    )
    void edicoes.fechar(projectId)
    if (feita.ok) preview()?.reload()
    return feita
  }

  const mudarPagina = (
    projectId: string,
    rotulo: string,
    mudanca: (editor: Editor, html: string) => Edicao,
  ): Promise<Resultado> =>
    mudar(projectId, rotulo, (editor, { realRoot }, retrato) =>
      editor.editarPagina(realRoot, retrato, html => mudanca(editor, html)),
    )

  /** `por` puts the block's markup into the page; `dentro` says that it goes into a section and is none itself. */
  async function inserir(
    projectId: string,
    blocoId: string,
    dentro: boolean,
    por: (editor: Editor, html: string, markup: string) => Edicao,
  ): Promise<Resultado> {
    const bloco = (await carregar()).acharBloco(blocoId)
    if (!bloco) return { ok: false, motivo: 'bloco desconhecido' }
    return mudar(projectId, 'bloco inserido', async (editor, site, retrato) => {
      const posto = await editor.editarPagina(site.realRoot, retrato, html =>
        por(editor, html, editor.markupPara(bloco, html, dentro)),
      )
      if (posto.ok) {
        await editor.garantirCssDosBlocos(site.realRoot, retrato)
        await editor.garantirFotosDoBloco(site, bloco)
      }
      return posto
    })
  }

  return {
    EDITOR_SECOES: ({ projectId }) =>
      ver(projectId, [], (editor, { html }) =>
        editor.acharSecoes(html).map(({ rotulo, tag }, indice) => ({ indice, rotulo, tag })),
      ),
    EDITOR_BLOCOS: async () => (await carregar()).BLOCOS.map(({ id, nome, icone }) => ({ id, nome, icone })),
    EDITOR_SECAO: ({ projectId, op, de = -1, para = -1, indice = null, blocoId = '' }) => {
      switch (op) {
        case 'mover':
          return mudarPagina(projectId, 'seção movida', (editor, html) => editor.moverSecao(html, de, para))
        case 'duplicar':
          return mudarPagina(projectId, 'seção duplicada', (editor, html) =>
            editor.duplicarSecao(html, indice ?? -1),
          )
        case 'remover':
          return mudarPagina(projectId, 'seção removida', (editor, html) =>
            editor.removerSecao(html, indice ?? -1),
          )
        case 'inserir':
          return inserir(projectId, blocoId, false, (editor, html, markup) =>
            editor.inserirSecao(html, markup, indice),
          )
      }
    },
    EDITOR_TEXTO: ({ projectId, antigo, novo }) =>
      mudarPagina(projectId, 'texto alterado', (editor, html) => editor.trocarTexto(html, antigo, novo)),
    EDITOR_ESTILO: ({ projectId, ...mudanca }) =>
      mudar(projectId, 'estilo alterado', (editor, { realRoot }) => editor.editarEstilo(realRoot, mudanca)),

    EDITOR_ELEMENTOS: ({ projectId, secao }) =>
      ver(projectId, [], (editor, { html }) => editor.listarElementos(html, secao)),
    EDITOR_MOVER_ELEMENTO: ({ projectId, secao, de, para }) =>
      mudarPagina(projectId, 'seção movida', (editor, html) => editor.moverElemento(html, secao, de, para)),
    EDITOR_REMOVER_ELEMENTO: ({ projectId, secao, indice }) =>
      mudarPagina(projectId, 'elemento removido', (editor, html) =>
        editor.removerElemento(html, secao, indice),
      ),
    EDITOR_INSERIR_ELEMENTO: ({ projectId, secao, blocoId, depoisDe }) =>
      inserir(projectId, blocoId, true, (editor, html, markup) =>
        editor.inserirElemento(html, secao, markup, depoisDe),
      ),
    EDITOR_TEXTO_DO_ELEMENTO: ({ projectId, secao, indice, texto }) =>
      mudarPagina(projectId, 'texto alterado', (editor, html) =>
        editor.editarTextoDoElemento(html, secao, indice, texto),
      ),
    EDITOR_ATRIBUTO: ({ projectId, secao, indice, nome, valor }) =>
      mudarPagina(projectId, `${nome} alterado`, (editor, html) =>
        editor.editarAtributo(html, secao, indice, nome, valor),
      ),

    EDITOR_ARVORE: ({ projectId }) => {
      // What the column shows from here on is the page as it is now.
      if (daColuna?.projectId === projectId) daColuna = undefined
      return ver(projectId, [], (editor, retrato) => {
        daColuna = { projectId, retrato }
        return editor.arvoreDaPagina(retrato.html)
      })
    },
    /** Also how the preview learns what the person has chosen in the column. */
    EDITOR_NO: ({ projectId, ...onde }) => {
      preview()?.escolher(onde)
      return ver(projectId, null, (editor, { html }, { realRoot }) => editor.noDaPagina(realRoot, html, onde))
    },
    EDITOR_TEXTO_NO: ({ projectId, texto, ...onde }) =>
      mudarPagina(projectId, 'texto alterado', (editor, html) => editor.editarTextoNo(html, onde, texto)),
    EDITOR_ATRIBUTO_NO: ({ projectId, nome, valor, junto, ...onde }) =>
      mudarPagina(projectId, `${nome} alterado`, (editor, html) =>
        editor.editarAtributosNo(html, onde, { [nome]: valor, ...junto }),
      ),
    EDITOR_OP_NO: ({ projectId, op, delta, ...onde }) =>
      mudarPagina(projectId, 'estrutura alterada', (editor, html) => {
        switch (op) {
          case 'mover':
            return editor.moverNo(html, onde, delta)
          case 'duplicar':
            return editor.duplicarNo(html, onde)
          case 'remover':
            return editor.removerNo(html, onde)
        }
      }),
    EDITOR_ESTILO_NO: ({ projectId, props, ...onde }) =>
      mudar(projectId, 'estilo alterado', (editor, { realRoot }, retrato) =>
        editor.estiloNoArquivo(realRoot, retrato, onde, props),
      ),
    EDITOR_IMAGEM: async ({ projectId, src }) => {
      const { realRoot } = await manifest.verify(projectId)
      return (await carregar()).imagemDoProjeto(realRoot, src)
    },
  } satisfies Partial<Atendentes>
}
