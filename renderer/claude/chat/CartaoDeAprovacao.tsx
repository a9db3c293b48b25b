import { useId, useLayoutEffect, useRef } from 'react'
import type { Aprovacao, InstallIntent } from '../../../shared/registros/agente'
import { Botao } from '../../base/controles/Botao'
import { Selo } from '../../base/controles/Sinais'
import './aprovacao.css'

/** What the agent asks to do with a tool. */
const PEDIDO = new Map([
  ['Read', 'ler um arquivo'],
  ['Write', 'criar um arquivo'],
  ['Edit', 'alterar um arquivo'],
  ['Glob', 'procurar arquivos'],
  ['Grep', 'procurar dentro dos arquivos'],
  ['WebFetch', 'abrir uma página da web'],
  ['WebSearch', 'buscar na web'],
  ['TodoWrite', 'anotar as próprias tarefas'],
  ['BashOutput', 'ler o que o comando imprimiu'],
  ['KillShell', 'encerrar um comando'],
  ['Skill', 'usar uma skill'],
  ['Task', 'abrir um agente auxiliar'],
  ['Agent', 'abrir um agente auxiliar'],
  // Asked for each address that a running command wants to reach.
  ['SandboxNetworkAccess', 'deixar um comando acessar a internet'],
])

export function tituloDaAprovacao({ kind, toolName, conexao }: Aprovacao): string {
  if (kind === 'bash') return 'rodar no terminal'
  if (conexao) return `usar ${conexao}`
  if (kind === 'leitura-fora') return 'ler um arquivo fora do projeto'
  return PEDIDO.get(toolName) ?? 'fazer uma ação que o Mivo não conhece'
}

function notaDaInstalacao({ packages }: InstallIntent, suspeitos: readonly string[]): string {
  const nomes = packages.map(({ name, version }) => (version ? `${name}@${version}` : name)).join(', ')
  const alerta = suspeitos.length ? ` — ${suspeitos.join(', ')} parece imitar um pacote conhecido` : ''
  return `instala ${nomes}${alerta}`
}

/**
 * When a card with the focus disappears, the next card gets it as a whole, and not its button: a key that is still held down
 * must not answer that one too.
 */
function passarFoco(cartao: HTMLElement, campo: string): void {
  // Cards below an open panel or the Studio don't count.
  const cartoes = [...document.querySelectorAll<HTMLElement>('.aprovacao:not([inert] *, [hidden] *)')]
  const outro = cartoes[cartoes.indexOf(cartao) + 1] ?? cartoes.find(outro => outro !== cartao)
  const proximo = outro ?? document.getElementById(campo)
  proximo?.focus()
}

type Props = {
  aprovacao: Aprovacao
  /** The id of the field in which the person goes on after the last card. */
  campo?: string
  onResponder: (id: string, allow: boolean, sessao: boolean) => void
}

/** Asks the person about a step that the agent doesn't take without their answer. */
export function CartaoDeAprovacao({ aprovacao, campo = 'caixa-do-chat', onResponder }: Props) {
  const titulo = useId()
  const caixa = useRef<HTMLElement>(null)
  const { id, detail, flags, install, suspiciousPackages, grantKey } = aprovacao
  /** Ties the buttons to their card, as several may wait at once. */
  const destes = { sobre: titulo, 'aria-describedby': `${titulo}detalhe` }

  useLayoutEffect(() => {
    const cartao = caixa.current!
    return () => {
      if (cartao.contains(document.activeElement)) passarFoco(cartao, campo)
    }
  }, [campo])

  return (
    <section ref={caixa} className="aprovacao" aria-labelledby={titulo} tabIndex={-1}>
      <h3 id={titulo}>
        <span aria-hidden="true">▲</span> {tituloDaAprovacao(aprovacao)}
      </h3>
      {detail.trim() && (
        <pre id={`${titulo}detalhe`} className="comando">
          {detail}
        </pre>
      )}
      {flags.length > 0 && (
        <p className="aprovacao-bandeiras">
          {flags.map(flag => (
            <Selo key={flag} tom="bandeira">
              {flag}
            </Selo>
          ))}
        </p>
      )}
      {install && <p className="aprovacao-nota">{notaDaInstalacao(install, suspiciousPackages)}</p>}
      <p className="aprovacao-botoes">
        <Botao
          tom={flags.length ? 'perigo' : 'simples'}
          {...destes}
          onClick={() => onResponder(id, true, false)}
        >
          confirmar
        </Botao>
        <Botao {...destes} dica="o agente segue sem isto" onClick={() => onResponder(id, false, false)}>
          ignorar
        </Botao>
        {grantKey !== null && (
          <Botao tom="quieto" {...destes} onClick={() => onResponder(id, true, true)}>
            permitir nesta sessão
          </Botao>
        )}
      </p>
    </section>
  )
}
