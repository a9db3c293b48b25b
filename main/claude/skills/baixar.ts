// Brings a skill that somebody published onto this machine. It is a text that a stranger wrote for an agent with access to
// the person's files, so it starts switched off, and of its header only the description comes along: what else can stand
// there allows tools, runs commands or changes the model.
import { CST, Parser } from 'yaml'
import type { Envio } from '../../../shared/contrato'
import { ID_CURTO } from '../../../shared/esquemas/base'
import { comHifens, cortar } from '../../../shared/letras'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { DA_CASA } from '../../../shared/registros/skills'
import { emDados } from '../../base/disco/dados'
import { naFilaDeTodos } from '../../base/disco/disco'
import { baixarTexto } from '../../base/rede/rede'
import { nomeDePasta } from '../../site/projetos/pastas'
import { estaBaixada, guardar, listar, TETO_SKILL } from './biblioteca'
import { urlDoSkillMd } from './endereco'
import { avisoDeFalta, oQueFalta } from './soOTexto'

const PRAZO_MS = 20_000
const SUMIU = 'esta skill não está mais no repositório de origem'
const MAX_ID = 40

const CABECALHO = /^---[ \t]*\r?\n(|[\s\S]*?\n)---[ \t]*(?:\r?\n|$)/
/** The description with all its lines: those after the first are indented or empty. */
const DESCRICAO = /(?:^|\n)(description[ \t]*:([\s\S]*?))(?=\n\S|$)/

const pareceSkill = (texto: string) => /^---[ \t]*[\r\n]/.test(texto) && /(?:^|[\r\n])name[ \t]*:/.test(texto)

const agora = () => Date.now().toString(36)

/** With a suffix, the name is cut so that both fit. */
export function idDoNome(nome: string, sufixo = ''): string {
  const cortado = comHifens(nome).slice(0, MAX_ID - sufixo.length)
  const id = cortado.replace(/-$/, '') + sufixo
  if (!ID_CURTO.test(id)) return `skill-${agora().slice(-8)}`
  // Names such as "con" belong to devices on Windows, which makes no folders of those names.
  return nomeDePasta(id) === id ? id : `skill-${id}`
}

/** An id that no skill here has yet: the name alone, with its author, or with a number. */
async function idLivre(nome: string, autor: string): Promise<string> {
  const doAutor = comHifens(autor)
    .slice(0, MAX_ID / 2)
    .replace(/-$/, '')
  const numeros = Array.from({ length: 48 }, (_, i) => String(i + 2))
  for (const sufixo of ['', doAutor, ...numeros]) {
    const id = idDoNome(nome, sufixo && `-${sufixo}`)
    if (!(await estaBaixada(id))) return id
  }
  return idDoNome(nome, `-${agora().slice(-6)}`)
}

const MAX_DESCRICAO = 1_024
const MAX_ESCRITA = 16 * MAX_DESCRICAO

/**
 * Reads only a value that is a text. To build lists and maps from what a stranger wrote can cost the library minutes or its
 * stack.
 */
function lerValor(campo: string): string | undefined {
  const [documento] = new Parser().parse(campo)
  const mapa = documento?.type === 'document' ? documento.value : null
  const valor = mapa?.type === 'block-map' ? mapa.items[0]?.value : null
  return CST.resolveAsScalar(valor ?? null)?.value
}

/** Many headers are no valid YAML, mostly for a colon in the description. Then the description counts as it is written. */
function descricaoDe(cabecalho: string): string {
  const [, campo = '', escrita = ''] = DESCRICAO.exec(cabecalho) ?? []
  const comoEscrita = escrita.slice(0, MAX_ESCRITA).replace(/\s+/g, ' ').trim()
  if (escrita.length > MAX_ESCRITA) return comoEscrita
  try {
    return lerValor(campo)?.trim() ?? comoEscrita
  } catch {
    return comoEscrita
  }
}

/** Puts the description in quotes. For the agent's program a header ends at its first "---", wherever that stands. */
const citar = (descricao: string) => JSON.stringify(descricao).replace(/-(?=--)/g, '\\u002d')

/**
 * The text with a header of ours. The agent calls a skill by the name there, so it has to be the id that the person switches
 * on.
 */
function comCabecalhoNosso(id: string, original: string, descricao: string): string {
  const [tudo = '', cabecalho = ''] = CABECALHO.exec(original) ?? []
  const cabeca = `---\nname: ${id}\ndescription: ${citar(cortar(descricaoDe(cabecalho) || descricao, MAX_DESCRICAO))}\n---\n\n`
  return cabeca + original.slice(tudo.length).replace(/^\s*\n/, '')
}

/** The id of the skill that came from that address. */
const vindaDe = async (url: string) => (await listar()).find(skill => urlDoSkillMd(skill) === url)?.id

export async function baixarSkill(
  skill: Envio<'BIBLIOTECA_SKILLS_BAIXAR'>,
): Promise<Resultado<{ id: string }>> {
  const url = urlDoSkillMd(skill)
  // The skills that Mivo brings along name a source that nobody else may claim.
  if (!url || skill.repo === DA_CASA) return recusa(SUMIU)
  const daqui = await vindaDe(url)
  if (daqui) return { ok: true, id: daqui }

  const original = await baixarTexto(url, { tetoBytes: TETO_SKILL, timeoutMs: PRAZO_MS }).catch(() => null)
  if (original === null) return recusa(SUMIU)
  if (!original.trim()) return recusa('o arquivo veio vazio')
  if (!pareceSkill(original)) return recusa('o arquivo não parece um SKILL.md')
  const faltam = await oQueFalta(skill, original)
  try {
    // One after the other: two of the same name would otherwise find the same id free.
    return await naFilaDeTodos(emDados('skills'), async () => {
      const jaVeio = await vindaDe(url)
      const id = jaVeio ?? (await idLivre(skill.nome, skill.autor))
      if (!jaVeio) {
        const corpo = comCabecalhoNosso(id, original, skill.descricao) + avisoDeFalta(faltam)
        await guardar(id, corpo, { ...skill, incompleta: !!faltam?.length })
      }
      return { ok: true, id }
    })
  } catch {
    return recusa('não consegui gravar a skill na biblioteca')
  }
}
