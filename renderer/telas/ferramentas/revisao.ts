import type { Resposta } from '../../../shared/contrato'
import { dados } from '../../aplicativo/estado'
import { avisar } from '../../base/avisos/avisos'
import { semPerderFoco } from '../../base/controles/foco'
import { porSite } from '../../base/observavel'

const NENHUMA: Resposta<'REVISAO_COMENTARIOS'> = { link: null, comentarios: [], prompt: '' }

/** The link on which clients comment on a site, and what they said. */
export const revisaoDe = porSite(NENHUMA)

/** How many comments wait for the person, for the marks that lead to them. */
export const esperandoDe = porSite(0)

export async function lerRevisao(projectId: string): Promise<void> {
  const lida = await mivo.revisao.comentarios(projectId).catch(() => null)
  if (!lida) return
  esperandoDe(projectId).mudar(lida.comentarios.filter(({ tratado }) => !tratado).length)
  semPerderFoco(() => revisaoDe(projectId).mudar(lida))
}

/** The list is read again also when this fails, as it then shows what is still to be done. */
export async function tratar(projectId: string, ids: string[], tratado: boolean): Promise<void> {
  await mivo.revisao.tratar(projectId, ids, tratado).catch(() => undefined)
  await lerRevisao(projectId)
}

/** A client comments when it suits them, and the person may be anywhere. */
export function acompanharComentarios(): void {
  mivo.revisao.onComentario(({ projectId }) => {
    void lerRevisao(projectId)
    if (revisaoDe(projectId).ouvido) return
    const projetos = typeof dados.valor === 'object' ? dados.valor.projetos : []
    const onde = projetos.find(({ id }) => id === projectId)?.name ?? 'um site'
    avisar(`o cliente comentou. veja nas ferramentas de ${onde}`)
  })
}
