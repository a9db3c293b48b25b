import type { Atendentes } from '../../shared/contrato'
import type { ExtratoDaConta } from '../../shared/registros/uso'
import { credentialStatus } from '../conta/credencial'
import { agregar } from '../uso/extrato'
import { apagar, tamanhoEmBytes } from '../uso/livro'
import type { HandlerDeps } from './deps'

export const uso = ({ manifest, secrets }: HandlerDeps) => {
  const montarExtrato = async (): Promise<ExtratoDaConta> => {
    const [extrato, bytes, { modoAtivo }] = await Promise.all([
      agregar(),
      tamanhoEmBytes(),
      credentialStatus(secrets),
    ])
    const nomes = new Map(manifest.registros().map(({ id, name }) => [id, name]))
    // Its own calls belong to no site, and none was removed.
    nomes.set('', 'Scrapper')
    return {
      ...extrato,
      porProjeto: extrato.porProjeto.map(total => ({
        ...total,
        nome: nomes.get(total.projeto) ?? 'site removido',
      })),
      bytes,
      nocional: modoAtivo === 'assinatura',
    }
  }
  return {
    USO_EXTRATO: montarExtrato,
    USO_APAGAR: async () => {
      await apagar()
      return montarExtrato()
    },
  } satisfies Partial<Atendentes>
}
