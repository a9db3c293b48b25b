import { botaoDeEnviar, caixaCom } from './zap'

/** The person may have gone to another conversation a moment ago, where something else is about to be sent. */
export default function enviar(): boolean {
  const botao = caixaCom(mensagemDoMivo) && botaoDeEnviar()
  botao?.click()
  return botao !== undefined
}
