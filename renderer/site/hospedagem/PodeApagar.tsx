import { Confirmar } from '../../base/controles/Confirmar'
import type { Pergunta } from './hospedagem'
import { pastaDe } from './textos'

/** Asks before a publication deletes what others have put into the folder at the host. */
export const PodeApagar = ({ alvo, nomes, mais, apagar, onFechar }: Pergunta & { onFechar: () => void }) => (
  <Confirmar
    noPainel
    focoNoCancelar
    titulo="Apagar o que já está no host?"
    texto={
      <>
        A pasta <span className="mono">{pastaDe(alvo)}</span> em <span className="mono">{alvo.host}</span> tem
        coisas que não vieram deste site, ou que alguém mudou lá:
        <span className="hospedagem-alheios">
          {nomes.map(nome => (
            <span key={nome} className="mono">
              {nome}
            </span>
          ))}
          {mais > 0 && <span>e mais {mais}</span>}
        </span>
        Publicar apaga tudo isso, e o Mivo não guarda cópia.
      </>
    }
    acao="apagar e publicar"
    onConfirmar={apagar}
    onFechar={onFechar}
  />
)
