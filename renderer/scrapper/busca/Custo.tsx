/*
 * Lists what a search is expected to bring and spend, from figures the caller has already
 * estimated. Leads are shown for each source, Google requests only for `api`, and Claude tokens
 * only when their upper bound is above zero.
 */
import type { CampoDeIa, EstimativaNaTela, Limites, PedidoDeBusca } from '../../../shared/registros/scrapper'

type Props = {
  estimativa: EstimativaNaTela
  fonte: PedidoDeBusca['fonte']
  campos: readonly CampoDeIa[]
}

/** What the search will bring and spend, before anybody presses the button. */
export function Custo({ estimativa, fonte, campos }: Props) {
  const { requisicoes, tokens, restam, usaIa, texto } = estimativa
  // The upper bound decides: with 40 to 60 requests and 50 left, the figure takes the `erro` tone.
  // A maximum of exactly 50 still passes.
  const passa = requisicoes.max > restam
  const leitura = campos.length ? 'ler o mapa e pesquisar' : 'ler o mapa'
  return (
    <dl className="custo" data-ia={usaIa}>
      <Item tom="livre" valor={texto.leads} nome="leads previstos" />
      {fonte === 'api' && (
        <Item
          tom={passa ? 'erro' : 'livre'}
          valor={faixa(requisicoes)}
          nome={`requisições do Google${passa ? ` · só restam ${restam}` : ''}`}
        />
      )}
      {tokens.max > 0 && (
        <Item
          tom="ia"
          valor={texto.tokens}
          nome={`tokens do Claude · ${fonte === 'local' ? leitura : 'pesquisar cada empresa'}`}
        />
      )}
    </dl>
  )
}

/**
 * Equal bounds give one number: 6 and 6 read "6", 6 and 9 read "6 a 9".
 */
const faixa = ({ min, max }: Limites) => (min === max ? String(min) : `${min} a ${max}`)

const Item = ({ tom, valor, nome }: { tom: 'livre' | 'ia' | 'erro'; valor: string; nome: string }) => (
  <div>
    <dt>{nome}</dt>
    <dd className={`custo-${tom}`}>{valor}</dd>
  </div>
)
