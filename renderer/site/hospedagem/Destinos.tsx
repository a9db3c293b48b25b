/*
 * Shows the publishing targets as cards of which one is chosen, with buttons to test, change or
 * delete that one and a form to add or change a target. The data comes from the observed state of
 * `hospedagem`, and actions go back to it. Which target is chosen and what the form is open for
 * are held by the parent, so this component asks for form changes through `onForm`. While the form
 * is open, the buttons for the chosen target are hidden.
 */
import { Fragment, useId, useState } from 'react'
import type { AlvoNaTela } from '../../../shared/registros/hospedagem'
import { Botao } from '../../base/controles/Botao'
import { Cartao } from '../../base/controles/Cartao'
import { Confirmar } from '../../base/controles/Confirmar'
import { semPerderFoco } from '../../base/controles/foco'
import { Secao } from '../../base/controles/Painel'
import { Selo } from '../../base/controles/Sinais'
import { useObservavel } from '../../base/observavel'
import { Recado, vez } from './acoes'
import { FormAlvo, type PedidoDeForm } from './FormAlvo'
import type { Hospedagem } from './hospedagem'
import { faltaSenha, recadoDaInterrupcao } from './textos'

type Props = {
  hospedagem: Hospedagem
  /**
   * Has to be the same object as in the state's `alvos`, since the cards compare by identity; a
   * copy would leave no card checked. Undefined when there is no chosen target.
   */
  alvo: AlvoNaTela | undefined
  /** What the form is open for. */
  form: PedidoDeForm | null
  /**
   * Null closes the form, `{}` opens it for a new target, and `{ mudar: id }` opens it for an
   * existing one.
   */
  onForm: (pedido: PedidoDeForm | null) => void
}

/** Where the site can go: one target is chosen and can be changed, and another may be added. */
export function Destinos({ hospedagem, alvo, form, onForm }: Props) {
  // One name for all the cards, different in each mounted instance, so that two lists on a page
  // don't form one group.
  const id = useId()
  // `recado` may belong to another action; it is shown here only when it came from `testar`. A
  // target whose id is `enviandoA` doesn't show its notice of an interruption.
  const { alvos, releases, semBuild, ocupado, enviandoA, recado } = useObservavel(hospedagem.estado)
  return (
    <Secao titulo="ONDE PUBLICAR">
      {semBuild && (
        <p className="hospedagem-atencao">
          para publicar daqui, este site precisa de um script de build: peça ao agente um que escreva o site
          pronto na pasta “deploy”.
        </p>
      )}
      {alvos.length === 0 && !form && (
        <>
          <p className="miudo">nenhum destino configurado ainda.</p>
          <p className="miudo">
            o destino é a sua hospedagem: o serviço, pago por mês, que mostra o site a quem visita. ela também
            vende o domínio, o endereço que se digita no navegador.
          </p>
        </>
      )}
      {alvos.length > 0 && (
        <div className="hospedagem-alvos" role="radiogroup" aria-label="onde publicar">
          {alvos.map(cada => (
            <Fragment key={cada.id}>
              <Cartao
                name={id}
                titulo={cada.nome}
                texto={descricao(cada)}
                selos={
                  <>
                    <Selo>{cada.kind}</Selo>
                    {faltaSenha(cada) && <Selo tom="ambar">falta a senha</Selo>}
                  </>
                }
                checked={cada === alvo}
                onChange={() => {
                  // The choice moves first, and then only a form that was changing an existing
                  // target is closed. One open for a new target has no `mudar` and stays, with
                  // what was typed in it.
                  hospedagem.escolher(cada.id)
                  // What is typed next would be taken for the chosen one's.
                  if (form?.mudar) onForm(null)
                }}
              />
              {cada === alvo && faltaSenha(cada) && !form && (
                <Botao tom="elo" onClick={() => onForm({ mudar: cada.id })}>
                  pôr a senha
                </Botao>
              )}
              {cada.interrompida && cada.id !== enviandoA && (
                <p className="hospedagem-atencao">
                  {recadoDaInterrupcao(cada.nome, cada.interrompida, releases.length > 0)}
                </p>
              )}
            </Fragment>
          ))}
        </div>
      )}
      <div className="fila hospedagem-botoes">
        <Botao onClick={() => onForm(form ? null : {})}>{form ? 'cancelar' : 'adicionar destino'}</Botao>
        {/* A provider is reached by the agent alone. */}
        {!form && alvo && alvo.kind !== 'mcp' && (
          <Botao {...vez(ocupado, 'testar', 'testando')} onClick={() => hospedagem.testar(alvo.id)}>
            testar conexão
          </Botao>
        )}
        {!form && alvo && (
          <>
            <Botao tom="quieto" disabled={!!ocupado} onClick={() => onForm({ mudar: alvo.id })}>
              mudar
            </Botao>
            <Excluir hospedagem={hospedagem} alvo={alvo} />
          </>
        )}
      </div>
      {recado?.de === 'testar' && <Recado {...recado} onForm={onForm} />}
      {form && (
        <FormAlvo
          key={form.mudar}
          projectId={hospedagem.projectId}
          alvos={alvos}
          pedido={form}
          onMudarOutro={mudar => onForm({ mudar })}
          onMudou={async novo => {
            // The list is read before `novo` is chosen, because a target just added isn't in
            // `alvos` until then and no card could be shown as checked.
            await hospedagem.ler()
            hospedagem.escolher(novo)
          }}
          onSalvo={() => semPerderFoco(() => onForm(null))}
        />
      )}
    </Secao>
  )
}

/**
 * Deletes the chosen target after a question. The button only opens the dialog;
 * `hospedagem.excluir` runs when the person confirms. The dialog mentions the password only if the
 * target has one, and says that the published site stays on its server.
 */
function Excluir({ hospedagem, alvo: { id, nome, temSenha } }: { hospedagem: Hospedagem; alvo: AlvoNaTela }) {
  const { ocupado } = useObservavel(hospedagem.estado)
  // Kept here and not in `hospedagem`, so an open question is forgotten when the button is
  // unmounted, as happens when the form opens.
  const [perguntando, setPerguntando] = useState(false)
  return (
    <>
      <Botao tom="quieto" {...vez(ocupado, 'excluir', true)} onClick={() => setPerguntando(true)}>
        excluir
      </Botao>
      {perguntando && (
        <Confirmar
          noPainel
          titulo={`Excluir “${nome}”?`}
          texto={`O Mivo esquece este destino${temSenha ? ' e a senha dele' : ''}. O site que está no servidor continua lá.`}
          acao="excluir o destino"
          onConfirmar={() => hospedagem.excluir(id)}
          onFechar={() => setPerguntando(false)}
        />
      )}
    </>
  )
}

/**
 * The line under a target's name: for `mcp` its server, otherwise the account, followed by the
 * folder. User "ana", host "exemplo" and folder "www" give "ana@exemplo · www".
 */
function descricao({ kind, server, user = '', host = '', remoteDir }: AlvoNaTela): string {
  // The empty defaults of `user` and `host` keep the word "undefined" out of this text.
  const conta = kind === 'mcp' ? server : `${user}@${host}`
  // Missing parts are dropped before joining, so no separator is left hanging when there is no
  // folder.
  return [conta, remoteDir].filter(Boolean).join(' · ')
}
