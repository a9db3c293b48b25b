// What the application adds to the person's requests. It goes there and not into the system prompt, which is the same
// for every site and so is paid for in full only once. Bracketed lines tell the agent who is speaking.

const blocoDaMemoria = (memoria: string) => `\
[memória deste site — leia antes de agir]

${memoria}

[fim da memória]

`

const blocoDoMapa = (mapa: string) => `\
[contexto do Mivo: os arquivos deste site. Vá direto ao que interessa —
não precisa listar a pasta nem procurar.]

${mapa}

[fim da lista]

`

const notaDaPagina = (pagina: string) =>
  `[contexto do Mivo: a pessoa está vendo a página \`${pagina}\`. Pedido sem página dita é sobre ela.]\n\n`

/** What an agent has to know of a site before it begins. */
export function sobreOSite({ memoria, mapa }: { memoria: string; mapa: string }): string {
  const blocos = [mapa.trim() && blocoDoMapa(mapa.trim()), memoria.trim() && blocoDaMemoria(memoria.trim())]
  return blocos.join('')
}

export class Preambulo {
  /** From the first request on, the news are part of the conversation. */
  private contadas = false

  constructor(private readonly novidades: string) {}

  /** `pagina` is the one that the person has chosen, if any. */
  embrulhar(texto: string, pagina: string | undefined): string {
    const novidades = this.contadas ? '' : this.novidades
    this.contadas = true
    return novidades + (pagina ? notaDaPagina(pagina) : '') + texto
  }

  /** The agent may never have read the last request. */
  repetir(): void {
    this.contadas = false
  }
}
