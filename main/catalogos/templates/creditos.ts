// The note in a site's folder that says whose template it began with, and what its licence asks of whoever publishes the site.
import { join } from 'node:path'
import { textoLimpo } from '../../../shared/leitores'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { criarArquivo } from '../../base/disco/disco'
import { ENDERECOS } from '../../base/rede/enderecos'
import { CURADOS } from './curados'
import { acharLicenca, deveresDaLicenca } from './licencas'

const ARQUIVO_DE_CREDITOS = 'CREDITOS.md'
const LARGURA = /(.{1,80})(?: |$)/g

export interface DadosDeCredito
  extends Pick<TemplateDeSite, 'nome' | 'repo' | 'autor' | 'licenca' | 'livre' | 'curado'> {
  /** In ISO 8601. */
  quando: string
}

/**
 * For a known maker of templates the catalog names only the maker; whoever the licence names comes first
 * here.
 */
function autores({ repo, autor }: DadosDeCredito): string {
  const proprio = CURADOS.find(curado => curado.repo === repo)?.autor ?? autor
  return proprio === autor ? autor : `${proprio}, publicado por ${autor}`
}

export function textoDeCreditos(dados: DadosDeCredito, arquivoDeLicenca?: string): string {
  const { nome, repo, licenca, quando } = dados
  const linha = textoLimpo()
  const paragrafos = [
    ...deveresDaLicenca(dados, arquivoDeLicenca),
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

/** Writes the note, unless the template brings one. Answers whether it did; never fails. */
export const gravarCreditos = async (pasta: string, dados: DadosDeCredito): Promise<boolean> =>
  criarArquivo(join(pasta, ARQUIVO_DE_CREDITOS), textoDeCreditos(dados, await acharLicenca(pasta)))
