import { resolveClaudeBinary } from '../../main/aplicativo/maquina/claude'
import { usarPastaDeDados } from '../../main/base/disco/dados'
import { terminarGravacoes } from '../../main/base/disco/disco'
import { allEnded, killAll } from '../../main/base/processos/encerrar'
import type { ClaudeDoScrapper } from '../../main/scrapper/claude/perguntar'
import { ambienteDoAgente, Modelo } from '../dubles/modelo'
import { pastaDoTeste } from './pasta'

/** The true agent with a scripted model, for questions outside of any site. Its folder is the data folder, too. */
export async function subirClaude() {
  const cwd = await pastaDoTeste()
  usarPastaDeDados(cwd)
  const modelo = await Modelo.subir()
  const ia: ClaudeDoScrapper = {
    claudeBinary: resolveClaudeBinary(),
    env: ambienteDoAgente(modelo, cwd),
    cwd,
  }
  return {
    modelo,
    ia,
    async fechar(): Promise<void> {
      modelo.fechar()
      killAll()
      await allEnded()
      await terminarGravacoes()
    },
  }
}
