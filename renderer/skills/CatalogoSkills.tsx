/*
 * Shows the public catalogue of skills, and lets the person download its index, search it and
 * fetch single skills. `useCatalogo` reads the state and the shelves and follows the download of
 * the index; `useBusca` answers the search field. While there is no index, only the offer to
 * download it is drawn; afterwards search results take the place of the shelves as long as there
 * are any to show. The filter for free licences goes into both the shelves and the search, so
 * changing it reads both again.
 */
import { useCallback, useEffect, useId, useRef, useState } from 'react'
import { dia, formatarEstrelas, formatarNumero, pl } from '../../shared/formatos'
import { recusa } from '../../shared/registros/resultado'
import type {
  EstadoDoCatalogo,
  PrateleiraDeSkills,
  ProgressoDoCatalogo,
  SkillDoCatalogo,
} from '../../shared/registros/skills'
import { avisar } from '../avisos/avisos'
import { Logo } from '../catalogo/Logo'
import { Botao } from '../controles/Botao'
import { Busca, Opcao } from '../controles/Campos'
import { semPerderFoco } from '../controles/foco'
import { Andamento, Selo } from '../controles/Sinais'
import './skills.css'

/**
 * The search is sent only after this long without a change: "seo" typed with gaps of 100 ms makes
 * one request, not three.
 */
const ESPERA_DA_BUSCA_MS = 220
/**
 * Shown from the press of the button until the first real progress arrives.
 */
const COMECO: ProgressoDoCatalogo = { fase: 'resumo', feitos: 0, total: 0, indexadas: 0 }

type Props = {
  /** Settles when the skill has come, or won't. */
  onBaixar: (skill: SkillDoCatalogo) => Promise<void>
}

/** What others have published: by subject, or found by a word. */
export function CatalogoSkills({ onBaixar }: Props) {
  const [soLivres, setSoLivres] = useState(true)
  const [busca, setBusca] = useState('')
  const { estado, prateleiras, progresso, sincronizar } = useCatalogo(soLivres)
  // Trimmed here, so that a space typed after "seo" leaves the text equal and starts no new
  // search.
  const achadas = useBusca(busca.trim(), soLivres)
  // A list, since several skills may be on their way at once, each with its own busy button.
  const [baixando, setBaixando] = useState<readonly string[]>([])

  async function baixar(skill: SkillDoCatalogo) {
    setBaixando(ids => [...ids, skill.id])
    // The failure is caught here so that the next line still runs and the card's button is freed.
    await onBaixar(skill).catch(() => avisar('não deu para baixar', 'erro'))
    setBaixando(ids => ids.filter(id => id !== skill.id))
  }

  // Search results and shelves share these cards, so a skill that is being fetched looks busy in
  // both.
  const lista = (itens: readonly SkillDoCatalogo[]) => (
    <ul>
      {itens.map(skill => (
        <CartaoSkill
          key={skill.id}
          skill={skill}
          baixando={baixando.includes(skill.id)}
          onBaixar={() => baixar(skill)}
        />
      ))}
    </ul>
  )

  // `estado` is null only until the first successful read; later reads replace it without coming
  // back to this line.
  if (!estado) return <p className="skills-nota">carregando o catálogo…</p>
  const { temIndice, guardadas, livres, atualizadoEm, precisaAtualizar } = estado
  if (!temIndice)
    return (
      <section className="skills-primeira" tabIndex={-1}>
        <h3 className="titulo">o catálogo ainda não foi baixado</h3>
        <p>
          são mais de 160 mil skills públicas, atualizadas todo dia. o Mivo traz o índice para a máquina uma
          vez — depois a busca é instantânea e funciona sem internet.
        </p>
        {progresso ? (
          <Progresso {...progresso} />
        ) : (
          <Botao tom="principal" tamanho="medio" onClick={sincronizar}>
            baixar o catálogo
          </Botao>
        )}
      </section>
    )
  // The status line stays mounted with nothing in it while no search is shown, because screen
  // readers announce changes to a region that is already there. The button to update gives way to
  // the progress once a download runs.
  return (
    <>
      <div className="skills-busca" tabIndex={-1}>
        <Busca placeholder="buscar skill: design, postgres, seo…" valor={busca} onMudar={setBusca} />
        <Opcao texto="só licença livre" marcada={soLivres} onMudar={setSoLivres} />
        <p className="miudo">
          {formatarNumero(guardadas)} skills · {formatarNumero(livres)} livres
          {atualizadoEm && ` · registro de ${dia(atualizadoEm) || '—'}`}{' '}
          {precisaAtualizar && !progresso && (
            <Botao tom="elo" onClick={sincronizar}>
              atualizar
            </Botao>
          )}
        </p>
        {progresso && <Progresso {...progresso} />}
      </div>
      <p role="status" className="so-leitor">
        {achadas && pl(achadas.total, 'resultado', 'resultados')}
      </p>
      {achadas ? (
        <section className="skills-prateleira">
          <h3 className="legenda">{formatarNumero(achadas.total)} RESULTADOS</h3>
          {achadas.itens.length ? (
            lista(achadas.itens)
          ) : (
            <p className="skills-nota">nada com esse termo. tente uma palavra mais curta.</p>
          )}
        </section>
      ) : (
        prateleiras.map(({ id, nome, nota, itens }) => (
          <section key={id} className="skills-prateleira">
            <div className="skills-titulo">
              <h3>{nome}</h3>
              <p className="miudo">{nota}</p>
            </div>
            {lista(itens)}
          </section>
        ))
      )}
    </>
  )
}

/**
 * Holds what is known of the index. A download doesn't hand over its result: it raises
 * `downloads`, and the effect then reads state and shelves anew.
 */
