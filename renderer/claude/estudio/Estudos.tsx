import { useState } from 'react'
import type { Estudo } from '../../../shared/registros/estudio'
import { Botao } from '../../base/controles/Botao'
import { IconeEstudio } from '../../base/controles/icones'
import { Vazio } from '../../base/controles/Vazio'
import { CartaoDoEstudo, type DeUmEstudo } from './CartaoDoEstudo'
import './estudos.css'

type Props = DeUmEstudo & {
  /** Null until they have been read. */
  estudos: readonly Estudo[] | null
  falhou: boolean
  /** Ids of the studies that the next ones start from. */
  refinados: readonly string[]
  /** `juntar` adds the study to those, instead of replacing them. */
  onRefinar: (id: string, juntar: boolean) => void
}

/** The pages that were drawn, beside each other. */
export function Estudos({ estudos, falhou, refinados, onRefinar, ...comuns }: Props) {
  const [ampliado, setAmpliado] = useState<string | null>(null)
  /** The study of which a site is being made. */
  const [virando, setVirando] = useState<string | null>(null)

  if (!estudos?.length)
    return (
      <div className="estudos">
        {estudos ? (
          <Vazio
            icone={<IconeEstudio />}
            titulo="nenhuma variação ainda"
            texto="mande as referências, escreva o que quer e peça. elas aparecem aqui, lado a lado."
          />
        ) : (
          falhou && (
            <Vazio
              titulo="não deu para ler as variações"
              texto="a pasta deste site pode ter mudado de lugar."
            >
              <Botao onClick={comuns.recarregar}>tentar de novo</Botao>
            </Vazio>
          )
        )}
      </div>
    )
  return (
    <ul className="estudos" tabIndex={-1} aria-label="variações">
      {estudos.map(estudo => (
        <CartaoDoEstudo
          key={estudo.id}
          {...comuns}
          estudo={estudo}
          ampliado={ampliado === estudo.id}
          onAmpliar={ampliar => setAmpliado(ampliar ? estudo.id : null)}
          refinado={refinados.includes(estudo.id)}
          outroRefinado={refinados.some(id => id !== estudo.id)}
          onRefinar={juntar => onRefinar(estudo.id, juntar)}
          virando={virando === estudo.id}
          outroVirando={virando !== null && virando !== estudo.id}
          onVirando={virando => setVirando(virando ? estudo.id : null)}
        />
      ))}
    </ul>
  )
}
