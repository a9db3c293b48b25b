/*
 * Checks where a domain points and shows the answer. Submitting sends the domain and the expected
 * destination to the main process, and the reply becomes either an error line or a diagnosis with
 * one row per resolver. It is independent of the panel's shared state, so a check can run while a
 * build or an upload does.
 */
import { type FormEvent, useState } from 'react'
import type { ChecagemDeDominio } from '../../../shared/registros/hospedagem'
import { Botao } from '../../base/controles/Botao'
import { Campo } from '../../base/controles/Campos'
import { Secao } from '../../base/controles/Painel'
import { Selo } from '../../base/controles/Sinais'
import { Tabela } from '../../base/controles/Tabela'
import { useAVista } from '../../base/controles/useAVista'
import { avisarFalha } from './hospedagem'
import { httpsEmTexto, seloDoDominio } from './textos'

/** Whether visitors who type the domain get to the site. */
export function SecaoDominio({ projectId }: { projectId: string }) {
  const [dominio, setDominio] = useState('')
  // The IP or name the domain should point to, not one of the hosting targets. It may stay empty,
  // and is passed on as typed.
  const [alvo, setAlvo] = useState('')
  const [checando, setChecando] = useState(false)
  // Holds what the check itself answered; a call that throws is told by avisarFalha instead.
  const [erro, setErro] = useState<string | null>(null)
  const [resultado, setResultado] = useState<ChecagemDeDominio | null>(null)

  async function checar(evento: FormEvent) {
    evento.preventDefault()
    // A blank domain is dropped without a message or a call.
    if (!dominio.trim()) return
    setChecando(true)
    setErro(null)
    try {
      const checagem = await mivo.deploy.checarDominio(projectId, dominio, alvo)
      // An answer that isn't ok clears the former diagnosis, so an error never stands beside the
      // result of an earlier check.
      setResultado(checagem.ok ? checagem.resultado : null)
      // An empty erro would show nothing at all, hence the fallback text.
      if (!checagem.ok) setErro(checagem.erro || 'não deu')
    } catch (falha) {
      avisarFalha(falha)
    }
    // Comes after the catch, so the button is freed when the call fails too.
    setChecando(false)
  }

  return (
    <Secao titulo="CONECTAR DOMÍNIO">
      <p className="miudo">confere se quem digita o endereço do site no navegador chega à sua hospedagem.</p>
      <form className="hospedagem-dominio" onSubmit={checar}>
        <Campo
          aria-label="domínio"
          placeholder="padariadocliente.com.br"
          maxLength={253}
          value={dominio}
          onChange={({ target }) => setDominio(target.value)}
        />
        <Campo
          placeholder="para onde deveria apontar (IP ou nome)"
          maxLength={253}
          value={alvo}
          onChange={({ target }) => setAlvo(target.value)}
        />
        <Botao type="submit" tamanho="medio" ocupado={checando && 'checando'}>
          checar DNS
        </Botao>
      </form>
      <div role="status">
        {erro && <p className="texto-erro">{erro}</p>}
        {resultado && <Diagnostico {...resultado} />}
      </div>
    </Secao>
  )
}

function Diagnostico(checagem: ChecagemDeDominio) {
  const { dominio, resumo, registros, https, ns } = checagem
  const { rotulo, tom } = seloDoDominio(checagem)
  const ref = useAVista<HTMLDivElement>()
  // Rows are keyed by resolver, so a check must list each one only once.
  return (
    <div ref={ref} className="hospedagem-diagnostico">
      <p className="fila">
        <Selo tom={tom}>{rotulo}</Selo> <b>{dominio}</b>
      </p>
      <p>{resumo}</p>
      <Tabela>
        <tbody>
          {registros.map(registro => (
            <tr key={registro.resolvedor}>
              <th scope="row">{registro.resolvedor}</th>
              <td className="numero mono">{visto(registro)}</td>
            </tr>
          ))}
        </tbody>
      </Tabela>
      <p className="miudo">HTTPS: {httpsEmTexto(https)}</p>
      {ns.length > 0 && <p className="miudo">servidores de nome: {ns.join(' · ')}</p>}
    </div>
  )
}

/**
 * What one resolver saw, as text for its cell. An error wins over any records. Otherwise the a
 * entries come first and cname after them: two of the former and one of the latter give three
 * parts joined by dots, and none at all gives a dash.
 */
function visto({ a, cname, erro }: ChecagemDeDominio['registros'][number]): string {
  // Only 'nao-existe' is a definite answer about the domain; every other error is shown as no
  // reply.
  if (erro) return erro === 'nao-existe' ? 'não existe' : 'sem resposta'
  return [...a, ...cname].join(' · ') || '—'
}
