import type { ConexaoDoRegistro } from '../../../shared/registros/conexoes'
import { monograma } from '../comum/monograma'
import { dominioDoPublicador, usuarioGithub } from '../comum/publicador'
import { faixaDeEstrelas } from '../skills/procurar'
import type { McpIndexado } from './indexar'
import type { DadosDoRepo } from './reposDoGithub'
import { acharMcp } from './servicosExplicados'
import { titulizar } from './titulo'

/**
 * A server of the registry as the page shows it. It gets the name of a well-known service, and our words for
 * it, only when the service's own maker has published it.
 */
export function cartaoDaConexao(servidor: McpIndexado, repo?: DadosDoRepo): ConexaoDoRegistro {
  const { variaveis, logo, ...comum } = servidor
  const { nome } = servidor
  const { verbete = null, daCasa = false } = acharMcp(nome) ?? {}
  const nosso = daCasa ? verbete : null
  const titulo = nosso?.titulo ?? (titulizar(nome) || servidor.titulo)
  const dominio = dominioDoPublicador(nome)
  return {
    ...comum,
    id: nome,
    titulo,
    descricao: nosso?.resumo ?? servidor.descricao,
    // An organisation's picture may stand for what it publishes; a person's portrait may not.
    logoUrl: logo ?? (repo?.organizacao ? repo.avatar : null),
    monograma: monograma(titulo),
    envKeys: variaveis.map(variavel => variavel.nome),
    precisaConfigurar: variaveis.filter(({ obrigatoria }) => obrigatoria).length,
    certificado: dominio !== null,
    publicador: dominio ?? usuarioGithub(nome),
    estrelas: repo?.estrelas ?? null,
    faixa: repo ? faixaDeEstrelas(repo.estrelas) : null,
    verbete,
  }
}
