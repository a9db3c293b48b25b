/*
 * Tells whether the work differs from what was published, copies it to the site's folder on this
 * computer, and undoes earlier publications. The state comes from the parent and is never patched
 * here: publishing and undoing each call mivo.publicar, show a notice and then have everything
 * read again through onMudou, which brings the new state in as a prop. Only busy marks, the open
 * question and the length of the list are kept here. Sending the site to its host belongs to
 * another panel, which onHospedagem opens.
 */
import { useId, useState } from 'react'
import { diaEHoraExata, pl } from '../../../shared/formatos'
import type { EstadoDaPublicacao, Publicacao } from '../../../shared/registros/sites'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Confirmar } from '../../base/controles/Confirmar'
import { Selo } from '../../base/controles/Sinais'

/** How many publications are listed: more would push the site's changes out of sight. */
const ULTIMAS = 4

type Props = {
  projectId: string
  estado: EstadoDaPublicacao
  /** Has everything read again. */
  onMudou: () => Promise<void>
  /** Opens the panel that sends the site to its host. */
  onHospedagem: () => void
}

/**
 * Names both counts only when something was removed: 3 and 1 with ", " give "3 escritos, 1
 * removido", while 3 and 0 give "3 arquivos".
 */
const contagem = (escritos: number, removidos: number, entre: string) =>
  removidos
    ? pl(escritos, 'escrito', 'escritos') + entre + pl(removidos, 'removido', 'removidos')
    : pl(escritos, 'arquivo', 'arquivos')

/**
 * For calls that reject. A refusal comes back as an answer with its own motivo and doesn't pass
 * through here. The phrase goes on from que, as in "não deu para publicar".
 */
function falhou(erro: unknown, que: string): void {
  // The message has to be exactly this code; with anything around it the person reads the general
  // "não deu".
  const semClaude = (erro as Error).message === 'E_SEM_CLAUDE'
  avisar(`${semClaude ? 'conecte o Claude' : 'não deu'} para ${que}`, 'erro')
}

/** Whether there is anything to publish, and what has been published. */
export function Publicacoes({ projectId, estado, onMudou, onHospedagem }: Props) {
  // The list below shows the first ULTIMAS of publicacoes, so these have to come newest first. Of
  // six, four are shown, and the button offers "ver todas as 6".
  const { pendente, pasta, publicacoes } = estado
  const idDoLugar = useId()
  const [publicando, setPublicando] = useState(false)
  const [todas, setTodas] = useState(false)

  async function publicar() {
    setPublicando(true)
    try {
      const feito = await mivo.publicar.aplicar(projectId)
      if (feito.ok) {
        const quantos = contagem(feito.escritos, feito.removidos, ', ')
        avisar(`site atualizado — ${quantos}, na pasta deste computador`)
      } else avisar(feito.motivo, 'erro')
      // Also after a refusal, since the state shown may be out of date. The button stays busy
      // until the reading ends, so it isn't offered again on the old pendente. onMudou has to deal
      // with its own failures, as the reading in PainelCheckpoints does: a rejection here would be
      // told as a failed publication.
      await onMudou()
    } catch (erro) {
      falhou(erro, 'publicar')
    }
    // Stands after the catch, so that a failed call frees the button too.
    setPublicando(false)
  }

  return (
    <>
      <div className="painel-faixa checkpoints-faixa" tabIndex={-1}>
        <p>{pendente ? 'há alterações que ainda não estão no site' : 'o site está igual ao seu trabalho'}</p>
        <Botao
          tom="principal"
          // A name of its own, as the rail has a button with the same word.
          aria-label={publicando ? undefined : 'publicar as alterações'}
          aria-describedby={idDoLugar}
          disabled={!pendente}
          ocupado={publicando && 'publicando'}
          onClick={publicar}
        >
          publicar
        </Botao>
        {/* Written out and not in a tooltip: whoever reads "publicar" thinks of the internet. */}
        <p id={idDoLugar} className="miudo checkpoints-lugar">
          publicar copia tudo para esta pasta, neste computador: <span className="mono">{pasta}</span>
        </p>
        <p className="miudo checkpoints-lugar">
          na internet nada muda com isso: quem visita vê o último envio à hospedagem.{' '}
          <Botao tom="elo" onClick={onHospedagem}>
            enviar à hospedagem
          </Botao>
        </p>
      </div>
      {publicacoes.length > 0 && (
        <>
          <div className="checkpoints-titulo">
            <h3 className="legenda">PUBLICAÇÕES</h3>
            <span className="miudo">na pasta deste computador</span>
            {publicacoes.length > ULTIMAS && (
              <Botao tom="elo" aria-expanded={todas} onClick={() => setTodas(!todas)}>
                {todas ? 'ver só as últimas' : `ver todas as ${publicacoes.length}`}
              </Botao>
            )}
          </div>
          <ul className="painel-faixa checkpoints-publicacoes">
            {(todas ? publicacoes : publicacoes.slice(0, ULTIMAS)).map(publicacao => (
              <UmaPublicacao key={publicacao.id} {...publicacao} projectId={projectId} onMudou={onMudou} />
            ))}
          </ul>
        </>
      )}
    </>
  )
}

/**
 * The publication's fields arrive spread out beside the other two props, and the component gathers
 * them again with a rest pattern.
 */
type PropsDeUma = Publicacao & Pick<Props, 'projectId' | 'onMudou'>

/**
 * One row of the list. It's keyed by the publication's id, so its open question and busy mark stay
 * with it when a newer publication pushes it down.
 */
function UmaPublicacao({ projectId, onMudou, ...publicacao }: PropsDeUma) {
  const { id, quando, escritos, removidos, desfeita } = publicacao
  const idDaHora = useId()
  const [perguntando, setPerguntando] = useState(false)
  const [desfazendo, setDesfazendo] = useState(false)

  // Runs only once the person has confirmed; the button in the row just opens the question.
  async function desfazer() {
    setDesfazendo(true)
    try {
      const feito = await mivo.publicar.desfazer(projectId, id)
      if (feito.ok) avisar('publicação desfeita')
      else avisar(feito.motivo, 'erro')
      // Nothing here marks the row as undone. The new reading brings desfeita, and with it the
      // seal takes the place of the button.
      await onMudou()
    } catch (erro) {
      falhou(erro, 'desfazer a publicação')
    }
    setDesfazendo(false)
  }

  return (
    <li className="painel-linha" tabIndex={-1}>
      <time id={idDaHora} dateTime={quando}>
        {diaEHoraExata(quando)}
      </time>
      <span className="miudo">{contagem(escritos, removidos, ' · ')}</span>
      {desfeita ? (
        <Selo>desfeita</Selo>
      ) : (
        <Botao tom="quieto" sobre={idDaHora} ocupado={desfazendo} onClick={() => setPerguntando(true)}>
          desfazer
        </Botao>
      )}
      {perguntando && (
        <Confirmar
          noPainel
          titulo="Desfazer?"
          texto={
            <>
              Isto devolve o SITE ao estado anterior a essa publicação.
              <br />
              <br />O seu trabalho na cópia continua como está — o que volta atrás é o que foi entregue.
              <br />
              <br />
              Só a pasta neste computador muda: na internet o site fica como está.
            </>
          }
          acao="desfazer a publicação"
          onConfirmar={desfazer}
          onFechar={() => setPerguntando(false)}
        />
      )}
    </li>
  )
}
