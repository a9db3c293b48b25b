import { type FormEvent, useId, useState } from 'react'
import { PASTA_PADRAO, PROVEDORES } from '../../../shared/hospedagem'
import type { AlvoDeEnvio } from '../../../shared/registros/hospedagem'
import { SEGREDO } from '../../../shared/segredos'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { Campo, LinhaDeChave, Selecao } from '../../base/controles/Campos'
import { Segmentado } from '../../base/controles/Segmentado'
import { useAVista } from '../../base/controles/useAVista'
import { avisarFalha } from './hospedagem'
import { idDoAlvo } from './textos'

const TIPOS = [
  { valor: 'ftp', texto: 'FTP / cPanel' },
  { valor: 'mcp', texto: PROVEDORES.map(({ nome }) => nome).join(', ') },
] as const

type Props = {
  projectId: string
  alvos: readonly AlvoDeEnvio[]
  /** The target of that id is stored, and its password perhaps not. */
  onMudou: (id: string) => Promise<void>
  onSalvo: () => void
}

/** A new target, or a known one's new particulars. */
export function FormAlvo({ projectId, alvos, onMudou, onSalvo }: Props) {
  const id = useId()
  const formulario = useAVista<HTMLFormElement>()
  const [tipo, setTipo] = useState<(typeof TIPOS)[number]['valor']>('ftp')
  const [nome, setNome] = useState('')
  const [host, setHost] = useState('')
  const [ftps, setFtps] = useState(true)
  const [salvando, setSalvando] = useState(false)
  const falta = !nome.trim() ? 'dê um nome ao destino' : tipo === 'ftp' && !host.trim() && 'informe o host'

  async function salvar(evento: FormEvent<HTMLFormElement>) {
    evento.preventDefault()
    // The password goes from its field to the vault, and nowhere else.
    const campos = new FormData(evento.currentTarget)
    const valor = (campo: string) => String(campos.get(campo) ?? '').trim()
    const senha = String(campos.get('senha') ?? '')
    const comuns = {
      id: idDoAlvo(nome.trim(), projectId, alvos),
      nome: nome.trim(),
      remoteDir: valor('remoteDir'),
    }
    setSalvando(true)
    try {
      await mivo.deploy.saveTarget(
        projectId,
        tipo === 'mcp'
          ? { ...comuns, kind: 'mcp', server: valor('server') }
          : { ...comuns, kind: ftps ? 'ftps' : 'ftp', host: host.trim(), port: 21, user: valor('user') },
      )
      const guardada = !senha || (await guardarSenha(comuns.id, senha))
      await onMudou(comuns.id)
      if (guardada) return onSalvo()
    } catch (erro) {
      avisarFalha(erro)
    }
    setSalvando(false)
  }

  return (
    <form ref={formulario} className="painel-faixa painel-form" onSubmit={salvar}>
      <Segmentado nome="tipo de destino" opcoes={TIPOS} valor={tipo} onEscolher={setTipo} />
      <Campo
        autoFocus
        aria-label="nome do destino"
        placeholder={tipo === 'mcp' ? 'nome (ex: site da clínica)' : 'nome (ex: hostgator do cliente)'}
        maxLength={60}
        value={nome}
        onChange={({ target }) => setNome(target.value)}
      />
      {tipo === 'mcp' ? (
        <>
          <Selecao name="server" aria-label="provedor">
            {PROVEDORES.map(({ id, nome, servico = nome }) => (
              <option key={id} value={id}>
                {servico}
              </option>
            ))}
          </Selecao>
          <Campo
            key="mcp"
            name="remoteDir"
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
            <Campo name="user" aria-label="usuário" placeholder="usuário" maxLength={120} />
            <Campo name="senha" type="password" aria-label="senha" placeholder="senha" maxLength={4_096} />
            <Campo
              key="ftp"
              name="remoteDir"
              aria-label="pasta no servidor"
              placeholder={PASTA_PADRAO}
              defaultValue={PASTA_PADRAO}
              maxLength={255}
            />
            <LinhaDeChave titulo="FTPS" ligada={ftps} onMudar={setFtps} />
          </div>
        </>
      )}
      <div className="fila">
        <Botao type="submit" disabled={!!falta} ocupado={salvando} aria-describedby={id}>
          salvar destino
        </Botao>
        <span id={id} className="miudo">
          {falta}
        </span>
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
    const { mode } = await mivo.secrets.set(SEGREDO.doAlvo(targetId), senha)
    if (mode === 'ephemeral') avisar('senha aceita, mas sem cofre do sistema aqui — vale só nesta sessão')
    return true
  } catch {
    avisar('o destino foi salvo, mas a senha não foi guardada. salve de novo', 'erro')
    return false
  }
}
