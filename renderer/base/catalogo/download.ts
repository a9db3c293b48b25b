// A catalog on its way to this machine. It goes on when the screen that began it is closed.
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { avisar } from '../avisos/avisos'
import { semPerderFoco } from '../controles/foco'
import { Observavel } from '../observavel'

type Catalogo<Progresso, Feito> = {
  /** The progress that shows until the first news. */
  comeco: Progresso
  trazer: () => Promise<Resultado<Feito>>
  /** Answers the function that ends it. */
  acompanhar: (ouvinte: (novo: Progresso) => void) => () => void
  /** Shows what has come, and answers what the person is told of it. */
  aoChegar: (feito: Feito) => Promise<string>
  /** Told when not even a reason came. */
  falhou: string
}

export function download<Progresso, Feito>(catalogo: Catalogo<Progresso, Feito>) {
  const { comeco, trazer, acompanhar, aoChegar, falhou } = catalogo
  /** Null when nothing is on its way. */
  const progresso = new Observavel<Progresso | null>(null)

  async function sincronizar(): Promise<void> {
    if (progresso.valor) return
    semPerderFoco(() => progresso.mudar(comeco))
    const parar = acompanhar(novo => progresso.mudar(novo))
    const feito = await trazer().catch(() => recusa(falhou))
    parar()
    // The progress stays until what has come shows: the button that began it would be there again.
    if (feito.ok) avisar(await aoChegar(feito))
    else avisar(feito.motivo, 'erro')
    semPerderFoco(() => progresso.mudar(null))
  }

  return { progresso, sincronizar }
}
