import { ChipDeOpcao } from '../../base/controles/Botao'

type Props = {
  nome: string
  ligado: boolean
  obrigatorio: boolean
  /** Claude has to look it up, which spends tokens. */
  ia?: boolean
  dica?: string
  onAlternar: () => void
  /** Missing for what can't be required. */
  onObrigar?: () => void
}

/** Something a lead may have. The chip wishes for it; the small box at its end requires it. */
export const Filtro = (props: Props) => {
  const { nome, ligado, obrigatorio, ia, dica, onAlternar, onObrigar } = props
  return (
    <span className="filtro" data-obrigatorio={obrigatorio}>
      <ChipDeOpcao
        escolhido={ligado}
        className={ia ? 'custa-ia' : 'custa-nada'}
        dica={dica}
        onClick={onAlternar}
      >
        {nome}
      </ChipDeOpcao>
      {onObrigar && (
        <button
          type="button"
          className="filtro-caixa"
          aria-pressed={obrigatorio}
          aria-label={`${nome} é obrigatório`}
          data-dica={
            obrigatorio
              ? `todo lead PRECISA ter ${nome}. Clique para voltar a "seria bom".`
              : `exigir ${nome} — só entram leads que tenham`
          }
          onClick={onObrigar}
        >
          {obrigatorio && '✓'}
        </button>
      )}
    </span>
  )
}
