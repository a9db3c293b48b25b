/*
 * Lists the brand kits and lets the person add, delete or use one. Using a kit fetches its prompt
 * and passes it to the chat through onPrompt. FormKit gathers a new kit and hands it to salvar,
 * which stores it, closes the form and reads the list again. Each request turns its failure into a
 * notice, so none of these handlers rejects because of one.
 */
import { useEffect, useEffectEvent, useId, useState } from 'react'
import type { BrandKit } from '../../../shared/registros/biblioteca'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { semPerderFoco } from '../../base/controles/foco'
import { FormKit, NOVO, type Rascunho } from './FormKit'

/** How clients look: what the agent has to keep to in their sites. */
export function AbaKits({ onPrompt }: { onPrompt: (texto: string) => void }) {
  // Null until the first reading succeeds, which keeps the invitation for people without kits from
  // showing while the list is still unknown.
  const [kits, setKits] = useState<BrandKit[] | null>(null)
  const [criando, setCriando] = useState(false)
  /** What the form for the next kit begins with: a person's clients often look alike. */
  const [inicial, setInicial] = useState(NOVO)

  async function ler() {
    // A failure becomes null, which differs from an empty list: null leaves the kits on screen as
    // they are, an empty list replaces them.
    const lidos = await mivo.biblioteca.kits().catch(() => null)
    if (lidos) semPerderFoco(() => setKits(lidos))
    else avisar('não deu para ler os brand kits', 'erro')
  }
  // Lets the effect run once, on opening, without naming ler as a dependency.
  const aoAbrir = useEffectEvent(ler)
  useEffect(() => void aoAbrir(), [])
  if (!kits) return null

  async function usar({ id }: BrandKit) {
    // A failed request is given the shape of an empty prompt, so one check covers both and nothing
    // empty reaches the chat.
    const { prompt } = await mivo.biblioteca.aplicarKit(id).catch(() => ({ prompt: '' }))
    if (!prompt) return avisar('não deu para ler este brand kit', 'erro')
    onPrompt(prompt)
    avisar('identidade levada para o chat')
  }

  async function excluir({ id, cliente }: BrandKit) {
    await mivo.biblioteca
      .removerKit(id)
      .catch(() => avisar(`não deu para excluir o brand kit de ${cliente}`, 'erro'))
    // Read again even when the deletion failed, so the list follows the store and not the click.
    await ler()
  }

  async function salvar(kit: BrandKit, escrito: Rascunho) {
    try {
      await mivo.biblioteca.salvarKit(kit)
    } catch {
      // Leaves before the form is closed, so what was typed is still there for another try. As the
      // error ends here, FormKit goes on and frees its button.
      return avisar('não deu para salvar o brand kit. tente de novo', 'erro')
    }
    semPerderFoco(() => {
      setCriando(false)
      // Takes escrito and not kit, so a font left empty begins empty again instead of as the
      // fallback that was stored. Colours, fonts and tone carry over and only the client is
      // cleared. FormKit reads this when it is mounted, which happens anew each time the form
      // opens.
      setInicial({ ...escrito, cliente: '' })
    })
    await ler()
  }

  return (
    <>
      {kits.length > 0 && (
        <ul className="painel-faixa biblioteca-kits" tabIndex={-1}>
          {kits.map(kit => (
            <Kit key={kit.id} kit={kit} onUsar={() => usar(kit)} onExcluir={() => excluir(kit)} />
          ))}
        </ul>
      )}
      <div className="painel-secao" tabIndex={-1}>
        {!kits.length && (
          <p className="miudo">
            guarde as cores, as fontes e o tom de voz de um cliente. um clique leva tudo para o chat, e o
            agente segue à risca.
          </p>
        )}
        <Botao aria-expanded={criando} onClick={() => setCriando(!criando)}>
          {criando ? 'cancelar' : 'novo brand kit'}
        </Botao>
        {criando && <FormKit inicial={inicial} kits={kits} onSalvar={salvar} />}
      </div>
    </>
  )
}

type PropsDoKit = { kit: BrandKit; onUsar: () => void; onExcluir: () => void }

function Kit({ kit: { cliente, cores, fonteTitulo, fonteTexto, tom }, onUsar, onExcluir }: PropsDoKit) {
  // Ties both buttons to the client's name, as every kit has buttons with the same words.
  const id = useId()
  return (
    <li className="painel-faixa biblioteca-kit" tabIndex={-1}>
      <h3 id={id}>{cliente}</h3>
      <ul className="biblioteca-cores" aria-label="cores">
        {cores.map((cor, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a colour may be there twice, and none moves
          <li key={i} aria-label={cor} data-dica={cor} style={{ backgroundColor: cor }} />
        ))}
      </ul>
      <p className="miudo">
        {fonteTitulo} · {fonteTexto}
      </p>
      {tom && <p className="miudo">{tom}</p>}
      <div className="fila biblioteca-botoes">
        <Botao sobre={id} onClick={onUsar}>
          usar neste site
        </Botao>
        <Botao tom="quieto" sobre={id} onClick={onExcluir}>
          excluir
        </Botao>
      </div>
    </li>
  )
}
