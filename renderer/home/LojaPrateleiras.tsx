import { BibliotecaDeConexoes } from '../conexoes/BibliotecaDeConexoes'
import { IconeLoja } from '../controles/icones'
import { Vazio } from '../controles/Vazio'
import type { Observavel } from '../observavel'
import { MercadoAssets } from '../pecas/MercadoAssets'
import { BibliotecaDeSkills } from '../skills/BibliotecaDeSkills'
import type { Familia } from './abas'

/** What the other families are going to hold. */
const AINDA_NAO: Record<'modelos' | 'mockups', string> = {
  modelos: 'os sites prontos para copiar vão ficar nesta tela.',
  mockups: 'os modelos 3D vão ficar nesta tela.',
}

/** The catalog page of a family. */
export function LojaPrateleiras({ familia, busca }: { familia: Familia; busca: Observavel<string> }) {
  if (familia === 'skills') return <BibliotecaDeSkills />
  if (familia === 'assets') return <MercadoAssets busca={busca} />
  if (familia === 'conexoes') return <BibliotecaDeConexoes />
  return (
    <div className="palco-vazio">
      <Vazio icone={<IconeLoja />} titulo="ainda não está pronto" texto={AINDA_NAO[familia]} />
    </div>
  )
}
