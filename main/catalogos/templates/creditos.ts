// The note in a site's folder that says whose template it began with, and what its licence asks of whoever publishes the site.
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { textoLimpo } from '../../../shared/leitores'
import { SEM_LICENCA } from '../../../shared/licencas'
import type { ModeloDeSite } from '../../../shared/registros/mercado'
import { criarArquivo } from '../../base/disco/disco'
import { ehLicenca } from '../../base/pacotes/admissao'
import { ENDERECOS } from '../../base/rede/enderecos'
import { CURADOS } from './curados'

const ARQUIVO_DE_CREDITOS = 'CREDITOS.md'
const LARGURA = /(.{1,80})(?: |$)/g

export interface DadosDeCredito
  extends Pick<ModeloDeSite, 'nome' | 'repo' | 'autor' | 'licenca' | 'livre' | 'curado'> {
  /** In ISO 8601. */
  quando: string
}

const SEM_ATRIBUICAO = ['CC0-1.0', 'UNLICENSE', '0BSD', 'MIT-0', 'WTFPL']

/** The file in which a folder has its licence, if it has one. */
export async function acharLicenca(pasta: string): Promise<string | undefined> {
  const nomes = await readdir(pasta).catch((): string[] => [])
  return nomes.filter(ehLicenca).sort((a, b) => a.length - b.length)[0]
}

/** What the licence asks, a paragraph each. */
function deveres({ licenca, livre, curado }: DadosDeCredito, arquivo: string | undefined): string[] {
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

/** The catalog names a known publisher in place of whom the licence names. */
function autores({ repo, autor }: DadosDeCredito): string {
  const proprio = CURADOS.find(curado => curado.repo === repo)?.autor ?? autor
  return proprio === autor ? autor : `${proprio}, publicado por ${autor}`
}

export function textoDeCreditos(dados: DadosDeCredito, arquivoDeLicenca?: string): string {
  const { nome, repo, licenca, quando } = dados
  const linha = textoLimpo()
  const paragrafos = [
    ...deveres(dados, arquivoDeLicenca),
    'O que foi escrito depois — texto, imagens, alterações — é seu, e esta nota não muda nada sobre isso.',
  ]
  return `# Créditos

Este site começou a partir de um modelo público.

- **Modelo:** ${linha(nome)}
- **Autor:** ${linha(autores(dados))}
- **Origem:** ${ENDERECOS.github}/${repo}
- **Licença:** ${linha(licenca)}
- **Trazido em:** ${quando.slice(0, 10)}

${paragrafos.map(paragrafo => paragrafo.replace(LARGURA, '$1\n')).join('\n')}`
}

/** Answers whether it wrote the note; one that the template brings stays. Never fails. */
export const gravarCreditos = async (pasta: string, dados: DadosDeCredito): Promise<boolean> =>
  criarArquivo(join(pasta, ARQUIVO_DE_CREDITOS), textoDeCreditos(dados, await acharLicenca(pasta)))
