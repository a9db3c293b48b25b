/*
 * Shows how much of the month's free requests is used, or leads the person to a key when there is
 * none. `estado.temChave` alone decides between the two views. Neither view changes that state
 * itself: after a key is stored or forgotten, onConfigurar has the parent read everything again,
 * and the new state swaps the view. Both use the same form, which tests a key before it reports
 * success.
 */
import { type FormEvent, type ReactNode, useState } from 'react'
import type { EstadoDoScrapper } from '../../../shared/registros/scrapper'
import { SEGREDO } from '../../../shared/segredos'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { semPerderFoco } from '../../base/controles/foco'
import { Andamento } from '../../base/controles/Sinais'
import './cota.css'

/** With fewer requests left than this, the person is warned. */
const POUCAS = 100
/** How many letters a key may have. */
const TAMANHO = { min: 10, max: 200 }

type Props = { estado: EstadoDoScrapper; onConfigurar: () => void }

/** The month's allowance of Google's service, or what is needed before there is one. */
export const Cota = ({ estado, onConfigurar }: Props) => (
  <section className="cota" tabIndex={-1} aria-label="cota do Google">
    {estado.temChave ? (
      <Medidor estado={estado} onConfigurar={onConfigurar} />
    ) : (
      <SemChave estado={estado} onConfigurar={onConfigurar} />
    )}
  </section>
)

/**
 * The view with a key. The form for another key opens below the meter, and the present one stays
 * in force in the meantime.
 */
function Medidor({ estado, onConfigurar }: Props) {
  const { cota, chaveHint, temIa } = estado
  const { usadas, limite } = cota
  const [trocando, setTrocando] = useState(false)
  // Of 1,000 with 900 used, 100 are left and the bar stays calm; the 901st leaves 99 and turns it
  // to the colour of an error.
  const restam = limite - usadas
  const poucas = restam < POUCAS
  // The divisor is at least 1, so a limit of 0 can't lead to a division by zero. The warning also
  // needs temIa, because it recommends the local mode, which doesn't work without Claude.
  return (
    <>
      <p className="cota-linha">
        cota do Google · {usadas} de {limite} usadas neste mês
        <span className="cota-chave">
          <span className="mono" data-dica="a chave fica no cofre do sistema">
            {chaveHint}
          </span>
          <Botao tom="elo" aria-expanded={trocando} onClick={() => setTrocando(!trocando)}>
            trocar a chave
          </Botao>
          <Botao tom="elo" onClick={() => esquecer(onConfigurar)}>
            esquecer
          </Botao>
        </span>
      </p>
      <Andamento
        nome="cota do Google"
        pct={(100 * usadas) / Math.max(1, limite)}
        tom={poucas ? 'erro' : 'livre'}
      />
      {poucas && temIa && (
        <p className="texto-erro">
          restam {restam} requisições grátis neste mês — o modo local continua funcionando, e gasta token em
          vez de cota.
        </p>
      )}
      {trocando && (
        <EntradaDaChave
          onGuardada={() => {
            // Closed here by hand: there is a key before and after, so this view stays and nothing
            // else would take the form away. semPerderFoco is there because the field that had the
            // focus disappears with it.
            semPerderFoco(() => setTrocando(false))
            onConfigurar()
          }}
        />
      )}
    </>
  )
}

/**
 * Handles its own failure, so the click that starts it needn't wait for it or catch anything.
 */
async function esquecer(onConfigurar: () => void) {
  try {
    await mivo.secrets.clear(SEGREDO.google)
    avisar('chave esquecida')
  } catch {
    avisar('não deu para esquecer a chave', 'erro')
  }
  // After success and failure alike, so that the screen shows what is really stored and not what
  // was hoped for.
  onConfigurar()
}

/**
 * The view without a key. Steps and form appear together on the first click. Nothing closes them
 * after saving: once the state is read again with temChave true, Cota puts the meter in place of
 * this whole view.
 */
