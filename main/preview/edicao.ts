// Whose site is being edited in the preview, and why a page can't be. What the site's page reports counts for that one, or
// for nobody.

/** How long after its end the edit mode is still heard: a text that was open is on its way then. */
const DESPEDIDA_MS = 500

let projeto: string | null = null
let despedida: NodeJS.Timeout | undefined

export const projetoDoPreview = (): string | null => projeto

export function marcarProjetoDoPreview(id: string | null): void {
  clearTimeout(despedida)
  if (id) projeto = id
  else despedida = setTimeout(() => (projeto = null), DESPEDIDA_MS)
}

export const RECUSAS = {
  semSecoes: 'esta página não tem <section> — o editor visual trabalha por seção',
  divergiu: 'as seções da página não batem com as do arquivo (algum script cria seção em tempo de execução)',
  foraDoSite: 'este endereço não é uma página do site — o editor visual trabalha nos arquivos dele',
} as const
