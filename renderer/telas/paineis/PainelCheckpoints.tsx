import { useEffect, useRef, useState } from 'react'
import type { Checkpoint, EstadoDaPublicacao, ProjectSummary } from '../../../shared/registros/sites'
import { Botao } from '../../base/controles/Botao'
import { semPerderFoco } from '../../base/controles/foco'
import { Painel } from '../../base/controles/Painel'
import { Vazio } from '../../base/controles/Vazio'
import { type Observavel, useObservavel } from '../../base/observavel'
import { LinhaDoCheckpoint } from './LinhaDoCheckpoint'
import { Publicacoes } from './Publicacoes'
import './checkpoints.css'

type Props = {
  projeto: ProjectSummary
  trabalhando: Observavel<boolean>
  /** The site's files are those of an earlier checkpoint. */
  onVoltou: () => void
  onFechar: () => void
}

/** What the site has been, how much of that is published, and the way back in both. */
export function PainelCheckpoints({ projeto: { id }, trabalhando, onVoltou, onFechar }: Props) {
  const agenteTrabalha = useObservavel(trabalhando)
  const [leitura, setLeitura] = useState<'lendo' | 'lido' | 'falhou'>('lendo')
  const [pontos, setPontos] = useState<Checkpoint[] | null>(null)
  /** Comes later: the whole site is compared with the published one. A site that has nowhere to be published has none. */
  const [publicacao, setPublicacao] = useState<EstadoDaPublicacao | null>(null)
  /** The checkpoint whose way back waits for a confirmation. */
  const [aberto, setAberto] = useState<string | null>(null)

  const leituras = useRef(0)
  async function ler() {
    const esta = ++leituras.current
    // To compare a large site takes seconds. Who returns meanwhile has it read again, and the first answer is of the past.
    const mostrar = (mudar: () => void) => {
      if (esta === leituras.current) semPerderFoco(mudar)
    }
    try {
      await Promise.all([
        mivo.projects.checkpoints(id).then(lidos => mostrar(() => setPontos(lidos))),
        mivo.publicar.estado(id).then(lido => mostrar(() => setPublicacao(lido.ok ? lido : null))),
      ])
      mostrar(() => setLeitura('lido'))
    } catch {
      mostrar(() => setLeitura('falhou'))
    }
  }
  // A turn leaves a checkpoint when it ends: a return would discard it unseen.
  // biome-ignore lint/correctness/useExhaustiveDependencies: that is when
  useEffect(() => void ler(), [agenteTrabalha])

  async function voltar(sha: string) {
    await mivo.projects.rollback(id, sha)
    onVoltou()
    await ler()
    setAberto(null)
  }

  const publicados = new Set(publicacao?.pontos.filter(ponto => ponto.publicado).map(({ sha }) => sha))
  return (
    <Painel
      titulo="histórico"
      subtitulo="cada alteração vira um ponto — do agente e do editor"
      onFechar={onFechar}
    >
      {leitura === 'falhou' ? (
        <Vazio titulo="não deu para ler o histórico" texto="a pasta deste site pode ter mudado de lugar.">
          <Botao onClick={ler}>tentar de novo</Botao>
        </Vazio>
      ) : (
        // What comes at once comes together: nothing moves away from under the pointer.
        <div className={leitura === 'lendo' ? 'checkpoints-espera' : undefined}>
          {publicacao && <Publicacoes projectId={id} estado={publicacao} onMudou={ler} />}
          {leitura === 'lendo' && !publicacao && (
            <p className="painel-faixa checkpoints-faixa">comparando com o site…</p>
          )}
          {pontos?.length === 0 && (
            <p className="checkpoints-nota">ainda não há checkpoints neste projeto.</p>
          )}
          {pontos && pontos.length > 0 && (
            <>
              <div className="checkpoints-titulo">
                <h3 className="legenda">ALTERAÇÕES</h3>
              </div>
              <ul>
                {pontos.map((ponto, i) => (
                  <LinhaDoCheckpoint
                    key={ponto.sha}
                    {...ponto}
                    // With nothing to publish all is published, if only by having come with the site.
                    publicado={publicacao && (!publicacao.pendente || publicados.has(ponto.sha))}
                    atual={i === 0}
                    aberto={aberto === ponto.sha}
                    onAberto={abrir => setAberto(abrir ? ponto.sha : null)}
                    agenteTrabalha={agenteTrabalha}
                    onVoltar={() => voltar(ponto.sha)}
                  />
                ))}
              </ul>
            </>
          )}
        </div>
      )}
    </Painel>
  )
}
