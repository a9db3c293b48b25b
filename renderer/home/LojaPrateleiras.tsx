import type { ModeloDeSite } from '../../shared/registros/mercado'
import { BibliotecaDeConexoes } from '../conexoes/BibliotecaDeConexoes'
import { IconeLoja } from '../controles/icones'
import { Vazio } from '../controles/Vazio'
import { MercadoModelos } from '../modelos/MercadoModelos'
import { MercadoAssets } from '../pecas/MercadoAssets'
import { BibliotecaDeSkills } from '../skills/BibliotecaDeSkills'
import type { Familia } from './abas'
import type { EstadoDaHome } from './useHome'

type Props = {
  familia: Familia
  home: EstadoDaHome
  /** Asks where the new site goes. */
  onNovoProjeto: (modelo: ModeloDeSite) => void
}

/** The catalog page of a family. */
export function LojaPrateleiras({ familia, home, onNovoProjeto }: Props) {
  const { buscaDaLoja, criando, ocupado } = home
  switch (familia) {
    case 'skills':
      return <BibliotecaDeSkills />
    case 'assets':
      return <MercadoAssets busca={buscaDaLoja} />
    case 'conexoes':
      return <BibliotecaDeConexoes />
    case 'modelos':
      return (
        <MercadoModelos
          busca={buscaDaLoja}
          criando={criando}
          ocupado={ocupado !== null}
          onNovoProjeto={onNovoProjeto}
        />
      )
    case 'mockups':
      return (
        <div className="palco-vazio">
          <Vazio
            icone={<IconeLoja />}
            titulo="ainda não está pronto"
            texto="os modelos 3D vão ficar nesta tela."
          />
        </div>
      )
  }
}
