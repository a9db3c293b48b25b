// What the main process tells of the disk.
import type { RecadoDoDisco } from '../../shared/registros/aplicacao'
import { avisar } from '../base/avisos/avisos'
import { discoRecusou, semDizer } from '../base/avisos/discoCheio'

type Ilegivel = Extract<RecadoDoDisco, { tipo: 'ilegivel' }>

/** What people have in the files whose loss they are told of. */
const CONTEUDO: Record<string, string> = {
  'projects.json': 'a lista de sites',
  'ajustes.json': 'os ajustes',
  'leads.json': 'os leads',
  'campanha.json': 'a campanha',
  'molde.json': 'a mensagem para os leads',
  'brand-kits.json': 'os brand kits',
  'blocos.json': 'os blocos salvos',
  'baixados.json': 'o que você trouxe dos catálogos',
  'estado.json': 'as skills ligadas',
  'semeadas.json': 'as skills que vêm com o Mivo',
  'conexoes-ativas.json': 'as conexões ligadas em todos os sites',
  'mcp-baixados.json': 'as conexões do registro público',
  'settings.json': 'o modelo e o teto de gasto de um site',
  'paginas.json': 'os nomes das páginas de um site',
  'comentarios.json': 'os comentários de um site',
  'deploy.json': 'os destinos de um site',
  'no-ar.json': 'o que já foi enviado aos hosts',
  'publicacoes.json': 'o histórico de publicações de um site',
  'index.json': 'os envios anteriores de um site',
}

const juntar = (partes: Iterable<string>) => new Intl.ListFormat('pt-BR').format(partes)

function dizerIlegiveis(ilegiveis: readonly Ilegivel[]): string {
  const nomes = ilegiveis.map(({ guardado }) => {
    const nome = /([^\\/]+)\.ilegivel-[^\\/]+$/.exec(guardado)?.[1] ?? guardado
    return CONTEUDO[nome] ?? nome
  })
  const semCopia = ilegiveis.filter(({ copia }) => !copia).length
  let volta = 'voltou a cópia de antes da última mudança'
  if (semCopia) volta = semCopia < ilegiveis.length ? 'nem tudo tinha uma cópia' : 'não havia uma cópia'
  const pastas = ilegiveis.map(({ guardado }) => guardado.replace(/[\\/][^\\/]*$/, ''))
  return `não deu para ler ${juntar(new Set(nomes))}. ${volta}: confira se falta algo. o que estava danificado ficou em ${juntar(new Set(pastas))}, com "ilegivel" no nome`
}

/** Files that are damaged together are found together, and are one notice. */
const JUNTOS_MS = 1_000

/** What fails for a full disk says so by then. */
const FALHA_MS = 500
const LEMBRETE_MS = 10 * 60_000

/** Much of what is stored is nobody's request: it waits in memory, and would be gone with it. */
function dizerCheio(): void {
  discoRecusou()
  setTimeout(() => {
    if (semDizer() > LEMBRETE_MS) avisar('enquanto isso, o que você muda some se o Mivo fechar', 'erro')
  }, FALHA_MS)
}

export function acompanharDisco(): void {
  let ilegiveis: Ilegivel[] = []
  mivo.ajustes.onDisco(recado => {
    if (recado.tipo === 'cheio') return dizerCheio()
    if (!ilegiveis.length)
      setTimeout(() => {
        avisar(dizerIlegiveis(ilegiveis), 'erro')
        ilegiveis = []
      }, JUNTOS_MS)
    ilegiveis.push(recado)
  })
}
