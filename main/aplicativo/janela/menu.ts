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

const MENUS_DO_MAC: MenuItemConstructorOptions[] = [
  {
    label: 'Mivo',
    submenu: [
      { label: 'ocultar', role: 'hide' },
      { label: 'minimizar', role: 'minimize' },
      { label: 'fechar janela', role: 'close' },
      { label: 'encerrar', role: 'quit' },
    ],
  },
  { label: 'editar', submenu: ITENS.map(([, item]) => item) },
]

/**
 * The application has no menu. Only on macOS keys such as ⌘C and ⌘Q do nothing without one, and there Electron, unlike
 * an installed Chromium, brings none.
 */
export function installMenuDoAplicativo(): void {
  const exigido = process.platform === 'darwin' && process.versions.electron
  Menu.setApplicationMenu(exigido ? Menu.buildFromTemplate(MENUS_DO_MAC) : null)
}

/** Editing with the right button, for every page and view created from now on. */
export function installMenuDeEdicao(): void {
  app.on('web-contents-created', (_event, wc) => {
    wc.on('context-menu', (_menu, clique) => {
      const itens = ITENS.filter(([vale]) => vale(clique)).map(([, item]) => item)
      if (itens.length) Menu.buildFromTemplate(itens).popup()
    })
  })
}
