import type { PropsDaAba } from './tipos'

export const AbaEstilo = (_props: PropsDaAba) => null
