/*
 * Shows the public catalog as shelves by subject, or as pages of results once there is a search
 * text. The state of the index decides the screen: a loading note, then the offer of a first
 * download, then the catalog itself. Questions are identified by keys built from the filter, the
 * time of the last download, the text and the page, so a change in one of them makes a new
 * question. Downloading a skill is left to the parent, and the shared aCaminho list tells which
 * cards are busy.
 */
import { useEffect, useId, useRef, useState } from 'react'
import { dia, formatarEstrelas, formatarNumero, pl } from '../../../shared/formatos'
import { SKILLS_POR_PAGINA } from '../../../shared/limites'
import type { ProgressoDoCatalogo, SkillDoCatalogo } from '../../../shared/registros/skills'
import { AndamentoDoDownload } from '../../base/catalogo/AndamentoDoDownload'
import { Logo } from '../../base/catalogo/Logo'
import { Paginas } from '../../base/catalogo/Paginas'
import { PrimeiroDownload } from '../../base/catalogo/PrimeiroDownload'
import { usePagina } from '../../base/catalogo/usePagina'
import { comoBusca, useResposta } from '../../base/catalogo/useResposta'
import { Botao } from '../../base/controles/Botao'
import { Busca, Opcao } from '../../base/controles/Campos'
import { Selo } from '../../base/controles/Sinais'
import { useObservavel } from '../../base/observavel'
import { aCaminho } from './daMaquina'
import { doCatalogo, lerEstado, progresso, sincronizar } from './doCatalogo'
import './skills.css'

const ESPERA_DA_BUSCA_MS = 220

type Props = {
  onBaixar: (skill: SkillDoCatalogo) => void
}

/** The public catalog of skills: by subject, or searched by a word. */
export function CatalogoSkills({ onBaixar }: Props) {
  const [soLivres, setSoLivres] = useState(true)
  const [busca, setBusca] = useState('')
  const estado = useObservavel(doCatalogo)
  const download = useObservavel(progresso)
  // The ids of skills on their way. Since the cards take their busy state from here and not from
  // their own, a skill that is on two shelves is busy on both.
  const vindo = useObservavel(aCaminho)
  // Shelves and results are asked for again after each download of the catalog, which may have changed everything.
  const baixadoEm = estado?.baixadoEm
  // The key is null until a download time is known. The search text isn't part of it, as the
  // shelves don't depend on what is typed.
  const prateleiras = useResposta(baixadoEm ? `${soLivres} ${baixadoEm}` : null, () =>
    mivo.catalogo.prateleiras(soLivres),
  )
  const texto = comoBusca(busca)
  // All that the results depend on except the page, which is itself tied to this string. With free
  // ones only, a download time of 5 and the text "seo", it is "true 5 seo", and the key for page 2
  // is "2 true 5 seo".
  const pergunta = `${soLivres} ${baixadoEm} ${texto}`
  const [pagina, virar] = usePagina(pergunta)
  // At page 0 the question may come from typing, so it waits 220 ms; another page comes from a
  // click and is asked for at once. Without a text the key is null, and the shelves take the place
  // of results.
  const achadas = useResposta(
    texto ? `${pagina} ${pergunta}` : null,
    () => mivo.catalogo.skills({ texto, soLivres, pagina }),
    { esperaMs: pagina ? 0 : ESPERA_DA_BUSCA_MS },
  )
  // Given to Paginas as the gallery whose pages are turned; it is set only while results are on
  // the screen.
  const resultados = useRef<HTMLElement>(null)

  useEffect(() => void lerEstado(), [])

  // Shared by the shelves and the results, so a card looks and behaves the same in both.
  const cartao = (skill: SkillDoCatalogo) => (
    <CartaoSkill
      key={skill.id}
      skill={skill}
      baixando={vindo.includes(skill.id)}
      onBaixar={() => onBaixar(skill)}
    />
  )

  // The early returns start here, after the last hook: React needs the same hooks in the same
  // order on every render, so a new one must go above this line.
  if (!estado) return <p className="skills-nota">carregando o catálogo…</p>
  const { temIndice, guardadas, livres, atualizadoEm, precisaAtualizar } = estado
  if (!temIndice)
    return (
      <PrimeiroDownload
        className="painel-faixa skills-primeira"
        titulo={<h3 className="titulo">o catálogo ainda não foi baixado</h3>}
        texto="são mais de 160 mil skills públicas, atualizadas todo dia. o Mivo traz o índice para a máquina uma vez — depois a busca é instantânea e funciona sem internet."
        botao="baixar o catálogo"
        onBaixar={sincronizar}
        andamento={download && <Progresso {...download} />}
      />
    )
  // Results replace the shelves as soon as achadas has a value, even one with no items, which
  // shows the hint to try a shorter word. The update button is offered only when the index needs
  // it and no download is running, as its place is then taken by the progress.
  return (
    <>
      <div className="painel-faixa skills-busca" tabIndex={-1}>
        <Busca placeholder="buscar skill: design, postgres, seo…" valor={busca} onMudar={setBusca} />
        <Opcao texto="só licença livre" marcada={soLivres} onMudar={setSoLivres} />
        <p className="miudo">
          {formatarNumero(guardadas)} skills · {formatarNumero(livres)} livres
          {atualizadoEm && ` · registro de ${dia(atualizadoEm) || '—'}`}{' '}
          {precisaAtualizar && !download && (
            <Botao tom="elo" onClick={sincronizar}>
              atualizar
            </Botao>
          )}
        </p>
        {download && <Progresso {...download} />}
      </div>
      <p role="status" className="so-leitor">
        {achadas && pl(achadas.total, 'resultado', 'resultados')}
      </p>
      {achadas ? (
        <section ref={resultados} className="painel-faixa skills-prateleira">
          <h3 className="legenda">{formatarNumero(achadas.total)} RESULTADOS</h3>
          {achadas.itens.length ? (
            <ul data-cartoes tabIndex={-1}>
              {achadas.itens.map(cartao)}
            </ul>
          ) : (
            <p className="skills-nota">nada com esse termo. tente uma palavra mais curta.</p>
          )}
          <Paginas
            pagina={pagina}
            paginas={Math.ceil(achadas.total / SKILLS_POR_PAGINA)}
            galeria={resultados}
            onVirar={virar}
          />
        </section>
      ) : (
        prateleiras?.map(({ id, nome, nota, itens }) => (
          <section key={id} className="painel-faixa skills-prateleira">
            <div className="skills-titulo">
              <h3>{nome}</h3>
              <p className="miudo">{nota}</p>
            </div>
            <ul>{itens.map(cartao)}</ul>
          </section>
        ))
      )}
    </>
  )
}

