// What was once found out about a template's site, its picture included. A card asks for it each time it shows, so the answers
// are kept, and what couldn't be found isn't looked for again at once.
import { createHash } from 'node:crypto'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { emDados, porPasta } from '../disco/dados'
import { apagarTudo, substituir } from '../disco/disco'
import { temRede } from '../rede/conectado'

/** Whoever changes how pictures are taken raises it: then all are taken anew. */
const SAFRA = 'v6'
const VALIDADE_FALHA_MS = 6 * 60 * 60_000

const soEstaSafra = porPasta(async () => {
  const heros = emDados('herosDoCatalogo')
  const safras = await readdir(heros).catch(() => [])
  for (const safra of safras) if (safra !== SAFRA) await apagarTudo(join(heros, safra)).catch(() => {})
})

/** The file for an answer, by what was asked. */
export function lugarDe(pergunta: string, extensao: string): string {
  void soEstaSafra()
  const chave = createHash('sha256').update(pergunta).digest('hex').slice(0, 32)
  return join(emDados('herosDoCatalogo'), SAFRA, `${chave}.${extensao}`)
}

const falhas = new Map<string, number>()
const emCurso = new Map<string, Promise<boolean>>()

async function tentar(chave: string, buscar: () => Promise<boolean>): Promise<boolean> {
  if (!(await temRede())) return false
  const achado = await buscar().catch(() => false)
  // Without a network it isn't the site that has failed.
  if (!achado && (await temRede())) falhas.set(chave, Date.now())
  return achado
}

/** What `ler` finds on this machine, else after `buscar` has put it there; null when that found nothing. */
export async function umaVez<T>(
  chave: string,
  ler: () => Promise<T | null>,
  buscar: () => Promise<boolean>,
): Promise<T | null> {
  const guardado = await ler()
  if (guardado !== null || Date.now() - (falhas.get(chave) ?? 0) < VALIDADE_FALHA_MS) return guardado
  const busca = emCurso.get(chave) ?? tentar(chave, buscar).finally(() => emCurso.delete(chave))
  emCurso.set(chave, busca)
  return (await busca) ? ler() : null
}

/** The address that `buscar` finds; empty when there is none. */
export async function enderecoGuardado(pergunta: string, buscar: () => Promise<string>): Promise<string> {
  const arquivo = lugarDe(pergunta, 'url')
  const achado = await umaVez(
    arquivo,
    () => readFile(arquivo, 'utf8').catch(() => null),
    async () => {
      const endereco = await buscar()
      return endereco !== '' && substituir(arquivo, endereco)
    },
  )
  return achado ?? ''
}
