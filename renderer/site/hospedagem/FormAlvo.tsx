/*
 * Creates or changes one hosting target and stores its password apart from it. The inputs that
 * validation or hints depend on live in state, and the rest are read from the form on submit.
 * Saving goes in a fixed order: the target, then its password, then onMudou so that the panel
 * reads again, and onSalvo only when nothing failed. If the password can't be stored the form
 * stays open, now bound to the target that already exists.
 */
import { type FormEvent, useEffect, useId, useRef, useState } from 'react'
import { PASTA_PADRAO, PROVEDORES } from '../../../shared/hospedagem'
import type { AlvoDeEnvio, AlvoNaTela } from '../../../shared/registros/hospedagem'
import { SEGREDO } from '../../../shared/segredos'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Campo, LinhaDeChave, Selecao } from '../../base/controles/Campos'
import { Segmentado } from '../../base/controles/Segmentado'
import { useAVista } from '../../base/controles/useAVista'
import { avisarFalha } from './hospedagem'
import { abreNumaPasta, deMesmoNome, faltaSenha, idDoAlvo, mudou } from './textos'

/**
 * Two choices for three kinds: 'ftp' covers both plain FTP and FTPS, which the switch in the form
 * tells apart.
 */
const TIPOS = [
  { valor: 'ftp', texto: 'FTP / cPanel' },
  { valor: 'mcp', texto: PROVEDORES.map(({ nome }) => nome).join(', ') },
] as const

/** What the form is opened for: a new target, or one that is known. */
export interface PedidoDeForm {
  /** The id of the known one. */
  mudar?: string
  /** The host has refused its password. */
  semEntrada?: boolean
}

type Props = {
  projectId: string
  alvos: readonly AlvoNaTela[]
  pedido: PedidoDeForm
  /** Opens the form for the target of that id instead. */
  onMudarOutro: (id: string) => void
  /** The target of that id is stored, and its password perhaps not. */
  onMudou: (id: string) => Promise<void>
  /**
   * Called only when the target is stored and its password is too, or the password field was left
   * blank.
   */
  onSalvo: () => void
}

