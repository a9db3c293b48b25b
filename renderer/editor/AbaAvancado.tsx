import type { PropsDaAba } from './tipos'

export const AbaAvancado = (_props: PropsDaAba) => null
