/*
 * Puts into words what a search for templates found. Contagem tells the number found and how many
 * are hidden, and Nenhum tells what to do when there is nothing to list. Both offer the way out as
 * a link: to the tab with the whole catalog, through the shared aba, or to all licences, through
 * the caller's onTodasAsLicencas.
 */
import { enxuto } from '../../../shared/formatos'
import type { EstadoDosTemplates, PaginaDeTemplates } from '../../../shared/registros/templates'
import { contagem, quantos } from '../../base/catalogo/contagem'
import { Botao } from '../../base/controles/Botao'
import { semPerderFoco } from '../../base/controles/foco'
import { type Aba, aba, POR_PAGINA } from './useTemplates'

/**
 * The link in Contagem goes away with the tab it stands in, so the change goes through
 * semPerderFoco.
 */
const verCatalogo = () => semPerderFoco(() => aba.mudar('catalogo'))

type Props = {
  achados: PaginaDeTemplates
  estado: EstadoDosTemplates
  onde: Aba
  /** No search and no filter is set: then the number in the whole catalog is told as well. */
  tudo: boolean
  onTodasAsLicencas: () => void
}

/** How many templates were found, and how many don't show. */
export function Contagem({ achados, estado, onde, tudo, onTodasAsLicencas }: Props) {
  const { livres, escondidos } = estado
  const { total, semLicenca } = achados
  // With nothing found, even the hidden ones aren't told here.
  if (!total) return null
  // The link to the catalog needs more there than was found: 40 found and 900 in livres show it,
  // 40 and 40 don't.
  return (
    <>
      {contagem(achados, POR_PAGINA, 'modelo', 'modelos')}
      {tudo && onde === 'populares' && livres > total && (
        <>
          {' · escolhidos à mão · '}
          <Botao tom="elo" onClick={verCatalogo}>
            {enxuto(livres)} no catálogo inteiro
          </Botao>
        </>
      )}
      {semLicenca > 0 && (
        <>
          {' · '}
          <Botao tom="elo" onClick={() => semPerderFoco(onTodasAsLicencas)}>
            {quantos(semLicenca, 'escondido', 'escondidos')} pela licença
          </Botao>
        </>
      )}
      {onde !== 'baixados' &&
        escondidos > 0 &&
        ` · ${quantos(escondidos, 'escondido por não abrir', 'escondidos por não abrirem')}`}
    </>
  )
}

type PropsDeNenhum = {
  /** How many the whole catalog has for this search. */
  noCatalogo: number
  nadaBaixado: boolean
  /** How many only their licence hides. */
  semLicenca: number
  onTodasAsLicencas: () => void
}

/**
 * The first reason that holds is told: nothing downloaded, then found only in the catalog, then
 * filters that match nothing.
 */
export function Nenhum({ noCatalogo, nadaBaixado, semLicenca, onTodasAsLicencas }: PropsDeNenhum) {
  if (nadaBaixado)
    return (
      <>
        nada baixado ainda. em qualquer modelo, clique em <strong>baixar</strong> — ele fica aqui, nesta
        máquina.
      </>
    )
  // A single one reads as o único, and 0 falls through to the advice about filters.
  if (noCatalogo)
    return (
      <>
        nenhum entre os populares —{' '}
        <Botao tom="elo" onClick={verCatalogo}>
          ver {noCatalogo === 1 ? 'o único' : `os ${enxuto(noCatalogo)}`} do catálogo
        </Botao>
      </>
    )
  return (
    <>
      nenhum modelo com esses filtros — tente outra palavra
      {semLicenca > 0 && (
        <>
          {' '}
          ou{' '}
          <Botao tom="elo" onClick={() => semPerderFoco(onTodasAsLicencas)}>
            veja {semLicenca === 1 ? 'o que está escondido' : `os ${enxuto(semLicenca)} escondidos`} pela
            licença
          </Botao>
        </>
      )}
    </>
  )
}
