import type { Lead } from '../../../shared/registros/scrapper'

type Props = {
  /** The best opportunities first. */
  leads: readonly Lead[]
  onExportar: () => void
  onApagar: (ids: string[]) => void
}

export function ListaDeLeads({ leads }: Props) {
  return <p>{leads.length}</p>
}
