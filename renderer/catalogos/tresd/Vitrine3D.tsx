/*
 * Lays out the cards of the models found, with a button for more when there is a next page. Each
 * card joins the search result with shared state: what is on disk, what is on its way, and whether
 * a Sketchfab token is there. With no cards and no search running, a message takes their place,
 * and after a failure it offers a retry through the same `onContinuar` that fetches more.
 */
import type { Objeto3D } from '../../../shared/registros/tresd'
import { SEGREDO } from '../../../shared/segredos'
import { useResposta } from '../../base/catalogo/useResposta'
import { Botao } from '../../base/controles/Botao'
import { semPerderFoco } from '../../base/controles/foco'
import { useObservavel } from '../../base/observavel'
import { baixados, baixando, estaAqui } from './baixados'
import { Cartao3D } from './Cartao3D'
import type { Procura } from './useObjetos3D'

type Props = Procura & { onVer: (objeto: Objeto3D) => void }

/** What was found stays until the next search is answered. */
export function Vitrine3D({ achados, procurando, vindoMais, onContinuar, onVer }: Props) {
  const meus = useObservavel(baixados)
  // A card gets undefined when its model isn't being downloaded, and 0 when it has just begun; the
  // two must not be confused.
  const vindo = useObservavel(baixando)
  // Until this is answered no card is marked as lacking a token, as nobody knows yet.
  const segredos = useResposta('', () => mivo.secrets.status())
  const itens = achados?.itens ?? []
  return (
    <>
      <div role="status">
        {!itens.length &&
          !procurando &&
          (achados?.falhou ? <SemResposta onTentar={onContinuar} /> : <Nada />)}
      </div>
      {itens.map(objeto => (
        <Cartao3D
          key={objeto.uid}
          objeto={objeto}
          baixado={estaAqui(objeto, meus)}
          vindo={vindo.get(objeto.uid)}
          semToken={objeto.precisaToken && !!segredos && !segredos[SEGREDO.sketchfab]}
          onVer={onVer}
        />
      ))}
      {!!achados?.proximo && !procurando && (
        <Botao
          className="ver-mais"
          ocupado={vindoMais && 'buscando…'}
          onClick={({ currentTarget }) => {
            // The keyboard goes on to the new ones, which come before the button.
            const ultimo = currentTarget.previousElementSibling as HTMLElement
            // Moves the focus before asking for more, without scrolling, so the view stays where
            // the person was reading.
            ultimo.focus({ preventScroll: true })
            onContinuar()
          }}
        >
          ver mais
        </Botao>
      )}
    </>
  )
}

const Nada = () => (
  <>
    <h2 className="titulo">nada por aqui</h2>
    <p>o acervo está em inglês. tente o termo em inglês, ou escolha uma prateleira na coluna da esquerda.</p>
  </>
)

const SemResposta = ({ onTentar }: { onTentar: () => void }) => (
  <p>
    os acervos não responderam.{' '}
    <Botao tom="elo" onClick={() => semPerderFoco(onTentar)}>
      tentar de novo
    </Botao>
  </p>
)
