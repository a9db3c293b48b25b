import { useLayoutEffect, useState } from 'react'
import { TIPOS } from '../../../shared/secoes'
import { Abas } from '../../base/controles/Abas'
import { BotaoIcone } from '../../base/controles/Botao'
import { IconeFechar } from '../../base/controles/icones'
import { AbaAvancado } from './AbaAvancado'
import { AbaConteudo } from './AbaConteudo'
import { AbaEstilo } from './AbaEstilo'
import type { PropsDaAba } from './aba'
import './abas.css'

const ABAS = [
  { id: 'conteudo', texto: 'conteúdo', Aba: AbaConteudo },
  { id: 'estilo', texto: 'estilo', Aba: AbaEstilo },
  { id: 'avancado', texto: 'avançado', Aba: AbaAvancado },
] as const

const SEM_ESTILO = {}

type Props = Omit<PropsDaAba, 'estilo'> & {
  /** Comes a moment later than the rest. */
  estilo: PropsDaAba['estilo'] | undefined
}

/** The chosen element, with all that can be changed in it. It begins anew with each one. */
export function ElementoSelecionado({ estilo, ...props }: Props) {
  const { no, alvo, onAlvo } = props
  const [qual, setQual] = useState<(typeof ABAS)[number]['id']>('conteudo')
  const { texto, Aba } = ABAS.find(({ id }) => id === qual)!
  const { sinal, nome } = TIPOS[no.tipo]
  const outraTag = alvo.tagVista && alvo.tagVista !== no.tag

  // A field that goes leaves its caret in the page. At each movement of a slider the browser would look for text near it,
  // through all of the structure.
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each tab go the fields of another
  useLayoutEffect(() => {
    if (!document.activeElement?.matches('input, textarea')) getSelection()?.removeAllRanges()
  }, [qual])

  return (
    <>
      <div className="editor-elemento">
        <span className="editor-sinal" aria-hidden="true">
          {sinal}
        </span>
        <div>
          <strong>{nome}</strong>
          <p className="miudo">
            <code>&lt;{no.tag}&gt;</code> · seção {alvo.secao + 1}
          </p>
        </div>
        <BotaoIcone nome="voltar para a seção" onClick={() => onAlvo({ secao: alvo.secao, caminho: [] })}>
          <IconeFechar />
        </BotaoIcone>
      </div>
      <Abas nome={nome} abas={ABAS} atual={qual} onTrocar={setQual} />
      <div key={qual} className="editor-campos" role="tabpanel" aria-label={texto}>
        {outraTag ? (
          <p className="editor-diverge">
            o que está na tela não bate com o arquivo neste ponto (<code>{alvo.tagVista}</code> na tela,{' '}
            <code>{no.tag}</code> no código). algum script da página monta esse trecho em tempo de execução —
            editar aqui mexeria no elemento errado.
          </p>
        ) : (
          (estilo || qual === 'conteudo') && <Aba {...props} estilo={estilo ?? SEM_ESTILO} />
        )}
      </div>
    </>
  )
}
