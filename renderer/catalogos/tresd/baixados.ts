// The 3D models on this machine, and those on their way to it.
import { pl } from '../../../shared/formatos'
import { recusa } from '../../../shared/registros/resultado'
import type { Baixado3D, Objeto3D, ProgressoDe3D } from '../../../shared/registros/tresd'
import { avisar } from '../../base/avisos/avisos'
import { Observavel } from '../../base/observavel'
import { porNaCaixa } from '../../claude/compositor/caixa'

export const baixados = new Observavel<readonly Baixado3D[]>([])
/** How much of each has arrived, in percent, by its `uid`; 0 as long as nobody knows. */
export const baixando = new Observavel<ReadonlyMap<string, number>>(new Map())

/** How much of a download has arrived, in percent; 0 as long as nobody knows. */
export const porCento = ({ bytes, total }: ProgressoDe3D): number =>
  total && Math.min(Math.floor((100 * bytes) / total), 100)

export async function lerBaixados(): Promise<void> {
  const lidos = await mivo.tresd.baixados().catch(() => null)
  if (lidos) baixados.mudar(lidos)
  else avisar('não deu para ler os modelos baixados', 'erro')
}

/** Whether a model is on this machine: its folder is named by its `uid`. */
export const estaAqui = ({ fonte, uid }: Objeto3D, todos: readonly Baixado3D[]): boolean =>
  todos.some(baixado => baixado.fonte === fonte && baixado.id.toLowerCase() === uid.toLowerCase())

/** Downloads a model in the first of its formats. */
export async function baixarObjeto(objeto: Objeto3D): Promise<void> {
  const { uid, nome, autor, autorUrl, licenca, formatos } = objeto
  if (baixando.valor.has(uid)) return
  const chegou = (pct: number) => baixando.mudar(new Map(baixando.valor).set(uid, pct))
  chegou(0)
  const parar = mivo.tresd.onProgresso(novo => {
    if (novo.uid === uid && !novo.paraVer) chegou(porCento(novo))
  })
  try {
    const feito =
      objeto.fonte === 'polyhaven'
        ? await mivo.tresd.baixarAberto({ id: uid, resolucao: '1k' })
        : await mivo.tresd.baixar({ uid, formato: formatos[0]!.id, nome, autor, autorUrl, licenca })
    if (!feito.ok) return avisar(feito.motivo || 'não deu para baixar', 'erro')
    await lerBaixados()
    // Counted as in the list, which also has the author's credit.
    const { arquivos } = baixados.valor.find(({ id }) => id.toLowerCase() === uid.toLowerCase()) ?? feito
    avisar(`${nome} baixado — ${pl(arquivos, 'arquivo', 'arquivos')}, com o crédito do autor junto`)
  } catch {
    avisar('não deu para baixar', 'erro')
  } finally {
    parar()
    baixando.mudar(new Map([...baixando.valor].filter(([outro]) => outro !== uid)))
  }
}

/**
 * Puts a model into a site's folder, and the request to show it into that site's chat box. Answers whether it
 * is there.
 */
export async function levarAoSite({ id, nome, fonte }: Baixado3D, projectId: string): Promise<boolean> {
  const levado = await mivo.tresd.levar(projectId, id).catch(() => recusa('não deu para copiar o modelo'))
  if (!levado.ok) {
    avisar(levado.motivo, 'erro')
    return false
  }
  const credito =
    fonte === 'sketchfab'
      ? ' Ponha à vista na página o crédito do autor, que está no CREDITO.md ao lado.'
      : ''
  porNaCaixa(
    projectId,
    `Mostre o modelo 3D "${nome}" girando na página. Ele já está no site, em ${levado.caminho}.${credito} Desenhe-o com o model-viewer, guardado no próprio site e carregado só quando o modelo aparecer na tela.`,
  )
  return true
}
