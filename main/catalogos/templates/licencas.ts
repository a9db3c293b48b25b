// What the licence of a template allows, and what it asks of whoever publishes a site that began with it.
import { readdir } from 'node:fs/promises'
import { textoLimpo } from '../../../shared/leitores'
import { SEM_LICENCA } from '../../../shared/licencas'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { ehLicenca } from '../../base/pacotes/admissao'

/** A site that began with a template under one of these may be delivered to a client without asking the author. */
export const LIVRES = new Set([
  ...['MIT', 'Apache-2.0', 'BSD-2-Clause', 'BSD-3-Clause', 'ISC', 'CC0-1.0', 'Unlicense', '0BSD'],
  ...['MPL-2.0', 'CC-BY-4.0'],
])

/** Under these, its pages needn't name the author either. */
export const SEM_RODAPE = new Set(['MIT', 'Apache-2.0', 'BSD-3-Clause', 'ISC', 'CC0-1.0', 'Unlicense'])

/** Licences that ask for nothing at all, in capitals. */
const SEM_ATRIBUICAO = ['CC0-1.0', 'UNLICENSE', '0BSD', 'MIT-0', 'WTFPL']

/** The file in which a folder has its licence, if it has one. */
export async function acharLicenca(pasta: string): Promise<string | undefined> {
  const nomes = await readdir(pasta).catch((): string[] => [])
  return nomes.filter(ehLicenca).sort((a, b) => a.length - b.length)[0]
}

/** What the licence asks, a paragraph each. `arquivo` is the name of its file in the site's folder. */
export function deveresDaLicenca(
  { licenca, livre, curado }: Pick<TemplateDeSite, 'licenca' | 'livre' | 'curado'>,
  arquivo: string | undefined,
): string[] {
  const codigo = licenca.trim().toUpperCase()
  const id = `**${textoLimpo()(licenca)}**`
  const onde = arquivo ? `no arquivo \`${arquivo}\`, nesta pasta` : 'no repositório de origem, indicado acima'

  if (['', SEM_LICENCA.toUpperCase()].includes(codigo))
    return [
      'O modelo não declara licença nenhuma, e sem ela todos os direitos são de quem o fez. Antes de publicar este site ou de entregá-lo a alguém, peça autorização ao autor.',
    ]
  if (SEM_ATRIBUICAO.includes(codigo))
    return [
      `A licença ${id} dispensa atribuição: não há nada a cumprir. O crédito fica porque saber de onde veio o código ajuda quem trabalhar nele depois, não porque a licença peça.`,
    ]
  if (!livre && !curado)
    return [
      `A licença ${id} não está entre as que deixam usar, modificar e entregar um site sem perguntar. Antes de publicar, leia o que ela pede (o texto está ${onde}) ou fale com o autor.`,
    ]

  const permite = `A licença ${id} permite usar, modificar e entregar o site, também comercialmente, com uma condição: o aviso de direitos autorais de quem fez o modelo acompanha o código.`
  const comArquivo = `Por isso o arquivo \`${arquivo}\` do modelo veio junto e precisa continuar nesta pasta.`
  const semArquivo = `O modelo veio sem um arquivo de licença; o aviso está ${onde}.`
  const guardar = arquivo ? 'deixar esse arquivo onde está' : 'guardar uma cópia desse aviso nesta pasta'
  return [
    `${permite} ${arquivo ? comArquivo : semArquivo}`,
    livre
      ? `Se o site for publicado, o mais simples é ${guardar} e creditar o autor no rodapé ou numa página de créditos.`
      : 'O autor pede mais: o crédito no rodapé das páginas, com o link, fica onde está, e só sai se ele for pago para isso. O modelo em si não pode ser vendido nem passado adiante como modelo.',
  ]
}
