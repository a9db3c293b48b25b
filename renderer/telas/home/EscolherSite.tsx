/*
 * Lists the sites in a dialog and hands the clicked one to the caller, who decides what the choice
 * means. It keeps no state and doesn't close itself on a choice, so the caller has to unmount it.
 */
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Botao } from '../../base/controles/Botao'
import { Caminho } from '../../base/controles/Caminho'
import { BotoesDoDialogo, Dialogo } from '../../base/controles/Dialogo'
import { Porta } from '../../base/controles/Porta'
import './dialogos.css'

type Props = {
  titulo: string
  /** What a click on a site does. */
  texto: string
  /**
   * When empty, the list isn't drawn and a sentence saying so takes the place of `texto`, as there
   * is nothing to click.
   */
  projetos: readonly ProjectSummary[]
  /**
   * Gets the whole summary, not just the id, so the caller can open the site without looking it
   * up.
   */
  onEscolher: (site: ProjectSummary) => void
  /** For a site that isn't in the list, but somewhere on the disk. */
  onDeFora?: () => void
  onFechar: () => void
}

export const EscolherSite = ({ titulo, texto, projetos, onEscolher, onDeFora, onFechar }: Props) => (
  <Dialogo
    titulo={titulo}
    texto={projetos.length ? texto : 'ainda não há nenhum site no Mivo.'}
    onFechar={onFechar}
  >
    {projetos.length > 0 && (
      <ul className="escolher-sites">
        {projetos.map(site => (
          <li key={site.id}>
            <button type="button" onClick={() => onEscolher(site)}>
              <Porta nome={site.name} logo={site.logo} largura={28} />
              <span>
                <strong className="uma-linha" title={site.name}>
                  {site.name}
                </strong>
                <Caminho texto={site.displayPath} />
              </span>
              <span aria-hidden="true">→</span>
            </button>
          </li>
        ))}
      </ul>
    )}
    <BotoesDoDialogo linha>
      {onDeFora && (
        <Botao tamanho="grande" onClick={onDeFora}>
          trazer um site do disco
        </Botao>
      )}
      <Botao tom="quieto" tamanho="grande" onClick={onFechar}>
        cancelar
      </Botao>
    </BotoesDoDialogo>
  </Dialogo>
)
