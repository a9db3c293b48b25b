import type { Conversa } from '../campanha/conversa'
import { botaoDeEnviar, conectado, contarSaidas, estaNaCaixa, numeroNaoVale, temRascunho } from './whatsapp'

function estado(): Pick<Conversa, 'estado' | 'detalhe' | 'conectado'> {
  const ligado = conectado()
  if (ligado === false) return { estado: 'sem-sessao', detalhe: 'o QR está na tela', conectado: false }
  if (numeroNaoVale())
    return { estado: 'numero-invalido', detalhe: 'a página diz que o número não vale', conectado: true }
  // What is written without a connection leaves by itself once there is one, and that may be at night.
  if (!navigator.onLine) return { estado: 'sem-rede', detalhe: 'sem internet', conectado: ligado }
  if (estaNaCaixa()) return { estado: 'pronto', detalhe: 'compositor encontrado', conectado: true }
  const detalhe = ligado ? 'logado, sem a conversa aberta ainda' : 'sem painel e sem QR'
  return { estado: 'carregando', detalhe, conectado: ligado }
}

export default function lerConversa(): Conversa {
  return {
    ...estado(),
    ...contarSaidas(),
    naCaixa: estaNaCaixa(),
    temBotao: botaoDeEnviar() !== undefined,
    temRascunho: temRascunho(),
  }
}
