import { simples } from '../../../shared/letras'

/** The tabs of the settings, and the words by which the search finds each. */
export const ABAS = [
  {
    id: 'geral',
    texto: 'Geral',
    termos:
      'tema claro escuro sistema instrucoes permanentes prompt mestre memoria compartilhada acervo modelo padrao notificacao aviso turno zoom navegador abrir windows inicializacao',
  },
  {
    id: 'conta',
    texto: 'Conta',
    termos: 'claude assinatura chave api token sketchfab 3d plano email organizacao sair esquecer',
  },
  { id: 'features', texto: 'Features', termos: 'estudio ligar desligar partes teste' },
  {
    id: 'uso',
    texto: 'Uso',
    termos:
      'tokens gasto custo dolar extrato historico mes semana hoje modelo projeto scrapper limite janela',
  },
  {
    id: 'avancado',
    texto: 'Avançado',
    termos: 'versao pasta dados disco limpar apagar git node cofre transcritos privacidade diagnostico',
  },
] as const

export type AbaId = (typeof ABAS)[number]['id']

export function procurarAba(busca: string): readonly (typeof ABAS)[number][] {
  const texto = simples(busca.trim())
  return ABAS.filter(aba => simples(`${aba.texto} ${aba.termos}`).includes(texto))
}
