/*
 * Takes the written request, the number of variations and the agent's settings, and sends them to
 * the conversation as one drawing request. The text lives in an observable of the site, while the
 * number is local and returns to 3 when the component is mounted anew. The references are used
 * here only to word the cost; the studies being refined are sent by their ids. After an accepted
 * request the parent is told, through onDoZero, to drop those studies.
 */
import { useId, useState } from 'react'
import { acharForca, FORCAS, forcaValida } from '../../../shared/forca'
import { MAX_REFERENCIAS } from '../../../shared/limites'
import { MODELOS, modeloValido } from '../../../shared/modelos'
import type { Estudo, ReferenciaDoEstudio } from '../../../shared/registros/estudio'
import { dados } from '../../aplicativo/estado'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { AreaDeTexto, Selecao } from '../../base/controles/Campos'
import { Segmentado } from '../../base/controles/Segmentado'
import { type Observavel, useObservavel } from '../../base/observavel'
import type { Conversa } from '../chat/conversa'
import type { AjustesDoSite } from '../compositor/useAjustesDoSite'
import { Andamento } from './Andamento'
import { CAMPO, focarCampo, pedidoDe } from './campo'
import { contar } from './pedir'
import { useDesenho } from './useDesenho'

/**
 * The values are strings because the chosen one is also kept and shown as a string; desenhar turns
 * it into a number when it sends.
 */
const QUANTAS = ['2', '3', '4'].map(valor => ({ valor, texto: valor }))

type Props = {
  conversa: Conversa
  ajustes: AjustesDoSite
  referencias: readonly ReferenciaDoEstudio[]
  /** The studies that the next ones start from. */
  refinados: readonly Estudo[]
  onDoZero: () => void
}

/** What is to be drawn, how many times, and with how much agent. */
export function Pedido({ conversa, ajustes, referencias, refinados, onDoZero }: Props) {
  // This is the observable itself, not its value. desenhar reads texto.valor at the moment of the
  // click, so it needs no render to have the latest text.
  const texto = pedidoDe(conversa.projectId)
  const [quantas, setQuantas] = useState('3')
  // desenhando is true only while the agent works and the last drawing has no finite end. An
  // ordinary chat turn therefore doesn't make the draw button busy, though it does lock the
  // strength below.
  const { desenhando } = useDesenho(conversa)
  const lidos = useObservavel(dados)
  // While dados holds something other than an object, this is false and the cost line speaks of
  // the plan.
  const porChave = typeof lidos === 'object' && lidos.cred.modoAtivo === 'chave'
  const titulo = useId()

  async function desenhar() {
    if (!texto.valor.trim()) return avisar('escreva o que você quer ver', 'erro')
    const deQuais = refinados.map(({ id }) => id)
    // A missing answer ends quietly below, and a refusal is told with its reason. In both cases
    // onDoZero isn't reached, so the studies being refined stay chosen for another try.
    const resposta = await conversa.desenhar(texto.valor, Number(quantas), deQuais)
    if (!resposta) return
    if (!resposta.ok) return avisar(resposta.motivo || 'não deu', 'erro')
    onDoZero()
    const foram = resposta.referencias
    contar(`pedido no chat ${foram ? `com ${foram} referência(s)` : '— sem referências, só o texto'}`)
  }

  return (
    <section className="estudio-secao" tabIndex={-1}>
      <h2 id={titulo}>o que você quer</h2>
      <Campo texto={texto} titulo={titulo} />
      {refinados.length > 0 && (
        <p className="estudio-refino">
          <span>refinando {refinados.map(({ titulo }) => `“${titulo}”`).join(', ')}</span>
          <Botao
            tom="elo"
            onClick={() => {
              // The focus moves first: once no studies are left to refine, this button leaves the
              // page, and a focus still on it would be lost.
              focarCampo()
              onDoZero()
            }}
          >
            começar do zero
          </Botao>
        </p>
      )}
      <div className="estudio-quantas">
        <span aria-hidden="true">quantas variações</span>
        <Segmentado nome="quantas variações" opcoes={QUANTAS} valor={quantas} onEscolher={setQuantas} />
      </div>
      <Agente ajustes={ajustes} trabalhando={useObservavel(conversa.trabalhando)} />
      <Botao tom="principal" tamanho="grande" ocupado={desenhando && 'desenhando'} onClick={desenhar}>
        desenhar {quantas} variações
      </Botao>
      <Andamento conversa={conversa} />
      <p className="miudo">{custoDe(referencias, quantas, porChave)}</p>
    </section>
  )
}

/**
 * Words what the request will use. With five references, two of them with a url, and a limit of at
 * least five, 5 - 2 gives "3 imagem(ns) + 2 esqueleto(s) de link + 3 páginas escritas…". Without
 * links the middle part is left out, but the pictures are named even when there are 0.
 */
function custoDe(referencias: readonly ReferenciaDoEstudio[], quantas: string, porChave: boolean): string {
  if (!referencias.length) return 'sem referência, o pedido vai só com o texto.'
  // References past the limit aren't counted, so the line never promises more than
  // MAX_REFERENCIAS.
  const vao = referencias.slice(0, MAX_REFERENCIAS)
  const links = vao.filter(({ url }) => url).length
  return [
    `${vao.length - links} imagem(ns)`,
    ...(links ? [`${links} esqueleto(s) de link`] : []),
    `${quantas} páginas escritas — consome ${porChave ? 'o crédito da sua chave' : 'a janela do seu plano'}.`,
  ].join(' + ')
}

/**
 * The subscription to the text is here and not in Pedido, so a keystroke needs to render only this
 * field.
 */
const Campo = ({ texto, titulo }: { texto: Observavel<string>; titulo: string }) => (
  <AreaDeTexto
    id={CAMPO}
    aria-labelledby={titulo}
    rows={6}
    placeholder="a home da clínica: primeira dobra com a promessa e um botão de agendar, depois os tratamentos, depois depoimentos. tom sóbrio, sem stock photo."
    value={useObservavel(texto)}
    onChange={({ target }) => texto.mudar(target.value)}
  />
)

type PropsDoAgente = { ajustes: AjustesDoSite; trabalhando: boolean }

/**
 * The site's model and strength, as in the chat. A change of strength ends the agent and what it is doing, so it has to wait
 * for that.
 */
function Agente({ ajustes: { model, forca, mudar }, trabalhando }: PropsDoAgente) {
  // Prefixes the ids that tie the labels to their selects, so they stay unique on the page. The id
  // inside each map below is another one, that of the option.
  const id = useId()
  return (
    <div className="estudio-agente">
      <label htmlFor={`${id}modelo`}>modelo do Claude</label>
      <label htmlFor={`${id}forca`}>força</label>
      <Selecao
        id={`${id}modelo`}
        data-dica={MODELOS.find(modelo => modelo.id === model)?.nota}
        value={model}
        onChange={({ target: { value } }) => modeloValido(value) && mudar({ model: value })}
      >
        {MODELOS.map(({ id, nome, soMax }) =>
          soMax ? (
            <optgroup key={id} label="só em conta Max">
              <option value={id}>{nome}</option>
            </optgroup>
          ) : (
            <option key={id} value={id}>
              {nome}
            </option>
          ),
        )}
      </Selecao>
      <Selecao
        id={`${id}forca`}
        data-dica={acharForca(forca).nota}
        value={forca}
        disabled={trabalhando}
        onChange={({ target: { value } }) => forcaValida(value) && mudar({ forca: value })}
      >
        {FORCAS.map(({ id, nome }) => (
          <option key={id} value={id}>
            {nome}
          </option>
        ))}
      </Selecao>
    </div>
  )
}
