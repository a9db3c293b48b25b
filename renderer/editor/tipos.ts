import type { EnderecoDoNo, NoComEstilo, NoDoArquivo, SecaoDaArvore } from '../../shared/registros/editor'
import type { Resultado } from '../../shared/registros/resultado'
import type { ProjectSummary } from '../../shared/registros/sites'

/** What the person has chosen; an empty path means the section itself. */
export interface Alvo extends EnderecoDoNo {
  /** The tag that was clicked in the site, to compare with the file's. Missing when it was chosen in the column. */
  tagVista?: string
}

/** A change of what stands at an address. It may tell where that stands afterwards. */
export type Pedido = (onde: EnderecoDoNo) => Promise<Resultado<{ para?: EnderecoDoNo }>>

/** What each tab gets of the chosen element, and what it can do with it. */
export interface PropsDaAba extends NoComEstilo {
  projeto: ProjectSummary
  alvo: Alvo
  arvore: readonly SecaoDaArvore[]
  /** Sends a change when its turn has come, shows a refusal, reads the page again. Answers whether it was accepted. */
  aplicar: (onde: EnderecoDoNo, pedido: Pedido) => Promise<boolean>
  onAlvo: (alvo: Alvo | null) => void
}

/** How the column shows each kind of element. */
export const TIPOS: Readonly<Record<NoDoArquivo['tipo'], { sinal: string; nome: string }>> = {
  titulo: { sinal: 'H', nome: 'título' },
  texto: { sinal: '¶', nome: 'texto' },
  botao: { sinal: '▭', nome: 'botão' },
  imagem: { sinal: '▣', nome: 'imagem' },
  lista: { sinal: '☰', nome: 'lista' },
  container: { sinal: '◫', nome: 'contêiner' },
  outro: { sinal: '·', nome: 'elemento' },
}
