import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { DiagnosticoDaConta } from '../../../shared/registros/conta'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Caminho } from '../../base/controles/Caminho'
import { Marca } from '../../base/desenhos/Marca'
import { Rua } from '../../base/desenhos/Rua'
import { EntradaDaChave } from './EntradaDaChave'
import { OQueEAChave, OQueEAConta } from './OQueE'
import { recadoDoQueFalta } from './recado'
import './boas-vindas.css'

const PONTOS = [
  {
    titulo: 'Você descreve, o Claude escreve o site',
    texto:
      'Em português, do jeito que você falaria com um freelancer. Ele cria os arquivos, roda o site na sua máquina e mostra o resultado ao lado da conversa.',
  },
  {
    titulo: 'O código é seu, numa pasta sua',
    texto:
      'Nada de projeto preso em plataforma. É HTML, CSS e JavaScript numa pasta comum, com git e um checkpoint a cada turno — dá para voltar atrás a qualquer momento.',
  },
  {
    titulo: 'Catálogo pronto, sem gastar turno',
    texto:
      'Modelos de site, peças e objetos 3D do catálogo aberto, prontos para trazer para o seu projeto. Aplicar um deles não chama o agente e não custa token nenhum.',
  },
  {
    titulo: 'Nada sai desta máquina',
    texto:
      'Não há conta do Mivo, não há servidor nosso e não há telemetria. Seus projetos, suas credenciais e suas conversas ficam neste computador.',
  },
]

/** The first screen, while nothing on this machine reaches Claude. */
export function BoasVindas({ onConectado }: { onConectado: () => void }) {
  return (
    <div className="boas-vindas">
      <main>
        <div>
          <Marca largura={44} />
          <h1 className="titulo">A nova forma de criar sites</h1>
          <p className="boas-vindas-resumo">
            O Mivo é um programa que roda no seu computador e usa o Claude para construir sites de verdade —
            na sua pasta, com o seu código.
          </p>
          <ol>
            {PONTOS.map(({ titulo, texto }) => (
              <li key={titulo}>
                <strong>{titulo}</strong>
                <p>{texto}</p>
              </li>
            ))}
          </ol>
          <Conexao onConectado={onConectado} />
        </div>
      </main>
      <Rua />
    </div>
  )
}

/** The three ways to Claude: a login that is there, a new one in the terminal, an API key. */
function Conexao({ onConectado }: { onConectado: () => void }) {
  const { diagnostico, procurando, procurar } = useProcura(onConectado)
  const [abrindo, setAbrindo] = useState(false)
  const [comChave, setComChave] = useState(false)
  const campo = useRef<HTMLInputElement>(null)

  async function procurarDeNovo() {
    // If nothing were said, the button would seem dead.
    if (!(await procurar())) avisar('ainda não achei um login do Claude aqui', 'erro')
  }

  async function ativarNoTerminal() {
    setAbrindo(true)
    const resposta = await mivo.credentials.abrirLogin().catch(() => ({ ok: false, motivo: '' }) as const)
    if (resposta.ok) avisar('terminal aberto — faça o login por lá e volte')
    else avisar(resposta.motivo || 'não deu para abrir o terminal', 'erro')
    setAbrindo(false)
  }

  function alternarChave() {
    flushSync(() => setComChave(!comChave)) // A hidden field takes no focus.
    campo.current?.focus()
  }

  return (
    <section aria-label="conectar o Claude" className="conexao">
      <p role="status" className="conexao-recado">
        {recadoDoQueFalta(diagnostico)}
      </p>
      {diagnostico?.comandoDeLogin && !diagnostico.credencialExiste && (
        <Comando texto={diagnostico.comandoDeLogin} />
      )}
      {diagnostico && (
        <p className="conexao-pasta">
          procurei em <code>{diagnostico.pasta}</code>
        </p>
      )}
      <OQueEAConta />
      <div className="fila conexao-botoes">
        <Botao tom="principal" tamanho="grande" ocupado={abrindo} onClick={ativarNoTerminal}>
          ativar o Claude no terminal
        </Botao>
        <Botao tamanho="grande" ocupado={procurando} onClick={procurarDeNovo}>
          procurar de novo
        </Botao>
      </div>
      <p className="miudo">
        abre uma janela de terminal com o login. termine por lá e volte — o Mivo percebe sozinho. nela só há
        texto: é assim mesmo.
      </p>
      <Botao tom="elo" aria-expanded={comChave} onClick={alternarChave}>
        {comChave ? 'esconder' : 'não tenho o Claude aqui — usar chave de API'}
      </Botao>
      {/* Only hidden, so that a key that was typed is there again on the next opening. */}
      <div hidden={!comChave} className="conexao-chave">
        <OQueEAChave />
        <EntradaDaChave
          campo={campo}
          grande
          acao="guardar"
          recusa="a chave não foi aceita"
          onConectado={onConectado}
        />
        <p className="miudo">
          vai para o cofre do sistema operacional. nunca aparece em log, nem é enviada para lugar nenhum além
          da API da Anthropic.
        </p>
      </div>
    </section>
  )
}

/** A command to be copied, and pasted into a terminal. */
function Comando({ texto }: { texto: string }) {
  const copiar = () =>
    navigator.clipboard.writeText(texto).then(
      () => avisar('comando copiado — cole num terminal'),
      () => avisar('não deu para copiar. selecione o comando e copie', 'erro'),
    )
  return (
    <div className="fila conexao-comando">
      <code>
        <Caminho texto={texto} />
      </code>
      <Botao onClick={copiar}>copiar o comando</Botao>
    </div>
  )
}

/** Looks for a login when the screen opens, when asked to, and whenever the person comes back to the window. */
function useProcura(onConectado: () => void) {
  const [diagnostico, setDiagnostico] = useState<DiagnosticoDaConta | null>(null)
  const [procurando, setProcurando] = useState(false)

  /** Answers whether there was a login. */
  async function procurar(): Promise<boolean> {
    setProcurando(true)
    try {
      const achado = await mivo.credentials.diagnostico()
      setDiagnostico(achado)
      if (!achado.credencialExiste) return false
      // biome-ignore lint/correctness/useHookAtTopLevel: a request, whatever its name
      await mivo.credentials.useSubscription()
      avisar('Claude conectado')
      onConectado()
      return true
    } catch {
      return false // the next look tries again
    } finally {
      setProcurando(false)
    }
  }

  const aoVoltar = useEffectEvent(procurar)
  useEffect(() => {
    const voltou = () => void aoVoltar()
    voltou()
    window.addEventListener('focus', voltou)
    return () => window.removeEventListener('focus', voltou)
  }, [])

  return { diagnostico, procurando, procurar }
}
