/*
 * Picks the catalog page for a family and passes it the parts of `home` it needs. The pages for
 * pieces, templates and 3D models share one search, the observable `buscaDaLoja`. For 3D models
 * there is a second step: the page hands over a downloaded model, a dialog asks for the site, and
 * that site opens once the model is there.
 */
import { useState } from 'react'
import type { ProjectSummary } from '../../../shared/registros/sites'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import type { Baixado3D } from '../../../shared/registros/tresd'
import { MercadoAssets } from '../../catalogos/pecas/MercadoAssets'
import { MercadoDeTemplates } from '../../catalogos/templates/MercadoDeTemplates'
import { levarAoSite } from '../../catalogos/tresd/baixados'
import { Mercado3D } from '../../catalogos/tresd/Mercado3D'
import { BibliotecaDeConexoes } from '../../claude/conexoes/BibliotecaDeConexoes'
import { BibliotecaDeSkills } from '../../claude/skills/BibliotecaDeSkills'
import type { Familia } from './abas'
import { EscolherSite } from './EscolherSite'
import type { EstadoDaHome } from './useHome'

type Props = {
  familia: Familia
  home: EstadoDaHome
  /** The sites into which a downloaded 3D model can go. */
  projetos: readonly ProjectSummary[]
  onAbrir: (site: ProjectSummary) => void
  /** Asks where the new site goes. */
  onNovoProjeto: (template: TemplateDeSite) => void
}

/** The catalog page of a family. */
export function LojaPrateleiras({ familia, home, projetos, onAbrir, onNovoProjeto }: Props) {
  const { buscaDaLoja, criando, ocupado } = home
  // The model that waits for a site. The dialog shows as long as there is one.
  const [levando, setLevando] = useState<Baixado3D | null>(null)
  switch (familia) {
    case 'skills':
      return <BibliotecaDeSkills />
    case 'assets':
      return <MercadoAssets busca={buscaDaLoja} />
    case 'conexoes':
      return <BibliotecaDeConexoes />
    case 'templates':
      return (
        <MercadoDeTemplates
          busca={buscaDaLoja}
          criando={criando}
          ocupado={ocupado !== null}
          onNovoProjeto={onNovoProjeto}
        />
      )
    case 'mockups':
      return (
        <>
          <Mercado3D busca={buscaDaLoja} onLevar={setLevando} />
          {levando && (
            <EscolherSite
              titulo="Em qual site?"
              texto={`"${levando.nome}" vai junto para a pasta dele, e o pedido ao Claude fica escrito no chat.`}
              projetos={projetos}
              onEscolher={async site => {
                // Closes the dialog at once, without waiting for the transfer. `levando` on the
                // next line is still the model, since setting state doesn't change the variable of
                // the render this handler belongs to. If the transfer answers false, no site opens
                // and the person stays in the catalog.
                setLevando(null)
                if (await levarAoSite(levando, site.id)) onAbrir(site)
              }}
              onFechar={() => setLevando(null)}
            />
          )}
        </>
      )
  }
}
