/*
 * Starts the conversion of a folder's photos and lists those that are ready. Only the folder's
 * name is local; progress, message and photos come from the site's observable in `fotos`, so they
 * outlast this tab. `converter` and `parar` return nothing to wait for: what they bring about
 * arrives as a change of that observable, which renders the tab again. From there a photo's markup
 * can go on to the chat through `onPrompt`.
 */
import { type FormEvent, useId, useState } from 'react'
import { formatarNumero, tamanho } from '../../../shared/formatos'
import type { FotoPronta } from '../../../shared/registros/preview'
import type { ProjectSummary } from '../../../shared/registros/sites'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { Upload } from '../../base/envio/Upload'
import { useObservavel } from '../../base/observavel'
import { converter, fotosDe, parar } from './fotos'

type Props = { projeto: ProjectSummary; onPrompt: (texto: string) => void }

/** Makes a client's photos light enough for the site. */
export function AbaFotos({ projeto, onPrompt }: Props) {
  // `imagens` is the result of the last conversion that succeeded. A new one replaces the list
  // instead of adding to it, and one that fails leaves it alone. `recado` is null while a
  // conversion runs.
  const { convertendo, andamento, recado, imagens } = useObservavel(fotosDe(projeto.id))
  // Both the upload and the form use this name, so a change here applies to the two of them.
  const [pasta, setPasta] = useState('fotos')
  // May be called while a conversion runs, as `converter` puts folders in a queue and takes a
  // waiting one once. Three uploads into `fotos` during a run lead to one more run, not three.
  const converterPasta = () => converter(projeto.id, pasta)

  // Without `preventDefault` the browser would submit the form itself and load the page anew.
  // Enter in the field comes through here too.
  function enviar(evento: FormEvent) {
    evento.preventDefault()
    converterPasta()
  }

  return (
    <>
      <div className="painel-secao ferramentas-parte">
        <p className="miudo">
          jogue as fotos do cliente numa pasta dentro do projeto. cada uma vira WebP em quatro larguras, com
          um placeholder minúsculo que segura o layout enquanto a foto real carrega. nada sai da máquina.
        </p>
        <p className="miudo">WebP é um tipo de foto mais leve, e o site abre depressa.</p>
        <Upload original projeto={projeto} pasta={pasta} rotulo="enviar fotos" onEnviado={converterPasta} />
        <form className="fila" onSubmit={enviar}>
          <Campo
            aria-label="pasta das fotos"
            placeholder="pasta dentro do projeto"
            value={pasta}
            onChange={({ target }) => setPasta(target.value)}
          />
          <Botao
            type="submit"
            tamanho="medio"
            dica="para as fotos que já estão nesta pasta do site"
            ocupado={convertendo && 'convertendo…'}
          >
            converter
          </Botao>
        </form>
        {andamento && (
          <p className="fila ferramentas-andamento">
            <span className="miudo">
              {andamento.feitas} de {formatarNumero(andamento.total)} fotos
            </span>
            <Botao onClick={() => parar(projeto.id)}>parar</Botao>
          </p>
        )}
      </div>
      {(recado || imagens.length > 0) && (
        <div className="painel-secao ferramentas-parte">
          {recado && <p className={recado.tom === 'erro' ? 'texto-erro' : undefined}>{recado.texto}</p>}
          {imagens.length > 0 && (
            <p className="miudo">
              “usar no site” leva a foto à caixa do chat, em código: escreva ali onde ela entra, e envie.
            </p>
          )}
          <ul className="ferramentas-lista">
            {imagens.map(foto => (
              <Foto key={foto.original} {...foto} onPrompt={onPrompt} />
            ))}
          </ul>
        </div>
      )}
    </>
  )
}

/**
 * Takes `onPrompt` out of the props, so that `foto` is the plain record. The picture shown is the
 * placeholder, not one of the converted sizes, and its `alt` is empty because the name stands
 * beside it. The markup goes into the request unchanged, after a blank line.
 */
function Foto({ onPrompt, ...foto }: FotoPronta & Pick<Props, 'onPrompt'>) {
  const { original, tamanhos, placeholder, markup, antes, depois } = foto
  const nome = useId()
  return (
    <li className="painel-linha ferramentas-foto">
      <img src={placeholder} alt="" />
      <div>
        <p id={nome}>{original}</p>
        <p className="miudo">
          {tamanhos} tamanhos, de {tamanho(antes)} para {tamanho(depois)}
        </p>
      </div>
      <Botao
        sobre={nome}
        onClick={() => onPrompt(`Use esta imagem na página, com este markup exato:\n\n${markup}`)}
      >
        usar no site
      </Botao>
    </li>
  )
}
