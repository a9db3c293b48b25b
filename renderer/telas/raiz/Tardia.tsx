import { type ComponentType, type ReactNode, useEffect, useState } from 'react'
import { Chegada } from './Chegada'

/** A screen whose code is loaded after the first screen shows. */
export class Tardio<Props> {
  Tela?: ComponentType<Props>
  constructor(private readonly carregar: () => Promise<ComponentType<Props>>) {}
  /** Loads the code. To be called at a moment when nobody is waiting. */
  readonly trazer = async () => {
    this.Tela ??= await this.carregar()
    return this.Tela
  }
}

type Props<P> = { de: Tardio<P>; children: (Tela: ComponentType<P>) => ReactNode }

/** Shows such a screen, and loads it if nobody has. React's own `lazy` would keep it back for 300 ms. */
export function Tardia<P>({ de, children }: Props<P>) {
  const [Tela, setTela] = useState(() => de.Tela)
  const [atrasada] = useState(!Tela)
  useEffect(() => {
    if (atrasada) void de.trazer().then(vinda => setTela(() => vinda))
  }, [de, atrasada])
  if (!Tela) return null
  return (
    <>
      {children(Tela)}
      {atrasada && <Chegada />}
    </>
  )
}
