/*
 * Lists the downloaded 3D models with file count, size and a badge for their source, or, when
 * there are none, a hint on how to get one. It holds no state and draws what it is given.
 */
import { pl, tamanho } from '../../shared/formatos'
import type { Baixado3D } from '../../shared/registros/tresd'
import { mostrarInteiro } from '../catalogo/Catalogo'
import { Selo } from '../controles/Sinais'

/**
 * The Record type asks for a label for every fonte, so a source added to Baixado3D does not
 * compile until it is named here.
 */
const ORIGENS: Readonly<Record<Baixado3D['fonte'], string>> = {
  polyhaven: 'Poly Haven · CC0',
  sketchfab: 'Sketchfab',
  desconhecida: 'origem não registrada',
}

/** What is on this machine. */
export const ListaDeBaixados = ({ modelos }: { modelos: readonly Baixado3D[] }) =>
  modelos.length ? (
    <ul className="baixados-3d">
      {modelos.map(({ id, nome, arquivos, bytes, fonte }) => (
        <li key={id}>
          <strong onPointerEnter={mostrarInteiro}>{nome}</strong>
          <span>
            {pl(arquivos, 'arquivo', 'arquivos')} · {tamanho(bytes)}
          </span>
          <Selo tom={fonte === 'polyhaven' ? 'ok' : 'neutro'}>{ORIGENS[fonte]}</Selo>
        </li>
      ))}
    </ul>
  ) : (
    <p role="status">
      nenhum modelo no disco ainda. no catálogo, clique em <strong>baixar</strong> — os do Poly Haven vêm na
      hora, sem token.
    </p>
  )
