/*
 * Lists blocks and kept pieces that can be put into a site, with a search and a switch between the
 * person's own and the whole stock. What ler fetches is joined with the kept pieces followed
 * through baixados into one list, which is then narrowed by the search and after that by the
 * switch. A click on a card goes through inserir, and avisarFim tells how it ended.
 */
import { useEffect, useId, useState } from 'react'
import { simples } from '../../../shared/letras'
import type { CartaoDeBloco } from '../../../shared/registros/biblioteca'
import { avisar } from '../../base/avisos/avisos'
import { Busca } from '../../base/controles/Campos'
import { Segmentado } from '../../base/controles/Segmentado'
import { Selo } from '../../base/controles/Sinais'
import { useObservavel } from '../../base/observavel'
import { baixados, lerBaixados, pecasGuardadas } from '../pecas/baixados'
import { comoAsset, type Detalhe, ehDaCasa } from '../pecas/detalhe'
import { MiniaturaAsset } from '../pecas/Miniatura'
import { avisarFim } from './avisarFim'
import { SecaoLoja } from './SecaoLoja'

type Lidos = {
  blocos: CartaoDeBloco[]
  /** The name of a service from which the agent could fetch more; null when it's connected already. */
  servico: string | null
}

async function ler(projectId: string): Promise<Lidos> {
  // The three requests run together. The third gives no value here: it is waited for so that the
  // tab, which reads the kept pieces from baixados, isn't drawn before that reading has ended. A
  // failing list of connections counts as empty and only costs the note at the bottom, while a
  // failure of either other request rejects the whole.
  const [blocos, conexoes] = await Promise.all([
    mivo.biblioteca.assets(''),
    mivo.mcp.list(projectId).catch(() => []),
    lerBaixados(),
  ])
  const magic = conexoes.find(({ id }) => id === 'magic21')
  return {
    blocos,
    // The maker's name, without the product's.
    servico: magic && !magic.enabled ? magic.name.split(' ')[0]! : null,
  }
}

/**
 * The word on a card's badge for each tipo of a block. Kept pieces get 'peça' instead.
 */
const TIPOS = { componente: 'componente', animacao: 'animação', efeito: 'efeito' }

type NaLista = Detalhe & { selo: string }

