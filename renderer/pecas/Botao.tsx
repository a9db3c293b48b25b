/*
 * A button that doesn't submit forms unless told to, since props spread last can replace `type`.
 */
import type { ComponentProps } from 'react'
import './pecas.css'

type Props = ComponentProps<'button'> & { tom?: 'simples' | 'quieto' }

/**
 * `className` is taken out of the rest so that it adds to the classes and doesn't replace them.
 */
export function Botao({ tom = 'simples', className = '', ...resto }: Props) {
  return <button type="button" className={`botao botao-${tom} ${className}`} {...resto} />
}
