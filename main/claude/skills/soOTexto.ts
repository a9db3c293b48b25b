// Of a published skill only its text is brought here. Many of these texts send the agent to scripts and further texts that
// lie beside them, and it would look for those in vain. So the copy says at its end what is missing.
import { mapa, padrao, uteis } from '../../../shared/leitores'
import { baixarJson } from '../../base/rede/rede'
import { type LugarDaSkill, urlDosVizinhos } from './endereco'

/** Short, as a download waits for it. */
const PRAZO_MS = 5_000
const MAX_NOMES = 12

const lerNome = padrao(/^[\w.-]{1,60}$/)

const SEM_FALTA = /^(SKILL\.md|LICENSE\b.*)$/i

/** A file's name, or a folder's with a slash. */
const lerVizinhos = uteis(lido => {
  const { name, type } = mapa(lido) ?? {}
  const nome = lerNome(name)
  return nome && !SEM_FALTA.test(nome) ? nome + (type === 'dir' ? '/' : '') : undefined
})

/** A folder's name may also be a plain word: it counts in a path, in a module's name or between backticks. */
function cita(texto: string, vizinho: string): boolean {
  const nome = vizinho.replace('/', '').replaceAll('.', '\\.')
  const forma = vizinho.endsWith('/')
    ? `(?<![\\w-])${nome}(?:/|\\.\\w)|[\`/]${nome}(?![\\w-])`
    : `(?<![\\w-])${nome}(?![\\w-])`
  return new RegExp(forma, 'i').test(texto)
}

/** What the text speaks of and lies beside it; null when GitHub doesn't tell what does. */
export async function oQueFalta(skill: LugarDaSkill, texto: string): Promise<string[] | null> {
  const url = urlDosVizinhos(skill)
  const lidos = url && (await baixarJson(url, { timeoutMs: PRAZO_MS }).catch(() => null))
  const vizinhos = lerVizinhos(lidos)
  return vizinhos?.filter(vizinho => cita(texto, vizinho)).slice(0, MAX_NOMES) ?? null
}

/** The copy's last line; empty where nothing is missing. */
export function avisoDeFalta(faltam: readonly string[] | null): string {
  if (!faltam) return '\nNota do Mivo: só este texto veio. Se ele citar arquivos seus, faça sem eles.\n'
  if (!faltam.length) return ''
  return `\nNota do Mivo: só este texto veio. Não estão aqui: ${faltam.join(', ')}. Não procure esses arquivos nem tente rodá-los: faça sem eles.\n`
}