/** The page blocks that Mivo brings along, and the pieces that the person has kept. One click puts one into the site. */
export function AbaAssets({ projectId }: { projectId: string }) {
  const [lidos, setLidos] = useState<Lidos | null>(null)
  // Followed rather than read once, so that the list and the counts change when a piece is kept or
  // dropped. It has to stand above the early return, as hooks must run in the same order at every
  // drawing.
  const guardados = useObservavel(baixados)
  const [busca, setBusca] = useState('')
  const [filtro, setFiltro] = useState<'minha' | 'tudo'>('minha')
  useEffect(() => {
    // After a failure lidos stays as it was. On the first reading that is null, so the notice is
    // all that the person sees.
    ler(projectId).then(setLidos, () => avisar('não deu para ler a biblioteca', 'erro'))
  }, [projectId])
  if (!lidos) return null

  const { servico } = lidos
  // Taken from everything kept, house blocks included, so that a kept block out of lidos.blocos
  // also counts as the person's own.
  const meusIds = new Set(guardados.map(({ id }) => id))
  // Pieces of the house are left out here because the house's blocks enter the list from
  // lidos.blocos. A kept one would otherwise stand there twice, with the same key.
  const daColecao = pecasGuardadas(guardados).filter(peca => !ehDaCasa(peca))
  const blocos = [
    ...daColecao.map((peca): NaLista => ({ ...comoAsset(peca), selo: 'peça' })),
    ...lidos.blocos.map((bloco): NaLista => ({ ...bloco, daCasa: true, selo: TIPOS[bloco.tipo] })),
  ]
  // Both sides of the comparison go through simples. An empty search is part of every text, and so
  // finds everything.
  const procurado = simples(busca.trim())
  const achados = blocos.filter(({ nome, tipo, tags }) =>
    simples([nome, tipo, ...tags].join(' ')).includes(procurado),
  )
  // Taken from what was found, so both numbers on the switch follow the search: with 12 blocks
  // found, 3 of them kept, it reads 3 and 12 whichever side is chosen.
  const meus = achados.filter(({ id }) => meusIds.has(id))
  const visiveis = filtro === 'minha' ? meus : achados
  // Looks at the list before the search. An empty collection gets the hint on where to find
  // pieces, and a search without a match gets 'nada com esse nome'.
  const semNenhum = filtro === 'minha' && !blocos.some(({ id }) => meusIds.has(id))

  return (
    <>
      <div className="biblioteca-busca">
        <Busca placeholder="buscar animação, componente ou efeito" valor={busca} onMudar={setBusca} />
        <Segmentado
          nome="de onde"
          opcoes={[
            { valor: 'minha', texto: `minha biblioteca (${meus.length})` },
            { valor: 'tudo', texto: `acervo inteiro (${achados.length})` },
          ]}
          valor={filtro}
          onEscolher={setFiltro}
        />
      </div>
      <SecaoLoja
        titulo={filtro === 'minha' ? 'minha biblioteca' : 'acervo'}
        quantos={visiveis.length}
        vazio={
          semNenhum
            ? 'nada aqui ainda — pegue peças no Catálogo da tela inicial, ou veja o acervo inteiro no botão acima.'
            : 'nada com esse nome.'
        }
      >
        {visiveis.map(bloco => (
          <CartaoDoBloco key={bloco.id} bloco={bloco} projectId={projectId} />
        ))}
      </SecaoLoja>
      {servico && (
        <p className="miudo biblioteca-nota">
          conecte o <strong>{servico}</strong> em conexões para o agente buscar e integrar componentes sozinho
          — aí basta pedir no chat.
        </p>
      )}
    </>
  )
}

/**
 * A house block is asked for by its id alone. For any other piece the markup is sent along, after
 * limparParaCopiar has gone over it; that module is loaded only when such a piece is first
 * inserted. If the loading fails, the promise rejects and avisarFim reports it like a failed
 * request.
 */
async function inserir(projectId: string, { id, daCasa, markup }: Detalhe) {
  if (daCasa) return mivo.biblioteca.inserirAsset(projectId, id)
  const { limparParaCopiar } = await import('../pecas/limpeza')
  return mivo.biblioteca.inserirPeca(projectId, id, limparParaCopiar(markup))
}

function CartaoDoBloco({ bloco, projectId }: { bloco: NaLista; projectId: string }) {
  // Two elements take their ids from this one. The button's name is made of both, the action and
  // then the block, such as 'inserir na página' followed by nome.
  const id = useId()
  const { nome, selo, tags, fonte, licenca, licencaNota, livreParaCliente, daCasa } = bloco
  const credito = `${licenca} · ${fonte}. ${licencaNota}`
  return (
    <li>
      <button
        type="button"
        className="biblioteca-cartao"
        aria-labelledby={`${id} ${id}-nome`}
        aria-description={credito}
        onClick={() => avisarFim(inserir(projectId, bloco), `${nome} inserido no fim da página inicial`)}
      >
        <span className="biblioteca-miniatura">
          <MiniaturaAsset
            markup={bloco.markup}
            css={bloco.css}
            ajuste={daCasa ? 'pagina' : 'peca'}
            dePerto="sempre"
          />
          <span id={id}>inserir na página</span>
        </span>
        <strong id={`${id}-nome`}>{nome}</strong>
        <span className="biblioteca-selos">
          <Selo>{selo}</Selo>
          <span data-dica={licencaNota}>
            <Selo tom={livreParaCliente ? 'neutro' : 'ambar'}>{livreParaCliente ? 'livre' : licenca}</Selo>
          </span>
          <span className="biblioteca-info" data-dica={credito}>
            i
          </span>
        </span>
        <small className="uma-linha">{tags.slice(0, 3).join(' · ')}</small>
      </button>
    </li>
  )
}
