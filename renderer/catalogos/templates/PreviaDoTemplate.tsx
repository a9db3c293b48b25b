/*
 * Shows a template's site in a preview and offers the one step that comes next: downloading the
 * template or, once it is here, beginning a site with it. The element behind palco is shared by
 * the hooks that fetch the author's card and the preview, and by Previa, which receives it. Until
 * the preview answers, a waiting text shows; an answer that isn't ok goes to SemPrevia with its
 * reason.
 */
import { useRef } from 'react'
import { formatarNumero } from '../../../shared/formatos'
import { SEM_INTERNET, type TemplateDeSite } from '../../../shared/registros/templates'
import { Previa } from '../../base/catalogo/Previa'
import { usePrevia } from '../../base/catalogo/usePrevia'
import { Botao } from '../../base/controles/Botao'
import { Selo } from '../../base/controles/Sinais'
import { CreditoDoAutor, useAutor } from './Autor'
import { nomeDe } from './autores'
import { baixarTemplate } from './baixados'
import { SelosDoTemplate } from './SelosDoTemplate'

type Props = {
  template: TemplateDeSite
  /**
   * Decides what the main button does: false downloads the template, true calls onUsar. It also
   * limits parado, which disables the button only for a downloaded template, so a download can
   * begin while a site is being made.
   */
  baixado: boolean
  /** The template is being downloaded. */
  vindo: boolean
  /** A site is being made: nobody begins another one. */
  parado: boolean
  onUsar: () => void
  onFechar: () => void
}

/** The template running, before anything is downloaded. */
export function PreviaDoTemplate({ template, baixado, vindo, parado, onUsar, onFechar }: Props) {
  const palco = useRef<HTMLDivElement>(null)
  const autor = useAutor(palco, template.id)
  // Falsy while the site is opening. After that, ok with ehFicha means that the author's page was
  // opened in place of a running site, and the text under the preview says so; ok false carries
  // the motivo shown by SemPrevia.
  const previa = usePrevia(palco, template.id, lugar => mivo.mercado.previa(template.id, lugar))
  const { repo, estrelas, demo } = template
  return (
    <Previa
      titulo={nomeDe(template)}
      ficha={
        <>
          <CreditoDoAutor template={template} autor={autor} />
          <SelosDoTemplate template={template}>
            {estrelas > 0 && <Selo>★ {formatarNumero(estrelas)}</Selo>}
          </SelosDoTemplate>
        </>
      }
      botoes={
        <Botao
          tom="principal"
          tamanho="medio"
          ocupado={vindo && 'baixando…'}
          disabled={baixado && parado}
          onClick={() => (baixado ? onUsar() : baixarTemplate(template))}
        >
          {baixado ? 'começar um site com este modelo' : 'baixar este modelo'}
        </Botao>
      }
      palco={palco}
      texto={
        previa?.ok && previa.ehFicha
          ? 'este autor não publica o site rodando — o que abriu é a página dele. baixe para ver o template.'
          : 'olhar não baixa nada: os arquivos só vêm para a máquina no botão acima.'
      }
      pe={<p className="mono">{repo}</p>}
      onFechar={onFechar}
    >
      <div role="status">
        {!previa && <p>abrindo o site…</p>}
        {previa?.ok === false && <SemPrevia motivo={previa.motivo} demo={demo} />}
      </div>
    </Previa>
  )
}

/**
 * Explains why there is no preview, with a way on that fits the reason.
 */
function SemPrevia({ motivo, demo }: { motivo: string; demo: string }) {
  // Without internet the demo can't open in the browser either, so this case comes first and
  // offers no link.
  if (motivo === SEM_INTERNET)
    return (
      <div className="vazio">
        <h3 className="titulo">{motivo}</h3>
        <p>baixar um modelo também pede internet. com os que já baixou, dá para começar um site.</p>
      </div>
    )
  // An empty motivo gets a general title, and an empty demo gets a disabled button in the link's
  // place.
  return (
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
}
