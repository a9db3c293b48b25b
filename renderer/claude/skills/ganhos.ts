/** What someone who builds sites for clients has from a well-known skill, in place of its own description. */
const GANHOS: Readonly<Record<string, string>> = {
  docx: 'proposta e contrato em .docx, direto do chat',
  pdf: 'extrai texto de PDF e devolve PDF pronto',
  xlsx: 'orçamento e tabela de preço em .xlsx',
  pptx: 'apresenta o site ao cliente em .pptx',
  'canvas-design': 'peça gráfica que não parece de template',
  'algorithmic-art': 'fundo e textura própria, sem banco de imagem',
  'brand-guidelines': 'o site sai na identidade do cliente',
  'webapp-testing': 'o agente confere o site rodando antes de dizer que acabou',
  'mcp-builder': 'cria a conexão que falta em vez de esperar por ela',
  'skill-creator': 'transforma o seu jeito de trabalhar em skill',
}

export const ganhoDe = (nome: string): string | undefined => GANHOS[nome]
