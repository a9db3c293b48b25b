/*
 * Draws the publishing step: the button that starts a send, the notes on what is still missing,
 * the progress line and the message the last action left. Clicks go to the shared Hospedagem
 * object, which writes its estado and progresso, and the components redraw from those two. The
 * kind of target steers the section: 'mcp' goes by the agent and can be promoted, while other
 * kinds need a stored password and a good build.
 */
import { useId } from 'react'
import { PROVEDORES } from '../../../shared/hospedagem'
import type { AlvoNaTela, PassoDoEnvio } from '../../../shared/registros/hospedagem'
import { Botao } from '../../base/controles/Botao'
import { Secao } from '../../base/controles/Painel'
import { Andamento } from '../../base/controles/Sinais'
import { useAVista } from '../../base/controles/useAVista'
import { useObservavel } from '../../base/observavel'
import { Recado, vez } from './acoes'
import type { PedidoDeForm } from './FormAlvo'
import type { Hospedagem } from './hospedagem'
import { emLista, faltaSenha, linhaDoProgresso, pastaDe } from './textos'

const COM_PREVIA = PROVEDORES.filter(({ comPrevia }) => comPrevia)

type Props = {
  hospedagem: Hospedagem
  alvo: AlvoNaTela | undefined
  onForm: (pedido: PedidoDeForm) => void
}

/** Sends the site to the chosen target: by an upload, or by the agent, which makes a build of its own. */
export function Enviar({ hospedagem, alvo, onForm }: Props) {
  // Ties the notes to the button by aria-describedby, so a screen reader can tell why it is
  // disabled.
  const id = useId()
  const { ocupado, build, semBuild, recado } = useObservavel(hospedagem.estado)
  // With no target chosen this is false, so the section falls back to the upload's rules and
  // notes.
  const peloAgente = alvo?.kind === 'mcp'
  // The agent only needs the site to have a build script. An upload needs both a password and a
  // build that passed: with build still null, or no target, this comes out false and the button
  // stays disabled.
  const pronto = peloAgente ? !semBuild : !!(alvo?.temSenha && build?.ok)
  return (
    <Secao
      titulo="3 · PUBLICAR"
      botao={
        <Botao
          tom="principal"
          // The rail has a button with the same word.
          aria-label={ocupado === 'publicar' ? undefined : 'publicar o site'}
          aria-describedby={id}
          {...vez(ocupado, 'publicar', 'publicando', pronto)}
          onClick={() => alvo && hospedagem.publicar(alvo)}
        >
          publicar
        </Botao>
      }
    >
      {peloAgente && (
        <Botao {...vez(ocupado, 'promover', 'promovendo')} onClick={() => hospedagem.promover(alvo.id)}>
          promover prévia → produção
        </Botao>
      )}
      <div id={id} className="miudo hospedagem-notas">
        {!peloAgente && !build?.ok && <p>construa primeiro</p>}
        {alvo && faltaSenha(alvo) && <p>ponha a senha do destino</p>}
        {peloAgente && (
          <p>
            {emLista(COM_PREVIA)} vão para <b>prévia</b> primeiro: você recebe a URL, confere, e só então
            promove. o site do cliente não é substituído antes disso.
          </p>
        )}
        {alvo && !peloAgente && (
          <p>
            publicar põe este site em <span className="mono">{pastaDe(alvo)}</span>, em “{alvo.nome}”, no
            lugar do que está lá: é ele que quem visita passa a ver. antes de apagar algo de outros, o Mivo
            pergunta.
          </p>
        )}
      </div>
      <Progresso hospedagem={hospedagem} />
      {recado && recado.de !== 'testar' && <Recado {...recado} onForm={onForm} />}
      {recado?.de === 'publicar' && recado.tom === 'ok' && !peloAgente && (
        <p className="miudo">para vê-lo como quem visita, digite o endereço do site no navegador.</p>
      )}
    </Secao>
  )
}

/**
 * Listens to progresso apart from the section, because an upload refreshes it every 100 ms and
 * only this line has to follow.
 */
function Progresso({ hospedagem }: { hospedagem: Hospedagem }) {
  const progresso = useObservavel(hospedagem.progresso)
  return progresso && <Linha {...progresso} />
}

function Linha(progresso: PassoDoEnvio) {
  const ref = useAVista<HTMLDivElement>()
  const { fase, contagem, detalhe, pct } = linhaDoProgresso(progresso)
  // At 'concluido' the bar goes, but the text stays until progresso is cleared or another send
  // begins.
  const andando = progresso.fase !== 'concluido'
  return (
    <div ref={ref} className="hospedagem-progresso">
      {andando && <Andamento nome="envio" pct={pct} />}
      <p className="uma-linha" title={detalhe}>
        {fase} {contagem && <span className="mono">{contagem}</span>}{' '}
        <span className="mono hospedagem-detalhe">{detalhe}</span>
      </p>
    </div>
  )
}
