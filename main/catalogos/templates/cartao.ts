// Who made a template, and what it looks like.
import { emUmaLinha } from '../../../shared/leitores'
import type { AutorDoModelo, ModeloDeSite } from '../../../shared/registros/mercado'
import { noPrazo } from '../../aplicativo/vistas/vistas'
import { temRede } from '../../base/rede/conectado'
import { logoDe } from '../comum/logos'
import { monograma } from '../comum/monograma'
import { heroDoSite } from './capas/heros'
import { capaDoReadme } from './capas/readme'
import { ehSitePossivel, ondeRodaOModelo } from './demos'

const SEPARADOR = /\s*:\s+|\s+[-–—|·]\s+/
const GENERICAS =
  /^(?:home|homepage|index|demo|preview|dashboard|template|theme|welcome|documentation|docs)$/i
/** What programs write there until somebody thinks of a title. */
const NENHUM_TITULO = /^(?:document|untitled|title|react app|vite(?: \+ .*| app)?)$/i

/** What a template is called in the title of its site; empty when that doesn't say. */
export function nomeDoTitulo(titulo: string): string {
  const limpo = emUmaLinha(titulo, 500)
  const partes = limpo.split(SEPARADOR).map(parte => parte.trim())
  const nome = partes.find(parte => parte.length > 1 && !GENERICAS.test(parte)) ?? limpo
  return NENHUM_TITULO.test(nome) ? '' : emUmaLinha(nome, 60)
}

/** The site as it runs, or else what its repository shows of it. */
async function retratoDe(modelo: ModeloDeSite): Promise<Pick<AutorDoModelo, 'capa' | 'tituloDoSite'>> {
  const { alvo, ehFicha } = await ondeRodaOModelo(modelo)
  const foto = !ehFicha && ehSitePossivel(alvo) ? await heroDoSite(alvo) : null
  const capa = foto?.imagem ?? (await capaDoReadme(modelo.repo, modelo.ramo, modelo.demo))
  return { capa, tituloDoSite: nomeDoTitulo(foto?.titulo ?? '') }
}

/** A face isn't worth a longer wait, as when there is no network. */
const PACIENCIA_MS = 5_000

/** Never fails: what can't be had is left out. */
export async function cartaoDoModelo(id: string, modelo: ModeloDeSite | null): Promise<AutorDoModelo> {
  const nome = modelo?.autor ?? ''
  const [foto, retrato] = await Promise.all([
    modelo?.foto ? noPrazo(logoDe(modelo.foto, null), PACIENCIA_MS).catch(() => null) : null,
    modelo && retratoDe(modelo).catch(() => null),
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
