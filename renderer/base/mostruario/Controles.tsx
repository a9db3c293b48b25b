/*
 * Draws one sheet of sample controls in a given theme, row by row, and ends with Camadas inside
 * the same themed element. The sheet itself holds no state: samples that must answer to the person
 * sit in small components with a `useState` of their own, while the rest get fixed values. A
 * sample wrapped in Em is shown under the name of a state, such as 'ponteiro' or 'foco', beside
 * the plain one. The tables of data and several components are consts below their first use, which
 * works because they are read on rendering, after the module has loaded.
 */
import { type ReactNode, useState } from 'react'
import { Abas } from '../controles/Abas'
import { Anel } from '../controles/Anel'
import { Botao, BotaoIcone, Chip, ChipDeOpcao } from '../controles/Botao'
import { AreaDeTexto, Busca, Campo, LinhaDeChave, Selecao } from '../controles/Campos'
import { Cartao } from '../controles/Cartao'
import { Cor } from '../controles/Cor'
import { Deslizante } from '../controles/Deslizante'
import * as icones from '../controles/icones'
import { Medida } from '../controles/Medida'
import { Segmentado } from '../controles/Segmentado'
import { Andamento, Giro, Nota, Ponto, Selo } from '../controles/Sinais'
import { Tabela } from '../controles/Tabela'
import { Camadas } from './Camadas'
import { Em, Linha } from './Linha'

/**
 * For switches whose `ligada` is fixed: a click reports a change that nobody keeps.
 */
const nada = () => undefined

/**
 * Names of CSS custom properties without their dashes: 'mesa' becomes the background `var(--mesa)`
 * and the hint `--mesa`. A name that no stylesheet defines gives a transparent swatch and no
 * error. Each is also a React key, so none may repeat.
 */
const TONS = [
  'mesa',
  'chao',
  'folha',
  'alto',
  'linha-forte',
  'traco',
  'tinta-3',
  'tinta-2',
  'tinta',
  'acento-cheio',
]

/**
 * The theme reaches the samples through `data-theme` alone; no child gets it as a prop. In the
 * chips with a ring, the fraction and the percentage beside it are written separately, 0.38 and
 * 38% for instance, so they have to be changed together.
 */
export const Controles = ({ tema }: { tema: 'dark' | 'light' }) => (
  <div className="controles" data-theme={tema}>
    <Linha nome="tons">
      <div className="tons">
        {TONS.map(tom => (
          <i key={tom} style={{ background: `var(--${tom})` }} data-dica={`--${tom}`} />
        ))}
      </div>
    </Linha>
    <Linha nome="letras">
      <h1 className="titulo titulo-grande">o que você quer fazer neste site?</h1>
      <p className="lide">o agente trabalha na pasta do projeto, e cada turno vira um checkpoint.</p>
      <p className="mono">editou conteudo/fornadas.md · 4f2a91c · $0.4213</p>
    </Linha>
    <Botoes />
    <Linha nome="chips e selos">
      <div className="lado-a-lado junto">
        <Chip>comandos</Chip>
        <Em estado="ponteiro">
          <Chip>comandos</Chip>
        </Em>
        <Chip aberto>comandos</Chip>
        <Chip aria-label="conexões" dica="conexões — o que o agente pode alcançar fora da pasta">
          <icones.IconeConexoes />
        </Chip>
        <Chip aria-label="skills" aberto>
          <icones.IconeSkills />
        </Chip>
        <Chip>
          <Anel fracao={0.38} /> 38%
        </Chip>
        <Chip tom="ambar">
          <Anel fracao={0.67} tom="ambar" /> 67%
        </Chip>
        <Chip tom="erro">
          <Anel fracao={0.91} tom="erro" /> 91%
        </Chip>
      </div>
      <div className="lado-a-lado">
        <ChipDeOpcao escolhido={false}>pet shop</ChipDeOpcao>
        <Em estado="ponteiro">
          <ChipDeOpcao escolhido={false}>pet shop</ChipDeOpcao>
        </Em>
        <ChipDeOpcao escolhido>padaria</ChipDeOpcao>
        <ChipDeOpcao escolhido tamanho="medio">
          só quem não tem site
        </ChipDeOpcao>
      </div>
      <div className="lado-a-lado">
        <Selo>site existente</Selo>
        <Selo tom="ok">publicado</Selo>
        <Selo tom="ambar">pendente</Selo>
        <Selo tom="bandeira">destrutivo</Selo>
        <Selo>
          <span className="legenda">MAX</span>
        </Selo>
        <Selo tom="ia">gasta tokens</Selo>
        <Selo tom="livre">de graça</Selo>
      </div>
      <div className="lado-a-lado">
        {[88, 63, 41, 12].map(valor => (
          <Nota key={valor} valor={valor} />
        ))}
      </div>
    </Linha>
    <AbasESegmentos />
    <Campos />
    <Linha nome="valores">
      <Valores />
    </Linha>
    <Chaves />
    <Linha nome="andamento">
      <div className="lado-a-lado">
        <div className="medida">
          <Andamento nome="envio" pct={62} />
        </div>
        <Giro />
        <span className="lado-a-lado no-ar">
          <Ponto tom="ok" /> no ar
        </span>
        <span className="lado-a-lado">
          <Ponto tom="parado" /> parado
        </span>
        <span className="lado-a-lado">
          <Ponto tom="trabalhando" /> trabalhando
        </span>
      </div>
    </Linha>
    <Linha nome="cartões">
      <div className="tres">
        <Cartao titulo="Haiku 4.5" texto="rápido e barato. mudança pequena" />
        <Em estado="ponteiro">
          <Cartao titulo="Opus 5" texto="tarefa longa ou refatoração ampla" />
        </Em>
        <Cartao titulo="Sonnet 5" texto="padrão. equilíbrio entre custo e capacidade" defaultChecked />
        <Cartao titulo="prévia" selos={<Selo>mcp</Selo>} texto="netlify · padaria-do-largo" />
      </div>
    </Linha>
    <Linha nome="tabela">
      <Tabela>
        <thead>
          <tr>
            <th>site</th>
            <th className="numero">tokens</th>
            <th className="numero">custo</th>
          </tr>
        </thead>
        <tbody>
          {USO.map(([site, tokens, custo]) => (
            <tr key={site}>
              <td>{site}</td>
              <td className="numero">{tokens}</td>
              <td className="numero mono">{custo}</td>
            </tr>
          ))}
        </tbody>
      </Tabela>
    </Linha>
    <Camadas />
  </div>
)

