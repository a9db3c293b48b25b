// The index of the other sites, which stands at the end of each project memory while the shared memory is on. The rest
// of the file belongs to the person, so the index is found again by its markers and nothing else is touched.
import { emCodigo, emLinha, secaoDoMarkdown } from './markdown'

const INICIO = '<!-- mivo:outros-projetos -->'
const FIM = '<!-- /mivo:outros-projetos -->'

export interface Vizinho {
  nome: string
  resumo: string
  /** The project folder. */
  onde: string
}

const ABERTURA = `
## Outros sites nesta máquina

A memória compartilhada está ligada, e estes projetos também existem aqui.
Leia o \`CLAUDE.md\` de um deles quando a pergunta for sobre ele.
`

const ACERVO = `
### Acervo

Um resumo de cada site e o catálogo do que já foi usado estão em
`

const NO_ACERVO = `
- \`features.md\` — o que já foi feito, e em quantos sites
- \`sites/<nome>.md\` — como aquele site funciona e como foi construído

Leia quando ajudar a decidir. São descrições do que existe, não regras.
`

const FIXAS = new Set([ABERTURA, ACERVO, NO_ACERVO].flatMap(texto => texto.split('\n')))
/** The lines that name a folder, each with the one before it. */
const COM_PASTA = /^(?:- \*\*.*\*\* — .*\n {2}`.*`|.* estão em\n`.*`:)$/

/** An index that has lost its end marker ends with the last line that we write; what follows is the person's. */
function depoisDasNossas(indice: string): string {
  const linhas = indice.split('\n')
  const par = (i: number) => COM_PASTA.test(`${linhas[i]?.trimEnd()}\n${linhas[i + 1]?.trimEnd()}`)
  const dela = linhas.findIndex((linha, i) => !(FIXAS.has(linha.trimEnd()) || par(i) || par(i - 1)))
  return dela < 0 ? '' : linhas.slice(dela).join('\n')
}

export function removerIndice(texto: string): string {
  const [antes = '', ...indices] = texto.split(INICIO)
  if (!indices.length) return texto
  const depois = indices.map(indice => {
    const fim = indice.indexOf(FIM)
    return fim < 0 ? depoisDasNossas(indice) : indice.slice(fim + FIM.length)
  })
  return `${[antes, ...depois].join('').trimEnd()}\n`
}

/** The memory with an index of these sites at its end, in place of any older one; without sites, with none. */
export function comIndice(texto: string, vizinhos: readonly Vizinho[], acervo: string): string {
  const memoria = removerIndice(texto)
  if (!vizinhos.length) return memoria
  const dela = memoria.trimEnd()
  const sites = vizinhos.map(
    ({ nome, resumo, onde }) => `- **${emLinha(nome)}** — ${emLinha(resumo)}\n  ${emCodigo(onde)}\n`,
  )
  const blocos = [ABERTURA, '\n', ...sites, ACERVO, emCodigo(acervo), ':\n', NO_ACERVO]
  return `${dela && `${dela}\n\n`}${INICIO}\n${blocos.join('')}\n${FIM}\n`
}

/** What the person wrote about a site. */
export const sobreDe = (memoria: string): string => secaoDoMarkdown(removerIndice(memoria), 'Sobre')

const MAX_RESUMO = 180

/** What the other sites read about this one. */
export function resumoDe(memoria: string | null): string {
  const [paragrafo = ''] = sobreDe(memoria ?? '').split(/\n\s*\n/)
  return emLinha(paragrafo, MAX_RESUMO) || 'sem briefing ainda'
}
