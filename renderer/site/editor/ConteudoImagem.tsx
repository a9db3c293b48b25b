/*
 * Edits an img element: its file, pixel size, descriptions and loading mode. Changes go out
 * through mudarAtributo, either from a CampoDoNo or from an upload in Troca. An upload also sets
 * the size attributes and renews the thumbnail, which Miniatura fetches by project and src. An
 * element without a picture gets the same upload with a plain placeholder.
 */
import { type ComponentProps, type ReactNode, useEffect, useState } from 'react'
import { Escolha } from '../../base/controles/Escolha'
import { Upload } from '../../base/envio/Upload'
import { type DoNo, mudarAtributo } from './aba'
import { CampoDoNo } from './CampoDoNo'
import { Grupo } from './Grupo'
import { medidasDe, medidasNoLugar } from './medidasDaImagem'

const CARREGAMENTOS = [
  { texto: 'normal', valor: '' },
  { texto: 'adiado', valor: 'lazy' },
]

/** What an `img` shows and says. */
export function ConteudoImagem(props: DoNo) {
  const { projeto, no } = props
  // Attributes the element lacks read as empty, which Miniatura takes as having no picture.
  const { src = '', loading = '' } = no.atributos

  /** How many pictures were sent: one that has the old one's name shows only when it's asked for anew. */
  const [enviadas, setEnviadas] = useState(0)
  /** A new picture has other proportions: the old one's size would distort it, or keep the wrong room for it. */
  async function trocar(arquivo: File, endereco: string) {
    // The file is measured first, so that the new src and the size that fits it go out in one
    // change.
    await mudarAtributo(props, 'src', endereco, medidasNoLugar(await medidasDe(arquivo), no.atributos))
    // Runs after the change has gone through. The count is the key of Miniatura, so a new one
    // mounts and fetches again even if src is the same as before. If the change fails, the count
    // stays.
    setEnviadas(antes => antes + 1)
  }

  return (
    <>
      <Grupo titulo="IMAGEM">
        <Troca projeto={projeto} onEnviado={trocar}>
          <Miniatura key={enviadas} projectId={projeto.id} src={src} />
        </Troca>
        <CampoDoNo {...props} rotulo="ARQUIVO" nome="src" dica="/img/foto.webp" mono />
      </Grupo>
      <Grupo titulo="RESOLUÇÃO">
        <div className="dois-campos">
          <CampoDoNo {...props} rotulo="LARGURA" nome="width" dica="px, sem unidade" />
          <CampoDoNo {...props} rotulo="ALTURA" nome="height" dica="px, sem unidade" />
        </div>
        <p className="miudo">
          os dois juntos reservam o espaço da foto e evitam o pulo do layout enquanto ela carrega.
        </p>
      </Grupo>
      <Grupo titulo="DESCRIÇÃO">
        <CampoDoNo
          {...props}
          rotulo="TEXTO ALTERNATIVO"
          nome="alt"
          dica="o que a foto mostra — leitor de tela lê isto"
        />
        <CampoDoNo {...props} rotulo="LEGENDA AO PASSAR O MOUSE" nome="title" dica="opcional" />
        <Escolha
          rotulo="CARREGAMENTO"
          opcoes={CARREGAMENTOS}
          valor={loading}
          onMudar={loading => mudarAtributo(props, 'loading', loading)}
        />
        <p className="miudo">adiado para foto abaixo da dobra: a página abre mais rápido.</p>
      </Grupo>
    </>
  )
}

/** A frame that has no picture yet. */
export const ImagemQueFalta = (props: DoNo) => (
  <Grupo titulo="IMAGEM">
    <Troca projeto={props.projeto} onEnviado={(_, endereco) => mudarAtributo(props, 'src', endereco)}>
      <div className="miniatura miudo">sem imagem</div>
    </Troca>
  </Grupo>
)

/**
 * The folder and the button's label are left out, as Troca sets them itself.
 */
type PropsDaTroca = Pick<ComponentProps<typeof Upload>, 'projeto' | 'onEnviado'> & { children: ReactNode }

/** The picture that there is, beside the way to another one. */
const Troca = ({ children, ...envio }: PropsDaTroca) => (
  <>
    <div className="troca-de-imagem">
      {children}
      <Upload {...envio} pasta="public/img" rotulo="escolher imagem" />
    </div>
    <p className="miudo">jpg, png ou webp.</p>
  </>
)

function Miniatura({ projectId, src }: { projectId: string; src: string }) {
  // The data is kept with the src it belongs to, so that a picture fetched for one address is not
  // shown under another.
  const [lida, setLida] = useState<{ src: string; dataUrl: string }>()
  useEffect(() => {
    // Turned off by the cleanup when the project or src changes or the thumbnail goes, so a late
    // answer can't replace a newer one.
    let atual = true
    const mostrar = (imagem: { dataUrl: string } | null) => {
      if (atual) setLida(imagem ? { src, ...imagem } : undefined)
    }
    // An empty src asks for nothing. A failed request is swallowed and leaves the dash in place.
    if (src) mivo.editor.imagem(projectId, src).then(mostrar, () => undefined)
    return () => {
      atual = false
    }
  }, [projectId, src])

  // The picture shows once its data matches the current src. Until then there is a dash, or the
  // words for no picture if src is empty.
  return (
    <div className="miniatura miudo">
      {lida?.src === src ? <img src={lida.dataUrl} alt="" /> : src ? '—' : 'sem imagem'}
    </div>
  )
}