/**
 * Tokens and costs are text already formatted, so the table prints them as they stand. The site's
 * name is the row's key and must not repeat.
 */
const USO = [
  ['Padaria do Largo', '418 k', '$1.92'],
  ['Clínica Vereda', '96 k', '$0.41'],
] as const

/**
 * One row of the table for each entry, keyed by `tom`. `as const` keeps each `tom` a literal
 * instead of a plain string, as a prop typed by a union of names needs.
 */
const BOTOES = [
  { tom: 'principal', texto: 'novo site' },
  { tom: 'simples', texto: 'abrir site' },
  { tom: 'perigo', texto: 'tirar' },
  { tom: 'quieto', texto: 'ajustes' },
  { tom: 'elo', texto: 'usar chave' },
  { tom: 'zap', texto: 'chamar no WhatsApp' },
] as const

/**
 * Both the headings and the cells are mapped from this list, so a state added here gets its column
 * in both. 'desligado' stays out because it is a real `disabled` on the button, not a state given
 * to Em; it is appended to the headings and has its own last cell.
 */
const ESTADOS = ['parado', 'ponteiro', 'apertado', 'foco'] as const

/**
 * Gives Estados a function rather than a button, since every cell needs an element of its own, one
 * of them disabled. The row under the table shows what the grid leaves out: the large size, a busy
 * button with and without a text of its own, and a marked icon.
 */
