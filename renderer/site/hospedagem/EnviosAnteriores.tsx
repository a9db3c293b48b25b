/*
 * Lists the earlier publications with their time, file count, target and where they are live, each
 * with a button to send it again. It keeps no state: the list and the running action come in as
 * props, and a click hands the release's id back to the caller.
 */
import { useId } from 'react'
import { diaEHoraExata } from '../../../shared/formatos'
import type { ReleaseNaTela } from '../../../shared/registros/hospedagem'
import { Botao } from '../../base/controles/Botao'
import { Secao } from '../../base/controles/Painel'
import { Selo } from '../../base/controles/Sinais'
import { vez } from './acoes'
import type { Acao } from './hospedagem'

type Props = {
  releases: readonly ReleaseNaTela[]
  /**
   * Compared with `republicar ${release.id}`, so only the row being sent shows itself as busy,
   * while every other row is disabled.
   */
  ocupado: Acao | null
  /** Undefined while no target is chosen that takes files. */
  onRepublicar: ((id: string) => void) | undefined
}

/** What was sent before and can be sent again, to whatever target is chosen. */
export function EnviosAnteriores({ releases, ocupado, onRepublicar }: Props) {
  // Prefixed to each release's id, so that a row's time has an id unique in the page, which the
  // row's button gets as sobre.
  const id = useId()
  return (
    <Secao titulo="PUBLICAÇÕES ANTERIORES">
      <ul className="hospedagem-releases">
        {releases.map(release => (
          <li key={release.id} className="painel-linha">
            <time id={id + release.id} dateTime={release.at}>
              {diaEHoraExata(release.at)}
            </time>
            <div className="miudo">
              <p className="uma-linha" title={release.target}>
                {release.arquivos} arq · {release.target}
              </p>
              {release.noArEm.length > 0 && (
                <p>
                  <Selo tom="ok">no ar</Selo> em {release.noArEm.join(', ')}
                </p>
              )}
            </div>
            <Botao
              tom="quieto"
              sobre={id + release.id}
              {...vez(ocupado, `republicar ${release.id}`, true, !!onRepublicar)}
              onClick={() => onRepublicar?.(release.id)}
            >
              republicar esta
            </Botao>
          </li>
        ))}
      </ul>
    </Secao>
  )
}
