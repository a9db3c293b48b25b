import { pl } from '../../../shared/formatos'
import type { FotoPronta } from '../../../shared/registros/preview'
import { avisar } from '../../base/avisos/avisos'
import { comMotivo } from '../../base/avisos/discoCheio'
import { porSite } from '../../base/observavel'

interface Fotos {
  convertendo: boolean
  /** What came of the last conversion. */
  recado: { texto: string; tom: 'ok' | 'erro' } | null
  imagens: readonly FotoPronta[]
}

/**
 * The photos that a site has ready. To convert them takes a while, so the state is kept here: who goes elsewhere finds it on
 * coming back.
 */
export const fotosDe = porSite<Fotos>({ convertendo: false, recado: null, imagens: [] })

let ultima = Promise.resolve()

/** One folder after another: photos may arrive while others are still converted. */
export function converter(projectId: string, pasta: string): void {
  ultima = ultima.then(() => processar(projectId, pasta))
}

async function processar(projectId: string, pasta: string): Promise<void> {
  const fotos = fotosDe(projectId)
  const { imagens } = fotos.valor
  const terminar = (texto: string, tom: 'ok' | 'erro', prontas = imagens) => {
    fotos.mudar({ convertendo: false, recado: { texto, tom }, imagens: prontas })
    avisar(texto, tom)
  }

  fotos.mudar({ convertendo: true, recado: null, imagens })
  try {
    const feito = await mivo.midia.processar(projectId, pasta)
    if (!feito.ok) return terminar(feito.erro, 'erro')
    const { imagens: prontas, ilegiveis } = feito
    const textos = [
      prontas.length > 0 &&
        pl(prontas.length, 'imagem em WebP, pronta em public/img', 'imagens em WebP, prontas em public/img'),
      ilegiveis.length > 0 && `não deu para ler ${ilegiveis.join(', ')}`,
    ].filter(Boolean)
    terminar(textos.join('. ') || 'nenhuma imagem nessa pasta', ilegiveis.length ? 'erro' : 'ok', prontas)
  } catch {
    terminar(comMotivo('não deu. tente de novo'), 'erro')
  }
}
