/*
 * Picks the one catalog that belongs to the chosen family and hands it what it needs from the
 * state of the home screen. Templates, assets and mockups get the shared search text, while skills
 * and connections are drawn without any props. What a person does in a catalog goes back up
 * through `onAbrir` and `onNovoProjeto`.
 */
import type { ModeloDeSite } from '../../shared/registros/mercado'
import type { ProjectSummary } from '../../shared/registros/sites'
import { BibliotecaDeConexoes } from '../conexoes/BibliotecaDeConexoes'
import { MercadoModelos } from '../modelos/MercadoModelos'
import { MercadoAssets } from '../pecas/MercadoAssets'
import { BibliotecaDeSkills } from '../skills/BibliotecaDeSkills'
import { Mercado3D } from '../tresd/Mercado3D'
import type { Familia } from './abas'
import type { EstadoDaHome } from './useHome'

type Props = {
  familia: Familia
  home: EstadoDaHome
  projetos: readonly ProjectSummary[]
  onAbrir: (site: ProjectSummary) => void
  /** Asks where the new site goes. */
  onNovoProjeto: (modelo: ModeloDeSite) => void
}

/** The catalog page of a family. */
export function LojaPrateleiras({ familia, home, projetos, onAbrir, onNovoProjeto }: Props) {
  const { buscaDaLoja, criando, ocupado } = home
  // There is no default: a family without a case here would leave the function with undefined, so
  // a new one needs its own.
  switch (familia) {
    case 'skills':
      return <BibliotecaDeSkills />
    case 'assets':
      return <MercadoAssets busca={buscaDaLoja} />
    case 'conexoes':
      return <BibliotecaDeConexoes />
    case 'modelos':
      // `ocupado` is null when idle. Comparing with null turns whatever else it holds into a plain
      // true.
      return (
        <MercadoModelos
          busca={buscaDaLoja}
          criando={criando}
          ocupado={ocupado !== null}
          onNovoProjeto={onNovoProjeto}
        />
      )
    case 'mockups':
      return <Mercado3D busca={buscaDaLoja} projetos={projetos} onAbrir={onAbrir} />
  }
}
