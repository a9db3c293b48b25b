// A page that has changed may have other addresses for the same elements. Whoever was editing one goes on with it, or with
// none: never with another one that now stands in its place.
import type { EnderecoDoNo, NoDoArquivo, SecaoDaArvore } from './registros/editor'

type Nos = readonly NoDoArquivo[]

/** An element among those beside it. */
interface Irmao {
  tag: string
  /** Equal where nothing of it has changed, down to the last element in it. */
  tudo: string
  dentro: Nos
}

/** Where the element stands by now; null when it's gone, or nobody can tell. */
export function reencontrar<A extends EnderecoDoNo>(
  alvo: A,
  antes: readonly SecaoDaArvore[],
  depois: readonly SecaoDaArvore[],
): A | null {
  let [velhos, novos] = [secoes(antes), secoes(depois)]
  const lugar: number[] = []
  for (const indice of [alvo.secao, ...alvo.caminho]) {
    // What lies very deep isn't listed, and stays where it was in what is.
    const listado = velhos.length > 0 || novos.length > 0
    const novo = listado ? lugarDe(indice, velhos, novos) : indice
    if (novo === null) return null
    lugar.push(novo)
    velhos = filhos(velhos[indice]?.dentro ?? [], lugar.length)
    novos = filhos(novos[novo]?.dentro ?? [], lugar.length)
  }
  const [secao = 0, ...caminho] = lugar
  return { ...alvo, secao, caminho }
}

const secoes = (arvore: readonly SecaoDaArvore[]): Irmao[] =>
  arvore.map(({ tag, rotulo, nos }) => ({ tag, tudo: `${tag} ${rotulo} ${resumo(nos, 0)}`, dentro: nos }))

const resumo = (nos: Nos, nivel: number) =>
  JSON.stringify(
    nos.map(({ caminho, tag, texto, atributos }) => [caminho.slice(nivel), tag, texto, atributos]),
  )

function filhos(nos: Nos, nivel: number): Irmao[] {
  const comecos = nos.flatMap(({ caminho }, i) => (caminho.length === nivel ? [i] : []))
  return comecos.map((comeco, i) => {
    const ramo = nos.slice(comeco, comecos[i + 1])
    return { tag: ramo[0]!.tag, tudo: resumo(ramo, nivel), dentro: ramo.slice(1) }
  })
}

function lugarDe(indice: number, velhos: readonly Irmao[], novos: readonly Irmao[]): number | null {
  const velho = velhos[indice]
  if (!velho) return null
  const iguais = (i: number, j: number) => velhos.at(i)!.tudo === novos.at(j)!.tudo
  const menor = Math.min(velhos.length, novos.length)
  let inicio = 0
  while (inicio < menor && iguais(inicio, inicio)) inicio++
  let resto = 0
  while (resto < menor - inicio && iguais(-1 - resto, -1 - resto)) resto++

  const passo = novos.length - velhos.length
  if (indice < inicio) return indice
  if (indice >= velhos.length - resto) return indice + passo

  // Within what has changed, it may have moved as it was, or have changed where it was.
  const mudados = novos.slice(inicio, novos.length - resto)
  const movidos = mudados.filter(({ tudo }) => tudo === velho.tudo)
  if (movidos.length === 1) return novos.indexOf(movidos[0]!)
  const anteriores = velhos.slice(inicio, velhos.length - resto)
  const daTag = (irmaos: readonly Irmao[]) => irmaos.filter(({ tag }) => tag === velho.tag)
  const [unico, ...iguaisAele] = daTag(mudados)
  if (unico && !iguaisAele.length && daTag(anteriores).length === 1) return novos.indexOf(unico)
  const aqui = novos[indice]
  const outroVeio = anteriores.some(({ tudo }) => tudo === aqui?.tudo)
  return passo === 0 && aqui?.tag === velho.tag && !outroVeio ? indice : null
}