type PropsDoCartao = { skill: SkillDoCatalogo; baixando: boolean; onBaixar: () => void }

/**
 * The id is on the name's span, so the button can refer to it through sobre and be told apart from
 * the same button on other cards.
 */
function CartaoSkill({ skill, baixando, onBaixar }: PropsDoCartao) {
  const id = useId()
  const { nome, categoria, descricao, autor, estrelas, livre, licenca } = skill
  return (
    <li className="skills-publica">
      <Logo url={skill.logoUrl} mono={skill.monograma} />
      <h4>
        <span id={id}>{nome}</span>
        <Selo>{categoria}</Selo>
      </h4>
      <p className="recorte skills-descricao">{descricao}</p>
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
 * Partial on purpose: the phase "fragmentos" shows a count instead, and a phase that is missing
 * here falls back to the text about talking to the registry.
 */
const FASES: Partial<Record<ProgressoDoCatalogo['fase'], string>> = {
  gravando: 'guardando na máquina',
  pronto: 'pronto',
}

/**
 * With 3 of 8 done, 100 * 3 / 8 is 37.5, shown as 38. A total of 0, when the size isn't known yet,
 * gives 0 and avoids a division that would yield NaN.
 */
function Progresso({ fase, feitos, total, indexadas }: ProgressoDoCatalogo) {
  const contagem = `${feitos} de ${total} · ${formatarNumero(indexadas)} skills`
  return (
    <AndamentoDoDownload
      nome="catálogo"
      pct={total ? Math.round((100 * feitos) / total) : 0}
      texto={fase === 'fragmentos' ? contagem : (FASES[fase] ?? 'falando com o registro')}
    />
  )
}
