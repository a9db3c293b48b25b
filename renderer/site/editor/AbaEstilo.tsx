/*
 * Draws the controls that change an element's CSS, one property or a small set of them at a time.
 * Values are read through useEstilo and changes go back through it, so the tab keeps no state of
 * its own. The element's kind and text decide which groups appear: typography for text, size and
 * filters for pictures, border, shadow and blending for both. Filters and shadows pack several
 * numbers into one property, so Filtros and CamposDaSombra take that string apart, change one part
 * and write the whole again.
 */
import { Cor } from '../../base/controles/Cor'
import { Escolha, type Opcoes } from '../../base/controles/Escolha'
import { Medida } from '../../base/controles/Medida'
import { lerMedida } from '../../base/controles/numeros'
import type { Ligacao } from '../../base/controles/useMovimento'
import type { PropsDaAba } from './aba'
import { FILTROS, lerFiltro, lerSombra, montarFiltro, montarSombra, type Sombra } from './efeitos'
import { Grupo } from './Grupo'
import { useEstilo, type Valores } from './useEstilo'

/**
 * The key is the text shown and the value is what goes into the CSS. Options appear in the order
 * written, which holds as long as no key looks like a whole number, since JavaScript puts those
 * first.
 */
const opcoes = (textos: Readonly<Record<string, string>>): Opcoes =>
  Object.entries(textos).map(([texto, valor]) => ({ texto, valor }))

const LADOS = [
  { valor: 'left', texto: '◧', nome: 'à esquerda' },
  { valor: 'center', texto: '▣', nome: 'ao centro' },
  { valor: 'right', texto: '◨', nome: 'à direita' },
]
/**
 * Only text can be justified. Pictures get LADOS alone, whose three values are also the keys of
 * MARGENS.
 */
const ALINHAMENTOS = [...LADOS, { valor: 'justify', texto: '☰', nome: 'justificado' }]
/**
 * The serif entry takes the site's own --serif variable where one is defined, and Georgia
 * otherwise.
 */
const FAMILIAS = opcoes({
  'do site': '',
  serifada: 'var(--serif, Georgia, serif)',
  'sem serifa': 'system-ui, sans-serif',
  mono: 'ui-monospace, monospace',
})
const PESOS = opcoes({ auto: '', normal: '400', meio: '600', forte: '700', máximo: '900' })
const CAIXAS = opcoes({
  'como está': '',
  MAIÚSCULA: 'uppercase',
  minúscula: 'lowercase',
  Inicial: 'capitalize',
})
const INCLINACOES = opcoes({ normal: '', itálico: 'italic' })
/**
 * One value at a time: choosing the strike-through replaces the underline.
 */
const DECORACOES = opcoes({ nenhuma: '', sublinhado: 'underline', riscado: 'line-through' })
const AJUSTES = opcoes({ padrão: '', preencher: 'cover', caber: 'contain', esticar: 'fill' })
const BORDAS = opcoes({ nenhuma: '', sólida: 'solid', tracejada: 'dashed', pontilhada: 'dotted' })
const MESCLAGENS = opcoes({
  normal: '',
  multiplicar: 'multiply',
  clarear: 'screen',
  sobrepor: 'overlay',
  diferença: 'difference',
})

/** The margins with which a picture stands at each side. */
const MARGENS: Readonly<Record<string, Valores>> = {
  left: { 'margin-left': '0', 'margin-right': 'auto' },
  center: { 'margin-left': 'auto', 'margin-right': 'auto' },
  right: { 'margin-left': 'auto', 'margin-right': '0' },
}

