/*
 * Shows a template's site in a dialog, with its credits and one main button that downloads the
 * template first and, once it is here, begins a site with it. The stage element ties the parts
 * together: the hooks for the author, the preview and the Escape key all take its ref. Opening the
 * preview and downloading are separate, so a preview that fails still leaves the download button
 * usable.
 */
import { useRef } from 'react'
import { formatarNumero } from '../../shared/formatos'
import type { ModeloDeSite } from '../../shared/registros/mercado'
import { Botao } from '../controles/Botao'
import { Dialogo } from '../controles/Dialogo'
import { useEscape } from '../controles/foco'
import { Selo } from '../controles/Sinais'
import { CreditoDoAutor, useAutor } from './Autor'
import { nomeDe } from './autores'
import { baixarModelo } from './baixados'
import { SelosDoModelo } from './SelosDoModelo'
import { usePrevia } from './usePrevia'
import './previa.css'

type Props = {
  modelo: ModeloDeSite
  /**
   * Decides what the main button does: `baixarModelo` while false, `onUsar` once true. `parado`
   * blocks only the second, so a download may begin while another site is being made.
   */
  baixado: boolean
  /** Its files are on their way. */
  vindo: boolean
  /** A site is being made: nobody begins another one. */
  parado: boolean
  onUsar: () => void
  onFechar: () => void
}

/** The template running, before anything is downloaded. Its site lies over the stage, where nothing of ours can be drawn. */
export function PreviaModelo({ modelo, baixado, vindo, parado, onUsar, onFechar }: Props) {
  // Must be on an element by the time effects run, because `usePrevia` measures `palco.current`
  // without checking for null.
  const palco = useRef<HTMLDivElement>(null)
  const autor = useAutor(palco, modelo.id)
  // Null while the page loads, which shows the waiting line. After a refusal its reason takes the
  // stage, and after a success the stage stays empty for the site that lies over it.
  const previa = usePrevia(palco, modelo.id)
  useEscape(palco, onFechar)
  const { repo, estrelas, demo } = modelo
  return (
    <Dialogo
      titulo={nomeDe(modelo)}
      texto={
        previa?.ok && previa.ehFicha
          ? 'este autor não publica o site rodando — o que abriu é a página dele. baixe para ver o template.'
          : 'olhar não baixa nada: os arquivos só vêm para a máquina no botão acima.'
      }
      onFechar={onFechar}
    >
      <div className="previa-ficha">
        <CreditoDoAutor modelo={modelo} autor={autor} />
        <SelosDoModelo modelo={modelo}>
          {estrelas > 0 && <Selo>★ {formatarNumero(estrelas)}</Selo>}
        </SelosDoModelo>
      </div>
      <div className="previa-botoes">
        <Botao
          tom="principal"
          tamanho="medio"
          ocupado={vindo && 'baixando…'}
          disabled={baixado && parado}
          onClick={() => (baixado ? onUsar() : baixarModelo(modelo))}
        >
          {baixado ? 'começar um site com este modelo' : 'baixar este modelo'}
        </Botao>
        <Botao tom="quieto" tamanho="medio" onClick={onFechar}>
          fechar
        </Botao>
      </div>
      <div ref={palco} className="previa-palco" role="status">
        {!previa && <p>abrindo o site…</p>}
        {previa?.ok === false && <SemPrevia motivo={previa.motivo} demo={demo} />}
      </div>
      <p className="previa-repo mono">{repo}</p>
    </Dialogo>
  )
}

/**
 * Fills the stage after a refusal. An empty `motivo` falls back to a general heading, hence `||`
 * and not `??`. Without a `demo` address a disabled button takes the place of the link, as a link
 * can't be disabled.
 */
const SemPrevia = ({ motivo, demo }: { motivo: string; demo: string }) => (
  <div className="vazio">
    <h3 className="titulo">{motivo || 'não deu para abrir a prévia'}</h3>
    <p>
      nem todo repositório publica um endereço para ver o site funcionando. baixar continua valendo — os
      arquivos vêm do mesmo jeito, e aí o site roda aqui dentro.
    </p>
    {demo ? (
      <a className="botao botao-simples" href={demo} target="_blank" rel="noreferrer">
        abrir no navegador
      </a>
    ) : (
      <Botao disabled>abrir no navegador</Botao>
    )}
  </div>
)
