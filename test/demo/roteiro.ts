// What the demonstration's model says and does. It has read nothing and understands nothing: a word in the request picks
// a scene, and the scene works on whatever the site's files hold by then.
import type { Ferramenta, Pedido, Resposta } from '../dubles/modelo'
import { PASSOS, PEDIDO_DO_ESTUDIO } from './desenhos'

interface Cena {
  quando: RegExp
  /** One answer after the other; each knows the person's words and what the last tool gave. */
  passos: ((frase: string, lido: string) => Resposta)[]
}

const ler = (file_path: string): Ferramenta => ({ name: 'Read', input: { file_path } })
const trocar = (file_path: string, old_string: string, new_string: string): Ferramenta => ({
  name: 'Edit',
  input: { file_path, old_string, new_string },
})

/** A colour for buttons with white text, then darker, lighter, and as a ground. */
const PALETAS = [
  ['#2f6b4f', '#234f3b', '#6fae90', '#e6f1ec'],
  ['#23618c', '#194a6c', '#6ba6cf', '#e5eff6'],
  ['#8a3b5c', '#692c45', '#cd85a3', '#f7e9ef'],
  ['#ad4f24', '#8f3f18', '#e08b62', '#f6e9e1'],
]
const TONS = ['--marca', '--marca-escura', '--marca-clara', '--marca-fraca']

function proximaPaleta(css: string): Ferramenta[] {
  const atuais = TONS.map(tom => RegExp(`${tom}: (#\\w{6});`).exec(css)?.[1])
  const nova = PALETAS[(PALETAS.findIndex(([marca]) => marca === atuais[0]) + 1) % PALETAS.length]!
  return TONS.flatMap((tom, i) =>
    atuais[i] ? [trocar('src/style.css', `${tom}: ${atuais[i]};`, `${tom}: ${nova[i]};`)] : [],
  )
}

/** "quero um site para uma padaria de bairro" becomes "Padaria de bairro". */
function chamada(frase: string): string {
  const assunto = frase.replace(/^.*?\bsite\b\s*(para|de|da|do|sobre)?\s*(uma?|a|o|minha|meu)?\s*/i, '')
  const [inicio = ''] = (assunto || frase).split(/[.,;\n]/)
  return (inicio.charAt(0).toUpperCase() + inicio.slice(1, 60)).replace(/[<>&]/g, '')
}

const TOPO: Cena = {
  quando: /./,
  passos: [
    () => ({
      texto: 'Vou começar pelo topo da página: é o que a pessoa lê primeiro. Deixa eu ver como ele está.',
      ferramentas: [ler('index.html')],
    }),
    (frase, lido) => {
      const titulo = /<h1[^>]*>(.*?)<\/h1>/.exec(lido)
      if (!titulo)
        return { texto: 'Esta página não tem um título que eu saiba trocar. Peça outra cor, por exemplo.' }
      const novo = titulo[0].replace(`>${titulo[1]}<`, `>${chamada(frase)}<`)
      return {
        texto: 'O título ainda é só o nome do site. Troco pelo que você acabou de me contar.',
        ferramentas: [trocar('index.html', titulo[0], novo)],
      }
    },
    () => ({
      texto:
        'Pronto, o topo já diz a que o site veio.\n\nQuer seguir? Peça outra cor, peça para ver o peso das imagens ou pergunte como o site está montado.',
    }),
  ],
}

/** A picture whose file nobody has given yet. */
const FOTO = '<img src="/equipe/ana.jpg" alt="Ana Sobrenome">'
const MOLDURA = '<figure class="retrato" data-inicial="A">'

const ABORDAGEM = `Oi! Abri o site da Tosa da Ilha no celular e a letra fica miúda: só dá para ler com zoom.
Eu faço sites e reparei nisso.
Como o pessoal marca o banho hoje?`

