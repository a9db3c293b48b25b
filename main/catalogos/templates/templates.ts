// Templates of whole sites to begin with: 38 chosen by hand, and thousands that GitHub has, whose list is brought onto this machine
// when the person asks for it.
import type { Envio } from '../../../shared/contrato'
import { aoMenos, inteiroAparado, ou, texto } from '../../../shared/leitores'
import { recusa } from '../../../shared/registros/resultado'
import type {
  EstadoDoIndiceDeTemplates,
  EstadoDosTemplates,
  PaginaDeTemplates,
  ProgressoDosTemplates,
  TemplateDeSite,
} from '../../../shared/registros/templates'
import { emComum } from '../../base/processos/vagas'
import { CatalogoLocal } from '../comum/catalogoLocal'
import { motorDoBaixado, templatesNoDisco } from './baixar'
import { buscarNoGithub, TOTAL_DE_BUSCAS } from './buscaNoGithub'
import { vistoriar } from './demos'
import type { Indice } from './indice'
import { montarCatalogo, resumir } from './procurar'

const contagem = ou(0, inteiroAparado(1e9))

const catalogo = new CatalogoLocal<Indice, EstadoDoIndiceDeTemplates>({
  programa: 'templates.js',
  indice: 'indiceDeModelos',
  estado: 'estadoDoIndiceDeModelos',
  lerEstado: aoMenos<EstadoDoIndiceDeTemplates>({
    baixadoEm: texto,
    guardados: contagem,
    livres: contagem,
    estaticos: contagem,
    continuaEm: ou(null, inteiroAparado(TOTAL_DE_BUSCAS)),
  }),
})

export const acharTemplate = (id: string): Promise<TemplateDeSite | null> => catalogo.pedir('achar', id)

export async function buscarTemplates(pedido: Envio<'MERCADO_MODELOS'>): Promise<PaginaDeTemplates> {
  const baixados = await templatesNoDisco()
  const pagina = await catalogo.pedir('buscar', pedido, baixados)
  // The catalog only guesses what it takes to run a template. Once it's here, its files tell.
  const itens = pagina.itens.map(async template =>
    baixados.includes(template.id) ? { ...template, motor: await motorDoBaixado(template.id) } : template,
  )
  return { ...pagina, itens: await Promise.all(itens) }
}

/**
 * The first screen asks for this: as long as there are only the hand-picked templates, no thread is needed to
 * count them.
 */
export async function estadoDosTemplates(): Promise<EstadoDosTemplates> {
  const [local, temIndice, baixados] = await Promise.all([
    catalogo.estado(),
    catalogo.temIndice(),
    templatesNoDisco(),
  ])
  return {
    ...(temIndice ? await catalogo.pedir('resumir') : resumir(montarCatalogo([]))),
    temIndice,
    baixadoEm: local?.baixadoEm ?? null,
    incompleto: typeof local?.continuaEm === 'number',
    baixados,
  }
}

type Avisar = (progresso: ProgressoDosTemplates) => void

export const sincronizarTemplates = (avisar: Avisar) => catalogo.sincronizar(() => baixarCatalogo(avisar))

async function baixarCatalogo(avisar: Avisar) {
  const anterior = (await catalogo.estado())?.continuaEm ?? null
  const inicio = anterior ?? 0
  await catalogo.pedir('esquecerChegados')
  const { achados, falhas, pausa, faltaDesde } = await buscarNoGithub(inicio, avisar, pagina =>
    catalogo.pedir('julgar', pagina),
  )
  if (!achados && pausa) return recusa('o GitHub pediu uma pausa — tente de novo daqui a alguns minutos')
  // A download that goes on near the end may well find nothing new.
  if (!achados && (falhas || !inicio)) return recusa('não consegui falar com o GitHub — verifique a conexão')
  if (falhas > (TOTAL_DE_BUSCAS - inicio) / 2)
    return recusa('a maior parte do catálogo não baixou — verifique a conexão')

  const guardados = await catalogo.pedir('guardar', anterior !== null || faltaDesde !== null)
  const baixadoEm = new Date().toISOString()
  return { ok: true, estado: { baixadoEm, ...guardados, continuaEm: faltaDesde } } as const
}

type Vistoria = { vistoriados: number; vivos: number }

async function conferirTodos(avisar: Avisar): Promise<Vistoria> {
  const templates = await catalogo.pedir('indexados')
  const vereditos = await vistoriar(templates, (feitos, total, achados) =>
    avisar({ topico: 'conferindo os sites', feitos, total, achados }),
  )
  // Without a network there is no verdict, and nothing to hide.
  if (!vereditos) return { vistoriados: 0, vivos: 0 }
  await catalogo.pedir('guardarVereditos', vereditos)
  return { vistoriados: vereditos.length, vivos: vereditos.filter(({ vivo }) => vivo).length }
}

const juntos = emComum<Vistoria>()

/** Hides the templates whose site can't be seen any more. */
export const vistoriarTemplates = (avisar: Avisar): Promise<Vistoria> =>
  juntos('', () => conferirTodos(avisar))
