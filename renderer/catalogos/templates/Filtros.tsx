/*
 * Draws the search field and the filters for templates, and keeps no state itself. What is chosen
 * comes in as escolha, the counts come with the answer in achados, and choosing a single filter
 * sends back only the field that changed. The lists follow the answers, so a filter with nothing
 * left would drop out of them if comEscolhido didn't add it with a count of 0.
 */
import type { Contado, EstadoDosTemplates, PaginaDeTemplates } from '../../../shared/registros/templates'
import { Filtro } from '../../base/catalogo/Catalogo'
import { Busca, Opcao } from '../../base/controles/Campos'
import { MOTORES } from './textos'
import { type Escolha, NENHUMA_ESCOLHA } from './useTemplates'

type Props = {
  texto: string
  onTexto: (texto: string) => void
  escolha: Escolha
  /**
   * Gets only what changed; the caller has to keep the other fields, or the filters wouldn't work
   * together.
   */
  onEscolher: (mudou: Partial<Escolha>) => void
  estado: EstadoDosTemplates
  /**
   * Null when there is no answer: then the lists hold only what is chosen, with a count of 0.
   */
  achados: PaginaDeTemplates | null
  /** Whether there is a filter on licences: downloaded templates show whatever theirs. */
  comLicenca: boolean
}

/** Keeps the chosen filter in the list, so that it can be let go even when nothing is left for it. */
const comEscolhido = <Id extends string>(
  contados: readonly Contado<Id>[] = [],
  escolhido: Id | '',
): readonly Contado<Id>[] =>
  !escolhido || contados.some(({ id }) => id === escolhido)
    ? contados
    : [...contados, { id: escolhido, quantos: 0 }]

/**
 * Filters by what a template is for, what it takes, who made it, and whether it may go to a client. They work
 * together.
 */
export function Filtros({ texto, onTexto, escolha, onEscolher, estado, achados, comLicenca }: Props) {
  const { motor, nicho, casa, soLivres } = escolha
  const motores = comEscolhido(achados?.motores, motor)
  const casas = comEscolhido(achados?.casas, casa)
  // The answer gives ids and counts; name and summary come from estado. An id that estado doesn't
  // know is left out, even a chosen one, since there would be no name to show.
  const nichos = comEscolhido(achados?.nichos, nicho).flatMap(({ id, quantos }) => {
    const conhecido = estado.nichos.find(outro => outro.id === id)
    return conhecido ? [{ ...conhecido, quantos }] : []
  })
  return (
    <>
      <Busca placeholder="buscar modelo" valor={texto} onMudar={onTexto} />
      <Filtro
        nome="Todos"
        quantos={nichos.reduce((soma, { quantos }) => soma + quantos, 0)}
        atual={!motor && !nicho && !casa}
        onEscolher={() => onEscolher(NENHUMA_ESCOLHA)}
      />
      {nichos.length > 0 && <h2 className="miudo">Tipo de site</h2>}
      {nichos.map(({ id, nome, resumo, quantos }) => (
        <Filtro
          key={id}
          nome={nome}
          quantos={quantos}
          atual={id === nicho}
          dica={resumo}
          onEscolher={() => onEscolher({ nicho: id === nicho ? '' : id })}
        />
      ))}
      {motores.length > 0 && <h2 className="miudo">Como roda</h2>}
      {motores.map(({ id, quantos }) => (
        <Filtro
          key={id}
          {...MOTORES[id]}
          quantos={quantos}
          atual={id === motor}
          onEscolher={() => onEscolher({ motor: id === motor ? '' : id })}
        />
      ))}
      {casas.length > 0 && <h2 className="miudo">Quem fez</h2>}
      {casas.map(({ id, quantos }) => (
        <Filtro
          key={id}
          nome={id}
          quantos={quantos}
          atual={id === casa}
          onEscolher={() => onEscolher({ casa: id === casa ? '' : id })}
        />
      ))}
      {comLicenca && (
        <>
          <h2 className="miudo">Licença</h2>
          <Opcao
            texto="só o que pode ir para o site de um cliente"
            marcada={soLivres}
            onMudar={marcada => onEscolher({ soLivres: marcada })}
          />
        </>
      )}
      <p className="miudo">
        a licença de cada template vem junto com ele, e o crédito de quem fez vai para a pasta do seu site.
      </p>
    </>
  )
}
