/*
 * Draws one card with a switch for each entry of FEATURES and saves a change as soon as a switch
 * is used. Nothing about on or off is kept here: the state comes in through ligadas, goes down to
 * the card as ligada, and the card hands the wanted state back up, where it is sent to
 * mudarAjustes. A switch therefore shows its new position once the changed settings have come in
 * from above.
 */
import { useId } from 'react'
import { FEATURES, type Feature } from '../../../shared/features'
import type { Ajustes } from '../../../shared/registros/aplicacao'
import { IconeDeFeature } from '../../base/controles/icones'
import { Selo } from '../../base/controles/Sinais'
import { mudarAjustes } from './ajustes'
import './features.css'

/**
 * The key type is taken from the feature list, so a new kind of place there won't compile until it
 * has a sentence here.
 */
const ONDE: Record<Feature['aparece'], string> = {
  'aba-do-projeto': 'ganha um ícone no menu de todo site que você abrir',
  'aba-do-inicio': 'ganha um item no menu da tela inicial, ao lado de Meus sites',
  passiva: 'trabalha por baixo — não aparece em lugar nenhum',
}

/**
 * A change sends the whole map with one id replaced: from { a: true, b: false }, switching b on
 * sends { a: true, b: true }, so the other features keep their state.
 */
export const AbaFeatures = ({ ligadas }: { ligadas: Ajustes['features'] }) => (
  <>
    <p className="features-intro">
      partes do app que já vieram no disco e você liga ou desliga. valem para <strong>todos os sites</strong>{' '}
      desta máquina — e desligar desliga de verdade, não é só o botão que some.
    </p>
    <div className="features">
      {FEATURES.map(feature => (
        <CartaoDeFeature
          key={feature.id}
          feature={feature}
          ligada={ligadas[feature.id]}
          onAlternar={ligada =>
            mudarAjustes(
              { features: { ...ligadas, [feature.id]: ligada } },
              ligada ? `${feature.nome} ligado — vale em todos os sites` : `${feature.nome} desligado`,
            )
          }
        />
      ))}
    </div>
  </>
)

type PropsDoCartao = { feature: Feature; ligada: boolean; onAlternar: (ligada: boolean) => void }

function CartaoDeFeature({ feature, ligada, onAlternar }: PropsDoCartao) {
  const { nome, icone, estado, resumo, ajuda, exemplo, aparece, custo } = feature
  // Each card needs an id of its own, since the section takes its accessible name from the heading
  // with that id.
  const id = useId()
  return (
    <section className="feature" data-ligada={ligada} aria-labelledby={id}>
      <header>
        <IconeDeFeature nome={icone} />
        <div>
          <h3 id={id} className="titulo">
            {nome}
          </h3>
          {estado === 'em-teste' && <Selo tom="ambar">em teste</Selo>}
        </div>
        <label>
          {ligada ? 'ligada' : 'desligada'}
          <input
            type="checkbox"
            className="chave"
            aria-label={`${ligada ? 'desligar' : 'ligar'} ${nome}`}
            checked={ligada}
            onChange={({ target }) => onAlternar(target.checked)}
          />
        </label>
        <p>{resumo}</p>
      </header>
      <div>
        <h4>o que dá para fazer</h4>
        <ul>
          {ajuda.map(linha => (
            <li key={linha}>{linha}</li>
          ))}
        </ul>
      </div>
      <p>
        <strong>na prática</strong> {exemplo}
      </p>
      <dl>
        <dt>onde aparece</dt>
        <dd>{ONDE[aparece]}</dd>
        {custo && (
          <>
            <dt>o que custa</dt>
            <dd>{custo}</dd>
          </>
        )}
      </dl>
    </section>
  )
}
