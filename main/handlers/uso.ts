import type { Atendentes } from '../../shared/contrato'
import type { ExtratoDaConta } from '../../shared/registros/uso'
import { credentialStatus } from '../aplicativo/conta/credencial'
import { agregar, EXTRATO_VAZIO } from '../aplicativo/gastos/extrato'
import { apagar, tamanhoEmBytes } from '../aplicativo/gastos/livro'
import type { HandlerDeps } from './deps'

export const uso = ({ manifest, secrets }: HandlerDeps) => {
  /** The usage book as last added up. One that hasn't grown comes to the same sums all day long. */
  let somado = { bytes: 0, dia: '', extrato: Promise.resolve(EXTRATO_VAZIO) }

  const montarExtrato = async (): Promise<ExtratoDaConta> => {
    const [bytes, { modoAtivo }] = await Promise.all([tamanhoEmBytes(), credentialStatus(secrets)])
    const dia = new Date().toDateString()
    if (bytes !== somado.bytes || dia !== somado.dia) somado = { bytes, dia, extrato: agregar() }
    const extrato = await somado.extrato
    const nomes = new Map(manifest.registros().map(({ id, name }) => [id, name]))
    // The Scrapper's own calls belong to no site, and would else show as those of a removed one.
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