/** A look of its own for the chosen element. */
export function AbaEstilo(props: PropsDaAba) {
  // valor reads one property, mudar writes several in one call, and ligar gives the valor and
  // onMudar pair that is spread into a control.
  const { valor, mudar, ligar } = useEstilo(props)
  const { tipo, texto: dito } = props.no
  const imagem = tipo === 'imagem'
  // Many sites have their words in a `div`, whose kind doesn't tell that it holds text.
  const texto = tipo === 'titulo' || tipo === 'texto' || tipo === 'botao' || (!imagem && dito !== '')

  // A side matches when the same margins are auto, whatever the other lengths are. With
  // margin-left auto and margin-right 12px the result is right. With neither auto no side matches,
  // and the control gets an empty value.
  const lado = Object.keys(MARGENS).find(lado =>
    Object.entries(MARGENS[lado]!).every(
      ([prop, margem]) => (valor(prop) === 'auto') === (margem === 'auto'),
    ),
  )
  const borda = valor('border-style')
  // Style, width and colour go together, because a style alone would leave the other two to the
  // browser's defaults. Going from no border to solid gives 1px and #000000, while a width of 3px
  // that is already there stays. An empty tipo empties all three.
  const escolherBorda = (tipo: string) =>
    mudar({
      'border-style': tipo,
      'border-width': tipo && (valor('border-width') || '1px'),
      'border-color': tipo && (valor('border-color') || '#000000'),
    })

  // A picture is placed by its margins, and auto margins don't move an inline image, hence the
  // display: block sent with them. An element that is neither a picture nor holds text gets just
  // the alignment, border, shadow and blending groups.
  return (
    <>
      <Grupo>
        {imagem ? (
          <Escolha
            titulo
            rotulo="ALINHAMENTO"
            opcoes={LADOS}
            valor={lado ?? ''}
            onMudar={lado => mudar({ display: 'block', ...MARGENS[lado] })}
          />
        ) : (
          <Escolha titulo rotulo="ALINHAMENTO" opcoes={ALINHAMENTOS} {...ligar('text-align')} />
        )}
      </Grupo>
      {texto && (
        <>
          <Grupo titulo="COR">
            <Cor rotulo="TEXTO" {...ligar('color')} />
          </Grupo>
          <Grupo titulo="TIPOGRAFIA">
            <Escolha rotulo="FAMÍLIA" opcoes={FAMILIAS} {...ligar('font-family')} />
            <Medida rotulo="TAMANHO" min={8} max={140} unidade="px" neutro={16} {...ligar('font-size')} />
            <Escolha rotulo="PESO" opcoes={PESOS} {...ligar('font-weight')} />
            <Escolha rotulo="CAIXA" opcoes={CAIXAS} {...ligar('text-transform')} />
            <Escolha rotulo="ESTILO" opcoes={INCLINACOES} {...ligar('font-style')} />
            <Escolha rotulo="DECORAÇÃO" opcoes={DECORACOES} {...ligar('text-decoration')} />
            <Medida
              rotulo="ALTURA DA LINHA"
              min={0.8}
              max={3}
              passo={0.05}
              neutro={1.5}
              {...ligar('line-height')}
            />
            <Medida
              rotulo="ESPAÇO ENTRE LETRAS"
              min={-4}
              max={16}
              passo={0.1}
              unidade="px"
              {...ligar('letter-spacing')}
            />
          </Grupo>
          <Grupo titulo="CONTORNO">
            <Medida
              rotulo="ESPESSURA"
              min={0}
              max={10}
              passo={0.5}
              unidade="px"
              {...ligar('-webkit-text-stroke-width')}
            />
            <Cor rotulo="COR DO CONTORNO" {...ligar('-webkit-text-stroke-color')} />
          </Grupo>
          <Grupo titulo="SOMBRA DO TEXTO">
            <CamposDaSombra longe={20} desfoque={40} {...ligar('text-shadow')} />
          </Grupo>
        </>
      )}
      {imagem && (
        <>
          <Grupo titulo="TAMANHO">
            <Medida rotulo="LARGURA" min={0} max={100} unidade="%" neutro={100} {...ligar('width')} />
            <Medida
              rotulo="LARGURA MÁXIMA"
              min={0}
              max={100}
              unidade="%"
              neutro={100}
              {...ligar('max-width')}
            />
            <Medida rotulo="ALTURA" min={0} max={900} unidade="px" neutro={300} {...ligar('height')} />
            <Escolha rotulo="AJUSTE" opcoes={AJUSTES} {...ligar('object-fit')} />
            <p className="miudo">
              preencher corta o que sobra; caber deixa borda. só faz diferença com altura definida.
            </p>
          </Grupo>
          <Grupo>
            <Medida titulo rotulo="OPACIDADE" min={0} max={1} passo={0.05} neutro={1} {...ligar('opacity')} />
          </Grupo>
          <Grupo titulo="FILTROS">
            <Filtros {...ligar('filter')} />
          </Grupo>
        </>
      )}
      <Grupo titulo="BORDA">
        <Escolha rotulo="TIPO" opcoes={BORDAS} valor={borda} onMudar={escolherBorda} />
        {borda && (
          <>
            <Medida rotulo="ESPESSURA" min={0} max={24} unidade="px" {...ligar('border-width')} />
            <Cor rotulo="COR DA BORDA" {...ligar('border-color')} />
          </>
        )}
        <Medida rotulo="ARREDONDAMENTO" min={0} max={80} unidade="px" {...ligar('border-radius')} />
      </Grupo>
      <Grupo titulo="SOMBRA">
        <CamposDaSombra longe={40} desfoque={80} {...ligar('box-shadow')} />
      </Grupo>
      <Grupo>
        <Escolha titulo="acima" rotulo="MESCLAGEM" opcoes={MESCLAGENS} {...ligar('mix-blend-mode')} />
      </Grupo>
    </>
  )
}

