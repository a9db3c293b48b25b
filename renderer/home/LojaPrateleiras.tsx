import { IconeConexoes, IconeLoja } from '../controles/icones'
import { Vazio } from '../controles/Vazio'
import type { Observavel } from '../observavel'
import { MercadoAssets } from '../pecas/MercadoAssets'
import { BibliotecaDeSkills } from '../skills/BibliotecaDeSkills'
import type { Familia } from './abas'

/** What the other families are going to hold. */
const AINDA_NAO: Record<Exclude<Familia, 'skills' | 'assets'>, string> = {
  modelos: 'os sites prontos para copiar vão ficar nesta tela.',
  mockups: 'os modelos 3D vão ficar nesta tela.',
  conexoes: 'as ferramentas que o agente pode usar vão ficar nesta tela.',
}

/** The catalog page of a family. */
export function LojaPrateleiras({ familia, busca }: { familia: Familia; busca: Observavel<string> }) {
  if (familia === 'skills') return <BibliotecaDeSkills />
  if (familia === 'assets') return <MercadoAssets busca={busca} />
  const icone = familia === 'conexoes' ? <IconeConexoes /> : <IconeLoja />
  return (
    <div className="palco-vazio">
      <Vazio icone={icone} titulo="ainda não está pronto" texto={AINDA_NAO[familia]} />
    </div>
  )
}