function useCatalogo(soLivres: boolean) {
  const [estado, setEstado] = useState<EstadoDoCatalogo | null>(null)
  const [prateleiras, setPrateleiras] = useState<PrateleiraDeSkills[]>([])
  const [progresso, setProgresso] = useState<ProgressoDoCatalogo | null>(null)
  /** Each one may have changed everything. */
  const [downloads, setDownloads] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: read again after a download
  useEffect(() => {
    let atual = true
    // Answers to an earlier filter or download are dropped, or a slow one could overwrite the
    // newer.
    const seAtual = (mudar: () => void) => atual && semPerderFoco(mudar)
    // A failed read leaves the shelves that were there.
    mivo.catalogo.prateleiras(soLivres).then(
      lidas => seAtual(() => setPrateleiras(lidas)),
      () => {},
    )
    mivo.catalogo
      .estado()
      .then(
        lido => seAtual(() => setEstado(lido)),
        () => {},
      )
      // Until then the button that began the download would be there again.
      .finally(() => seAtual(() => setProgresso(null)))
    return () => {
      atual = false
    }
  }, [soLivres, downloads])

  // True while this screen itself awaits a download. It's a ref because the progress listener must
  // see the new value at once, without a render.
  const esperando = useRef(false)
  // It uses only setters and the ref, so it can stay the same function, and the listener below
  // isn't subscribed again on each render.
  const sincronizar = useCallback(async () => {
    esperando.current = true
    semPerderFoco(() => setProgresso(COMECO))
    // A rejected call becomes an ordinary refusal, so both kinds of failure reach the person in
    // the next line.
    const feito = await mivo.catalogo.sincronizar().catch(() => recusa('não deu para guardar o catálogo'))
    if (!feito.ok) avisar(feito.motivo, 'erro')
    esperando.current = false
    // Raised after a failure too: the new read is what takes the progress away.
    setDownloads(quantos => quantos + 1)
  }, [])

  useEffect(
    () =>
      mivo.catalogo.onProgresso(novo => {
        // One that began before this screen was opened: who asks for it again is told when it ends, unless it has just ended.
        if (!esperando.current) {
          // Nobody here awaits that download, so its end has to start the new read itself.
          if (novo.fase === 'pronto') setDownloads(quantos => quantos + 1)
          // With 40 of 40 fragments done it is about to end, and asking now could start another;
          // at 10 of 40 there is still something to join. A total of 0 means the count isn't known
          // yet, so that is joined as well.
          if (
            novo.fase === 'pronto' ||
            (novo.total && novo.fase === 'fragmentos' && novo.feitos === novo.total)
          )
            return
          // Not awaited, since it settles only when the download ends and this event's figures are
          // to be shown now. It sets `esperando` at once, so the events that follow skip this
          // branch.
          void sincronizar()
        }
        setProgresso(novo)
      }),
    [sincronizar],
  )
  return { estado, prateleiras, progresso, sincronizar }
}

/** Null as long as nothing is searched for. What shows stays until the next answer. */
function useBusca(texto: string, soLivres: boolean) {
  const [achadas, setAchadas] = useState<{ itens: SkillDoCatalogo[]; total: number } | null>(null)
  useEffect(() => {
    // An emptied field brings the shelves back at once, without the wait.
    if (!texto) return setAchadas(null)
    let atual = true
    const espera = setTimeout(() => {
      mivo.catalogo.skills({ texto, soLivres }).then(
        lidas => atual && setAchadas(lidas),
        () => {},
      )
    }, ESPERA_DA_BUSCA_MS)
    // Clearing the timer stops a search not yet sent; `atual` drops the answer of one already on
    // its way.
    return () => {
      atual = false
      clearTimeout(espera)
    }
  }, [texto, soLivres])
  return achadas
}

type PropsDoCartao = { skill: SkillDoCatalogo; baixando: boolean; onBaixar: () => void }

function CartaoSkill({ skill, baixando, onBaixar }: PropsDoCartao) {
  // Many cards stand in one list, so each needs an id of its own to tie its button to its name.
  const id = useId()
  const { nome, categoria, descricao, autor, estrelas, livre, licenca } = skill
  return (
    <li className="skills-publica">
      <Logo url={skill.logoUrl} mono={skill.monograma} />
      <h4>
        <span id={id}>{nome}</span>
        <Selo>{categoria}</Selo>
      </h4>
      <p className="skills-descricao">{descricao}</p>
      <div className="skills-pe">
        <span className="miudo">{autor}</span>
        {estrelas > 0 && <span className="miudo">{formatarEstrelas(estrelas)}</span>}
        <Selo tom={livre ? 'ok' : 'neutro'}>{livre ? 'livre' : licenca}</Selo>
      </div>
      <Botao ocupado={baixando && 'baixando'} sobre={id} onClick={onBaixar}>
        baixar
      </Botao>
    </li>
  )
}

/**
 * Phases missing here get the general text in `Progresso`, except 'fragmentos', which shows its
 * count.
 */
const FASES: Partial<Record<ProgressoDoCatalogo['fase'], string>> = {
  gravando: 'guardando na máquina',
  pronto: 'pronto',
}

function Progresso({ fase, feitos, total, indexadas }: ProgressoDoCatalogo) {
  const contagem = `${feitos} de ${total} · ${formatarNumero(indexadas)} skills`
  // 12 of 48 gives 25; a total of 0 gives 0 instead of a division by zero.
  return (
    <div className="skills-progresso">
      <Andamento nome="catálogo" pct={total ? Math.round((100 * feitos) / total) : 0} />
      <p className="miudo">{fase === 'fragmentos' ? contagem : (FASES[fase] ?? 'falando com o registro')}</p>
    </div>
  )
}
