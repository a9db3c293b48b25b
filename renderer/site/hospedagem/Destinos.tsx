import { Fragment, useId, useState } from 'react'
import type { AlvoNaTela } from '../../../shared/registros/hospedagem'
import { Botao } from '../../base/controles/Botao'
import { Cartao } from '../../base/controles/Cartao'
import { Confirmar } from '../../base/controles/Confirmar'
import { semPerderFoco } from '../../base/controles/foco'
import { Secao } from '../../base/controles/Painel'
import { Selo } from '../../base/controles/Sinais'
import { useObservavel } from '../../base/observavel'
import { Recado, vez } from './acoes'
import { FormAlvo } from './FormAlvo'
import type { Hospedagem } from './hospedagem'
import { recadoDaInterrupcao } from './textos'

/** Where the site can go: one target is chosen, and another may be added. */
export function Destinos({ hospedagem, alvo }: { hospedagem: Hospedagem; alvo: AlvoNaTela | undefined }) {
  const id = useId()
  const { alvos, releases, semBuild, ocupado, recado } = useObservavel(hospedagem.estado)
  const [formAberto, setFormAberto] = useState(false)
  const enviando = ocupado === 'publicar' || ocupado?.startsWith('republicar')
  return (
    <Secao titulo="ONDE PUBLICAR">
      {semBuild && (
        <p className="hospedagem-atencao">
          para publicar daqui, este site precisa de um script de build: peça ao agente um que escreva o site
          pronto na pasta “deploy”.
        </p>
      )}
      {alvos.length === 0 && !formAberto && <p className="miudo">nenhum destino configurado ainda.</p>}
      {alvos.length > 0 && (
        <div className="hospedagem-alvos" role="radiogroup" aria-label="onde publicar">
          {alvos.map(cada => (
            <Fragment key={cada.id}>
              <Cartao
                name={id}
                titulo={cada.nome}
                texto={descricao(cada)}
                selos={
                  <>
                    <Selo>{cada.kind}</Selo>
                    {falta(cada) && <Selo tom="ambar">falta a senha</Selo>}
                  </>
                }
                checked={cada === alvo}
                onChange={() => hospedagem.escolher(cada.id)}
              />
              {cada === alvo && falta(cada) && (
                <p className="miudo">para pôr a senha, adicione este destino de novo, com o mesmo nome.</p>
              )}
              {cada === alvo && cada.interrompida && !enviando && (
                <p className="hospedagem-atencao">
                  {recadoDaInterrupcao(cada.interrompida, releases.length > 0)}
                </p>
              )}
            </Fragment>
          ))}
        </div>
      )}
      <div className="fila">
        <Botao onClick={() => setFormAberto(!formAberto)}>
          {formAberto ? 'cancelar' : 'adicionar destino'}
        </Botao>
        {/* A provider is reached by the agent alone. */}
        {alvo && alvo.kind !== 'mcp' && (
          <Botao {...vez(ocupado, 'testar', 'testando')} onClick={() => hospedagem.testar(alvo.id)}>
            testar conexão
          </Botao>
        )}
        {alvo && <Excluir hospedagem={hospedagem} alvo={alvo} />}
      </div>
      {recado?.de === 'testar' && <Recado {...recado} />}
      {formAberto && (
        <FormAlvo
          projectId={hospedagem.projectId}
          alvos={alvos}
          onMudou={async novo => {
            await hospedagem.ler()
            hospedagem.escolher(novo)
          }}
          onSalvo={() => semPerderFoco(() => setFormAberto(false))}
        />
      )}
    </Secao>
  )
}

function Excluir({ hospedagem, alvo: { id, nome, temSenha } }: { hospedagem: Hospedagem; alvo: AlvoNaTela }) {
  const { ocupado } = useObservavel(hospedagem.estado)
  const [perguntando, setPerguntando] = useState(false)
  return (
    <>
      <Botao tom="quieto" {...vez(ocupado, 'excluir', true)} onClick={() => setPerguntando(true)}>
        excluir
      </Botao>
      {perguntando && (
        <Confirmar
          noPainel
          titulo={`Excluir “${nome}”?`}
          texto={`O Mivo esquece este destino${temSenha ? ' e a senha dele' : ''}. O site que está no servidor continua lá.`}
          acao="excluir o destino"
          onConfirmar={() => hospedagem.excluir(id)}
          onFechar={() => setPerguntando(false)}
        />
      )}
    </>
  )
}

const falta = ({ kind, temSenha }: AlvoNaTela) => kind !== 'mcp' && !temSenha

function descricao({ kind, server, user = '', host = '', remoteDir }: AlvoNaTela): string {
  const conta = kind === 'mcp' ? server : `${user}@${host}`
  return [conta, remoteDir].filter(Boolean).join(' · ')
}
