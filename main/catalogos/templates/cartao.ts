// Who made a template, and what it looks like.

import { emUmaLinha } from '../../../shared/leitores'
import type { AutorDoTemplate, TemplateDeSite } from '../../../shared/registros/templates'
import { noPrazo } from '../../aplicativo/vistas/vistas'
import { temRede } from '../../base/rede/conectado'
import { logoDe } from '../comum/logos'
import { monograma } from '../comum/monograma'
import { capaDaDemo } from './capas/daDemo'
import { capaDoReadme } from './capas/doReadme'
import { ondeRodaOTemplate } from './demos'
import { ehSitePossivel } from './enderecos'

const SEPARADOR = /\s*:\s+|\s+[-–—|·]\s+/
const GENERICAS =
  /^(?:home|homepage|index|demo|preview|dashboard|template|theme|welcome|documentation|docs)$/i
/** Titles that programs give to a new page, and that nobody has changed. */
const NENHUM_TITULO = /^(?:document|untitled|title|react app|vite(?: \+ .*| app)?)$/i

/** What a template is called in the title of its site; empty when that doesn't say. */
export function nomeDoTitulo(titulo: string): string {
  const limpo = emUmaLinha(titulo, 500)
  const partes = limpo.split(SEPARADOR).map(parte => parte.trim())
  const nome = partes.find(parte => parte.length > 1 && !GENERICAS.test(parte)) ?? limpo
  return NENHUM_TITULO.test(nome) ? '' : emUmaLinha(nome, 60)
}

/** A picture of the running demo, or else one from the README. */
async function retratoDe(template: TemplateDeSite): Promise<Pick<AutorDoTemplate, 'capa' | 'tituloDoSite'>> {
  const { alvo, ehFicha } = await ondeRodaOTemplate(template)
  const foto = !ehFicha && ehSitePossivel(alvo) ? await capaDaDemo(alvo) : null
  const capa = foto?.imagem ?? (await capaDoReadme(template.repo, template.ramo, template.demo))
  return { capa, tituloDoSite: nomeDoTitulo(foto?.titulo ?? '') }
}

/** The longest that a card waits for the author's photograph. */
const PACIENCIA_MS = 5_000

/** Never fails: what can't be had is left out. */
export async function cartaoDoTemplate(
  id: string,
  template: TemplateDeSite | null,
): Promise<AutorDoTemplate> {
  const nome = template?.autor ?? ''
  const [foto, retrato] = await Promise.all([
    template?.foto ? noPrazo(logoDe(template.foto, null), PACIENCIA_MS).catch(() => null) : null,
    template && retratoDe(template).catch(() => null),
  ])
  const cartao = {
    nome,
    ...monograma(nome || id),
    foto: foto ?? null,
    capa: null,
    tituloDoSite: '',
    ...retrato,
  }
  return cartao.capa || (await temRede()) ? cartao : { ...cartao, provisorio: true }
}
