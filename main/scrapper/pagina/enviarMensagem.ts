import { botaoDeEnviar, estaNaCaixa } from './whatsapp'

/**
 * Nothing is sent when the person has gone to another conversation a moment ago, or when the page comes to it so late that nobody
 * waits for it any more.
 */
export default function enviarMensagem(): boolean {
  const botao = estaNaCaixa() && Date.now() < mensagemDoMivo!.ate && botaoDeEnviar()
  if (botao) botao.click()
  return Boolean(botao)
}
