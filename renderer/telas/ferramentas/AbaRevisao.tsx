/*
 * Opens and ends the link under which a client comments on the site, and shows the comments as two
 * lists, waiting and dealt with. `AbaRevisao` and `Link` both subscribe to the site's observable
 * from `revisaoDe`. `lerRevisao` replaces its value as a whole, while `Link` changes just the
 * `link` field and must carry the rest over. Marking a comment goes through `tratar`, which reads
 * everything again afterwards, so a comment changes lists after that round trip and not on the
 * click.
 */
import { useEffect, useId, useState } from 'react'
import { hora } from '../../../shared/formatos'
import type { ComentarioDeRevisao } from '../../../shared/registros/preview'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { semPerderFoco } from '../../base/controles/foco'
import { useObservavel } from '../../base/observavel'
import { lerRevisao, revisaoDe, tratar } from './revisao'

/**
 * Passed along when a link is opened: 120 minutes are two hours. The time shown on screen is taken
 * from the answer's `expiraEm`, not worked out from this.
 */
const MINUTOS = 120

/** Its firewall asks once. Whoever refuses, or only closes the question, shuts all phones out until they change that rule. */
const NO_WINDOWS = navigator.userAgent.includes('Windows')

type Props = { projeto: ProjectSummary; onPrompt: (texto: string) => void }

/** Shows the site to a client in the same network, who says what to change. */
export function AbaRevisao({ projeto: { id }, onPrompt }: Props) {
  // `prompt` comes from the same reading as the comments; it isn't put together here.
  const { comentarios, prompt } = useObservavel(revisaoDe(id))
  // Reads on opening and whenever the site changes. `void` matters: React would take a returned
  // promise for a cleanup function. If the reading fails, what was there before stays.
  useEffect(() => void lerRevisao(id), [id])
  // A comment without `tratado` counts as waiting.
  const esperando = comentarios.filter(({ tratado }) => !tratado)
  // Turns the order round, so 1, 2, 3 is shown as 3, 2, 1. `reverse` works in place, but on the
  // new array from `filter`, so the shared value keeps its order.
  const tratados = comentarios.filter(({ tratado }) => tratado).reverse()

  // The text and the ids belong to the same render, so a comment that arrives after the click
  // isn't marked and goes on waiting. `tratar` works on the observable and not on this component,
  // so it finishes even if `onPrompt` closes the panel. Inside the `map`, `id` is the comment's;
  // in the last line it is the site's.
  function mandar() {
    const ids = esperando.map(({ id }) => id)
    onPrompt(prompt)
    void tratar(id, ids, true)
  }

  return (
    <>
      <div className="painel-secao ferramentas-parte">
        <p className="miudo">
          gera um endereço na sua rede local para o cliente abrir do celular dele. ele clica numa parte do
          site e escreve o que quer mudar; o comentário chega aqui e vira pedido no chat.{' '}
          <strong>o link fica no ar até você desligar ou até expirar</strong>, e isso aparece no registro.
        </p>
        <Link projectId={id} />
      </div>
      {esperando.length > 0 && (
        <div className="painel-secao ferramentas-parte">
          <h3>comentários do cliente ({esperando.length})</h3>
          <ul className="ferramentas-lista">
            {esperando.map(comentario => (
              <Comentario key={comentario.id} {...comentario} projectId={id} />
            ))}
          </ul>
          <Botao tom="principal" onClick={mandar}>
            mandar tudo para o agente
          </Botao>
        </div>
      )}
      {tratados.length > 0 && (
        <div className="painel-secao ferramentas-parte">
          <h3>já tratados ({tratados.length})</h3>
          <ul className="ferramentas-lista">
            {tratados.map(comentario => (
              <Comentario key={comentario.id} {...comentario} projectId={id} />
            ))}
          </ul>
        </div>
      )}
    </>
  )
}

/**
 * One button serves both directions, as it sends the opposite of `tratado`. `tratar` takes a list,
 * hence the array of one.
 */
