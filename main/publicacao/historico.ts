// The log of a site's publications, newest first, in its essentials folder.
import { join } from 'node:path'
import { CarimboSchema } from '../../shared/esquemas/base'
import type { Publicacao } from '../../shared/registros/sites'
import { Arquivo, json } from '../disco/disco'
import { essenciaisDaCopia } from '../projetos/pastas'

const MAX_PUBLICACOES = 50

/** An id names a folder, so one that came from elsewhere must not get past here. */
const ehPublicacao = (lida: Partial<Publicacao> | null): lida is Publicacao =>
  CarimboSchema.safeParse(lida?.id).success

const arquivo = (copia: string) =>
  new Arquivo(
    join(essenciaisDaCopia(copia), 'publicacoes.json'),
    json(lido => (Array.isArray(lido) ? lido.filter(ehPublicacao) : []), { fim: '\n' }),
  )

export const listar = (copia: string): Promise<Publicacao[]> => arquivo(copia).ler()

export const registrar = (copia: string, nova: Publicacao) =>
  arquivo(copia).mudar(publicacoes => [nova, ...publicacoes].slice(0, MAX_PUBLICACOES))

/** For a publication that came to nothing. */
export async function esquecer(copia: string, id: string): Promise<void> {
  const outras = (publicacoes: Publicacao[]) => publicacoes.filter(publicacao => publicacao.id !== id)
  const atuais = await listar(copia)
  if (outras(atuais).length < atuais.length) await arquivo(copia).mudar(outras)
}

export const marcarDesfeita = (copia: string, id: string) =>
  arquivo(copia).mudar(publicacoes =>
    publicacoes.map(publicacao => (publicacao.id === id ? { ...publicacao, desfeita: true } : publicacao)),
  )
