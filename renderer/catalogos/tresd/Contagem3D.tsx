/*
 * Sums up a search in one line: how many models came, from which shelf or for which words, and
 * whether one of the collections stayed silent.
 */
import { quantos } from '../../base/catalogo/contagem'
import { useObservavel } from '../../base/observavel'
import { familias } from './familias'
import type { Escolha, Procura } from './useObjetos3D'

type Props = Procura & { texto: string; escolha: Escolha }

/** How many there are, and what was looked for to find them. */
export function Contagem3D({ achados, procurando, texto, escolha }: Props) {
  // Both lookups give undefined until the families are read; the shelf's name is then left out.
  const familia = useObservavel(familias).find(({ id }) => id === escolha.familia)
  const prateleira = familia?.subs.find(({ id }) => id === escolha.sub)
  if (procurando || !achados) return 'procurando…'
  const { itens, consulta, incompleto, falhou } = achados
  // With a failure and nothing found, Vitrine3D offers a retry, so no count of zero stands beside
  // it.
  if (falhou && !itens.length) return null
  // " Cadeira " becomes "cadeira": a `consulta` of "chair" is then shown, one of "cadeira" is not.
  const procurado = texto.trim().toLowerCase()
  return (
    <>
      {quantos(itens.length, 'modelo', 'modelos')}
      {!procurado && prateleira && ` · ${familia!.nome} › ${prateleira.nome}`}
      {procurado && !consulta && ' · não deu para procurar por isso'}
      {procurado && consulta && consulta !== procurado && (
        <>
          {' · procurando por '}
          <strong>{consulta}</strong>
        </>
      )}
      {incompleto && ' · só um dos acervos respondeu'}
    </>
  )
}
