import { ler as lerAjustes } from '../../aplicativo/ajustes/ajustes'
import { naFila } from '../../base/disco/disco'
import { resumoDe } from '../../site/memoria/indice'
import { atualizarIndice, ler } from '../../site/memoria/memoria'
import type { ListaDeSites } from '../../site/projetos/manifesto'
import { caminhoDoAcervo } from './acervo'

/**
 * Tells every memory of the other sites, or of none while the shared memory is off. Asked for twice at once, this
 * happens one after the other, so that what stays follows the setting as it is last.
 */
export function sincronizarIndiceDeMemoria(manifest: ListaDeSites): Promise<void> {
  const acervo = caminhoDoAcervo()
  return naFila(acervo, async () => {
    const { memoriaCompartilhada } = await lerAjustes()
    await manifest.load()
    // What lies around a site of an older arrangement is the person's own, until the site is next opened.
    const registros = manifest.registros().filter(({ pasta }) => pasta)
    const sites = await Promise.all(
      registros.map(async site => {
        const onde = manifest.pastaDe(site)
        return { nome: site.name, resumo: resumoDe(await ler(onde)), onde }
      }),
    )
    const feitos = await Promise.allSettled(
      sites.map(site => {
        const vizinhos = memoriaCompartilhada ? sites.filter(outro => outro !== site) : []
        return atualizarIndice(site.onde, vizinhos, acervo)
      }),
    )
    // One memory that can't be written keeps no other from its index, but isn't passed over in silence either.
    const falha = feitos.find(feito => feito.status === 'rejected')
    if (falha) throw falha.reason
  })
}
