/*
 * Asks for a site's name and an optional logo, then for where its files lie, and hands all of it
 * over in one call. The mode picks the words and the choices from a table, so both modes run
 * through the same code. What is typed stays local until a choice is made. The caller does the
 * actual work, closes the dialog, and may mount it again with `inicial` to give back what was
 * typed.
 */
import { type ChangeEvent, type FormEvent, type ReactNode, useId, useRef, useState } from 'react'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { BotoesDoDialogo, Dialogo } from '../../base/controles/Dialogo'
import { Porta } from '../../base/controles/Porta'
import { type Alvo, type Identidade, MAX_NOME, type Modo } from './criar'
import { lerLogo } from './logo'
import './dialogos.css'

/**
 * In bytes, 4,194,304. A file of exactly this size still passes, as the test is for larger ones.
 */
const MAX_LOGO = 4 * 1024 * 1024

type Palavras = {
  titulo: string
  texto: string
  /** The choices, the most common one first. */
  escolhas: readonly { alvo: Alvo; nome: string }[]
  fecho?: ReactNode
}

/**
 * Keyed by `Modo`, so a new mode doesn't compile until it has its words. The order of `escolhas`
 * shows: the first becomes the principal button, the rest are plain.
 */
const PALAVRAS: Record<Modo, Palavras> = {
  criar: {
    titulo: 'Novo site',
    texto:
      'o Mivo monta o site numa pasta só dele. se você já tem uma pasta com fotos e textos, ele começa com uma cópia dela — e ela fica como está.',
    escolhas: [
      { alvo: 'nova', nome: 'criar uma pasta nova' },
      { alvo: 'pasta', nome: 'usar uma pasta que já tenho' },
    ],
  },
  abrir: {
    titulo: 'Abrir um site que já existe',
    texto: 'nada é criado na sua pasta — os arquivos ficam como estão, e você pode levá-los de volta depois.',
    escolhas: [
      { alvo: 'pasta', nome: 'escolher uma pasta' },
      { alvo: 'arquivo', nome: 'escolher uma página' },
    ],
    fecho: (
      <>
        se o site estiver dentro de uma subpasta — <code className="mono">dist</code>,{' '}
        <code className="mono">public</code>, ou a pasta do zip do cliente — o Mivo acha sozinho e abre a
        certa.
      </>
    ),
  },
}

type Props = {
  modo: Modo
  /**
   * Read at mount only. A later change of this prop doesn't reach the fields.
   */
  inicial?: Identidade | undefined
  onConfirmar: (identidade: Identidade, alvo: Alvo) => void
  onFechar: () => void
}

/** A new site, or one brought in from the disk: how it is called here, and where it lies. */
export function NovoSite({ modo, inicial, onConfirmar, onFechar }: Props) {
  const [texto, setTexto] = useState(inicial?.nome ?? '')
  const [logo, setLogo] = useState(inicial?.logo)
  const id = useId()
  // The trimmed name is what counts and what is handed over, while the field keeps the spaces as
  // typed. "  Ana " goes out as "Ana", and spaces alone give an empty name, which disables the
  // choices.
  const nome = texto.trim()
  const { titulo, texto: frase, escolhas, fecho } = PALAVRAS[modo]

  // The buttons are disabled without a name, but Enter in the field gets here all the same, so the
  // name is checked again.
  const escolher = (alvo: Alvo) => nome && onConfirmar({ nome, logo }, alvo)

  /** Enter in the name's field means a folder that exists, in both modes. */
  function enviar(evento: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    evento.preventDefault()
    escolher('pasta')
  }

  return (
    <Dialogo titulo={titulo} texto={frase} onFechar={onFechar}>
      <form className="novo-site" onSubmit={enviar}>
        <div className="novo-site-rotulo">
          <label htmlFor={id} className="legenda">
            NOME DO SITE
          </label>
          <span role="status" className="miudo">
            {texto.length >= MAX_NOME && `chegou a ${MAX_NOME} letras, o máximo`}
          </span>
        </div>
        <Campo
          id={id}
          tamanho="grande"
          autoFocus
          maxLength={MAX_NOME}
          placeholder="Clínica Vereda"
          aria-describedby={`${id}-nota`}
          value={texto}
          onChange={evento => setTexto(evento.target.value)}
        />
        <p id={`${id}-nota`} className="miudo">
          é o nome que aparece no cartão — não precisa ser o da pasta.
        </p>
        <Logo nome={nome} logo={logo} onMudar={setLogo} />
      </form>
      <BotoesDoDialogo linha>
        {escolhas.map(({ alvo, nome: rotulo }, i) => (
          <Botao
            key={alvo}
            tom={i ? 'simples' : 'principal'}
            tamanho="grande"
            disabled={!nome}
            onClick={() => escolher(alvo)}
          >
            {rotulo}
          </Botao>
        ))}
        <Botao tom="quieto" tamanho="grande" onClick={onFechar}>
          cancelar
        </Botao>
      </BotoesDoDialogo>
      {fecho && <p className="novo-site-fecho miudo">{fecho}</p>}
    </Dialogo>
  )
}

type PropsDaLogo = { nome: string; logo: string | undefined; onMudar: (logo: string | undefined) => void }

/**
 * A visible button stands in for the hidden file input and passes its click on. The logo itself is
 * kept by the parent: this part reads the file and reports the result through `onMudar`.
 */
function Logo({ nome, logo, onMudar }: PropsDaLogo) {
  const seletor = useRef<HTMLInputElement>(null)
  const escolher = useRef<HTMLButtonElement>(null)

  function escolherLogo({ target }: ChangeEvent<HTMLInputElement>) {
    // Taken before the next line, since emptying the input's value empties its list of files too.
    const arquivo = target.files?.[0]
    target.value = '' // so that the same file can be picked again
    // Nothing was picked, so the present logo stays.
    if (!arquivo) return
    if (arquivo.size > MAX_LOGO) return avisar('a logo passa de 4 MB', 'erro')
    // Reading takes a while and may come to nothing. In that case there is a notice, and the logo
    // from before stays.
    void lerLogo(arquivo).then(lida => {
      if (lida) onMudar(lida)
      else avisar('não deu para ler essa imagem', 'erro')
    })
  }

  function tirar() {
    escolher.current?.focus() // the button with the focus disappears
    onMudar(undefined)
  }

  return (
    <fieldset className="novo-site-logo">
      <legend className="legenda">LOGO (OPCIONAL)</legend>
      <Porta nome={nome} logo={logo} largura={56}>
        {nome ? undefined : '—'}
      </Porta>
      <div>
        <Botao ref={escolher} onClick={() => seletor.current?.click()}>
          escolher imagem
        </Botao>
        {logo && (
          <Botao tom="quieto" onClick={tirar}>
            tirar
          </Botao>
        )}
        <p className="miudo">
          fica guardada no Mivo, não na pasta do site — a pasta continua só com os arquivos que são dela.
        </p>
      </div>
      <input
        ref={seletor}
        type="file"
        hidden
        accept="image/png,image/jpeg,image/webp,image/svg+xml,image/gif"
        onChange={escolherLogo}
      />
    </fieldset>
  )
}
