import sistema from './sistema.md?raw'

/** The same text for every site and session, so that the model's cached copy of it serves them all. */
const SYSTEM_PROMPT = sistema.trim()

const permanentes = (instrucoes: string) => `\
${SYSTEM_PROMPT}

## Instrucoes permanentes de quem usa o Mivo

Valem em toda conversa e em todo site, e vêm antes das suas preferências de estilo.
Não mudam as regras do ambiente, acima: quem as faz cumprir é o código do Mivo,
e insistir nelas só gasta a vez da pessoa.

${instrucoes}`

export function montarSystemPrompt(instrucoes: string): string {
  const limpas = instrucoes.trim()
  return limpas ? permanentes(limpas) : SYSTEM_PROMPT
}
