// The note beside a downloaded model that says whose it is.
import { ENDERECOS } from '../../base/rede/enderecos'

export const CREDITO = 'CREDITO.md'
export const FONTE = 'FONTE.txt'

/** The one licence of Sketchfab's that asks for nothing. In doubt, as with a new one, the author is named. */
const SEM_CREDITO: ReadonlySet<string> = new Set(['CC0 Public Domain'])
export const exigeCredito = (licenca: string): boolean => !SEM_CREDITO.has(licenca)

interface Creditado {
  nome: string
  autor: string
  /** Empty when the author has no page. */
  autorUrl: string
  licenca: string
  pagina: string
}

export function credito({ nome, autor, autorUrl, licenca, pagina }: Creditado): string {
  const dever = exigeCredito(licenca)
    ? `Esta licença exige que o crédito acompanhe o modelo. Ao usar num site,
mantenha o nome do autor visível ou num aviso de créditos da página.`
    : 'Domínio público: o crédito não é exigido.'
  return `# ${nome}

Modelo 3D de **${autor}**${autorUrl && ` — ${autorUrl}`}

- Licença: ${licenca}
- Página do modelo: ${pagina}

${dever}
`
}

/** The name that `credito` has written down. */
export const nomeNoCredito = (texto: string): string => /^# (.+)/.exec(texto)?.[1] ?? ''

/** The note beside a model of Poly Haven. */
export const fonte = (id: string): string => `${id}
Poly Haven — ${ENDERECOS.polyHaven}/a/${id}
Licença: CC0 (domínio público). Crédito não é exigido.
`
