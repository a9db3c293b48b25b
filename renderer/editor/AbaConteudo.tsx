import type { PropsDaAba } from './tipos'

export const AbaConteudo = (_props: PropsDaAba) => null
