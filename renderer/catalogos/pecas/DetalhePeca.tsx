import { useEffect, useRef, useState } from 'react'
import { avisar } from '../../base/avisos/avisos'
import { Abas } from '../../base/controles/Abas'
import { Botao } from '../../base/controles/Botao'
import { Dialogo } from '../../base/controles/Dialogo'
import { useEscape } from '../../base/controles/foco'
import { Selo } from '../../base/controles/Sinais'
import { alturaDoPalco, type Detalhe, larguraDoPalco } from './detalhe'
import { MiniaturaAsset } from './Miniatura'
import type { Medida } from './pecaViva'
import { SeletorDeFundo } from './SeletorDeFundo'
import './detalhe.css'

const ABAS = [
  { id: 'html', texto: 'HTML' },
  { id: 'css', texto: 'CSS' },
] as const

/** The size of the stage for a page block, which takes whatever width it gets. */
const PALCO_DE_PAGINA = { largura: 580, altura: 420 }

const INSEPARAVEL = '\u00a0'

type Props = { peca: Detalhe; onFechar: () => void }

/** A piece at its real size, to be tried, with its code to take along. */
export function DetalhePeca({ peca, onFechar }: Props) {
  const { nome, tipo, tags, fonte, markup, css, licenca, licencaNota, livreParaCliente, daCasa } = peca
  const palco = useRef<HTMLDivElement>(null)
  const [medida, setMedida] = useState<Medida | null>(null)
  const [aba, setAba] = useState<'html' | 'css'>('html')
  const codigo = { html: useHtml(peca), css }
  useEscape(palco, onFechar)

  const copiar = () =>
    navigator.clipboard.writeText(codigo[aba]).then(
      () => avisar(`${aba.toUpperCase()} copiado`),
      () => avisar('não consegui copiar — selecione o texto e use Ctrl+C', 'erro'),
    )

  const { largura, altura } = medida
    ? { largura: larguraDoPalco(medida.larguraNatural), altura: alturaDoPalco(medida.alturaNatural) }
    : PALCO_DE_PAGINA
  return (
    <Dialogo
      titulo={nome}
      texto={[tags.join(' · '), fonte.replaceAll(' ', INSEPARAVEL)].filter(Boolean).join(' — ')}
      onFechar={onFechar}
    >
      {/* Takes the focus itself: the arrow keys scroll what is larger. */}
      <section
        ref={palco}
        className="detalhe-palco"
        style={{ width: largura, height: altura }}
        aria-label="demonstração"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
        tabIndex={0}
      >
        <MiniaturaAsset
          markup={markup}
          css={css}
          altura={340}
          ajuste={tipo === 'bloco' ? 'pagina' : 'peca'}
          encaixe="real"
          onMedida={setMedida}
        />
      </section>
      <Botao tom="quieto" className="detalhe-fechar" data-dica="fechar · Esc" onClick={onFechar}>
        fechar
      </Botao>
      <SeletorDeFundo />
      <div className="detalhe-lado">
        <Abas nome="código" abas={ABAS} atual={aba} onTrocar={setAba} />
        <pre
          key={aba}
          className="comando"
          role="tabpanel"
          aria-label={aba.toUpperCase()}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
          tabIndex={0}
        >
          {codigo[aba]}
        </pre>
        <div className="detalhe-copiar">
          <Botao tom="principal" tamanho="medio" onClick={copiar}>
            copiar {aba}
          </Botao>
          <Selo tom={livreParaCliente ? 'ok' : 'ambar'}>{licenca}</Selo>
        </div>
        <p className="miudo">{licencaNota}</p>
        {/* The library knows Mivo's own blocks, and of the others those that the person has kept. */}
        <p className="miudo">
          {daCasa
            ? 'com um projeto aberto, a aba Biblioteca insere esta peça no site com um clique.'
            : 'baixada, esta peça fica na aba Biblioteca dos seus sites, que a insere com um clique.'}
        </p>
      </div>
    </Dialogo>
  )
}

/** The piece's markup to be copied. What a stranger has written is cleaned first. */
function useHtml({ markup, daCasa }: Detalhe): string {
  const [limpo, setLimpo] = useState('')
  useEffect(() => {
    if (daCasa) return
    let atual = true
    void import('./limpeza').then(({ limparParaCopiar }) => atual && setLimpo(limparParaCopiar(markup)))
    return () => {
      atual = false
    }
  }, [markup, daCasa])
  return daCasa ? markup : limpo
}
