/*
 * Lets the person open a review link for a site and shows what the client wrote through it.
 * Comments live in a store per site outside the components, so they outlast the tab;
 * `lerComentarios` fills it when the tab opens and at each new comment. `Link` holds the address
 * and empties that store when a new link is made. The prompt comes from the main process together
 * with the comments and goes on through `onPrompt` as it is.
 */
import { useEffect, useState } from 'react'
import type { Resposta } from '../../shared/contrato'
import { hora } from '../../shared/formatos'
import type { ProjectSummary } from '../../shared/registros/sites'
import { avisar } from '../avisos/avisos'
import { Botao } from '../controles/Botao'
import { semPerderFoco } from '../controles/foco'
import { porSite, useObservavel } from '../observavel'

const MINUTOS = 120

/**
 * Serves as the first value of each site, as the answer when a reading fails and as what a new
 * link resets to.
 */
const NENHUM: Resposta<'REVISAO_COMENTARIOS'> = { comentarios: [], prompt: '' }

/** What clients said of a site. The main process forgets it with the link, here it stays until there is a new one. */
const comentariosDe = porSite(NENHUM)

async function lerComentarios(projectId: string): Promise<void> {
  const lidos = await mivo.revisao.comentarios(projectId).catch(() => NENHUM)
  // An empty answer is not written, since the main process also answers so once the link is gone.
  // With three comments here and none there, the three stay on the screen.
  if (lidos.comentarios.length) comentariosDe(projectId).mudar(lidos)
}

type Props = { projeto: ProjectSummary; onPrompt: (texto: string) => void }

/** Shows the site to a client in the same network, who says what to change. */
export function AbaRevisao({ projeto: { id }, onPrompt }: Props) {
  const { comentarios, prompt } = useObservavel(comentariosDe(id))
  // Subscribing gives back the function that ends it, and React calls that when `id` changes or
  // the tab goes. Otherwise comments would still set off readings for the site shown before.
  useEffect(() => {
    void lerComentarios(id)
    // The new one doesn't say which site it is about.
    return mivo.revisao.onComentario(() => void lerComentarios(id))
  }, [id])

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
      {comentarios.length > 0 && (
        <div className="painel-secao ferramentas-parte">
          <h3>comentários do cliente ({comentarios.length})</h3>
          <ul className="ferramentas-lista">
            {comentarios.map(({ id, seletor, texto }) => (
              <li key={id} className="painel-linha ferramentas-comentario">
                <p className="mono">{seletor}</p>
                <p>{texto}</p>
              </li>
            ))}
          </ul>
          <Botao tom="principal" onClick={() => onPrompt(prompt)}>
            mandar tudo para o agente
          </Botao>
        </div>
      )}
    </>
  )
}

/**
 * Shows either the button that makes a link or the link with its own buttons, depending on `link`.
 * It holds no comments itself: it only clears the shared ones.
 */
function Link({ projectId }: { projectId: string }) {
  const [gerando, setGerando] = useState(false)
  const [link, setLink] = useState<{ url: string; expiraEm: string } | null>(null)
  const [recusa, setRecusa] = useState('')

  async function gerar() {
    setGerando(true)
    // A rejection is turned into the same shape as a refusal, so the lines below have just two
    // cases to tell apart.
    const gerado = await mivo.revisao
      .abrir(projectId, MINUTOS)
      .catch(() => ({ ok: false, motivo: 'não deu' }) as const)
    // The one place where old comments are dropped, because readings never write an empty list.
    // After a refusal they stay.
    if (gerado.ok) comentariosDe(projectId).mudar(NENHUM)
    else avisar(gerado.motivo, 'erro')
    // These updates replace the button that was just pressed, and focus would go with it, so they
    // run inside `semPerderFoco`.
    semPerderFoco(() => {
      setGerando(false)
      // A refusal also stays written under the button after its notice; the next link that
      // succeeds clears it.
      setRecusa(gerado.ok ? '' : gerado.motivo)
      setLink(gerado.ok ? gerado : null)
    })
  }

  function desligar() {
    void mivo.revisao.parar(projectId).catch(() => undefined)
    // Only the link leaves the screen. The comments remain, so they can still be sent to the
    // agent.
    semPerderFoco(() => setLink(null))
  }

  const copiar = (url: string) =>
    navigator.clipboard.writeText(url).then(
      () => avisar('endereço copiado'),
      () => avisar('não deu para copiar. clique no endereço e copie', 'erro'),
    )

  return (
    <div className="ferramentas-link" tabIndex={-1}>
      {link ? (
        <>
          <code className="comando">{link.url}</code>
          <p className="miudo">válido até {hora(link.expiraEm) || '—'}</p>
          <Botao tom="quieto" onClick={() => copiar(link.url)}>
            copiar
          </Botao>
          <Botao onClick={desligar}>desligar link</Botao>
          {/* On most computers the first link is the first that others may reach of Mivo. */}
          <p className="miudo ferramentas-permissao">
            se o computador perguntar, permita que o Mivo receba conexões: sem isso o link não abre no
            celular.
          </p>
        </>
      ) : (
        <Botao ocupado={gerando && 'gerando'} onClick={gerar}>
          gerar link de aprovação
        </Botao>
      )}
      {recusa && <p className="texto-erro">{recusa}</p>}
    </div>
  )
}
