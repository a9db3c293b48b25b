import type { ProjectSummary } from '../../shared/registros/sites'
import { Painel } from '../controles/Painel'

type Props = { projeto: ProjectSummary; onFechar: () => void }

export const PainelDeploy = ({ onFechar }: Props) => (
  <Painel
    titulo="publicar"
    subtitulo="FTP, cPanel, Hostinger, Vercel, Netlify e GitHub — e a checagem do domínio"
    onFechar={onFechar}
  >
    {null}
  </Painel>
)
