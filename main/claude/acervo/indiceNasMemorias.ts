import { ler as lerAjustes } from '../../aplicativo/ajustes/ajustes'
import { naFila } from '../../base/disco/disco'
import { resumoDe } from '../../site/memoria/indice'
import { atualizarIndice, ler } from '../../site/memoria/memoria'
import type { ListaDeSites } from '../../site/projetos/listaDeSites'
import { caminhoDoAcervo } from './acervo'

/**
 * Writes an index of the other sites into each site's memory, or takes it out while the shared memory is off. Two calls run
 * one after the other, so that the setting's last value is the one that stays.
 */
export function sincronizarIndiceDeMemoria(manifest: ListaDeSites): Promise<void> {
  const acervo = caminhoDoAcervo()
  return naFila(acervo, async () => {
    const { memoriaCompartilhada } = await lerAjustes()
    await manifest.load()
    // A site from before sites had project folders gets its own when it is next opened. Until then, the folder around it is
    // the person's.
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
    // A memory that can't be written keeps no other from its index, but whoever called hears of it.
    const falha = feitos.find(feito => feito.status === 'rejected')
    if (falha) throw falha.reason
  })
}
