import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { dia, formatarEstrelas, formatarNumero } from '../../shared/formatos'
import type {
  EstadoDoCatalogo,
  PrateleiraDeSkills,
  ProgressoDoCatalogo,
  SkillDoCatalogo,
} from '../../shared/registros/skills'
import { Logo } from '../catalogo/Logo'
import { Botao } from '../controles/Botao'
import { Busca, Opcao } from '../controles/Campos'
import { Andamento, Selo } from '../controles/Sinais'
import './skills.css'

const ESPERA_DA_BUSCA_MS = 220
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
  const achadas = useBusca(busca.trim(), soLivres)
  const [baixando, setBaixando] = useState<string | null>(null)

  async function baixar(skill: SkillDoCatalogo) {
    setBaixando(skill.id)
    await onBaixar(skill).catch(() => {})
    setBaixando(null)
  }

  const lista = (itens: readonly SkillDoCatalogo[]) => (
    <ul>
      {itens.map(skill => (
        <CartaoSkill
          key={skill.id}
          skill={skill}
          baixando={baixando === skill.id}
          onBaixar={() => baixar(skill)}
        />
      ))}
    </ul>
  )

  if (!estado) return <p className="skills-nota">carregando o catálogo…</p>
  const { temIndice, guardadas, livres, atualizadoEm, precisaAtualizar } = estado
  if (!temIndice)
    return (
      <section className="skills-primeira">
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
  return (
    <>
      <div className="skills-busca">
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
      {achadas ? (
        <Prateleira titulo={`${formatarNumero(achadas.total)} RESULTADOS`}>
          {achadas.itens.length ? (
            lista(achadas.itens)
          ) : (
            <p className="skills-nota">nada com esse termo. tente uma palavra mais curta.</p>
          )}
        </Prateleira>
      ) : (
        prateleiras.map(({ id, nome, nota, itens }) => (
          <Prateleira key={id} titulo={nome} nota={nota}>
            {lista(itens)}
          </Prateleira>
        ))
      )}
    </>
  )
}

function useCatalogo(soLivres: boolean) {
  const [estado, setEstado] = useState<EstadoDoCatalogo | null>(null)
  const [prateleiras, setPrateleiras] = useState<PrateleiraDeSkills[]>([])
  const [progresso, setProgresso] = useState<ProgressoDoCatalogo | null>(null)
  const [downloads, setDownloads] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each download may have changed everything
  useEffect(() => {
    let atual = true
    mivo.catalogo.estado().then(
      lido => atual && setEstado(lido),
      () => {},
    )
    mivo.catalogo.prateleiras(soLivres).then(
      lidas => atual && setPrateleiras(lidas),
      () => {},
    )
    return () => {
      atual = false
    }
  }, [soLivres, downloads])

  const esperando = useRef(false)
  const sincronizar = useCallback(async () => {
    esperando.current = true
    setProgresso(COMECO)
    await mivo.catalogo.sincronizar().catch(() => {})
    esperando.current = false
    setProgresso(null)
    setDownloads(quantos => quantos + 1)
  }, [])

  useEffect(
    () =>
      mivo.catalogo.onProgresso(novo => {
        // One that began before this screen was opened: who asks for it again is told when it ends.
        if (!esperando.current) void sincronizar()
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
    if (!texto) return setAchadas(null)
    let atual = true
    const espera = setTimeout(() => {
      mivo.catalogo.skills({ texto, soLivres }).then(
        lidas => atual && setAchadas(lidas),
        () => {},
      )
    }, ESPERA_DA_BUSCA_MS)
    return () => {
      atual = false
      clearTimeout(espera)
    }
  }, [texto, soLivres])
  return achadas
}

const Prateleira = ({ titulo, nota, children }: { titulo: string; nota?: string; children: ReactNode }) => (
  <section className="skills-prateleira">
    <div className="skills-titulo">
      <h3>{titulo}</h3>
      {nota && <p className="miudo">{nota}</p>}
    </div>
    {children}
  </section>
)

type PropsDoCartao = { skill: SkillDoCatalogo; baixando: boolean; onBaixar: () => void }

const CartaoSkill = ({ skill, baixando, onBaixar }: PropsDoCartao) => (
  <li className="skills-publica">
    <Logo url={skill.logoUrl} mono={skill.monograma} />
    <div>
      <h4>
        <span>{skill.nome}</span>
        <Selo>{skill.categoria}</Selo>
      </h4>
      <p className="skills-descricao">{skill.descricao}</p>
      <div className="skills-pe">
        <span className="miudo">{skill.autor}</span>
        {skill.estrelas > 0 && <span className="miudo">{formatarEstrelas(skill.estrelas)}</span>}
        <Selo tom={skill.livre ? 'ok' : 'neutro'}>{skill.livre ? 'livre' : skill.licenca}</Selo>
        <Botao ocupado={baixando && 'baixando'} aria-description={skill.nome} onClick={onBaixar}>
          baixar
        </Botao>
      </div>
    </div>
  </li>
)

const FASES: Partial<Record<ProgressoDoCatalogo['fase'], string>> = {
  gravando: 'guardando na máquina',
  pronto: 'pronto',
}

function Progresso({ fase, feitos, total, indexadas }: ProgressoDoCatalogo) {
  const contagem = `${feitos} de ${total} · ${formatarNumero(indexadas)} skills`
  return (
    <div className="skills-progresso">
      <Andamento nome="catálogo" pct={total ? Math.round((100 * feitos) / total) : 0} />
      <p className="miudo">{fase === 'fragmentos' ? contagem : (FASES[fase] ?? 'falando com o registro')}</p>
    </div>
  )
}
