/*
 * Puts the publishing panel together and decides what it shows while the targets are being read,
 * once they are there, or when reading failed. One Hospedagem object does the work and holds the
 * state; Passos reads that state and hands the chosen target and the actions to the sections. The
 * only state kept here is which form is open, since the rest has to outlive the panel.
 */
import { useEffect, useState } from 'react'
import { PROVEDORES } from '../../../shared/hospedagem'
import type { BuildDoSite } from '../../../shared/registros/hospedagem'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Botao } from '../../base/controles/Botao'
import { Painel, Secao } from '../../base/controles/Painel'
import { useAVista } from '../../base/controles/useAVista'
import { Vazio } from '../../base/controles/Vazio'
import { useObservavel } from '../../base/observavel'
import { vez } from './acoes'
import { Destinos } from './Destinos'
import { Enviar } from './Enviar'
import { EnviosAnteriores } from './EnviosAnteriores'
import type { PedidoDeForm } from './FormAlvo'
import { Hospedagem } from './hospedagem'
import { PodeApagar } from './PodeApagar'
import { SecaoDominio } from './SecaoDominio'
import { emLista, pesoEmTexto } from './textos'
import './hospedagem.css'

type Props = { projeto: ProjectSummary; onFechar: () => void }

/** The site on its way to a host: where to, the build, the upload, the domain, and the way back. */
export function PainelHospedagem({ projeto, onFechar }: Props) {
  // Made once per mount, because the constructor resets the site's state unless something runs or
  // a question is open. It keeps the first projeto.id it gets, so another site needs a fresh
  // mount.
  const [hospedagem] = useState(() => new Hospedagem(projeto.id))
  // Starts as 'lendo', when the panel's body is empty. Later reads go straight to 'lidos' or
  // 'falhou', so a reload after an upload doesn't unmount Passos and lose an open form.
  const { leitura } = useObservavel(hospedagem.estado)
  // The void keeps the promise from being returned to React, which takes an effect's return value
  // for a cleanup function. Failures needn't be caught here: ler turns them into 'falhou'.
  useEffect(() => void hospedagem.ler(), [hospedagem])
  return (
    <Painel
      titulo="publicar"
      subtitulo={`FTP, cPanel, ${emLista(PROVEDORES)} — e a checagem do domínio`}
      onFechar={onFechar}
    >
      {leitura === 'lidos' && <Passos hospedagem={hospedagem} />}
      {leitura === 'falhou' && (
        <Vazio titulo="não deu para ler os destinos" texto="a pasta deste site pode ter mudado de lugar.">
          <Botao onClick={() => hospedagem.ler()}>tentar de novo</Botao>
        </Vazio>
      )}
    </Painel>
  )
}

function Passos({ hospedagem }: { hospedagem: Hospedagem }) {
  const { alvos, escolhido, ocupado, pergunta, build, semBuild, releases } = useObservavel(hospedagem.estado)
  // Looked up by id on every render, so a reload that changes the target is seen at once.
  // Undefined when the site has no targets.
  const alvo = alvos.find(({ id }) => id === escolhido)
  // Null while the form is closed.
  const [form, setForm] = useState<PedidoDeForm | null>(null)
  function abrirForm(pedido: PedidoDeForm | null) {
    // What is told of the chosen one stays there to be read.
    if (pedido?.mudar && pedido.mudar !== escolhido) hospedagem.escolher(pedido.mudar)
    setForm(pedido)
  }
  return (
    <>
      <Destinos hospedagem={hospedagem} alvo={alvo} form={form} onForm={abrirForm} />
      <Secao
        titulo="1 · CONSTRUIR"
        botao={
          <Botao
            {...vez(ocupado, 'construir', 'construindo', !semBuild)}
            onClick={() => hospedagem.construir()}
          >
            construir
          </Botao>
        }
      >
        {!build && <p className="miudo">prepara os arquivos do site para a internet.</p>}
        <div role="status">{build && <Pesagem {...build} />}</div>
      </Secao>
      <Secao titulo="2 · CONFERIR">
        <p className="miudo">
          o que vai ser publicado é o conteúdo de <code className="mono">deploy/</code>. rode o preview antes
          — é exatamente o mesmo conteúdo.
        </p>
      </Secao>
      <Enviar hospedagem={hospedagem} alvo={alvo} onForm={abrirForm} />
      <SecaoDominio projectId={hospedagem.projectId} />
      {releases.length > 0 && (
        <EnviosAnteriores
          releases={releases}
          ocupado={ocupado}
          onRepublicar={alvo?.temSenha ? id => hospedagem.republicar(alvo, id) : undefined}
        />
      )}
      {pergunta && <PodeApagar {...pergunta} onFechar={() => hospedagem.fecharPergunta()} />}
    </>
  )
}

function Pesagem({ ok, estouros, peso }: BuildDoSite) {
  const ref = useAVista<HTMLDivElement>()
  // A measured weight means that the build ran but is too heavy. Without a weight, general advice
  // is given only if no causes are listed: with peso missing and one entry in estouros this is
  // false, and the cause stands alone.
  const conserto = peso ? 'deixe isso mais leve' : !estouros.length && 'conserte o build'
  return (
    <div ref={ref}>
      {peso && <p className="mono">{pesoEmTexto(peso)}</p>}
      {ok ? (
        <p className="miudo">build dentro do orçamento de peso.</p>
      ) : (
        <p className="texto-erro">
          {peso && 'o orçamento reprova: '}
          {estouros.join('; ') || 'o build não passou'}
        </p>
      )}
      {!ok && conserto && <p className="miudo">peça ao agente que {conserto}, e construa de novo.</p>}
    </div>
  )
}
