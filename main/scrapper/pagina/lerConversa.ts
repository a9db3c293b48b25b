import type { Conversa } from '../campanha/conversa'
import {
  abreConversa,
  botaoDeEnviar,
  conectado,
  contaRestrita,
  contarSaidas,
  estaNaCaixa,
  numeroNaoVale,
  temRascunho,
} from './whatsapp'

function estado(): Pick<Conversa, 'estado' | 'detalhe' | 'conectado'> {
  const ligado = conectado()
  // Before all else: with this notice, the page may as well ask for the QR or call a number invalid.
  if (contaRestrita())
    return { estado: 'restrita', detalhe: 'a página diz que a conta foi restringida', conectado: ligado }
  if (ligado === false) return { estado: 'sem-sessao', detalhe: 'o QR está na tela', conectado: false }
  if (numeroNaoVale())
    return { estado: 'numero-invalido', detalhe: 'a página diz que o número não vale', conectado: true }
  // What is written without a connection leaves by itself once there is one, and that may be at night.
  if (!navigator.onLine) return { estado: 'sem-rede', detalhe: 'sem internet', conectado: ligado }
  if (estaNaCaixa()) return { estado: 'pronto', detalhe: 'compositor encontrado', conectado: true }
  if (!ligado) return { estado: 'carregando', detalhe: 'sem painel e sem QR', conectado: ligado }
  const estado = abreConversa() ? 'carregando' : 'fechada'
  return { estado, detalhe: 'logado, sem a conversa aberta ainda', conectado: true }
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
