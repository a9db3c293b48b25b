/*
 * Shows the general settings in sections and saves each change by itself, with no state for
 * unsaved values at this level. The saved settings come in as ajustes and are passed down; the
 * controls hand a new value to mudarAjustes, mostly with a message to show. What depends on the
 * computer, namely its browsers and whether the app can start with the system, is read once when
 * the tab opens and reaches the sections later than the rest. The theme is the exception to this
 * path: it is read and changed through the theme module.
 */
import { useEffect, useState } from 'react'
import { MAX_INSTRUCAO_CONTEXTO, MAX_INSTRUCOES, type Navegador, ZOOM_PADRAO } from '../../../shared/ajustes'
import type { ModeloId } from '../../../shared/modelos'
import type { Ajustes, DiagnosticoDaMaquina, ThemePreference } from '../../../shared/registros/aplicacao'
import { LinhaDeChave } from '../../base/controles/Campos'
import { mudarTema, useTema } from '../tema'
import { mudarAjustes } from './ajustes'
import { Escolha, type Opcao, Secao, TextoLongo } from './linhas'
import { MemoriaDosSites } from './MemoriaDosSites'

type Props = { ajustes: Ajustes }

/**
 * Everything is drawn before the machine has answered. Until then, or if it can't be read, the
 * list of browsers is empty, which disables that choice, and abreCom is undefined, which leaves
 * out the switch for starting with the system.
 */
export function AbaGeral({ ajustes }: Props) {
  const [maquina, setMaquina] = useState<DiagnosticoDaMaquina | null>(null)
  useEffect(() => {
    // If this machine can't be read, what depends on it isn't offered.
    mivo.diagnostico.estado().then(setMaquina, () => undefined)
  }, [])
  return (
    <>
      <OClaude ajustes={ajustes} />
      <ATela ajustes={ajustes} instalados={maquina?.navegadores ?? []} />
      <EnquantoTrabalha ajustes={ajustes} abreCom={maquina?.abreCom} />
      <MemoriaDosSites ligada={ajustes.memoriaCompartilhada} />
    </>
  )
}

/**
 * Goes in as the placeholder of the permanent instructions: an example to look at, which isn't
 * part of the value that gets saved.
 */
const EXEMPLO = `nunca use travessão
escreva sempre em português do Brasil
não me dê três alternativas — escolha uma e diga por quê
antes de mexer em código, me mostre o plano`

/**
 * The empty value is a real choice, not a missing one: it is saved as modeloPadrao and stands for
 * the app's own default. The other values are model ids and must match ModeloId exactly.
 */
const MODELOS: readonly Opcao<ModeloId | ''>[] = [
  { valor: '', nome: 'Sonnet 5 — o padrão do app' },
  { valor: 'claude-opus-5', nome: 'Opus 5 — tarefa longa. mais caro' },
  { valor: 'claude-haiku-4-5-20251001', nome: 'Haiku 4.5 — rápido e barato' },
]

function OClaude({ ajustes }: Props) {
  // These are the saved values, so the character count in the footer follows the last save and not
  // the typing. It counts UTF-16 units, in which many emoji take two or more.
  const { instrucoesPermanentes, instrucaoContexto, modeloPadrao } = ajustes
  return (
    <Secao titulo="O Claude" nota="o que ele lê antes de responder, em toda conversa e em todo site.">
      <TextoLongo
        titulo="instruções permanentes para o Claude"
        nota={
          <>
            o que ele tem que seguir em <strong>toda conversa e todo site</strong>, sem você precisar repetir.
            é o mesmo lugar que o claude.ai chama de instruções personalizadas.
          </>
        }
        valor={instrucoesPermanentes}
        max={MAX_INSTRUCOES}
        linhas={6}
        placeholder={EXEMPLO}
        rodape={
          instrucoesPermanentes
            ? `${instrucoesPermanentes.length} de ${MAX_INSTRUCOES} caracteres · entra em todo turno, então texto curto sai mais barato. apagar tudo remove.`
            : 'vazio: nada é acrescentado e o custo é zero.'
        }
        ressalva="o que o app bloqueia em código continua bloqueado: escrever fora da pasta do projeto, rodar comando sem confirmação, tratar página da web como ordem."
        onGravar={texto =>
          mudarAjustes(
            { instrucoesPermanentes: texto },
            texto.trim()
              ? 'instruções permanentes salvas — valem já na próxima mensagem, em todo site'
              : 'instruções permanentes removidas — o Claude volta ao padrão',
          )
        }
      />
      <TextoLongo
        titulo="a instrução da primeira mensagem"
        nota={
          <>
            aparece na tela vazia de todo projeto que ainda não tem memória. o que a pessoa escrever ali vira
            o <code>CLAUDE.md</code> daquele site.
          </>
        }
        valor={instrucaoContexto}
        max={MAX_INSTRUCAO_CONTEXTO}
        linhas={7}
        rodape="apagar tudo devolve o texto padrão — é o desfazer de ter editado."
        onGravar={texto => mudarAjustes({ instrucaoContexto: texto }, 'instrução salva')}
      />
      <Escolha
        titulo="modelo com que um site novo nasce"
        nota="cada site continua podendo escolher o dele. isto só decide o começo, para você não repetir a escolha a cada cliente."
        opcoes={MODELOS}
        valor={modeloPadrao}
        onEscolher={escolhido => mudarAjustes({ modeloPadrao: escolhido }, 'modelo padrão salvo')}
      />
    </Secao>
  )
}

/**
 * 'system' is a preference and not a colour, so the value chosen here must be compared with
 * preference from useTema, as ATela does.
 */
