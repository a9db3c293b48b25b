/** A kind of UI piece, which has a folder of its own in the public collection. */
export interface Categoria {
  id: string
  pasta: string
  nome: string
  /** How the name of each of its pieces begins. */
  singular: string
  resumo: string
}

/** All kinds, in the order in which the gallery shows them. */
export const CATEGORIAS: readonly Categoria[] = [
  {
    id: 'botao',
    pasta: 'Buttons',
    nome: 'Botões',
    singular: 'botão',
    resumo: 'O elemento que o site inteiro existe para a pessoa clicar.',
  },
  {
    id: 'cartao',
    pasta: 'Cards',
    nome: 'Cartões',
    singular: 'cartão',
    resumo: 'A caixa que carrega serviço, plano, depoimento ou produto.',
  },
  {
    id: 'carga',
    pasta: 'loaders',
    nome: 'Carregando',
    singular: 'carregando',
    resumo: 'O que aparece enquanto algo ainda não chegou.',
  },
  {
    id: 'chave',
    pasta: 'Toggle-switches',
    nome: 'Interruptores',
    singular: 'interruptor',
    resumo: 'Liga e desliga: tema escuro, filtro, consentimento.',
  },
  {
    id: 'campo',
    pasta: 'Inputs',
    nome: 'Campos',
    singular: 'campo',
    resumo: 'Onde a pessoa escreve — busca, e-mail, telefone.',
  },
  {
    id: 'form',
    pasta: 'Forms',
    nome: 'Formulários',
    singular: 'formulário',
    resumo: 'O formulário inteiro, montado: contato, login, orçamento.',
  },
  {
    id: 'caixa',
    pasta: 'Checkboxes',
    nome: 'Caixas de seleção',
    singular: 'caixa de seleção',
    resumo: 'Aceitar termos, marcar opções, escolher vários.',
  },
  {
    id: 'radio',
    pasta: 'Radio-buttons',
    nome: 'Escolha única',
    singular: 'escolha única',
    resumo: 'Uma opção entre várias: plano, turno, forma de pagamento.',
  },
  {
    id: 'padrao',
    pasta: 'Patterns',
    nome: 'Padrões de fundo',
    singular: 'padrão de fundo',
    resumo: 'Textura em CSS: nenhuma imagem para carregar.',
  },
  {
    id: 'dica',
    pasta: 'Tooltips',
    nome: 'Dicas',
    singular: 'dica',
    resumo: 'A explicação curta que aparece ao passar o mouse.',
  },
  {
    id: 'aviso',
    pasta: 'Notifications',
    nome: 'Avisos',
    singular: 'aviso',
    resumo: 'Mensagem de sucesso, erro ou alerta na tela.',
  },
]

/**
 * Mivo's own page blocks, which the gallery shows before the collection. Their number is written down because
 * the first screen asks for it, and would otherwise have to load all their texts.
 */
export const BLOCOS = {
  id: 'bloco',
  nome: 'Blocos',
  resumo: 'O trecho de página já montado: topo, preços, depoimentos, rodapé.',
  quantas: 42,
}