function SemChave({ estado, onConfigurar }: Props) {
  const [abrindo, setAbrindo] = useState(false)
  return (
    <div className="cota-entrada">
      <div>
        <h2>o Google Maps precisa de uma chave sua</h2>
        <p>
          é a API Places (New), no Google Cloud. são <strong>1.000 buscas grátis por mês</strong> — cada uma
          traz até 20 empresas. acima disso o Google cobra, então vale limitar as requisições por dia no
          painel dele. o <strong>modo local</strong> não precisa de chave nenhuma: ele lê o mesmo mapa com a
          sua conta do Claude.
        </p>
        {abrindo && <Passos {...estado} />}
      </div>
      {abrindo ? (
        <EntradaDaChave onGuardada={onConfigurar} />
      ) : (
        <Botao tom="principal" tamanho="medio" onClick={() => setAbrindo(true)}>
          colar a chave
        </Botao>
      )}
    </div>
  )
}

/** The steps from nothing to a key. */
function Passos({ googleCloud }: EstadoDoScrapper) {
  // Joins base and page with a slash, so `pagina` is written without one in front:
  // "apis/credentials" becomes the base, "/" and that path.
  const elo = (pagina: string, texto: ReactNode) => (
    <a href={`${googleCloud}/${pagina}`} target="_blank" rel="noreferrer">
      {texto}
    </a>
  )
  return (
    <ol>
      <li>
        entre no {elo('projectcreate', 'Google Cloud')} com a sua conta do Google e crie um projeto. o Google
        pede um cartão, também de quem fica só nas buscas grátis.
      </li>
      <li>ative a {elo('apis/library/places.googleapis.com', 'Places API (New)')} nesse projeto.</li>
      <li>em {elo('apis/credentials', 'credenciais')}, crie uma chave de API, copie e cole aqui.</li>
    </ol>
  )
}

/**
 * The typed key is held only in this component's state and goes with it when the form is closed.
 * Whoever uses the form decides in onGuardada what happens next; a refused key never gets that
 * far, and stays in the field to be corrected.
 */
function EntradaDaChave({ onGuardada }: { onGuardada: () => void }) {
  const [chave, setChave] = useState('')
  // null is the resting state: nothing tried yet, the text edited since, or the last key accepted.
  const [estado, setEstado] = useState<'testando' | 'recusada' | null>(null)

  async function salvar(evento: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    evento.preventDefault()
    setEstado('testando')
    // Spaces caught in copying are cut off. A call that fails is turned into a refusal with no
    // reason, so both go the same way below and the empty reason gives the general message. `as
    // const` keeps `ok` the literal false rather than any boolean.
    const prova = await mivo.scrapper.chave(chave.trim()).catch(() => ({ ok: false, motivo: '' }) as const)
    setEstado(prova.ok ? null : 'recusada')
    // Leaves before onGuardada, so a refused key neither closes the form nor has the state read
    // again.
    if (!prova.ok) return avisar(prova.motivo || 'a chave não funcionou', 'erro')
    avisar('chave configurada e testada')
    onGuardada()
  }

  // The least length counts the trimmed text, as that is what gets sent: nine characters and a
  // space keep the button disabled. maxLength counts the spaces too.
  return (
    <form onSubmit={salvar}>
      <Campo
        type="password"
        aria-label="chave da API do Google"
        placeholder="AIza…"
        maxLength={TAMANHO.max}
        autoFocus
        value={chave}
        recusado={estado === 'recusada'}
        onChange={({ target }) => {
          setChave(target.value)
          // The mark of refusal belongs to the text that was tried, so it goes with the first
          // change.
          setEstado(null)
        }}
      />
      <Botao
        type="submit"
        tom="principal"
        tamanho="medio"
        disabled={chave.trim().length < TAMANHO.min}
        ocupado={estado === 'testando' && 'testando…'}
      >
        salvar
      </Botao>
    </form>
  )
}
