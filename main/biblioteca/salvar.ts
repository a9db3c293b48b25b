// A section of one site, kept to be put into any other.
import { randomUUID } from 'node:crypto'
import { formatarNumero } from '../../shared/formatos'
import { comHifens } from '../../shared/letras'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import { ler } from '../editor/arquivo'
import { lerSecoes } from '../editor/leitura'
import { MARCA } from '../editor/marcas'
import type { ProjectRecord } from '../projetos/projeto'
import { salvos } from './guardados'

const MAX_ID = 40
const MAX_HTML = 40_000

export const slug = (nome: string): string =>
  comHifens(nome).slice(0, MAX_ID) || `item-${randomUUID().slice(0, 8)}`

/** `indice` counts the page's sections as the editor does. */
export async function salvarSecao(
  { name, realRoot }: ProjectRecord,
  pagina: string,
  indice: number,
  nome: string,
): Promise<Resultado> {
  const lida = await ler(realRoot, pagina)
  const secao = lida.ok && lerSecoes(lida.texto)[indice]
  if (!secao) return recusa('secao nao encontrada')
  // In another site, the editor may have given another look to what has the same mark.
  const html = lida.texto.slice(secao.inicio, secao.fim).replace(new RegExp(` ${MARCA}="[^"]*"`, 'g'), '')
  if (html.length > MAX_HTML)
    return recusa(
      `esta seção passa de ${formatarNumero(MAX_HTML)} letras de código e não cabe na biblioteca — peça ao agente para dividi-la`,
    )
  await salvos.salvar({ id: slug(nome), nome, origem: name, html, criadoEm: new Date().toISOString() })
  return { ok: true }
}
