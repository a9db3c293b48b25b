// How the demonstration's model draws for the Studio: pages made by hand, one after the other. It looks at no reference.
import { readFileSync } from 'node:fs'
import type { Resposta } from '../dubles/modelo'

export const PEDIDO_DO_ESTUDIO = /^Você está no ESTÚDIO.*\nFaça (\d) VARIAÇÕES/

const SKILLS = [
  'sem-cara-de-ia',
  'design-tokens',
  'composicao',
  'tipografia',
  'imagem-sem-foto',
  'acabamento',
]

const NOVAS = ['1', '2', '3']
const REFEITAS = ['refino-1', 'refino-2']

const ler = (nome: string) => readFileSync(new URL(`./estudos/${nome}.html`, import.meta.url), 'utf8')

function desenhar(frase: string, passo: number): Resposta {
  const paginas = frase.includes('Isto é um REFINO') ? REFEITAS : NOVAS
  const quantas = Math.min(Number(PEDIDO_DO_ESTUDIO.exec(frase)?.[1]), paginas.length)
  if (passo === 0)
    return {
      texto: 'Antes de desenhar, decido em que cada variação vai ser outra.',
      ferramentas: SKILLS.map(skill => ({ name: 'Skill', input: { skill } })),
    }
  const pagina = paginas[passo - 1]
  if (!pagina || passo > quantas)
    return { texto: `${quantas} variações prontas. Compare a primeira tela delas e diga o que mudar.` }
  return {
    ferramentas: [
      { name: 'Write', input: { file_path: `mivo-estudos/${passo}.html`, content: ler(pagina) } },
    ],
  }
}

/** One for each answer of the agent that a request may take. */
export const PASSOS = Array.from(
  { length: NOVAS.length + 2 },
  (_, passo) => (frase: string) => desenhar(frase, passo),
)
