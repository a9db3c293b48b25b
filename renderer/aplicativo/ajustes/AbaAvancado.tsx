// What the application found on this machine, and where it keeps things.
import { type MouseEvent, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { bytesEmTexto } from '../../../shared/formatos'
import type { AchadoDaMaquina, DiagnosticoDaMaquina, PesoDaPasta } from '../../../shared/registros/aplicacao'
import { abrirPasta } from '../../base/avisos/abrirPasta'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { focarTitulo } from '../../base/controles/foco'
import { Tabela } from '../../base/controles/Tabela'
import { Ficha } from './Ficha'
import { Secao } from './linhas'
import './avancado.css'

/**
 * Turns a rejection into the value 'falhou', so that both callers handle failure as one more state
 * and need no catch.
 */
const olhar = () => mivo.diagnostico.estado().catch(() => 'falhou' as const)

export function AbaAvancado({ zoom }: { zoom: number }) {
  // Null means that the first look hasn't ended; 'falhou' brings up the retry button; anything
  // else is the diagnosis itself.
  const [maquina, setMaquina] = useState<DiagnosticoDaMaquina | 'falhou' | null>(null)

  useEffect(() => {
    olhar().then(setMaquina)
  }, [])

  // The failure view stays up during the new look, as the state isn't set back to null first.
  async function tentarDeNovo() {
    const vista = await olhar()
    if (vista === 'falhou') avisar('ainda não deu para olhar a máquina', 'erro')
    else focarTitulo() // The pressed button is no longer there.
    // After a second failure this sets the same value again, so the view stays as it was and the
    // notice is the only sign that something was tried.
    setMaquina(vista)
  }

  // This check and the next leave only a real diagnosis, which the destructuring below relies on.
  if (!maquina) return <p className="ajustes-dica avancado-espera">olhando a máquina…</p>
  if (maquina === 'falhou')
    return (
      <div className="avancado-falha">
        <p className="ajustes-dica">não deu para olhar a máquina.</p>
        <Botao onClick={tentarDeNovo}>tentar de novo</Botao>
      </div>
    )

  const { versao, casca, node, achados, pastaDeDados, transcritos } = maquina
  return (
    <>
      <Secao titulo={`Mivo ${versao}`} nota={[casca, `Node ${node}`].filter(Boolean).join(' · ')}>
        <p>
          <strong>nada sai desta máquina.</strong> não há telemetria, não há servidor nosso, e nenhum projeto,
          código ou trecho de conversa é enviado para lugar nenhum. o Claude recebe o que você manda na
          conversa, e só.
        </p>
      </Secao>
      <Secao
        titulo="o que o Mivo encontrou aqui"
        nota='quando algo falta, o botão correspondente some da tela — e "sumiu" é indistinguível de "não existe". esta lista é onde a ausência tem nome.'
      >
        <ul className="avancado-achados">
          {achados.map(achado => (
            <Achado key={achado.nome} {...achado} />
          ))}
        </ul>
      </Secao>
      <Secao
        titulo="onde ficam as suas coisas"
        nota="o transcrito de cada conversa é gravado em disco pelo próprio Claude Code, fora da pasta do Mivo. continua nesta máquina — mas nunca tinha sido dito onde."
      >
        <Ficha
          mono
          itens={[
            ['dados do app', pastaDeDados],
            ['conversas com o Claude', transcritos],
          ]}
        />
        <div className="fila">
          <Botao onClick={() => abrirPasta(mivo.diagnostico.abrirPasta('dados'))}>
            abrir a pasta de dados
          </Botao>
          <Botao onClick={() => abrirPasta(mivo.diagnostico.abrirPasta('projetos'))}>
            abrir a pasta dos sites
          </Botao>
        </div>
      </Secao>
      <Disco />
      <Secao titulo="o arquivo de ajustes">
        <p>
          toda gravação deixa uma cópia do anterior ao lado, com a extensão <code>.bak</code>. o zoom atual é{' '}
          {zoom}%.
        </p>
      </Secao>
    </>
  )
}

/**
 * What is lost without the item is told only when it is missing; a detail is shown in both cases.
 */
const Achado = ({ nome, ok, detalhe, semEle }: AchadoDaMaquina) => (
  <li data-ok={ok}>
    <strong>{nome}</strong>
    <span>{ok ? 'encontrado' : 'não encontrado'}</span>
    {detalhe && <span className="mono">{detalhe}</span>}
    {!ok && semEle && <p>{semEle}</p>}
  </li>
)

/**
 * Measures only when asked, since adding up the folders takes seconds. The table appears with the
 * first progress report, or with the result if none came before.
 */
function Disco() {
  const [pesos, setPesos] = useState<readonly PesoDaPasta[] | null>(null)
  // Goes from 'parado' to 'somando' to 'medido', and back to 'parado' on failure. Once it is
  // 'medido' the button is gone, so measuring again takes a newly made tab.
  const [estado, setEstado] = useState<'parado' | 'somando' | 'medido'>('parado')
  const tabela = useRef<HTMLTableElement>(null)

  // The button is taken from the event right away, because React clears `currentTarget` once the
  // handler has returned at its first await.
  async function medir({ currentTarget: botao }: MouseEvent) {
    setEstado('somando')
    // Listening starts before the request, so that early partial sums aren't missed.
    const parar = mivo.diagnostico.onDiscoProgresso(setPesos)
    try {
      const medidos = await mivo.diagnostico.disco()
      // Has to be read before the render below, which removes the button and would take the focus
      // with it.
      const comFoco = document.activeElement === botao
      // Forces the render now: if no progress came before, the table doesn't exist yet and the ref
      // would still be null on the next step.
      flushSync(() => {
        setPesos(medidos)
        setEstado('medido')
      })
      // Somebody who has moved on to another control meanwhile keeps the focus there. The table
      // can take it from code because of its `tabIndex` of -1.
      if (comFoco) tabela.current?.focus()
    } catch {
      // Partial sums must go too, or they would pass for the full result.
      setPesos(null)
      setEstado('parado')
      avisar('não deu para medir o disco', 'erro')
    }
    // Reached after success and failure alike, as the catch doesn't throw again.
    parar()
  }

  return (
    <Secao titulo="espaço em disco">
      <div className="avancado-disco">
        <p role="status">
          {estado === 'medido'
            ? 'nada apaga sozinho. o catálogo e o mercado se refazem se você apagar; a pasta dos sites, não.'
            : 'somar as pastas leva alguns segundos — a dos sites tem as dependências de cada cópia de trabalho dentro.'}
        </p>
        {estado !== 'medido' && (
          <Botao ocupado={estado === 'somando' && 'somando'} onClick={medir}>
            medir o disco
          </Botao>
        )}
      </div>
      {pesos && (
        <Tabela ref={tabela} tabIndex={-1} aria-label="espaço em disco">
          <tbody>
            {pesos.map(({ pasta, bytes }) => (
              <tr key={pasta}>
                <th scope="row" className="mono">
                  {pasta}
                </th>
                <td className="numero">{bytesEmTexto(bytes)}</td>
              </tr>
            ))}
          </tbody>
        </Tabela>
      )}
    </Secao>
  )
}
