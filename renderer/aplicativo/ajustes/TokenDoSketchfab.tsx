/*
 * Lets the person store, replace or forget the Sketchfab token and open the folder of downloaded
 * models. Only the status of the stored secrets is held here, with at most a hint of the token; it
 * decides the wording of the field and whether the button for forgetting appears. After each
 * change the status is read again, so the page follows what is really stored.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { SecretStatus } from '../../../shared/registros/aplicacao'
import { SEGREDO } from '../../../shared/segredos'
import { abrirPasta } from '../../base/avisos/abrirPasta'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import { EntradaDeSegredo } from '../conta/EntradaDeSegredo'
import { ComoPegarOToken } from './ComoPegarOToken'
import { Esquecer } from './Esquecer'
import { Secao } from './linhas'

export function TokenDoSketchfab() {
  // Empty until the status has come, so at first the field looks as it does without a token.
  const [segredos, setSegredos] = useState<SecretStatus>({})
  // Shared by the field and the button for forgetting, which moves the focus here when it
  // disappears.
  const campo = useRef<HTMLInputElement>(null)
  const guardado = segredos[SEGREDO.sketchfab]

  // A failure is reported and swallowed here, so the promise is fulfilled either way. Esquecer
  // waits for it before it stops being busy.
  const ler = () =>
    mivo.secrets.status().then(setSegredos, () => avisar('não deu para ver se há um token guardado', 'erro'))
  // Lets the effect call ler, which is made anew in each render, without listing it as a
  // dependency and reading again every time.
  const aoAbrir = useEffectEvent(ler)
  // The void keeps the promise from being returned, as React takes what an effect returns for its
  // cleanup function.
  useEffect(() => void aoAbrir(), [])

  return (
    <Secao
      titulo="token do Sketchfab"
      nota={
        <>
          destrava o botão de <strong>baixar</strong> na aba 3D para os modelos do <strong>Sketchfab</strong>{' '}
          — os do <strong>Poly Haven</strong> baixam sem token nenhum, e são os que aparecem primeiro na
          busca.
        </>
      }
    >
      <div className="conta-segredo">
        <ComoPegarOToken />
        <EntradaDeSegredo
          segredo={SEGREDO.sketchfab}
          nome="token do Sketchfab"
          placeholder={guardado ? guardado.hint || 'configurado' : 'cole o token aqui'}
          acao={guardado ? 'trocar' : 'guardar'}
          recusa="o token não foi aceito"
          campo={campo}
          onGuardado={() => {
            avisar('token guardado — o botão de baixar já vale na aba 3D')
            void ler()
          }}
        >
          {guardado && (
            <Esquecer
              segredo={SEGREDO.sketchfab}
              recado="token esquecido"
              falha="não deu para esquecer o token"
              campo={campo}
              onMudou={ler}
            />
          )}
        </EntradaDeSegredo>
        <Botao onClick={() => abrirPasta(mivo.tresd.abrirPasta())}>abrir a pasta dos modelos</Botao>
        <p className="miudo">
          vai para o mesmo cofre da chave do Claude, e <strong>nunca volta para a tela</strong>. o modelo
          baixado cai numa pasta desta máquina, com um <code>CREDITO.md</code> ao lado — quase toda licença
          desses modelos exige que o autor seja creditado.
        </p>
      </div>
    </Secao>
  )
}