const Botoes = () => (
  <Linha nome="botões">
    <table className="botoes">
      <thead>
        <tr>
          {[...ESTADOS, 'desligado'].map(estado => (
            <th key={estado}>{estado}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {BOTOES.map(({ tom, texto }) => (
          <Estados key={tom}>
            {desligado => (
              <Botao tom={tom} disabled={desligado}>
                {texto}
              </Botao>
            )}
          </Estados>
        ))}
        <Estados>
          {desligado => (
            <BotaoIcone nome="histórico" disabled={desligado}>
              <icones.IconeCheckpoints />
            </BotaoIcone>
          )}
        </Estados>
      </tbody>
    </table>
    <div className="lado-a-lado">
      <Botao tom="principal" tamanho="grande">
        criar uma pasta nova
      </Botao>
      <Botao tamanho="grande" ocupado="montando">
        atualizar
      </Botao>
      <Botao tom="principal" ocupado>
        novo site
      </Botao>
      <BotaoIcone nome="projeto" marcado>
        <icones.IconeProjeto />
      </BotaoIcone>
    </div>
  </Linha>
)

/**
 * Calls `children` five times for a row: with false inside Em for each of the four states, then
 * with true, outside Em. That last cell must stay last, to stand under the 'desligado' heading.
 */
const Estados = ({ children }: { children: (desligado: boolean) => ReactNode }) => (
  <tr>
    {ESTADOS.map(estado => (
      <td key={estado}>
        <Em estado={estado}>{children(false)}</Em>
      </td>
    ))}
    <td>{children(true)}</td>
  </tr>
)

/**
 * The label is the id as well, so renaming 'Geral' means changing the initial state in
 * AbasESegmentos too.
 */
const ABAS = ['Geral', 'Conta', 'Features', 'Uso', 'Avançado'].map(texto => ({ id: texto, texto }))
/**
 * The widths are text, numbers included, so 'cheio' can be a choice of the same type.
 */
const LARGURAS = ['375', '768', 'cheio'].map(valor => ({ valor, texto: valor }))

/**
 * Both rows of tabs share `aba`, and the three segmented controls share `largura`: a choice made
 * in one shows in its siblings, the disabled one included.
 */
function AbasESegmentos() {
  const [aba, setAba] = useState('Geral')
  const [largura, setLargura] = useState('cheio')
  const segmentado = { nome: 'largura', opcoes: LARGURAS, valor: largura, onEscolher: setLargura }
  return (
    <Linha nome="abas">
      <Abas nome="ajustes" abas={ABAS} atual={aba} onTrocar={setAba} />
      <Em estado="ponteiro">
        <Abas nome="com o ponteiro" abas={ABAS} atual={aba} onTrocar={setAba} />
      </Em>
      <div className="lado-a-lado">
        <Segmentado {...segmentado} />
        <Segmentado {...segmentado} disabled />
        <Em estado="foco">
          <Segmentado {...segmentado} />
        </Em>
      </div>
    </Linha>
  )
}

/**
 * Only the search field is controlled. The others start from `defaultValue` or empty and keep
 * their text in the DOM, so rendering again at each letter of a search doesn't undo what was typed
 * in them. `recusado` is set by hand and doesn't depend on the text.
 */
function Campos() {
  const [busca, setBusca] = useState('')
  return (
    <Linha nome="campos">
      <div className="tres">
        <Campo placeholder="buscar nos seus sites" />
        <Em estado="ponteiro">
          <Campo defaultValue="ponteiro" />
        </Em>
        <Em estado="foco">
          <Campo defaultValue="com foco" />
        </Em>
        <Campo defaultValue="recusado" recusado />
        <Campo type="password" defaultValue="dez letras" />
        <Campo defaultValue="desligado" disabled />
        <Selecao defaultValue="escuro">
          <option>escuro</option>
          <option>claro</option>
        </Selecao>
        <Em estado="foco">
          <Selecao>
            <option>125%</option>
          </Selecao>
        </Em>
        <Campo className="mono" defaultValue="5173" />
        <Busca placeholder="procurar um ajuste" valor={busca} onMudar={setBusca} />
        <Campo tamanho="grande" defaultValue="Sorveteria Cajuína" />
        <AreaDeTexto defaultValue="nunca use travessão" rows={2} />
      </div>
    </Linha>
  )
}

/**
 * Limits common to both measures; a starting value such as 64px has to lie between them.
 */
const PX = { min: -80, max: 200, unidade: 'px' }

/**
 * The calls of `useValor` inside the JSX are hooks, each with a state of its own, so they must run
 * on every render and in the same order: none may be put behind a condition.
 */
const Valores = () => (
  <div className="valores">
    <Medida rotulo="TAMANHO" {...PX} {...useValor('64px')} />
    <Medida rotulo="ACIMA" {...PX} {...useValor('')} />
    <Cor rotulo="TEXTO" {...useValor('tomato')} />
    <Cor rotulo="COR DE FUNDO" {...useValor('')} />
  </div>
)

/**
 * Plays the part of the stored value for controls that expect `valor` and `onMudar`, as in
 * Ligacao, keeping it in local state until the sheet is unmounted.
 */
function useValor(inicial: string) {
  const [valor, mudar] = useState(inicial)
  return {
    valor,
    // The state is set before the promise resolves. A control built on useMovimento drops its
    // interim value after that answer: moved from 64px to 65px, it would fall back to 64px for a
    // moment if `valor` were still the old one.
    onMudar: async (novo: string) => {
      mudar(novo)
      return true
    },
  }
}

/**
 * Only the first switch keeps what is chosen; the other three have `ligada` fixed. The sliders get
 * the numbers 0 to 4 as starting values, one for each position.
 */
function Chaves() {
  const [ligada, setLigada] = useState(true)
  return (
    <>
      <Linha nome="chave">
        <LinhaDeChave
          titulo="avisar quando um turno terminar"
          nota="só quando a janela do Mivo não está na frente."
          ligada={ligada}
          onMudar={setLigada}
        />
        <LinhaDeChave titulo="desligada" ligada={false} onMudar={nada} />
        <Em estado="foco">
          <LinhaDeChave titulo="com foco" ligada onMudar={nada} />
        </Em>
        <LinhaDeChave titulo="sem uso" ligada onMudar={nada} disabled />
      </Linha>
      <Linha nome="força">
        <div className="forcas">
          {[0, 1, 2, 3, 4].map(valor => (
            <Forca key={valor} inicial={valor} />
          ))}
        </div>
      </Linha>
    </>
  )
}

/**
 * `inicial` counts on mounting only; afterwards each slider moves on its own.
 */
function Forca({ inicial }: { inicial: number }) {
  const [valor, setValor] = useState(inicial)
  // Positions count from 0 but are spoken from 1: 0 is "nível 1" and 4 is "nível 5". `ultimo` is
  // the highest position, not how many there are, and must cover the starting values listed in
  // Chaves.
  return <Deslizante nome="força" falado={`nível ${valor + 1}`} valor={valor} ultimo={4} onMudar={setValor} />
}
