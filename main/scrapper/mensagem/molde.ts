// The template that leads without a message of their own share. The page sends all of it with each letter that is typed.
import { mapa, texto, uteis } from '../../../shared/leitores'
import { cortar } from '../../../shared/letras'
import { MOLDE } from '../../../shared/limites'
import { MOLDE_VAZIO } from '../../../shared/mensagem'
import type { Molde } from '../../../shared/registros/scrapper'
import { emDados, porPasta } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { Lembrado } from '../../base/disco/lembrado'

/**
 * Makes a valid template of whatever the file holds. A variation without an id gets its position
 * among those kept, and it counts as active unless the file says exactly `false`.
 */
const limpar = (lido: unknown): Molde => {
  const { nome, variacoes } = mapa(lido) ?? {}
  return {
    nome: cortar(texto(nome) ?? '', MOLDE.nome),
    variacoes: (uteis(mapa, MOLDE.variacoes)(variacoes) ?? []).map((variacao, i) => ({
      id: texto(variacao.id) || String(i),
      texto: cortar(texto(variacao.texto) ?? '', MOLDE.texto),
      ativa: variacao.ativa !== false,
    })),
  }
}

/**
 * Made by a function because the path depends on the data folder in use, which isn't fixed when
 * this module loads.
 */
const molde = porPasta(
  () =>
    new Lembrado(MOLDE_VAZIO, new Arquivo(emDados('moldeDaMensagem'), json(limpar), { copiaAnterior: true })),
)

export const lerMolde = (): Promise<Molde> => molde().ler()

/**
 * The new template replaces the old one whole, so nothing of an earlier letter is merged in and
 * the last call wins.
 */
export async function gravarMolde(novo: Molde): Promise<void> {
  await molde().mudarSemPressa(() => novo)
}
