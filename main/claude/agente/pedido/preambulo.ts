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

/** What stands before the person's words in each request. */
export class Preambulo {
  /** The agent has been told of the site, which from then on is part of the conversation. */
  private apresentado = false

  constructor(private readonly sobreOSite: string) {}

  /** `pagina` is the one that the person has chosen, if any. */
  embrulhar(texto: string, pagina: string | undefined): string {
    const site = this.apresentado ? '' : this.sobreOSite
    this.apresentado = true
    return site + (pagina ? notaDaPagina(pagina) : '') + texto
  }

  /** To be called when the agent may not have read the last request: the next one tells of the site again. */
  repetir(): void {
    this.apresentado = false
  }
}
