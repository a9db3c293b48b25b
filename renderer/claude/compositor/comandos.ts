export interface Comando {
  id: string
  rotulo: string
  nota: string
  /** Goes into the chat box; the person sends it. */
  texto: string
}

/**
 * Requests that are worth having at hand. The first two name sub-agents, which most sites have and only the highest level of
 * `FORCAS` can use: without them Claude does the work itself. It sees pages only with the connector of Playwright.
 */
export const COMANDOS: readonly Comando[] = [
  {
    id: 'revisar',
    rotulo: 'revisar o visual',
    nota: 'em 375, 768 e 1440 — com screenshot, se o Playwright estiver ligado',
    texto:
      'Tire screenshot do site em 375, 768 e 1440 e me diga o que está quebrado ou feio em cada largura, com a correção de cada item. Se puder, use o subagente revisor-visual. Se não houver Playwright para o screenshot, revise pelo código e me avise disso.',
  },
  {
    id: 'auditar',
    rotulo: 'auditar',
    nota: 'acessibilidade, SEO e peso',
    texto:
      'Rode a auditoria de acessibilidade, SEO e performance neste site e liste o que reprova, em ordem de impacto. Se puder, use o subagente auditor.',
  },
  {
    id: 'responsivo',
    rotulo: 'consertar no celular',
    nota: 'sem tocar no desktop',
    texto:
      'Ajuste o site para telas de 375px de largura. NÃO altere o layout de desktop — só adicione o que valer abaixo de 768px.',
  },
  {
    id: 'conteudo',
    rotulo: 'trocar o texto',
    nota: 'conteúdo real no lugar do provisório',
    texto: 'Substitua todo texto de exemplo por conteúdo real sobre: ',
  },
  {
    id: 'explicar',
    rotulo: 'me explicar o código',
    nota: 'o que existe e onde mexer',
    texto:
      'Me explique a estrutura deste projeto: quais arquivos existem, o que cada um faz, e onde eu mexo para mudar cor, texto e seções. Sem alterar nada.',
  },
]