/** A new target, or a known one with all that it has: whoever corrects one thing leaves the rest as it is. */
export function FormAlvo({ projectId, alvos, pedido, onMudarOutro, onMudou, onSalvo }: Props) {
  const id = useId()
  const formulario = useAVista<HTMLFormElement>()
  // Stays null for an 'mcp' target, which has no password field.
  const campoDaSenha = useRef<HTMLInputElement>(null)
  /** A new target is a known one as soon as it is stored, even if its password isn't yet. */
  const [idSalvo, setIdSalvo] = useState(pedido.mudar)
  // Undefined for a new target until onMudou has brought a list that contains the saved id.
  const alvo = alvos.find(alvo => alvo.id === idSalvo)
  // This and the states below take their initial values once, at mount. A later change of alvos or
  // pedido doesn't refill them, so what the person has typed survives a reload of the list, and
  // showing another target takes a fresh mount.
  const [tipo, setTipo] = useState<(typeof TIPOS)[number]['valor']>(alvo?.kind === 'mcp' ? 'mcp' : 'ftp')
  const [nome, setNome] = useState(alvo?.nome ?? '')
  const [host, setHost] = useState(alvo?.host ?? '')
  // Off only for a target stored as plain 'ftp'; a new one starts with FTPS on.
  const [ftps, setFtps] = useState(alvo?.kind !== 'ftp')
  // A known target without a folder shows an empty field, not the default, so that opening the
  // form doesn't quietly give it one.
  const [pasta, setPasta] = useState((alvo ? alvo.remoteDir : PASTA_PADRAO) ?? '')
  const [salvando, setSalvando] = useState(false)
  // A target may keep its own name, so the list is searched only when the name differs from the
  // stored one. The result is the clashing target itself, which the form offers to open instead.
  const outro = nome.trim() !== alvo?.nome && deMesmoNome(nome, alvos, idSalvo)
  // The first thing that stops saving, or false when nothing does. The name comes before the clash
  // and the clash before the host, which only an 'ftp' target is asked for.
  const falta = !nome.trim()
    ? 'dê um nome ao destino'
    : outro
      ? `já há um destino “${outro.nome}”.`
      : tipo === 'ftp' && !host.trim() && 'informe o host'

  const naSenha = pedido.semEntrada || (alvo && faltaSenha(alvo))
  // biome-ignore lint/correctness/useExhaustiveDependencies: each time that the person is led here
  useEffect(() => {
    // The effect depends on the pedido object, not on its contents: a second click on the link to
    // correct the login makes a new object, and so brings the focus back here.
    if (naSenha) campoDaSenha.current?.focus()
  }, [pedido])

  async function salvar(evento: FormEvent<HTMLFormElement>) {
    // Without this the browser would submit the form itself and load a page.
    evento.preventDefault()
    // The password goes from its field to the vault, and nowhere else.
    const campos = new FormData(evento.currentTarget)
    // A field that isn't on screen reads as an empty string.
    const valor = (campo: string) => String(campos.get(campo) ?? '').trim()
    // Not trimmed, unlike the other fields, since spaces can be part of a password. Empty means
    // that the stored one stays.
    const senha = String(campos.get('senha') ?? '')
    const comuns = {
      id: idSalvo ?? idDoAlvo(nome.trim(), projectId, alvos),
      nome: nome.trim(),
      remoteDir: valor('remoteDir'),
    }
    // The form has no field for the port, so a known target keeps its own and a new one gets 21.
    const port = alvo ? alvo.port : 21
    const novo: AlvoDeEnvio =
      tipo === 'mcp'
        ? { ...comuns, kind: 'mcp', server: valor('server') }
        : { ...comuns, kind: ftps ? 'ftps' : 'ftp', host: host.trim(), port, user: valor('user') }
    setSalvando(true)
    try {
      // A stored target goes to the end of the list, and the first one is what the panel offers.
      if (mudou(alvo, novo)) await mivo.deploy.saveTarget(projectId, novo)
      // Set before the password is tried. If that fails, the next save reuses this id and changes
      // the same target, where otherwise it would create a second one.
      setIdSalvo(novo.id)
      // A blank password counts as done. guardarSenha answers false instead of throwing, so the
      // lines below run even when the vault refuses.
      const guardada = !senha || (await guardarSenha(novo.id, senha))
      // Runs whether or not the password was kept, because the target itself is stored by now and
      // the panel has to show it.
      await onMudou(novo.id)
      if (guardada) return onSalvo()
    } catch (erro) {
      avisarFalha(erro)
    }
    // Reached after a failure or an unsaved password, so that the person can try again; full
    // success has returned above.
    setSalvando(false)
  }

  return (
    <form ref={formulario} className="painel-faixa painel-form" onSubmit={salvar}>
      {!pedido.mudar && (
        <Segmentado nome="tipo de destino" opcoes={TIPOS} valor={tipo} onEscolher={setTipo} />
      )}
      {tipo === 'ftp' && !pedido.mudar && (
        <p className="miudo">
          a hospedagem manda estes dados por e-mail quando você a contrata. eles também estão no painel dela,
          em “contas de FTP”.
        </p>
      )}
      <Campo
        autoFocus={!naSenha}
        aria-label="nome do destino"
        placeholder={tipo === 'mcp' ? 'nome (ex: site da clínica)' : 'nome (ex: hostgator do cliente)'}
        maxLength={60}
        value={nome}
        onChange={({ target }) => setNome(target.value)}
      />
      {tipo === 'mcp' ? (
        <>
          <Selecao name="server" aria-label="provedor" defaultValue={alvo?.server}>
            {PROVEDORES.map(({ id, nome, servico = nome }) => (
              <option key={id} value={id}>
                {servico}
              </option>
            ))}
          </Selecao>
          <Campo
            key="mcp"
            name="remoteDir"
            defaultValue={alvo?.remoteDir}
            maxLength={255}
            placeholder="site ou projeto no provedor (opcional)"
          />
        </>
      ) : (
        <>
          <Campo
            aria-label="host"
            placeholder="ftp.padariadocliente.com.br"
            maxLength={255}
            value={host}
            onChange={({ target }) => setHost(target.value)}
          />
          <div className="hospedagem-dupla">
            <Campo
              name="user"
              aria-label="usuário"
              placeholder="usuário"
              defaultValue={alvo?.user}
              maxLength={120}
            />
            <Campo
              ref={campoDaSenha}
              name="senha"
              type="password"
              aria-label="senha"
              placeholder={alvo?.temSenha ? 'em branco, fica a atual' : 'senha'}
              maxLength={4_096}
            />
            <Campo
              key="ftp"
              name="remoteDir"
              aria-label="pasta no servidor"
              placeholder={PASTA_PADRAO}
              value={pasta}
              maxLength={255}
              onChange={({ target }) => setPasta(target.value)}
            />
            <LinhaDeChave titulo="FTPS" ligada={ftps} onMudar={setFtps} />
          </div>
          {abreNumaPasta(pasta) && (
            <p className="miudo">
              se o site vai abrir numa pasta do endereço, como cliente.com.br/novo, confira as páginas depois
              de publicar. se faltar algo, peça ao agente para preparar o site para essa pasta.
            </p>
          )}
        </>
      )}
      <div className="fila hospedagem-botoes">
        <Botao type="submit" disabled={!!falta} ocupado={salvando} aria-describedby={id}>
          salvar destino
        </Botao>
        <span id={id} className="miudo">
          {falta}
        </span>
        {outro && (
          <Botao tom="elo" onClick={() => onMudarOutro(outro.id)}>
            mudar esse
          </Botao>
        )}
      </div>
      {tipo === 'mcp' ? (
        <p className="miudo">
          conecte o servidor em <b>conexões</b> antes de publicar. quem publica é o agente, que tem as
          ferramentas — e como esses servidores mexem em conta, domínio e dinheiro,{' '}
          <b>cada passo pede sua confirmação</b>, toda vez.
        </p>
      ) : (
        <p className="miudo">
          a senha vai para o cofre do sistema.
          {!ftps && ' FTP simples manda a senha em texto claro pela rede; prefira FTPS.'}
        </p>
      )}
    </form>
  )
}

/** A target without its password takes no files, and only the person can tell it again. */
async function guardarSenha(targetId: string, senha: string): Promise<boolean> {
  try {
    // The secret's key is made from the target's id, so each target has its own. An 'ephemeral'
    // answer still counts as stored: the person is told that it lasts for this session, and the
    // form may close.
    const { mode } = await mivo.secrets.set(SEGREDO.doAlvo(targetId), senha)
    if (mode === 'ephemeral') avisar('senha aceita, mas sem cofre do sistema aqui — vale só nesta sessão')
    return true
  } catch {
    // The target was saved before this point, so the message asks only for another save, which
    // then retries the password.
    avisar('o destino foi salvo, mas a senha não foi guardada. salve de novo', 'erro')
    return false
  }
}
