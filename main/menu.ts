import { app, type ContextMenuParams, Menu, type MenuItemConstructorOptions } from 'electron'

type Clique = Pick<ContextMenuParams, 'isEditable' | 'selectionText'>

const editavel = (clique: Clique) => clique.isEditable
const selecionado = (clique: Clique) => clique.selectionText !== ''

const ITENS: readonly [vale: (clique: Clique) => boolean, item: MenuItemConstructorOptions][] = [
  [editavel, { label: 'desfazer', role: 'undo' }],
  [editavel, { label: 'refazer', role: 'redo' }],
  [editavel, { type: 'separator' }],
  [editavel, { label: 'recortar', role: 'cut' }],
  [selecionado, { label: 'copiar', role: 'copy' }],
  [editavel, { label: 'colar', role: 'paste' }],
  [editavel, { label: 'selecionar tudo', role: 'selectAll' }],
]

/** Editing with the right button, for every page and view created from now on. */
export function installMenuDeEdicao(): void {
  app.on('web-contents-created', (_event, wc) => {
    wc.on('context-menu', (_menu, clique) => {
      const itens = ITENS.filter(([vale]) => vale(clique)).map(([, item]) => item)
      if (itens.length) Menu.buildFromTemplate(itens).popup()
    })
  })
}