/**
 * One slider for each entry of FILTROS, all bound to the same filter string. Each reads its own
 * function from it and hands back the full string, so the onMudar of any one of them replaces the
 * whole property.
 */
const Filtros = ({ valor, onMudar }: Ligacao) =>
  FILTROS.map(filtro => {
    // funcao is taken out because it serves as the key; what remains in medida goes to the slider
    // as its props.
    const { funcao, padrao, ...medida } = filtro
    // A number equal to padrao is shown as an empty value. With a padrao of 1 and no unit, 1 gives
    // an empty value and 1.2 gives "1.2". Input that can't be read as a measure falls back to
    // padrao.
    const numero = lerFiltro(valor, filtro)
    return (
      <Medida
        key={funcao}
        {...medida}
        padrao={padrao}
        valor={numero === padrao ? '' : numero + filtro.unidade}
        onMudar={novo => onMudar(montarFiltro(valor, filtro, lerMedida(novo)?.numero ?? padrao))}
      />
    )
  })

/**
 * longe is the farthest offset in either direction and desfoque the largest blur, both in px.
 */
type PropsDaSombra = Ligacao & { longe: number; desfoque: number }

function CamposDaSombra({ longe, desfoque, valor, onMudar }: PropsDaSombra) {
  const sombra = lerSombra(valor)
  // Starts from the shadow as last read, so a change of y from 2 to 6 keeps x, blur and colour.
  const mudar = (parte: Partial<Sombra>) => onMudar(montarSombra({ ...sombra, ...parte }))
  // The three lengths share these props. An offset of 4 is shown as "4px", and 0 as an empty
  // value.
  const medida = (parte: 'x' | 'y' | 'desfoque') => ({
    padrao: 0,
    unidade: 'px',
    valor: sombra[parte] ? `${sombra[parte]}px` : '',
    // Shadows are kept in whole pixels, cut towards zero: 7.8 becomes 7 and -7.8 becomes -7.
    // Unreadable input counts as 0.
    onMudar: (novo: string) => mudar({ [parte]: Math.trunc(lerMedida(novo)?.numero ?? 0) }),
  })
  return (
    <>
      <div className="dois-campos">
        <Medida rotulo="HORIZONTAL" min={-longe} max={longe} {...medida('x')} />
        <Medida rotulo="VERTICAL" min={-longe} max={longe} {...medida('y')} />
      </div>
      <Medida rotulo="DESFOQUE" min={0} max={desfoque} {...medida('desfoque')} />
      <Cor rotulo="COR DA SOMBRA" valor={sombra.cor} onMudar={cor => mudar({ cor })} />
    </>
  )
}
