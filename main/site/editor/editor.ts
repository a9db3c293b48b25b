// All that reads and changes a site's files for the page editor. It brings two parsers along, so who needs it loads it late.
//
// `leitura` reads a page as a tree that knows its places in the file. An edit, in `trocas`, is what it replaces there, and
// `arquivoDaPagina` carries it into the file. `mudancas` has the edits of an element, which `secoes`, `nos` and, for older requests,
// `listaDaSecao` find by its address. Looks are written into style sheets instead: by `estiloDoNo` and `estiloDoSite`, over
// `css`. The site's history has the names that `rotulos` gives.
export { editarPagina, type Retrato, retratar } from './arquivoDaPagina'
export { acharBloco, BLOCOS, garantirCssDosBlocos, garantirFotosDoBloco, markupPara } from './blocos'
export { contatosDoSite } from './contatos'
export { contornoDe } from './contorno'
export { gravarDigitado } from './digitado'
export { estiloNoArquivo, noDaPagina } from './estiloDoNo'
export { editarEstilo } from './estiloDoSite'
export { imagemDoProjeto } from './imagem'
export { lerPagina } from './leitura'
export * from './listaDaSecao'
export * from './nos'
export * from './rotulos'
export * from './secoes'
