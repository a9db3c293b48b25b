import { MODELOS, type Modelo } from '../../../shared/modelos'

export const nomeDoModelo = (id: string) =>
  MODELOS.find(modelo => modelo.id === id)?.nome ?? id.replace('claude-', '')

/** The models that can be chosen on a plan. One that is for Max plans only is refused on any other. */
export function modelosDoPlano(plano: string | null): readonly Modelo[] {
  const max = plano?.toLowerCase().includes('max')
  return MODELOS.filter(modelo => max || !modelo.soMax)
}
