const { compare: porNome } = new Intl.Collator('pt-BR')

/** How often each name occurs, the most frequent first; `empate` decides between equals. */
export function contar<Nome extends string>(nomes: Iterable<Nome>, empate = porNome): [Nome, number][] {
  const contagem = new Map<Nome, number>()
  for (const nome of nomes) contagem.set(nome, (contagem.get(nome) ?? 0) + 1)
  return [...contagem].sort(([a, quantosA], [b, quantosB]) => quantosB - quantosA || empate(a, b))
}
