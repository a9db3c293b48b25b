/*
 * Chooses the controls that suit the selected element: its text, picture, link, or a list of what
 * is inside it. The choice is made from the section's flat list of nodes, where paths tell what
 * lies within what. Several groups can show at once, and a picture or link may belong to an
 * element inside or around the selected one. Changes are sent to the main process by way of
 * mudarNo and mudarAtributo.
 */
import { LIMITES, TEXTO_LONGO } from '../../../shared/limites'
import type { NoDoArquivo } from '../../../shared/registros/editor'
import { TIPOS } from '../../../shared/secoes'
import { avisar } from '../../base/avisos/avisos'
import { AreaDeTexto } from '../../base/controles/Campos'
import { Escolha } from '../../base/controles/Escolha'
import { useRascunho } from '../../base/controles/useRascunho'
import { type DoNo, mudarAtributo, mudarNo, type PropsDaAba } from './aba'
import { CampoDoNo } from './CampoDoNo'
import { ConteudoImagem, ImagemQueFalta } from './ConteudoImagem'
import { Grupo } from './Grupo'
import { LinhasDentro } from './LinhaDoNo'

/** What the chosen element says, shows and leads to. */
export function AbaConteudo(props: PropsDaAba) {
  const { no, alvo, arvore } = props
  // A section that isn't in the tree gives an empty list, and the element is then treated as
  // having nothing inside or around it.
  const nos = arvore[alvo.secao]?.nos ?? []
  const dentro = nos.filter(outro => estaEm(outro, no))
  // Who clicks on a link has chosen the picture or the words in it.
  const link = no.tipo === 'botao' ? no : nos.find(outro => outro.tag === 'a' && estaEm(no, outro))
  const imagens = [no, ...dentro].filter(({ tag }) => tag === 'img')
  // The picture controls need exactly one img, which may be the element itself or lie at any depth
  // in it. With two, outra is set and neither they nor the text box show.
  const [imagem, outra] = no.tipo === 'imagem' ? imagens : []
  // One level down only, whereas dentro holds descendants of all depths.
  const filhos = dentro.filter(({ nivel }) => nivel === no.nivel + 1)
  // A figure with no children counts as well, since every() is true for an empty list.
  const faltaImagem = no.tag === 'figure' && filhos.every(({ tag }) => tag === 'figcaption')
  // no comes after the spread on purpose: the picture and link controls then work on the img or
  // the a, not on the element that was selected.
  return (
    <>
      {!no.temFilhos && !imagem && !faltaImagem && <Texto {...props} />}
      {imagem && !outra && <ConteudoImagem {...props} no={imagem} />}
      {faltaImagem && <ImagemQueFalta {...props} />}
      {link && <Link {...props} no={link} />}
      {no.temFilhos && <Dentro {...props} filhos={filhos} />}
    </>
  )
}

/**
 * True at any depth, but not for an element and itself: [0, 2, 1] lies in [0, 2], while [0, 2]
 * doesn't lie in [0, 2], nor [0, 3, 1] in it.
 */
const estaEm = ({ caminho }: NoDoArquivo, { caminho: pai }: NoDoArquivo) =>
  caminho.length > pai.length && pai.every((passo, i) => passo === caminho[i])

/** Elements that say something by an attribute, or nothing. */
const SEM_TEXTO = /^(?:input|textarea|hr|iframe|embed|object|canvas|audio|video|picture|figure)$/
/**
 * These inputs show their value as a label, so that attribute is edited instead of the
 * placeholder.
 */
const INPUT_COM_BOTAO = /^(?:submit|button|reset)$/
const INPUT_SEM_LETRAS = /^(?:checkbox|radio|range|color|file|image|hidden)$/

