/*
 * Reads the catalog's state when it mounts and picks one of three screens from it: loading, a
 * failure with a retry, or the gallery. Above the gallery, Convite offers the catalog's download
 * while there is no index or only a part of it. Both buttons act on the observables in estado, and
 * the change of those draws the screen again.
 */
import { useEffect } from 'react'
import { PrimeiroDownload } from '../../base/catalogo/PrimeiroDownload'
import { Botao } from '../../base/controles/Botao'
import { useObservavel } from '../../base/observavel'
import { AndamentoDosTemplates } from './AndamentoDosTemplates'
import { acompanharRede } from './autores'
import { indice, lerTemplates, templates } from './estado'
import { Galeria, type PropsDaGaleria } from './Galeria'
import './templates.css'

/** Whole sites to begin with: those that we have chosen, and what GitHub has once its list is on this machine. */
export function MercadoDeTemplates(props: PropsDaGaleria) {
  const estado = useObservavel(templates)
  // An effect may return nothing but its cleanup, so the promise is dropped with void and the
  // function that stops listening to the network is what gets returned.
  useEffect(() => {
    void lerTemplates()
    return acompanharRede()
  }, [])

  // Null means not read yet, which differs from 'falhou'. lerTemplates writes 'falhou' only while
  // there is no state, so a later failed reading leaves the gallery up.
  if (!estado) return <p className="miudo so-se-demorar">carregando…</p>
  if (estado === 'falhou')
    return (
      <p className="miudo">
        não deu para ler o catálogo.{' '}
        <Botao tom="elo" onClick={lerTemplates}>
          tentar de novo
        </Botao>
      </p>
    )
  return (
    <>
      {(!estado.temIndice || estado.incompleto) && <Convite incompleto={estado.incompleto} />}
      <Galeria estado={estado} {...props} />
    </>
  )
}

/**
 * A first download and a resumed one call the same indice.sincronizar; incompleto changes just the
 * words.
 */
function Convite({ incompleto }: { incompleto: boolean }) {
  const vindo = useObservavel(indice.progresso)
  return (
    <PrimeiroDownload
      className="acima-da-galeria"
      titulo={
        <h2 className="titulo">
          {incompleto ? 'falta uma parte do catálogo' : 'o catálogo de modelos ainda não foi baixado'}
        </h2>
      }
      texto={
        incompleto ? (
          'o GitHub pediu uma pausa no meio do caminho, ou a internet falhou. o que veio até ali já está na busca — continuar traz o resto, a partir de onde parou.'
        ) : (
          <>
            são milhares de templates públicos do GitHub, com licença declarada e demo ao vivo. o Mivo traz o
            índice para a máquina uma vez — depois a busca é instantânea e funciona sem internet.
            <br />
            leva uns <strong>três minutos</strong>: o GitHub aceita dez consultas por minuto, e o Mivo
            respeita esse limite em vez de tomar bloqueio no meio.
          </>
        )
      }
      botao={incompleto ? 'continuar' : 'baixar o catálogo'}
      onBaixar={indice.sincronizar}
      andamento={vindo && <AndamentoDosTemplates {...vindo} />}
    />
  )
}
