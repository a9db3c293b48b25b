/*
 * Turns the usage of the plan into a single sentence or into a meter that folds. The sentences
 * come first, in a fixed order: nothing has arrived yet, the usage couldn't be read, or the
 * account pays by use and has no window to fill. Only what passes all three reaches the meter.
 * Whether it is unfolded is up to the parent: the header asks for the opposite, and the new value
 * comes back as a prop.
 */
import { dolares, formatarTokens } from '../../../shared/formatos'
import type { UsoDoPlano } from '../../../shared/registros/uso'
import { IconeDivisa } from '../../base/controles/icones'
import { Andamento, Selo, type TomDeMedida } from '../../base/controles/Sinais'
import { faixaDoUso, faltaPara } from './medidas'
import './medidor.css'

/**
 * From the band of usage to the tone that colours the figure and the progress bar.
 */
const TONS = { ok: 'acento', atencao: 'ambar', critico: 'erro' } as const

type Props = { uso: UsoDoPlano | null; aberto: boolean; onAberto: (aberto: boolean) => void }

/** How much of the account's plan is used up. */
export function MedidorDoPlano({ uso, aberto, onAberto }: Props) {
  // Has to come before the destructuring below, which would throw on null.
  if (!uso) return <p className="medidor">lendo o consumo da sua conta…</p>
  const { conhecido, aplicavel, plano, custoUsd, tokens, seteDias, seteDiasPremium } = uso
  // Asked before `aplicavel`, so that usage that couldn't be read isn't presented as an account
  // that pays by use.
  if (!conhecido) return <p className="medidor">não consegui ler o consumo da sua conta agora</p>
  if (!aplicavel)
    return (
      <p className="medidor">
        você paga por uso — não há janela de 5 horas para consumir
        {custoUsd !== null && ` · ${dolares(custoUsd)} nesta sessão`}
      </p>
    )

  // A missing five-hour figure is drawn as 0%. The weekly figures are treated otherwise: when
  // null, their bars are left out.
  const cincoHoras = uso.cincoHoras ?? 0
  // Reckoned once, from the five-hour share, and handed to the weekly bars as well.
  const tom = TONS[faixaDoUso(cincoHoras)]
  return (
    <div className="medidor">
      <Cabeca
        plano={plano}
        falta={faltaPara(uso.zeraEm)}
        aberto={aberto}
        onAlternar={() => onAberto(!aberto)}
      />
      {aberto && (
        <div className="medidor-corpo">
          <Barra rotulo="5 horas" pct={cincoHoras} tom={tom} />
          {seteDias !== null && (
            <Barra rotulo="semana" pct={seteDias} tom={tom} quando={faltaPara(uso.seteDiasZeraEm)} />
          )}
          {seteDiasPremium !== null && (
            <Barra rotulo="semana · modelo de ponta" pct={seteDiasPremium} tom={tom} />
          )}
          <p className="medidor-pe">
            <span>
              {tokens === null ? (
                'o consumo desta sessão conta a partir do primeiro pedido'
              ) : (
                <>
                  <b>{formatarTokens(tokens)}</b> tokens nesta sessão
                </>
              )}
            </span>
            {seteDias !== null && <span>{Math.round(seteDias)}% da semana</span>}
          </p>
        </div>
      )}
    </div>
  )
}

/**
 * Null leaves out the badge of the plan or the time that is left. `onAlternar` carries no value,
 * since the meter works out the opposite of `aberto` itself.
 */
type PropsDaCabeca = {
  plano: string | null
  falta: string | null
  aberto: boolean
  onAlternar: () => void
}

/**
 * Stays in view when the meter is folded, so the plan and the time left can be read without
 * opening it.
 */
const Cabeca = ({ plano, falta, aberto, onAlternar }: PropsDaCabeca) => (
  <button
    type="button"
    className="medidor-cabeca"
    data-dica={aberto ? 'fechar o consumo da conta' : 'ver o consumo da conta'}
    aria-expanded={aberto}
    onClick={onAlternar}
  >
    <IconeDivisa />
    Sessão atual
    {plano !== null && (
      <Selo>
        <span className="legenda">{plano.toUpperCase()}</span>
      </Selo>
    )}
    {falta !== null && <span className="medidor-falta">{falta}</span>}
  </button>
)

/**
 * `pct` runs on a scale of 100, unlike the ring of the context, which takes a fraction of 1.
 * `quando` may be null or absent, and the dot before it then goes too.
 */
type PropsDaBarra = { rotulo: string; pct: number; tom: TomDeMedida; quando?: string | null }

/**
 * Only the text is rounded: 41.6 reads "42%", while the progress bar gets 41.6.
 */
const Barra = ({ rotulo, pct, tom, quando }: PropsDaBarra) => (
  <div className="medidor-barra">
    <span>{rotulo}</span>
    <span className={`medidor-pct medidor-${tom}`}>
      {Math.round(pct)}%{quando && <span className="medidor-quando"> · {quando}</span>}
    </span>
    <Andamento nome={rotulo} pct={pct} tom={tom} />
  </div>
)
