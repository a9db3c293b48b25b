// The skills that Mivo itself brings along, in the order in which they are shown.
import type { Prateleira } from '../../../shared/registros/biblioteca'
import type { SkillDoSite, SkillPropria } from '../../../shared/registros/skills'
import { skillsInstaladas } from './doSite'

/** A skill without a name is called by its id. */
type Linha = Omit<SkillPropria, 'nome' | 'padrao'> & { nome?: string; padrao?: false }

/**
 * The id ties a row to the rest: textoDe reads the text from "./embutidas/<id>.md",
 * espelharNoProjeto names the folder in the site after it, and a shelf below lists it. A new row
 * therefore needs a text whose front matter bears the same name, and a place on exactly one shelf;
 * the tests hold both. Leave "nome" out where the id already reads well, as with "hero", and write
 * "padrao" only to say false, as the type takes nothing else.
 */
const TABELA: readonly Linha[] = [
  {
    id: 'design-tokens',
    nome: 'design tokens',
    tag: 'fundação',
    resumo: 'Como ESCOLHER paleta, escala e ritmo — com números, não com adjetivos.',
  },
  {
    id: 'profundidade',
    tag: 'fundação',
    resumo: 'Escala de elevação em 3 níveis, blur, camadas z e como criar corpo sem sombra.',
  },
  {
    id: 'sem-cara-de-ia',
    nome: 'sem cara de IA',
    tag: 'fundação',
    resumo: 'Os 22 padrões que denunciam site gerado por IA — e o que fazer no lugar de cada um.',
  },
  {
    id: 'fundamentos',
    tag: 'fundação',
    resumo:
      'O projeto antes do pixel: o trabalho da página, a ordem das perguntas do visitante, o caminho até a ação.',
  },
  {
    id: 'hero',
    tag: 'fundação',
    resumo: 'A primeira tela: camadas atrás do texto, altura, título mínimo e o que ocupa o lado direito.',
  },
  {
    id: 'composicao',
    nome: 'composição',
    tag: 'fundação',
    resumo: 'O arranjo da página: ritmo entre seções, assimetria, densidade, a dobra.',
  },
  {
    id: 'secoes',
    nome: 'seções',
    tag: 'fundação',
    resumo: 'A anatomia de cada faixa: o que uma hero precisa ter, o que é prova, quando NÃO criar a seção.',
  },
  {
    id: 'tipografia',
    tag: 'fundação',
    resumo: 'Par tipográfico, medida, tracking por tamanho, e os detalhes que ninguém vê e todo mundo sente.',
  },
  {
    id: 'imagem-sem-foto',
    nome: 'imagem sem foto',
    tag: 'fundação',
    resumo: 'Como deixar a página rica sem uma única fotografia: SVG, gradiente, grão, forma.',
  },
  {
    id: 'acabamento',
    tag: 'fundação',
    resumo: 'Os detalhes que separam profissional de amador: estados, foco, elevação, transições.',
  },
  {
    id: 'responsivo',
    tag: 'layout',
    resumo: 'Valida em 375, 768 e 1440. Proíbe largura fixa e rolagem horizontal.',
  },
  {
    id: 'acessibilidade',
    tag: 'qualidade',
    resumo: 'Contraste, foco visível, alt, hierarquia de heading, navegação por teclado.',
  },
  {
    id: 'seo',
    tag: 'entrega',
    resumo:
      'SEO completo: intenção de busca, estrutura, técnico, JSON-LD, local, Core Web Vitals e checklist.',
  },
  {
    id: 'performance',
    tag: 'qualidade',
    resumo: 'Orçamento de bundle, imagem em WebP, fonte local, sem CDN de terceiro.',
  },
  {
    id: 'catalogo',
    nome: 'catálogo',
    tag: 'padrão de tela',
    resumo: 'Vitrine, cartão de produto, filtro e página de item — a anatomia que converte.',
    padrao: false,
  },
  {
    id: 'movimento',
    tag: 'fundação',
    resumo: 'Reveal por rolagem, quantos elementos animar, stagger, hover e o que continua proibido.',
  },
  {
    id: 'copy-pt',
    nome: 'copy em português',
    tag: 'conteúdo',
    resumo: 'Texto de site em português que vende sem enrolar. Verbo primeiro, prova antes de adjetivo.',
    padrao: false,
  },
  {
    id: 'clinica',
    nome: 'clínica',
    tag: 'nicho: saúde',
    resumo: 'Site de clínica: convênios, especialidades, agendamento, LGPD e conselho profissional.',
    padrao: false,
  },
  {
    id: 'restaurante',
    tag: 'nicho: alimentação',
    resumo: 'Cardápio, horário, delivery, reserva e as fotos que realmente vendem.',
    padrao: false,
  },
]

/**
 * The defaults stand before the spread so that the row has the last word. "hero" has neither field
 * and becomes nome "hero", padrao true; "clinica" keeps its own "clínica" and false. With the
 * spread first, each name would fall back to its id and each skill would be on by default. A field
 * written out as undefined would also replace its default, so leave it out instead. The order of
 * the table is kept.
 */
export const SKILLS: readonly SkillPropria[] = TABELA.map(skill => ({
  nome: skill.id,
  padrao: true,
  ...skill,
}))

/** As the person knows it. */
export const nomeDaSkill = (id: string): string => SKILLS.find(skill => skill.id === id)?.nome ?? id

/** The built-in skills, grouped by what they are good for. */
export const PRATELEIRAS_DE_SKILLS: readonly Prateleira[] = [
  {
    id: 'base',
    nome: 'Fundação',
    resumo: 'O ofício: como se escolhe paleta, ritmo, tipo e textura. Vêm ativadas.',
    itens: [
      ...['sem-cara-de-ia', 'fundamentos', 'hero', 'design-tokens', 'profundidade', 'composicao'],
      ...['secoes', 'tipografia', 'imagem-sem-foto', 'acabamento', 'responsivo', 'movimento'],
    ],
  },
  {
    id: 'entrega',
    nome: 'Qualidade e entrega',
    resumo: 'O que o cliente reclama depois, se ninguém olhar antes.',
    itens: ['acessibilidade', 'performance', 'seo'],
  },
  {
    id: 'telas',
    nome: 'Padrões de tela',
    resumo: 'A anatomia de telas que se repetem em todo projeto.',
    itens: ['catalogo'],
  },
  { id: 'texto', nome: 'Conteúdo', resumo: 'Texto que vende sem enrolar.', itens: ['copy-pt'] },
  {
    id: 'nicho',
    nome: 'Por nicho',
    resumo: 'O que muda quando o cliente é de um setor específico.',
    itens: ['clinica', 'restaurante'],
  },
]

/** Each built-in skill, and whether the agent finds it in that working copy. */
export async function listarSkills(realRoot: string): Promise<SkillDoSite[]> {
  // Asked once for the whole working copy, then looked up by id for each row. Ids found there that
  // aren't in SKILLS have no effect on the answer, which speaks of built-in skills alone. If the
  // question fails, the whole list fails with it, since nothing here catches the error.
  const instaladas = new Set(await skillsInstaladas(realRoot))
  // Each row is copied, as SKILLS is shared by all who import it and must not carry what is true
  // of one site only. The answer has one entry for each built-in skill, in the same order, even if
  // the site has none: then "instalada" is false throughout. It is independent of "padrao":
  // "clinica" is off by default, yet comes out as installed where its id is found.
  return SKILLS.map(skill => ({ ...skill, instalada: instaladas.has(skill.id) }))
}
