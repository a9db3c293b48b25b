// What a skill of some subject is good for, told to someone who builds a first website.
import type { Verbete } from '../../../shared/registros/catalogo'

/** The first key that occurs in a skill's name or tags decides. Most are stems, which fit every form of a word. */
const VERBETES: readonly (readonly [chave: string, verbete: Verbete])[] = [
  [
    'design-system',
    {
      titulo: 'Sistema de design',
      resumo: 'Ensina o agente a manter cor, letra e espaço iguais no site inteiro.',
      ajuda: [
        'trocar a cor da marca de uma vez só',
        'criar página nova que combina com as outras',
        'dar o mesmo tamanho a títulos do mesmo nível',
        'juntar botões que foram ficando diferentes',
      ],
      exemplo: 'Deixe todas as páginas com as mesmas cores e os mesmos botões da inicial.',
    },
  ],
  [
    'accessib',
    {
      titulo: 'Acessibilidade',
      resumo:
        'Ensina o agente a fazer um site que se usa com leitor de tela, só com o teclado ou enxergando pouco.',
      ajuda: [
        'corrigir letra clara demais para ler',
        'descrever as imagens para quem não as vê',
        'chegar a tudo sem usar o mouse',
        'dizer em palavras o que deu errado no formulário',
      ],
      exemplo: 'Meu cliente enxerga pouco. Veja se ele consegue usar o site e conserte o que atrapalha.',
    },
  ],
  [
    'seo',
    {
      titulo: 'SEO',
      resumo: 'Ensina o agente a preparar o site para ser achado no Google e em outras buscas.',
      ajuda: [
        'escrever o título e a frase que aparecem no resultado',
        'dar uma página a cada serviço que as pessoas procuram',
        'informar endereço e horário do jeito que o buscador lê',
        'mostrar imagem e texto certos quando o link é compartilhado',
      ],
      exemplo: 'Quero aparecer para quem procura dentista no meu bairro. O que muda no site?',
    },
  ],
  [
    'performance',
    {
      titulo: 'Desempenho',
      resumo: 'Ensina o agente a fazer o site abrir depressa, também num celular simples.',
      ajuda: [
        'diminuir fotos pesadas sem estragar',
        'carregar primeiro o que se vê primeiro',
        'tirar o que ninguém usa mais',
        'evitar que a página pule enquanto abre',
      ],
      exemplo: 'O site demora para abrir no celular. Descubra o que pesa e deixe mais leve.',
    },
  ],
  [
    'tailwind',
    {
      titulo: 'Tailwind CSS',
      resumo:
        'Ensina o agente a usar esse conjunto de estilos prontos sem repetir a mesma lista em todo lugar.',
      ajuda: [
        'mexer num site que já foi feito com Tailwind',
        'juntar num só lugar o estilo repetido',
        'trocar cores e espaços pela configuração',
        'passar um site para uma versão mais nova',
      ],
      exemplo: 'Este modelo usa Tailwind. Troque as cores pelas da minha marca.',
    },
  ],
  [
    'responsiv',
    {
      titulo: 'Responsividade',
      resumo: 'Ensina o agente a arrumar a página para celular, tablet e tela grande.',
      ajuda: [
        'acabar com a rolagem para o lado',
        'recolher o menu no celular',
        'fazer uma tabela caber na tela pequena',
        'aproveitar o espaço de um monitor largo',
      ],
      exemplo: 'No meu celular o preço fica cortado. Arrume e confira as outras páginas.',
    },
  ],
  [
    'anima',
    {
      titulo: 'Animação',
      resumo: 'Ensina o agente a usar movimento com medida: o que entra, o que responde e o que fica quieto.',
      ajuda: [
        'fazer as seções surgirem ao rolar',
        'dar resposta ao passar o mouse num botão',
        'abrir e fechar perguntas com suavidade',
        'respeitar quem prefere a tela parada',
      ],
      exemplo: 'A página está muito parada. Dê um pouco de vida, sem exagerar.',
    },
  ],
  [
    'schema',
    {
      titulo: 'Modelagem de dados',
      resumo: 'Ensina o agente a decidir que informações guardar, e como se ligam, antes de escrever código.',
      ajuda: [
        'organizar um catálogo de produtos',
        'planejar uma agenda com horários e clientes',
        'evitar o mesmo dado escrito em dois lugares',
        'preparar o site para crescer',
      ],
      exemplo: 'Vou ter 200 produtos com cor e tamanho. Como organizo isso?',
    },
  ],
  [
    'security',
    {
      titulo: 'Segurança',
      resumo: 'Ensina o agente a fechar as brechas mais comuns antes de publicar.',
      ajuda: [
        'achar senha ou chave esquecida nos arquivos',
        'proteger o formulário de robôs',
        'trocar biblioteca com falha conhecida',
        'limitar o que páginas de fora podem carregar',
      ],
      exemplo: 'Antes de publicar, veja se ficou alguma senha ou brecha no site.',
    },
  ],
  [
    'test',
    {
      titulo: 'Testes',
      resumo: 'Ensina o agente a conferir o site sozinho e a perceber quando uma mudança quebra outra coisa.',
      ajuda: [
        'clicar em todos os links e botões',
        'enviar o formulário como um visitante',
        'comparar a página antes e depois',
        'conferir em mais de um navegador',
      ],
      exemplo: 'Confira se todos os links e o formulário funcionam.',
    },
  ],
  [
    'copy',
    {
      titulo: 'Texto e copy',
      resumo: 'Ensina o agente a escrever com clareza, no tom do negócio e sem frase feita.',
      ajuda: [
        'achar a frase de abertura do site',
        'encurtar um texto sem perder o que importa',
        'dar nome melhor a botões e seções',
        'manter o mesmo jeito de falar em todas as páginas',
      ],
      exemplo: 'Reescreva a página inicial como eu falaria com um cliente no balcão.',
    },
  ],
  [
    'form',
    {
      titulo: 'Formulários',
      resumo: 'Ensina o agente a fazer formulário que ajuda a preencher, avisa do erro e entrega a mensagem.',
      ajuda: [
        'pedir só o que é preciso',
        'avisar do erro ao lado do campo',
        'abrir o teclado certo no celular',
        'confirmar que a mensagem chegou',
      ],
      exemplo: 'Faça um formulário de orçamento com foto, e me diga para onde as mensagens vão.',
    },
  ],
]

