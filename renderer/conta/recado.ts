import type { DiagnosticoDaConta } from '../../shared/registros/conta'

/** What the person reads of the search for a Claude login on this machine. */
export function recadoDoQueFalta(diagnostico: DiagnosticoDaConta | null): string {
  if (!diagnostico) return 'procurando o Claude Code nesta máquina…'
  if (diagnostico.credencialExiste)
    return 'achamos a sessão do Claude Code — clique em "procurar de novo" para usá-la.'
  if (diagnostico.pastaExiste || diagnostico.configExiste)
    return 'o Claude Code está instalado aqui, mas ninguém entrou nele. abra um terminal, rode "claude", faça o login, e volte para "procurar de novo".'
  return 'o Claude Code não está instalado nesta máquina. ⚠️ não é o aplicativo Claude para desktop nem o site: é a ferramenta de terminal. instale, rode "claude" e faça o login — ou use uma chave de API abaixo.'
}
