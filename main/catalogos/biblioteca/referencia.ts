// A picture that the agent is to look at before it chooses colours and type. It lies in the site, where the agent may read it.
import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { containPath } from '../../base/security/paths'
import { porNoSite } from '../../site/projetos/receberArquivo'

/**
 * Nothing else may stand between the type and `;base64,`, so a URL with a charset or another
 * parameter doesn't match.
 */
const DATA_URL = /^data:([\w/+.-]+);base64,([\s\S]+)$/
const EXTENSOES = new Map([
  ['image/png', '.png'],
  ['image/jpeg', '.jpg'],
  ['image/webp', '.webp'],
  ['image/gif', '.gif'],
])
const MAX_BYTES = 12 * 1024 * 1024
const MAX_NOME = 40

const pedidoCom = (caminho: string) => `\
Use a imagem \`${caminho}\` como REFERÊNCIA VISUAL deste site.

Leia a imagem e tire dela:
  - a paleta: cor da marca, neutros e cores de estado
  - a escala dos textos e os pesos da letra
  - o ritmo dos espaços

Transforme isso em TOKENS CSS no projeto, sem copiar o arranjo da imagem
e sem reproduzir texto, logo ou foto de outra marca.`

/** To be called as a step of the site's queue. */
export async function salvarReferencia(
  realRoot: string,
  nome: string,
  dataUrl: string,
): Promise<Resultado<{ detalhe: string; prompt: string }>> {
  const [, tipo, base64 = ''] = DATA_URL.exec(dataUrl) ?? []
  const bytes = Buffer.from(base64, 'base64')
  // Without a match there is no type and no bytes. A payload of blanks does match, yet decodes to
  // nothing, so the length is checked as well.
  if (!tipo || !bytes.length) return recusa('formato inválido')
  const extensao = EXTENSOES.get(tipo)
  if (!extensao) return recusa('tipo de imagem não aceito')
  // The limit is for the decoded bytes; as base64 they are about a third longer.
  if (bytes.length > MAX_BYTES) return recusa('imagem grande demais')

  // Each run of other characters becomes one hyphen, so at most one is left to trim at each end: '
  // Ação!' gives '-a-o-', then 'a-o'. '???' leaves nothing, and the file is called `referencia`.
  const limpo = nome
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, MAX_NOME)
  const caminho = `referencias/${limpo || 'referencia'}${extensao}`
  const lugar = await containPath({ realRoot, candidate: caminho, intent: 'write' })
  if (!lugar.ok) return recusa(`contenção negou: ${lugar.reason}`)
  // Comes after the check, so that no folder is made here for a refused path.
  await mkdir(dirname(lugar.canonical), { recursive: true })
  await porNoSite(realRoot, lugar.canonical, bytes)
  return { ok: true, detalhe: caminho, prompt: pedidoCom(caminho) }
}
