// What the person tells about a site, and the project memory that begins with it.
import type { Envio } from '../../../shared/contrato'
import { emLinha } from './markdown'

export type Briefing = Omit<Envio<'MEMORIA_BRIEFING'>, 'projectId'>

export const briefingValido = ({ sobre }: Briefing): boolean => sobre.trim() !== ''

/** The agent is given this text but can't write to its file, so it takes its notes in the working copy. */
const COMO_TRABALHAR = `
- Este texto é a memória do projeto, e só a pessoa mexe nele. O que você aprender e for durar (decisões de identidade,
  restrições do cliente, o que já foi recusado), anote no \`CLAUDE.md\` da pasta em que você trabalha.
- Não invente fatos sobre o negócio. O que faltar fica marcado na página, e você pergunta no fim da resposta.`

const DA_PESSOA = 'Contexto deste site, escrito por quem o encomendou. Leia antes de agir.'

/** `introducao` says where the briefing comes from. */
export function montar(
  nomeDoSite: string,
  { sobre, publico, estilo, precisa }: Briefing,
  introducao = DA_PESSOA,
): string {
  const secoes = [
    ['Sobre', sobre],
    ['Para quem', publico],
    ['Tom e estilo', estilo],
    ['O que precisa ter', precisa],
    ['Como trabalhar aqui', COMO_TRABALHAR],
  ] as const
  const blocos = [
    `# ${emLinha(nomeDoSite)}`,
    introducao,
    ...secoes.flatMap(([titulo, texto]) => (texto?.trim() ? [`## ${titulo}`, texto.trim()] : [])),
  ]
  return `${blocos.join('\n\n')}\n`
}
