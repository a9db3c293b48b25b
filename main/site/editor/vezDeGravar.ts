// The agent's program reads a file and writes it some milliseconds later, and so does a change by hand. What the other side
// had written in between would be gone. So in each site only one of them writes at a time.
import { AsyncLocalStorage } from 'node:async_hooks'
import { anotarMudanca } from '../projetos/mudancas'

/** How long the agent may take, should nobody tell of its end. */
const MAX_ESCRITA_MS = 2_000

interface Escrita {
  realRoot: string
  fim: Promise<void>
  acabar: () => void
}

/** What the agents are writing, by the id of the call. */
const doAgente = new Map<string, Escrita>()
/** The change by hand under way in each site. */
const aMao = new Map<string, Promise<unknown>>()

/** The agent may write a file of the site when this ends. */
export async function esperarVez(realRoot: string, chamada: string): Promise<void> {
  while (aMao.has(realRoot)) await aMao.get(realRoot)
  let resolver = () => {}
  const fim = new Promise<void>(pronto => (resolver = pronto))
  const prazo = setTimeout(passarVez, MAX_ESCRITA_MS, chamada).unref()
  const acabar = () => {
    clearTimeout(prazo)
    resolver()
  }
  doAgente.set(chamada, { realRoot, fim, acabar })
}

/** To be called when the agent has written, or couldn't. */
export function passarVez(chamada: string): void {
  const escrita = doAgente.get(chamada)
  if (escrita) anotarMudanca(escrita.realRoot)
  escrita?.acabar()
  doAgente.delete(chamada)
}

const escritos = new AsyncLocalStorage<Set<string>>()

/** To be called by whoever writes a file in a change by hand. */
export const anotarEscrito = (arquivo: string) => void escritos.getStore()?.add(arquivo)

/** Makes a change by hand, as a step of the site's queue. Answers the files that it has written as well. */
export async function mudarAMao<T>(
  realRoot: string,
  mudar: () => Promise<T>,
): Promise<{ resposta: T; arquivos: string[] }> {
  const dele = () => [...doAgente.values()].find(escrita => escrita.realRoot === realRoot)
  for (let escrita = dele(); escrita; escrita = dele()) await escrita.fim
  const arquivos = new Set<string>()
  const mudanca = escritos.run(arquivos, mudar)
  aMao.set(
    realRoot,
    mudanca.catch(() => {}),
  )
  try {
    return { resposta: await mudanca, arquivos: [...arquivos] }
  } finally {
    aMao.delete(realRoot)
  }
}
