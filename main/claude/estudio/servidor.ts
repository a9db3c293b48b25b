// Each site's studies have a server of their own. The application's page shows them from there in frames, under a policy by
// which they can neither run a script nor reach anything.
import { mkdir } from 'node:fs/promises'
import { aoEncerrarSite } from '../../site/projetos/encerrar'
import { type Servidor, servirPasta } from '../../site/servidor/estatico'
import { pastaDeEstudos } from './estudos'

/** By project id. */
const servidoresDeEstudo = new Map<string, Promise<Servidor>>()

async function subir(pastaDoProjeto: string): Promise<Servidor> {
  const estudos = pastaDeEstudos(pastaDoProjeto)
  await mkdir(estudos, { recursive: true })
  // Any free port: one of the usual ones may be where the person expects a site.
  return servirPasta(estudos, 0)
}

/** Answers its port. Once up, it stays as long as the application knows the site. */
export async function servirEstudos(projectId: string, pastaDoProjeto: string): Promise<number> {
  const servidor = servidoresDeEstudo.get(projectId) ?? subir(pastaDoProjeto)
  servidoresDeEstudo.set(projectId, servidor)
  try {
    return (await servidor).port
  } catch (erro) {
    servidoresDeEstudo.delete(projectId)
    throw erro
  }
}

aoEncerrarSite(async projectId => {
  const servidor = servidoresDeEstudo.get(projectId)
  servidoresDeEstudo.delete(projectId)
  await (await servidor?.catch(() => null))?.stop()
})
