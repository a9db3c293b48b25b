// Turns what was measured of a page into findings, and findings into the report that the agent receives. Each
// report is another turn of the agent, which the person pays for: an audit speaks only of what its numbers prove.
import { type AchadoDaRevisao, achado } from './auditorias/achado'
import { caraDeIa } from './auditorias/caraDeIa'
import { noCelular } from './auditorias/celular'
import { contraste } from './auditorias/contraste'
import { estruturaDaPagina } from './auditorias/estrutura'
import { caixasVazias, gradesOrfas, imagens } from './auditorias/gradesEImagens'
import { paginaChapada } from './auditorias/profundidade'
import type { MedidasDaPagina } from './tipos'

export type { AchadoDaRevisao } from './auditorias/achado'

/** In the order in which their findings are read. */
const AUDITORIAS = [
  paginaChapada,
  estruturaDaPagina,
  gradesOrfas,
  caixasVazias,
  imagens,
  contraste,
  noCelular,
  caraDeIa,
]

const PESO = { erro: 0, aviso: 1 }

/** Without a letter or a picture on the screen, every other finding would be true and none would help. */
const estaVazia = ({ css, imagens, profundidade }: MedidasDaPagina) =>
  css.fontes.length + imagens.length + profundidade.fotos === 0

/** These hold however the page looks. */
const SEM_VER = ['sem-viewport', 'sem-lang', 'imagem-sem-alt', 'imagem-quebrada', 'imagem-de-placeholder']

/** What can be said of a page that doesn't look here as its visitors see it. */
export const auditarSemVer = (medidas: MedidasDaPagina): AchadoDaRevisao[] =>
  auditar(medidas).filter(({ id }) => SEM_VER.includes(id))

export function auditar(medidas: MedidasDaPagina): AchadoDaRevisao[] {
  if (estaVazia(medidas))
    return [
      achado(
        'pagina-vazia',
        'erro',
        `${medidas.url || 'a página'} abriu vazia, sem nenhum texto nem imagem.`,
        'Confira se o servidor de desenvolvimento subiu, se o HTML tem conteúdo e se nenhum script parou com erro; a revisão roda de novo sozinha.',
      ),
    ]
  return AUDITORIAS.flatMap(auditoria => [...auditoria(medidas)]).sort(
    (a, b) => PESO[a.gravidade] - PESO[b.gravidade],
  )
}

export const erros = (achados: readonly AchadoDaRevisao[]) =>
  achados.filter(({ gravidade }) => gravidade === 'erro')

export function laudo(achados: readonly AchadoDaRevisao[]): string {
  if (achados.length === 0) return ''
  const reprovados = erros(achados)
  const avisos = achados.filter(({ gravidade }) => gravidade === 'aviso')
  const linhas: string[] = []
  if (reprovados.length) {
    linhas.push(`A revisão automática reprovou ${reprovados.length} ponto(s). Corrija todos:`, '')
    for (const [i, { texto, comoCorrigir }] of reprovados.entries())
      linhas.push(`${i + 1}. ${texto}`, `   → ${comoCorrigir}`, '')
  }
  if (avisos.length)
    linhas.push(
      'E estes deixam o site com cara de gerado — corrija se não custar outra volta:',
      '',
      ...avisos.map(({ texto, comoCorrigir }) => `- ${texto} → ${comoCorrigir}`),
      '',
    )
  linhas.push('Conserte e não responda com explicação: edite os arquivos.')
  return linhas.join('\n')
}
