import { IconeConexoes, IconeLoja } from '../controles/icones'
import { Vazio } from '../controles/Vazio'
import { BibliotecaDeSkills } from '../skills/BibliotecaDeSkills'
import type { Familia } from './abas'

/** What the other families are going to hold. */
const AINDA_NAO: Record<Exclude<Familia, 'skills'>, string> = {
  modelos: 'os sites prontos para copiar vão ficar nesta tela.',
  assets: 'os blocos de página e as peças de interface vão ficar nesta tela.',
  mockups: 'os modelos 3D vão ficar nesta tela.',
  conexoes: 'as ferramentas que o agente pode usar vão ficar nesta tela.',
}

/** The catalog page of a family. */
export function LojaPrateleiras({ familia }: { familia: Familia }) {
  if (familia === 'skills') return <BibliotecaDeSkills />
  const icone = familia === 'conexoes' ? <IconeConexoes /> : <IconeLoja />
  return (
    <div className="palco-vazio">
      <Vazio icone={icone} titulo="ainda não está pronto" texto={AINDA_NAO[familia]} />
    </div>
  )
}
