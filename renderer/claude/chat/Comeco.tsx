/*
 * Offers either a question about the site or a list of ready-made requests, chosen by whether the
 * site has a briefing. Picking a request only writes it into the chat box, which the conversation
 * reads when the person sends; nothing is sent from here.
 */
import type { Observavel } from '../../base/observavel'
import './comeco.css'

/**
 * Each `rotulo` is also the React key, so no two may be the same. The last prompt is left open at
 * its end for the person to complete.
 */
const SUGESTOES = [
  {
    rotulo: 'landing de serviço',
    nota: 'uma página, uma oferta, um formulário',
    prompt:
      'Landing page de uma página para um prestador de serviço. Seções: topo com a proposta em uma frase, três provas de valor, depoimentos, perguntas frequentes e um formulário de contato que funcione. Tom sóbrio, sem jargão de marketing.',
  },
  {
    rotulo: 'site institucional',
    nota: 'quatro páginas, com conteúdo em markdown',
    prompt:
      'Site institucional de quatro páginas — início, sobre, serviços e contato — com o conteúdo em markdown na pasta conteudo/ para eu editar depois sem mexer no código.',
  },
  {
    rotulo: 'portfólio',
    nota: 'grade de trabalhos com página própria',
    prompt:
      'Portfólio com grade de trabalhos na home e uma página por projeto. Imagens responsivas com srcset, tipografia grande e navegação discreta.',
  },
  {
    rotulo: 'partir de uma referência',
    nota: 'descreva um site que você gosta',
    prompt:
      'Quero um site com a mesma sensação de [cole aqui o endereço ou descreva o site], mas com identidade própria: ',
  },
]

type Props = {
  temBriefing: boolean | null
  instrucao: string
  caixa: Observavel<string>
}

/** Stands in an empty conversation, and tells what to say first. */
export function Comeco({ temBriefing, instrucao, caixa }: Props) {
  // Compared with `false` on purpose: null, which is what a failed reading of the memory leaves,
  // gets the suggestions and not the question.
  if (temBriefing === false)
    return (
      <div className="comeco">
        <h2 className="titulo titulo-medio">antes de construir, me dê contexto.</h2>
        <p>{instrucao}</p>
      </div>
    )
  // A click replaces whatever the box held.
  return (
    <div className="comeco">
      <h2 className="titulo titulo-medio">o que você quer fazer neste site?</h2>
      <p>o agente trabalha na pasta do projeto, e cada turno vira um checkpoint.</p>
      <ul>
        {SUGESTOES.map(({ rotulo, nota, prompt }) => (
          <li key={rotulo}>
            <button type="button" onClick={() => caixa.mudar(prompt)}>
              <strong>{rotulo}</strong> <span>{nota}</span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  )
}
