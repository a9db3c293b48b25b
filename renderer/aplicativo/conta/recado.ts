import type { DiagnosticoDaConta } from '../../../shared/registros/conta'

/** What the person reads of the search for a Claude login on this machine. The command to sign in stands below it. */
export function recadoDoQueFalta(diagnostico: DiagnosticoDaConta | null): string {
  if (!diagnostico) return 'procurando o Claude Code nesta máquina…'
  const { credencialExiste, pastaExiste, configExiste, comandoDeLogin } = diagnostico
  if (credencialExiste) return 'achamos a sessão do Claude Code — clique em "procurar de novo" para usá-la.'
  if (pastaExiste || configExiste) {
    const rode = comandoDeLogin ? 'rode o comando abaixo' : 'rode "claude"'
    return `o Claude Code está instalado aqui, mas ninguém entrou nele. abra um terminal, ${rode}, faça o login, e volte para "procurar de novo".`
  }
  const entre = comandoDeLogin
    ? 'o Mivo já vem com ela: ative pelo botão, ou cole o comando num terminal, e faça o login'
    : 'instale, rode "claude" e faça o login'
  return `o Claude Code não está instalado nesta máquina. ⚠️ não é o aplicativo Claude para desktop nem o site: é a ferramenta de terminal. ${entre} — ou use uma chave de API abaixo.`
}
