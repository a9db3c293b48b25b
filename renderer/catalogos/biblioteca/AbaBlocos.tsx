/*
 * Keeps sections of a site as blocks and puts kept blocks into the open site. AbaBlocos holds both
 * lists, the saved blocks and the sections of this page, and its ler is the one way they are
 * refreshed: on opening, after a deletion and after SalvarSecao has tried to save. Inserting
 * changes neither list, but may hand a prompt to the chat.
 */
import { type FormEvent, useEffect, useEffectEvent, useId, useState } from 'react'
import type { Resposta } from '../../../shared/contrato'
import type { BlocoSalvo } from '../../../shared/registros/biblioteca'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Campo, Selecao } from '../../base/controles/Campos'
import { semPerderFoco } from '../../base/controles/foco'
import { Selo } from '../../base/controles/Sinais'
import { MiniaturaBloco } from '../pecas/Miniatura'
import { avisarFim } from './avisarFim'
import { SecaoLoja } from './SecaoLoja'

type Secoes = Resposta<'EDITOR_SECOES'>

/** Sections of any site, kept to be put into another. */
export function AbaBlocos({ projectId, onPrompt }: { projectId: string; onPrompt: (texto: string) => void }) {
  // Both lists are set together, so a drawing never mixes an old one with a new one. Null means
  // that no reading has succeeded yet, and nothing is drawn.
  const [lidos, setLidos] = useState<{ blocos: BlocoSalvo[]; secoes: Secoes } | null>(null)

  async function ler() {
    try {
      const [blocos, secoes] = await Promise.all([mivo.biblioteca.blocos(), mivo.editor.secoes(projectId)])
      // A reading after a deletion can take away the very card whose button was pressed, hence the
      // change is made inside semPerderFoco.
      semPerderFoco(() => setLidos({ blocos, secoes }))
    } catch {
      // The lists already shown stay, since setLidos is reached only when both requests succeed.
      avisar('não deu para ler os blocos salvos', 'erro')
    }
  }
  // An effect event may be called from an effect without being one of its dependencies. The empty
  // list below thus stays right, although ler is a new function at every drawing.
  const aoAbrir = useEffectEvent(ler)
  useEffect(() => void aoAbrir(), [])
  if (!lidos) return null

  async function inserir({ id }: BlocoSalvo) {
    // The promise is kept because it is awaited twice: by avisarFim for the notice, and below for
    // the prompt. The second wait can't throw, as avisarFim answers true only after the promise
    // has been fulfilled with ok.
    const pedido = mivo.biblioteca.inserirBloco(projectId, id)
    if (!(await avisarFim(pedido, 'bloco inserido no fim da página inicial'))) return
    const posto = await pedido
    if (posto.ok && posto.prompt) onPrompt(posto.prompt)
  }

  async function excluir({ id, nome }: BlocoSalvo) {
    // The failure is turned into a notice, so the reading below runs either way and the list shows
    // what is really stored.
    await mivo.biblioteca.removerBloco(id).catch(() => avisar(`não deu para excluir "${nome}"`, 'erro'))
    await ler()
  }

  const { blocos, secoes } = lidos
  return (
    <>
      <SecaoLoja
        titulo="blocos salvos"
        quantos={blocos.length}
        vazio="nenhum bloco salvo ainda. salve uma seção deste site abaixo e ela passa a valer em todos os projetos."
      >
        {blocos.map(bloco => (
          <CartaoDoSalvo
            key={bloco.id}
            bloco={bloco}
            onInserir={() => inserir(bloco)}
            onExcluir={() => excluir(bloco)}
          />
        ))}
      </SecaoLoja>
      {secoes.length > 0 && <SalvarSecao projectId={projectId} secoes={secoes} onSalvo={ler} />}
    </>
  )
}

type PropsDoSalvo = { bloco: BlocoSalvo; onInserir: () => void; onExcluir: () => void }

function CartaoDoSalvo({ bloco: { nome, origem, html }, onInserir, onExcluir }: PropsDoSalvo) {
  // Given to both text buttons through sobre, to tie 'inserir' and 'excluir' to the name of this
  // block.
  const id = useId()
  return (
    <li className="biblioteca-cartao" tabIndex={-1}>
      {/* For the pointer. Whoever uses the keyboard or listens has the link below. */}
      <button
        type="button"
        className="biblioteca-miniatura"
        tabIndex={-1}
        aria-hidden="true"
        onClick={onInserir}
      >
        <MiniaturaBloco html={html} />
        <span>inserir na página</span>
      </button>
      <strong id={id}>{nome}</strong>
      <span className="biblioteca-selos">
        <Selo>{origem}</Selo>
      </span>
      <span className="fila biblioteca-botoes">
        <Botao tom="elo" sobre={id} onClick={onInserir}>
          inserir
        </Botao>
        <Botao tom="elo" sobre={id} dica="sai da biblioteca. nos sites, nada muda" onClick={onExcluir}>
          excluir
        </Botao>
      </span>
    </li>
  )
}

type PropsDeSalvar = { projectId: string; secoes: Secoes; onSalvo: () => Promise<void> }

/**
 * Needs at least one section, which AbaBlocos ensures by drawing it only when secoes isn't empty.
 */
function SalvarSecao({ projectId, secoes, onSalvo }: PropsDeSalvar) {
  const [indice, setIndice] = useState(0)
  const [nome, setNome] = useState('')
  const [salvando, setSalvando] = useState(false)
  // After a new reading the chosen indice may be gone, and the first section takes its place. The
  // menu shows escolhida rather than indice, so what is seen is what gets saved.
  const escolhida = secoes.find(secao => secao.indice === indice) ?? secoes[0]!

  /** Looks at the page again first: the agent may have put another section there since the list was shown. */
  async function guardar(): Promise<Resultado> {
    // Here indice serves as the position in the fresh list. Say 'Preços' was chosen at 2 and a
    // section was put above it: position 2 now has another rotulo, and the save is refused. On a
    // page that became too short, the missing entry gives undefined and is refused too.
    const agora = await mivo.editor.secoes(projectId)
    if (agora[escolhida.indice]?.rotulo !== escolhida.rotulo)
      return recusa('a página mudou — escolha a seção de novo')
    return mivo.biblioteca.salvarBloco(projectId, nome.trim(), escolhida.indice)
  }

  async function salvar(evento: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    evento.preventDefault()
    setSalvando(true)
    const salvo = await avisarFim(guardar(), 'bloco salvo na biblioteca')
    // The name is cleared only after a success, so that a refused save can be tried again without
    // typing it once more.
    semPerderFoco(() => {
      setSalvando(false)
      if (salvo) setNome('')
    })
    // Also runs after a refusal: when the page has changed, the person needs the new sections to
    // choose from.
    await onSalvo()
  }

  return (
    <form className="painel-secao" tabIndex={-1} onSubmit={salvar}>
      <h3 className="legenda">SALVAR SEÇÃO DESTE SITE</h3>
      <Selecao
        aria-label="seção"
        value={escolhida.indice}
        onChange={({ target }) => setIndice(Number(target.value))}
      >
        {secoes.map(({ indice, rotulo }) => (
          <option key={indice} value={indice}>
            {rotulo}
          </option>
        ))}
      </Selecao>
      <Campo
        aria-label="nome do componente"
        placeholder="nome do componente"
        maxLength={60}
        value={nome}
        onChange={({ target }) => setNome(target.value)}
      />
      <Botao type="submit" disabled={!nome.trim()} ocupado={salvando}>
        salvar como componente
      </Botao>
    </form>
  )
}
