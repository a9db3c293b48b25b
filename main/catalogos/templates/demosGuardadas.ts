// What was found out about a template's site: where it runs, and what it looks like. A card asks for both each time it shows.
import { createHash } from 'node:crypto'
import { readdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { emDados, porPasta } from '../../base/disco/dados'
import { apagarTudo, substituir } from '../../base/disco/disco'
import { temRede } from '../../base/rede/conectado'
import { umaVez } from '../../base/rede/umaVez'

/** Raise this with each change in how demos are found or photographed: what was kept before is then deleted. */
const SAFRA = 'v7'
/** Sites move, so an address is looked for again after a week. */
const ENDERECO_VALE_MS = 7 * 24 * 60 * 60_000

const soEstaSafra = porPasta(async () => {
  const heros = emDados('herosDoCatalogo')
  const safras = await readdir(heros).catch(() => [])
  for (const safra of safras) if (safra !== SAFRA) await apagarTudo(join(heros, safra)).catch(() => {})
})

/** The file that keeps the answer to a question. */
export function lugarDe(pergunta: string, extensao: string): string {
  void soEstaSafra()
  const chave = createHash('sha256').update(pergunta).digest('hex').slice(0, 32)
  return join(emDados('herosDoCatalogo'), SAFRA, `${chave}.${extensao}`)
}

/** The address that `buscar` finds; empty when there is none. */
export async function enderecoGuardado(pergunta: string, buscar: () => Promise<string>): Promise<string> {
  const arquivo = lugarDe(pergunta, 'url')

  async function ler(): Promise<string | null> {
    const achado = await stat(arquivo).catch(() => null)
    const vale = achado && Date.now() - achado.mtimeMs < ENDERECO_VALE_MS
    // Without a network, an old address is better than none.
    return vale || (achado && !(await temRede())) ? readFile(arquivo, 'utf8') : null
  }

  async function guardar(): Promise<boolean> {
    const endereco = (await temRede()) && (await buscar())
    return endereco ? substituir(arquivo, endereco) : false
  }

  return (await umaVez(arquivo, ler, guardar)) ?? ''
}