const CENAS: readonly Cena[] = [
  {
    quando: /^Você escreve a PRIMEIRA mensagem/,
    passos: [() => ({ texto: JSON.stringify({ mensagem: ABORDAGEM }) })],
  },
  { quando: PEDIDO_DO_ESTUDIO, passos: PASSOS },
  {
    quando: /^A revisão automática reprovou/,
    passos: [
      () => ({ texto: 'A página mostra um defeito. Vou ver.', ferramentas: [ler('index.html')] }),
      (_, lido) =>
        lido.includes(FOTO)
          ? {
              texto: 'A foto que pus não existe ainda. Volto para a inicial até você me dar uma.',
              ferramentas: [trocar('index.html', `${MOLDURA}${FOTO}`, MOLDURA)],
            }
          : { texto: 'Este eu não sei consertar: só faço um papel.' },
      () => ({ texto: 'Consertado. Quando tiver a foto, é só me dizer onde ela está.' }),
    ],
  },
  {
    quando: /\bfotos?\b/i,
    passos: [
      () => ({ texto: 'Vou ver onde ela cabe.', ferramentas: [ler('index.html')] }),
      () => ({ ferramentas: [trocar('index.html', MOLDURA, `${MOLDURA}${FOTO}`)] }),
      () => ({ texto: 'Pronto, a foto da Ana está na página.' }),
    ],
  },
  {
    quando: /\bcor(es)?\b|verde|azul|vermelh|rosa|paleta/i,
    passos: [
      () => ({
        texto: 'As cores do site saem todas de um lugar só. Vou olhar quais são.',
        ferramentas: [ler('src/style.css')],
      }),
      (_, css) => ({
        texto: 'Troco a cor da marca e os três tons que a acompanham, para o contraste continuar certo.',
        ferramentas: proximaPaleta(css),
      }),
      () => ({ texto: 'Cor nova no site inteiro: botões, links e fundos. Se não gostar, peça outra.' }),
    ],
  },
  {
    quando: /comando|terminal|peso|pesa|arquivos/i,
    passos: [
      () => ({
        texto: 'Para medir os arquivos preciso de um comando no terminal. Ele só lê, mas quem decide é você.',
        ferramentas: [
          {
            name: 'Bash',
            input: { command: 'du -ah public src | sort -h', description: 'pesa os arquivos' },
          },
        ],
      }),
      (_, saida) => ({
        texto: saida.includes('style.css')
          ? `O que mais pesa vem por último:\n\n${saida}\n\nNada aqui atrasa a abertura da página.`
          : 'Sem o comando eu não sei os números, mas dá para seguir sem eles.',
      }),
    ],
  },
  {
    quando: /explic|como (o site|funciona|est)/i,
    passos: [
      () => ({
        texto: [
          'O site é uma página só, feita de arquivos comuns que você pode abrir em qualquer editor.',
          'Em index.html estão os textos, seção por seção, na ordem em que aparecem. Trocar uma frase ali troca no site.',
          'Em src/style.css estão as cores, as letras e os espaços. O começo do arquivo tem uma lista de nomes: mude um valor, e o site inteiro acompanha.',
          'A pasta public guarda imagens e o ícone da aba. O que você puser ali vai junto quando publicar.',
          'O arquivo CLAUDE.md é a memória deste site: o que você me contou sobre ele, para não precisar repetir.',
          'Cada mudança que faço vira um ponto no histórico. Se algo sair do lugar, dá para voltar.',
        ].join('\n\n'),
      }),
    ],
  },
  TOPO,
]

type Mensagem = Pedido['messages'][number]

const blocos = ({ content }: Mensagem) =>
  typeof content === 'string' ? [{ type: 'text', text: content }] : content

/** The person's words, without what the application and the agent put around them. */
function fraseDe(mensagem: Mensagem): string {
  const partes = mensagem.role === 'user' ? blocos(mensagem) : []
  // With what a tool gives, the agent sends words of its own in the person's place.
  if (partes.some(({ type }) => type === 'tool_result')) return ''
  const textos = partes.flatMap(({ type, text }) => (type === 'text' ? [`${text}`] : []))
  const dela = textos.findLast(texto => !/^(<system-reminder>|\[.*\]$)/.test(texto)) ?? ''
  return dela.slice(dela.lastIndexOf(']\n\n') + 1).trim()
}

/** What the last tool gave, without the line numbers of a file. */
const lidoEm = (mensagem: Mensagem) =>
  blocos(mensagem)
    .map(({ content }) => (typeof content === 'string' ? content : ''))
    .join('\n')
    .replace(/^ *\d+\t/gm, '')

const porPalavra = (texto: string) => texto.split(/(?<=\s)/)

export function atuar({ messages }: Pedido): Resposta {
  const onde = messages.findLastIndex(mensagem => fraseDe(mensagem) !== '')
  const frase = fraseDe(messages[onde]!)
  const passo = messages.slice(onde).filter(({ role }) => role === 'assistant').length
  const cena = CENAS.find(({ quando }) => quando.test(frase)) ?? TOPO
  const lido = lidoEm(messages.findLast(({ role }) => role === 'user')!)
  const resposta = cena.passos[passo]?.(frase, lido) ?? { texto: 'Por aqui era isso.' }
  return { ...resposta, texto: [resposta.texto ?? ''].flat().flatMap(porPalavra), demora: 25 }
}
