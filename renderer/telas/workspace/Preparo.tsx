/*
 * Holds back its children until the site has been prepared. On mount it asks mivo for the
 * preparation, and the answer lands in one state: null shows the waiting text, a failure shows the
 * reason with a retry, and success renders the children. A second effect watches the same state
 * and turns each answer into a notice.
 */
import { type ReactNode, useEffect, useState, useTransition } from 'react'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import './preparo.css'

type Preparado = { ok: true; migrou: boolean } | { ok: false; motivo?: string }

/**
 * A rejected call becomes an ordinary failure without motivo, so callers need no catch and the
 * fallback texts step in.
 */
const preparar = (id: string): Promise<Preparado> => mivo.projects.preparar(id).catch(() => ({ ok: false }))

/**
 * Success with migrou false says nothing.
 */
function anunciar(resposta: Preparado) {
  if (!resposta.ok) avisar(resposta.motivo ?? 'não consegui preparar este site', 'erro')
  else if (resposta.migrou)
    avisar('cópia de trabalho criada — o site original só muda quando você publicar no histórico')
}

type Props = { site: ProjectSummary; onVoltar: () => void; children: ReactNode }

/** Stands in place of the site until it has a working copy. */
export function Preparo({ site, onVoltar, children }: Props) {
  const [resposta, setResposta] = useState<Preparado | null>(null)
  // Pending until the async retry settles, which keeps the button busy. The failure text stays
  // meanwhile, as resposta is not set back to null.
  const [tentando, tentar] = useTransition()

  useEffect(() => {
    preparar(site.id).then(setResposta)
  }, [site.id])
  // In an effect, so that nothing is said when the person has left before the answer came.
  useEffect(() => {
    // A retry that fails through the catch brings a new object, so the same message is told again.
    if (resposta) anunciar(resposta)
  }, [resposta])

  // The children mount only from here on, so effects inside them wait for the preparation.
  if (resposta?.ok) return children
  return (
    <main className="preparo">
      {resposta ? (
        <div>
          <h1 className="titulo titulo-medio">não deu para abrir este site</h1>
          <p>{resposta.motivo ?? 'não consegui preparar a cópia de trabalho.'}</p>
          <div className="fila preparo-botoes">
            <Botao
              tom="principal"
              tamanho="grande"
              autoFocus
              ocupado={tentando}
              onClick={() => tentar(async () => setResposta(await preparar(site.id)))}
            >
              tentar de novo
            </Botao>
            <Botao tamanho="grande" onClick={onVoltar}>
              voltar
            </Botao>
          </div>
        </div>
      ) : (
        <div>
          <h1 className="titulo titulo-medio">preparando {site.name}</h1>
          <p>
            o Mivo trabalha numa cópia — a pasta original do site só muda quando você publicar no histórico.
          </p>
        </div>
      )}
    </main>
  )
}
