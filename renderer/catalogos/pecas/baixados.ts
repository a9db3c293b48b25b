// The pieces that the person has kept, as the gallery and a site's library show them.
import type { ItemBaixado } from '../../../shared/registros/biblioteca'
import type { PecaDaGaleria } from '../../../shared/registros/pecas'
import { semClaude } from '../../aplicativo/estado'
import { avisar } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'
import { Observavel } from '../../base/observavel'

/** What the person has taken from the catalogs, templates and skills included. */
export const baixados = new Observavel<readonly ItemBaixado[]>([])
/** Ids of the pieces that are being kept. */
export const guardando = new Observavel<readonly string[]>([])

export async function lerBaixados(): Promise<void> {
  const lidos = await mivo.biblioteca.baixados().catch(() => null)
  if (lidos) semPerderFoco(() => baixados.mudar(lidos))
  else avisar('não deu para ler a sua biblioteca', 'erro')
}

export async function baixarPeca(peca: PecaDaGaleria): Promise<void> {
  if (guardando.valor.includes(peca.id)) return
  if (semClaude()) return avisar('conecte o Claude para baixar do catálogo', 'erro')
  guardando.mudar([...guardando.valor, peca.id])
  try {
    const { itens } = await mivo.biblioteca.baixarPeca(peca)
    semPerderFoco(() => baixados.mudar(itens))
    avisar('na sua biblioteca')
  } catch {
    avisar('não deu', 'erro')
  } finally {
    guardando.mudar(guardando.valor.filter(id => id !== peca.id))
  }
}

export async function tirarPeca({ id, nome }: PecaDaGaleria): Promise<void> {
  const feito = await mivo.biblioteca.removerBaixado(id).catch(() => null)
  if (!feito) return avisar(`não deu para tirar "${nome}"`, 'erro')
  semPerderFoco(() => baixados.mudar(feito.itens))
}

/** The kept pieces that can be shown: those of other families lie elsewhere. */
export const pecasGuardadas = (itens: readonly ItemBaixado[]): PecaDaGaleria[] =>
  itens.flatMap(({ id, familia, peca }) => (familia === 'asset' && peca ? [{ id, ...peca }] : []))