function Texto(props: PropsDaAba) {
  const { tag, atributos } = props.no
  if (!SEM_TEXTO.test(tag)) return <TextoProprio {...props} />
  const { type = '' } = atributos
  // An input without a type, or with one not listed, counts as having letters, as HTML treats it
  // as a text field. Submit buttons pass here too and are told apart below.
  const temLetras = tag === 'textarea' || (tag === 'input' && !INPUT_SEM_LETRAS.test(type))
  return (
    <Grupo titulo="TEXTO">
      {!temLetras ? (
        <p className="miudo">não há texto nem foto para mudar aqui. peça a mudança no chat.</p>
      ) : INPUT_COM_BOTAO.test(type) ? (
        <CampoDoNo {...props} rotulo="NO BOTÃO" nome="value" dica="enviar" />
      ) : (
        <CampoDoNo {...props} rotulo="NO CAMPO VAZIO" nome="placeholder" dica="seu nome" />
      )}
    </Grupo>
  )
}

function TextoProprio(props: PropsDaAba) {
  const { projeto, no } = props
  const titulo = no.tipo === 'botao' ? 'BOTÃO' : 'TEXTO'
  const paragrafo = no.tipo === 'texto'
  // Texts of up to LIMITES.texto characters, that length included, are sent on. A longer one is
  // refused here with a notice, and false is returned without a call to the main process.
  const { campo } = useRascunho(no.texto, texto => {
    if (texto.length <= LIMITES.texto)
      return mudarNo(props, ({ secao, caminho }) => mivo.editor.textoNo(projeto.id, secao, caminho, texto))
    avisar(TEXTO_LONGO, 'erro')
    return false
  })
  // In a paragraph, Enter is kept from the draft's own key handler and so just breaks the line.
  // Other keys, and Enter in headings or buttons, do reach it.
  return (
    <Grupo titulo={titulo}>
      <AreaDeTexto
        aria-label={titulo}
        rows={paragrafo ? 4 : 2}
        {...campo}
        onKeyDown={evento => (paragrafo && evento.key === 'Enter') || campo.onKeyDown(evento)}
      />
      <p className="miudo">ou clique direto no texto do site ao lado e digite.</p>
    </Grupo>
  )
}

const ONDE_ABRIR = [
  { texto: 'mesma aba', valor: '' },
  { texto: 'nova aba', valor: '_blank' },
]

function Link(props: DoNo) {
  const { tag, atributos } = props.no
  // The type alone doesn't settle it: a node of type botao may be a real button element, which has
  // no address to edit.
  if (tag !== 'a')
    return (
      <Grupo titulo="LINK">
        <p className="miudo">
          este botão não é um link: o que ele faz está no código. peça a mudança no chat.
        </p>
      </Grupo>
    )
  // Choosing a new tab also sets rel, so that the opened page gets neither window.opener nor the
  // referrer.
  return (
    <Grupo titulo="LINK">
      <CampoDoNo {...props} rotulo="ENDEREÇO" nome="href" dica="/contato, https://… ou tel:+55…" />
      <Escolha
        rotulo="ABRIR EM"
        opcoes={ONDE_ABRIR}
        valor={atributos.target ?? ''}
        onMudar={target =>
          mudarAtributo(props, 'target', target, target ? { rel: 'noopener noreferrer' } : undefined)
        }
      />
    </Grupo>
  )
}

/**
 * Types whose Portuguese names are feminine, for 'esta é uma' instead of 'este é um'. A new type
 * with a feminine name has to be added here.
 */
const FEMININOS = new Set(['imagem', 'lista'])

function Dentro({ no, alvo, onAlvo, filhos }: PropsDaAba & { filhos: readonly NoDoArquivo[] }) {
  return (
    <Grupo titulo="O QUE TEM DENTRO">
      <p className="miudo">
        {FEMININOS.has(no.tipo) ? 'esta é uma' : 'este é um'} {TIPOS[no.tipo].nome} com outros elementos
        dentro. o texto vem deles — escrever aqui apagaria tudo.
      </p>
      {no.texto && (
        <p className="miudo">para mudar o texto entre eles, clique direto nele no site ao lado e digite.</p>
      )}
      <LinhasDentro secao={alvo.secao} nos={filhos} onAlvo={onAlvo} />
    </Grupo>
  )
}
