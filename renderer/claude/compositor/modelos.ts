import { MODELOS, type Modelo } from '../../../shared/modelos'

export const nomeDoModelo = (id: string) =>
  MODELOS.find(modelo => modelo.id === id)?.nome ?? id.replace('claude-', '')

/** What can be chosen on that plan: elsewhere the service refuses the model that is for Max plans only. */
export function modelosDoPlano(plano: string | null): readonly Modelo[] {
  const max = plano?.toLowerCase().includes('max')
  return MODELOS.filter(modelo => max || !modelo.soMax)
}
