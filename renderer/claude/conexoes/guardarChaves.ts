// The keys that the person gives for a connector, on their way into the system's vault and out of it.
import type { ConexaoNoCatalogo } from '../../../shared/registros/conexoes'
import { SEGREDO } from '../../../shared/segredos'
import { avisar } from '../../base/avisos/avisos'
import { falhou, lerConexoes } from './daMaquina'

type Chave = readonly [variavel: string, valor: string]

/** Answers whether all keys are stored. The person is told either way. */
export const guardarChaves = (conexao: ConexaoNoCatalogo, chaves: readonly Chave[]) =>
  mudarChaves(conexao, 'guardar', async ({ id }) => {
    let fica = true
    for (const [variavel, valor] of chaves) {
      const { mode } = await mivo.secrets.set(SEGREDO.daConexao(id, variavel), valor)
      fica = mode === 'persisted'
    }
    return fica
      ? 'guardada no cofre do sistema'
      : 'aceita, mas sem cofre do sistema aqui — vale só nesta sessão'
  })

export const esquecerChaves = (conexao: ConexaoNoCatalogo) =>
  mudarChaves(conexao, 'esquecer', async ({ id, campos }) => {
    for (const { chave, guardado } of campos)
      if (guardado) await mivo.secrets.clear(SEGREDO.daConexao(id, chave))
    return 'esquecida'
  })

/** `mudar` answers what the person is to read about the key. */
async function mudarChaves(
  conexao: ConexaoNoCatalogo,
  verbo: string,
  mudar: (conexao: ConexaoNoCatalogo) => Promise<string>,
): Promise<boolean> {
  const aChave = `chave do ${conexao.nome}`
  const feito = await mudar(conexao).catch(erro => falhou(erro, `${verbo} a ${aChave}`))
  // Read again even after a failure: some of the keys may have been changed before it.
  await lerConexoes()
  if (feito) avisar(`${aChave} ${feito}`)
  return !!feito
}
