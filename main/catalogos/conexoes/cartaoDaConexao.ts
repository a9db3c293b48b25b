import type { ConexaoDoRegistro } from '../../../shared/registros/conexoes'
import { monograma } from '../comum/monograma'
import { faixaDeEstrelas } from '../skills/busca'
import type { McpIndexado } from './indexar'
import { dominioDoPublicador, usuarioGithub } from './publicador'
import type { DadosDoRepo } from './reposDoGithub'
import { acharMcp } from './servicosExplicados'
import { titulizar } from './titulo'

/** A server as the page shows it. Only a service's own maker may go by its name and by our words for it. */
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
    // Nobody's own portrait stands for what they have published.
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