/**
 * Looks for each key as a plain piece of text in the name and tags, and gives null when none
 * occurs: 'pdf' with the tag 'documento' has no entry, while 'webapp-testing' gets 'Testes'
 * through 'test'. A skill's description isn't looked at, so a subject named only there doesn't
 * count. The entry returned is the table's own object, shared by every skill of that subject; a
 * caller that changed it would change it for all of them. cartaoDaSkill passes the result on as it
 * is, null included.
 */
export function verbeteDeSkill(nome: string, tags: readonly string[] = []): Verbete | null {
  // The keys are in lower case, so the text has to be as well: 'SEO Audit' becomes 'seo audit' and
  // fits 'seo'. A new key with a capital letter would never be found. The blank between the parts
  // keeps a key from being formed across two of them, since no key contains one: the tags 'design'
  // and 'system' become 'design system', which doesn't fit 'design-system'. Tags count as much as
  // the name: 'grid' tagged 'Responsive' fits 'responsiv'. Without tags the name alone is
  // searched.
  const alvo = [nome, ...tags].join(' ').toLowerCase()
  // The order of the table decides, not the place in the text: 'form-testing' tagged
  // 'accessibility' gets 'Acessibilidade', though that word comes last, and without the tag it
  // gets 'Testes', as 'test' stands before 'form'. So a key that is part of another has to come
  // after it. 'performance' contains 'form'; were 'form' moved above it, a skill about performance
  // would be explained as one about forms. Before adding a short key, check which longer ones
  // contain it. find gives undefined when nothing fits, which becomes null here.
  return VERBETES.find(([chave]) => alvo.includes(chave))?.[1] ?? null
}
