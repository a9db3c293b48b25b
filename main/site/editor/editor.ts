// All that reads and changes a site's files for the page editor. It brings two parsers along, so who needs it loads it late.
//
// `leitura` reads a page as a tree that knows its places in the file. An edit, in `trocas`, is what it replaces there, and
// `arquivo` carries it into the file. `mudancas` has the edits of an element, which `nos`, `secoes` and `elementos` find by
// the three kinds of address. Looks are written into style sheets instead: `estilo-do-no` and `estilo-do-site`, over `css`.
export { editarPagina, type Retrato, retratar } from './arquivo'
export { acharBloco, BLOCOS, garantirCssDosBlocos, garantirFotosDoBloco, markupPara } from './blocos'
export { contornoDe } from './contorno'
export { estiloNoArquivo, noDaPagina } from './estilo-do-no'
export { editarEstilo } from './estilo-do-site'
export { imagemDoProjeto } from './imagem'
export { lerPagina } from './leitura'
export * from './lista-da-secao'
export * from './nos'
export * from './secoes'
