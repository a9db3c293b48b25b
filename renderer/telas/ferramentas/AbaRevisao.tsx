import { useEffect, useState } from 'react'
import type { Resposta } from '../../../shared/contrato'
import { hora } from '../../../shared/formatos'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { semPerderFoco } from '../../base/controles/foco'
import { porSite, useObservavel } from '../../base/observavel'

const MINUTOS = 120

const NENHUMA: Resposta<'REVISAO_COMENTARIOS'> = { link: null, comentarios: [], prompt: '' }

/** The link on which clients comment on a site, and what they said. */
const revisaoDe = porSite(NENHUMA)

async function ler(projectId: string): Promise<void> {
  const revisao = revisaoDe(projectId)
  const lida = await mivo.revisao.comentarios(projectId).catch(() => revisao.valor)
  // The main process forgets the comments when their link ends. Here they stay until there is a new one.
  revisao.mudar(lida.comentarios.length ? lida : { ...revisao.valor, link: lida.link })
}

type Props = { projeto: ProjectSummary; onPrompt: (texto: string) => void }

/** Shows the site to a client in the same network, who says what to change. */
export function AbaRevisao({ projeto: { id }, onPrompt }: Props) {
  const { comentarios, prompt } = useObservavel(revisaoDe(id))
  useEffect(() => {
    void ler(id)
    // The event doesn't say which site the new comment is about.
    return mivo.revisao.onComentario(() => void ler(id))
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

function Link({ projectId }: { projectId: string }) {
  const revisao = revisaoDe(projectId)
  const { link } = useObservavel(revisao)
  const [gerando, setGerando] = useState(false)
  const [recusa, setRecusa] = useState('')

  async function gerar() {
    setGerando(true)
    const gerado = await mivo.revisao
      .abrir(projectId, MINUTOS)
      .catch(() => ({ ok: false, motivo: 'não deu' }) as const)
    if (!gerado.ok) avisar(gerado.motivo, 'erro')
    semPerderFoco(() => {
      setGerando(false)
      setRecusa(gerado.ok ? '' : gerado.motivo)
      if (gerado.ok) revisao.mudar({ ...NENHUMA, link: gerado })
    })
  }

  function desligar() {
    void mivo.revisao.parar(projectId).catch(() => undefined)
    semPerderFoco(() => revisao.mudar({ ...revisao.valor, link: null }))
  }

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
          {/* When the first link is made, most computers ask whether others may reach Mivo. */}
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