const TEMAS: readonly Opcao<ThemePreference>[] = [
  { valor: 'system', nome: 'seguir o sistema' },
  { valor: 'dark', nome: 'escuro' },
  { valor: 'light', nome: 'claro' },
]

/**
 * The empty key has to be here because ATela puts '' in front of the installed browsers and looks
 * up its name like the others. A browser added to Navegador won't compile until it is named.
 */
const NOMES_DE_NAVEGADOR: Record<Navegador, string> = {
  '': 'o padrão do sistema',
  chrome: 'Google Chrome',
  edge: 'Microsoft Edge',
  firefox: 'Firefox',
  brave: 'Brave',
}

/**
 * Percentages. ATela adds the current zoom, drops a duplicate through the Set and sorts by number:
 * a zoom of 120 lands between 110 and 125, while 110 adds nothing. The sort needs its comparison
 * function, because by default numbers are ordered as text and 110 would come before 80.
 */
const ZOOMS = [80, 90, ZOOM_PADRAO, 110, 125, 150]

/**
 * The listener is set before the change is sent, so that the resize which the new zoom brings
 * about can't be missed. It removes itself after the first one.
 */
function mudarZoom(zoom: number): void {
  // The focused control is remembered now, because the focus may be elsewhere when the resize
  // comes. With 'nearest' the page scrolls only if the control is out of view.
  const lista = document.activeElement
  // After a change of size everything stands further up or down, also this list, from which the person may go on choosing.
  window.addEventListener('resize', () => lista?.scrollIntoView({ block: 'nearest' }), { once: true })
  void mudarAjustes({ zoom })
}

function ATela({ ajustes, instalados }: Props & { instalados: readonly Navegador[] }) {
  // The theme doesn't come from ajustes: it is read from useTema and changed with mudarTema, so
  // this choice and the rest of the interface follow the same source.
  const { preference } = useTema()
  // With the keyboard's shortcuts a size between the offered ones can be reached, which is then listed too.
  const zooms = [...new Set([...ZOOMS, ajustes.zoom])].sort((a, b) => a - b)
  // The system's default always heads the list of browsers: ['chrome', 'edge'] gives three
  // options. With no browser found it is the only one, so the choice is disabled and its note says
  // why.
  return (
    <Secao titulo="A tela" nota="como o Mivo se mostra nesta máquina.">
      <Escolha
        titulo="tema"
        nota="o Mivo já sabia seguir o tema do sistema; o botão do rodapé só alcançava dois dos três."
        opcoes={TEMAS}
        valor={preference}
        onEscolher={mudarTema}
      />
      <Escolha
        titulo="abrir links em"
        nota={
          instalados.length
            ? 'vale para "ver o site", o preview no navegador e os links do chat.'
            : 'nenhum outro navegador encontrado nesta máquina.'
        }
        opcoes={(['', ...instalados] as const).map(valor => ({ valor, nome: NOMES_DE_NAVEGADOR[valor] }))}
        valor={ajustes.navegador}
        disabled={!instalados.length}
        onEscolher={navegador => mudarAjustes({ navegador }, 'navegador salvo')}
      />
      <Escolha
        titulo="zoom da interface"
        nota="atalho: Ctrl + e Ctrl −. Ctrl 0 volta para 100%."
        opcoes={zooms.map(valor => ({ valor, nome: `${valor}%` }))}
        valor={ajustes.zoom}
        onEscolher={mudarZoom}
      />
    </Secao>
  )
}

/**
 * Each entry becomes one switch, and its chave must name a setting that is true or false. With 'as
 * const' the keys keep their exact names as types; as plain strings they couldn't be used to index
 * ajustes.
 */
const CHAVES = [
  {
    chave: 'avisarFimDoTurno',
    titulo: 'avisar quando um turno terminar',
    nota: 'só quando a janela do Mivo não está na frente. era o comportamento de sempre, sem interruptor: quem deixava o app trabalhando levava um som a cada turno e só o Windows podia calar.',
  },
  {
    chave: 'mostrarCusto',
    titulo: 'mostrar o gasto em dólar na barra do chat',
    nota: 'desligue para trabalhar com o cliente olhando a tela. some só o valor em dinheiro — a contagem de tokens e o círculo de contexto ficam, e o consumo continua inteiro aqui na aba Uso.',
  },
  {
    chave: 'sessaoAberta',
    titulo: 'abrir o painel "Sessão atual" por padrão',
    nota: 'o quanto já foi gasto da janela de 5 horas e da semana. fechado, fica só o título e a seta — e a escolha vale para todos os sites, porque a janela é da conta e não do projeto.',
  },
] as const

/**
 * The same chave reads the setting and names the one to be saved, so a row can't show one setting
 * and change another. Starting with the system stands apart from the list because its title needs
 * abreCom, and without that name the row isn't offered.
 */
const EnquantoTrabalha = ({ ajustes, abreCom }: Props & { abreCom: string | null | undefined }) => (
  <Secao titulo="Enquanto você trabalha" nota="o que o app faz sozinho, e quando.">
    {CHAVES.map(({ chave, titulo, nota }) => (
      <LinhaDeChave
        key={chave}
        titulo={titulo}
        nota={nota}
        ligada={ajustes[chave]}
        onMudar={ligada => mudarAjustes({ [chave]: ligada })}
      />
    ))}
    {abreCom && (
      <LinhaDeChave
        titulo={`abrir junto com o ${abreCom}`}
        nota="desligado por padrão de propósito: o Mivo consome a janela de um plano pago, e um app assim não se abre sozinho sem alguém ter pedido."
        ligada={ajustes.abrirComOSistema}
        onMudar={abrirComOSistema => mudarAjustes({ abrirComOSistema })}
      />
    )}
  </Secao>
)
