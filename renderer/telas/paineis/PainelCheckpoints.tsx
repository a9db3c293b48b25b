import { useEffect, useRef, useState } from 'react'
import type { Checkpoint, EstadoDaPublicacao, ProjectSummary } from '../../../shared/registros/sites'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { semPerderFoco } from '../../base/controles/foco'
import { Painel } from '../../base/controles/Painel'
import { Vazio } from '../../base/controles/Vazio'
import { type Observavel, useObservavel } from '../../base/observavel'
import { esquecer } from '../ferramentas/fotos'
import { dobrar, type Ponto } from './dobrar'
import { GrupoDeCheckpoints } from './GrupoDeCheckpoints'
import { LinhaDoCheckpoint } from './LinhaDoCheckpoint'
import { Publicacoes } from './Publicacoes'
import './checkpoints.css'

type Props = {
  projeto: ProjectSummary
  trabalhando: Observavel<boolean>
  /** The person has returned to a checkpoint, so the site's files have changed. */
  onVoltou: () => void
  /** Opens the panel that sends the site to its host. */
  onHospedagem: () => void
  onFechar: () => void
}

/** The site's checkpoints and publications, with the way back to each. */
export function PainelCheckpoints(props: Props) {
  const { projeto, trabalhando, onVoltou, onHospedagem, onFechar } = props
  const { id } = projeto
  const agenteTrabalha = useObservavel(trabalhando)
  const [leitura, setLeitura] = useState<'lendo' | 'lido' | 'falhou'>('lendo')
  const [pontos, setPontos] = useState<Checkpoint[] | null>(null)
  /**
   * Comes later than the checkpoints, as the whole site is compared with the published one. Null also for a site that has
   * nowhere to be published.
   */
  const [publicacao, setPublicacao] = useState<EstadoDaPublicacao | null>(null)
  /** The row whose way back waits for a confirmation. */
  const [aberto, setAberto] = useState<string | null>(null)

  const leituras = useRef(0)
  async function ler() {
    const esta = ++leituras.current
    // To compare a large site takes seconds. Who returns to a checkpoint meanwhile has everything read again, and the older
    // answer no longer counts.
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
  // Read again when a turn ends, since that leaves a checkpoint: a return would discard it unseen.
  // biome-ignore lint/correctness/useExhaustiveDependencies: that is when
  useEffect(() => void ler(), [agenteTrabalha])

  async function voltar(sha: string) {
    await mivo.projects.rollback(id, sha)
    esquecer(id)
    onVoltou()
    avisar('o site voltou a ser como era nesse ponto')
    await ler()
    setAberto(null)
  }

  const publicados = new Set(publicacao?.pontos.filter(ponto => ponto.publicado).map(({ sha }) => sha))
  const listados = pontos?.map(
    (ponto, depois): Ponto => ({
      ...ponto,
      // When there is nothing to publish, every checkpoint is published, even one that came with the site.
      publicado: publicacao && (!publicacao.pendente || publicados.has(ponto.sha)),
      depois,
    }),
  )
  const volta = (linha: string) => ({
    aberta: aberto === linha,
    onAberta: (abrir: boolean) => setAberto(abrir ? linha : null),
    agenteTrabalha,
    onVoltar: voltar,
  })
  const linhaDe = (ponto: Ponto) => <LinhaDoCheckpoint key={ponto.sha} ponto={ponto} {...volta(ponto.sha)} />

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
        // Shown together, so that nothing moves away from under the pointer.
        <div className={leitura === 'lendo' ? 'checkpoints-espera' : undefined}>
          {publicacao && (
            <Publicacoes projectId={id} estado={publicacao} onMudou={ler} onHospedagem={onHospedagem} />
          )}
          {leitura === 'lendo' && !publicacao && (
            <p className="painel-faixa checkpoints-faixa">comparando com o site…</p>
          )}
          {listados?.length === 0 && (
            <p className="checkpoints-nota">ainda não há checkpoints neste projeto.</p>
          )}
          {listados && listados.length > 0 && (
            <>
              <div className="checkpoints-titulo">
                <h3 className="legenda">ALTERAÇÕES</h3>
                {publicacao && <span className="miudo">“publicado”: na pasta deste computador</span>}
              </div>
              <ul>
                {dobrar(listados).map(grupo => {
                  const [ponto, ...outros] = grupo
                  const primeiro = outros.at(-1)
                  if (!primeiro) return linhaDe(ponto)
                  // By its oldest checkpoint: newer ones may join it while the panel is open.
                  const chave = `grupo ${primeiro.sha}`
                  return (
                    <GrupoDeCheckpoints
                      key={chave}
                      pontos={grupo}
                      anterior={listados[primeiro.depois + 1]}
                      {...volta(chave)}
                    >
                      {grupo.map(linhaDe)}
                    </GrupoDeCheckpoints>
                  )
                })}
              </ul>
            </>
          )}
        </div>
      )}
    </Painel>
  )
}