function Comentario(props: ComentarioDeRevisao & { projectId: string }) {
  const { projectId, id, seletor, texto, tratado = false } = props
  const idDoTexto = useId()
  return (
    <li className="painel-linha ferramentas-comentario" tabIndex={-1}>
      <p className="mono">{seletor}</p>
      <Botao tom="quieto" sobre={idDoTexto} onClick={() => void tratar(projectId, [id], !tratado)}>
        {tratado ? 'voltar à lista' : 'já tratei'}
      </Botao>
      <p id={idDoTexto}>{texto}</p>
    </li>
  )
}

/**
 * Keeps the observable itself besides its value, because `gerar` and `desligar` write to it.
 */
function Link({ projectId }: { projectId: string }) {
  const revisao = revisaoDe(projectId)
  const { link } = useObservavel(revisao)
  const [gerando, setGerando] = useState(false)
  // Why the last attempt gave no link. It stays below the button during a new attempt and goes
  // when one succeeds.
  const [recusa, setRecusa] = useState('')

  async function gerar() {
    setGerando(true)
    // A call that fails is given the shape of a refusal, so one path handles both. `as const`
    // keeps `ok` as the literal false, by which TypeScript tells the two answers apart.
    const gerado = await mivo.revisao
      .abrir(projectId, MINUTOS)
      .catch(() => ({ ok: false, motivo: 'não deu' }) as const)
    if (!gerado.ok) avisar(gerado.motivo, 'erro')
    // The button just pressed gives way to the link here, so the three changes are made together
    // within `semPerderFoco`. `revisao.valor` is read after the wait: comments that came in
    // meanwhile are kept.
    semPerderFoco(() => {
      setGerando(false)
      setRecusa(gerado.ok ? '' : gerado.motivo)
      if (gerado.ok) revisao.mudar({ ...revisao.valor, link: gerado })
    })
  }

  // Clears `link` alone, which brings the first button back; the comments stay listed.
  function desligar() {
    void mivo.revisao.parar(projectId).catch(() => undefined)
    semPerderFoco(() => revisao.mudar({ ...revisao.valor, link: null }))
  }

  // Both outcomes are handled in one `then`, so a clipboard that refuses ends in a notice and not
  // in an unhandled rejection.
  const copiar = (url: string) =>
    navigator.clipboard.writeText(url).then(
      () => avisar('endereço copiado'),
      () => avisar('não deu para copiar. clique no endereço e copie', 'erro'),
    )

  return (
    <div className="painel-faixa ferramentas-link" tabIndex={-1}>
      {link ? (
        <>
          <code className="comando">{link.url}</code>
          <p className="miudo">válido até {hora(link.expiraEm) || '—'}</p>
          <Botao tom="quieto" onClick={() => copiar(link.url)}>
            copiar
          </Botao>
          <Botao onClick={desligar}>desligar link</Botao>
          <p className="miudo ferramentas-alcance">
            abre só na mesma rede deste computador, como o mesmo Wi-Fi, e enquanto o Mivo estiver aberto.
          </p>
          {NO_WINDOWS && (
            <p className="miudo ferramentas-alcance">
              não abriu no celular? em Segurança do Windows, vá a Firewall e proteção de rede, depois a
              Permitir um aplicativo pelo firewall, e marque o Mivo em Privada e em Pública.
            </p>
          )}
        </>
      ) : (
        <>
          <Botao ocupado={gerando && 'gerando'} onClick={gerar}>
            gerar link de aprovação
          </Botao>
          <p className="miudo ferramentas-alcance">
            {NO_WINDOWS
              ? 'na primeira vez, o Windows pergunta se o Mivo pode receber conexões. permita: '
              : 'se o computador perguntar, permita que o Mivo receba conexões: '}
            sem isso o link não abre no celular do cliente.
          </p>
        </>
      )}
      {recusa && <p className="texto-erro">{recusa}</p>}
    </div>
  )
}
