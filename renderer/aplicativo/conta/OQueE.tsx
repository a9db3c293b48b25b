// What an account and a key are, for who has never had either.
import type { ReactNode } from 'react'
import './o-que-e.css'

const Elo = ({ para, children }: { para: string; children: ReactNode }) => (
  <a href={`https://${para}`} target="_blank" rel="noreferrer">
    {children}
  </a>
)

export const OQueEAConta = () => (
  <p className="o-que-e">
    a conta do Claude você cria em <Elo para="claude.ai">claude.ai</Elo>, com o seu e-mail, num plano pago (a
    partir de US$ 20 por mês).
  </p>
)

export const OQueEAChave = () => (
  <p className="o-que-e">
    a chave de API é uma senha comprida que liga o Mivo ao Claude, sem mensalidade: você a cria em{' '}
    <Elo para="platform.claude.com/settings/keys">platform.claude.com</Elo>, põe crédito lá e paga só o que
    usar.
  </p>
)
