// How this machine reaches Claude, and the two secrets that belong to the person and to no site. Their values never come
// back to the page.
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { ContaDoSdk, CredentialStatus } from '../../../shared/registros/conta'
import { SEGREDO } from '../../../shared/segredos'
import { avisar } from '../../base/avisos/avisos'
import { useObservavel } from '../../base/observavel'
import { EntradaDaChave } from '../conta/EntradaDaChave'
import { OQueEAChave } from '../conta/OQueE'
import { dados, recarregarCredencial } from '../estado'
import { Esquecer } from './Esquecer'
import { Ficha } from './Ficha'
import { Secao } from './linhas'
import { TokenDoSketchfab } from './TokenDoSketchfab'
import './conta.css'

/**
 * Puts together two sources: the credential, followed through `dados`, and what the diagnosis says
 * of the session, kept in this component.
 */
export function AbaConta() {
  const lidos = useObservavel(dados)
  const [contaDoSdk, setContaDoSdk] = useState<ContaDoSdk | null>(null)

  // Asks for both at once and lets each fail by itself, so that a failed diagnosis doesn't hide a
  // good credential. Runs on opening and again after each change of the key.
  async function ler() {
    const [cred, maquina] = await Promise.allSettled([recarregarCredencial(), mivo.diagnostico.estado()])
    if (cred.status === 'rejected') avisar('não deu para ver como o Claude está conectado', 'erro')
    // A failed diagnosis brings no notice: null makes `Conta` show its hint in place of the
    // session's details, also where older details stood.
    setContaDoSdk(maquina.status === 'fulfilled' ? maquina.value.contaDoSdk : null)
  }
  // As an effect event it needn't be listed as a dependency, so the effect runs on mounting and
  // not again on each render, though `ler` is a new function every time.
  const aoAbrir = useEffectEvent(ler)
  // The `void` matters: React takes what an effect returns for its cleanup, and a promise isn't
  // one.
  useEffect(() => void aoAbrir(), [])

  // While `dados` holds a string there is no `cred` to draw. The reading above has been started
  // all the same, since the hooks come first.
  if (typeof lidos === 'string') return null
  return (
    <>
      <Conta cred={lidos.cred} contaDoSdk={contaDoSdk} />
      <ChaveDeApi cred={lidos.cred} onMudou={ler} />
      <TokenDoSketchfab />
    </>
  )
}

/**
 * Keyed by the type of `modoAtivo`, so a mode added there without a title here fails the type
 * check.
 */
const TITULOS: Record<CredentialStatus['modoAtivo'], string> = {
  chave: 'conectado por chave de API',
  assinatura: 'conectado pela sua assinatura do Claude',
  nenhum: 'sem Claude conectado',
}

/**
 * The account and the session's details appear independently: either can be missing while the
 * other is shown. The title depends on `modoAtivo` alone.
 */
function Conta({ cred, contaDoSdk }: { cred: CredentialStatus; contaDoSdk: ContaDoSdk | null }) {
  const { conta, modoAtivo } = cred
  return (
    <Secao
      titulo={TITULOS[modoAtivo]}
      nota={
        <>
          o que <strong>não</strong> dá para saber por aqui: saldo, fatura, e qualquer gasto feito fora do
          Mivo. isso mora na sua conta da Anthropic.
        </>
      }
    >
      {conta && (
        <Ficha
          itens={[
            ['nome', conta.nome],
            ['e-mail', conta.email],
            ['organização', conta.organizacao],
            ['plano', conta.plano],
          ]}
        />
      )}
      {contaDoSdk ? (
        <div className="conta-sessao">
          <p>o que a CLI do Claude diz desta sessão:</p>
          <Ficha
            itens={[
              ['provedor', contaDoSdk.provedor || '—'],
              ['origem da credencial', contaDoSdk.origemDoToken],
              ['origem da chave', contaDoSdk.origemDaChave],
            ]}
          />
        </div>
      ) : (
        <p className="conta-falta">
          o resto aparece depois da primeira leitura de uso — abra um site e mande uma mensagem.
        </p>
      )}
    </Secao>
  )
}

function notaDaChave({ chaveConfigurada, hint, assinaturaDetectada }: CredentialStatus): ReactNode {
  // The key is looked at first because it wins over the subscription: with both present, the note
  // speaks of the key and warns of just that. The hint in brackets is left out when there is none.
  if (chaveConfigurada)
    return `uma chave está configurada${hint ? ` (${hint})` : ''} — e ela VENCE a assinatura enquanto existir.`
  // Without a key, a detected subscription makes one unnecessary; with neither, the note asks for
  // a key.
  return assinaturaDetectada
    ? 'não é preciso: sua assinatura já está conectada nesta máquina.'
    : 'cole uma chave para o Mivo conseguir falar com o Claude.'
}

/**
 * Storing and forgetting a key both end in `onMudou`, the reading of `AbaConta`, so that the
 * title, the note and the buttons can follow the new state.
 */
function ChaveDeApi({ cred, onMudou }: { cred: CredentialStatus; onMudou: () => Promise<void> }) {
  // Shared by the entry and by `Esquecer`. The latter is drawn only while a key is configured, so
  // it disappears once the key is forgotten, whereas the entry stays.
  const campo = useRef<HTMLInputElement>(null)
  return (
    <Secao titulo="chave de API" nota={notaDaChave(cred)}>
      <div className="conta-segredo">
        {cred.modoAtivo === 'nenhum' && <OQueEAChave />}
        <EntradaDaChave
          campo={campo}
          acao={cred.chaveConfigurada ? 'trocar a chave' : 'guardar a chave'}
          recusa="a chave não foi aceita"
          onConectado={onMudou}
        >
          {cred.chaveConfigurada && (
            <Esquecer
              segredo={SEGREDO.claude}
              recado={
                cred.assinaturaDetectada
                  ? 'chave esquecida — o Mivo volta a usar a sua assinatura'
                  : 'chave esquecida'
              }
              falha="não deu para esquecer a chave"
              campo={campo}
              onMudou={onMudou}
            />
          )}
        </EntradaDaChave>
        <p className="miudo">
          a chave vai para o cofre do sistema operacional e <strong>nunca volta para a tela</strong>. não
          existe caminho no app que a leia de volta.
        </p>
      </div>
    </Secao>
  )
}
