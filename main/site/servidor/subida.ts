// Brings a site's server up: installs and builds what the site needs first, and says how far it has come.
import { once } from 'node:events'
import { cortar } from '../../../shared/letras'
import type { EtapaDoDev } from '../../../shared/registros/sites'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { siteEnv } from '../../base/processos/env'
import type { ProjectRecord } from '../projetos/projeto'
import { type DevServer, startDevServer } from './dev'
import { type Servidor, servirPasta } from './estatico'
import { naFilaDoBuild, prepararPacotes, tentarNpm } from './npm'
import { acharSaida, planoDe } from './plano'
import { portaPara } from './portas'

const PRAZO_DO_BUILD_MS = 600_000
const MAX_LOG = 4_000
const MAX_PORTAS = 3

/** What starting a site tells and shows. */
export interface Palco {
  log: (texto: string) => void
  etapa: (etapa: EtapaDoDev) => void
  /** Loads the site into the preview. Something else that is opened there meanwhile is no failure. */
  mostrar: (porta: number) => Promise<void>
  /** The site's server opened on the local network and was ended. */
  bloqueou?: (mensagem: string) => void
}

/** The site's server, or null after a failure that the person has been told of. Throws once `superado`. */
export async function subir(
  site: ProjectRecord,
  pedida: number | undefined,
  { log, etapa, bloqueou }: Palco,
  superado: AbortSignal,
): Promise<Servidor | DevServer | null> {
  const { id, realRoot, entrada } = site
  const falhar = (detalhe: string) => {
    etapa({ passo: 'falhou', detalhe })
    return null
  }
  const plano = await planoDe(site)
  if (plano.modo === 'estatico') return servirPasta(realRoot, await portaPara(id, pedida), entrada)

  const node = await findNodeRuntime()
  if (!node) {
    log('\n[node não encontrado nesta máquina. o preview precisa dele]\n')
    return null
  }
  const oficina = { realRoot, node, log, superado }
  const falta = await prepararPacotes(oficina, () =>
    etapa({ passo: 'instalando', detalhe: 'baixando o Vite — só na primeira vez' }),
  )
  if (falta) return falhar(falta)

  if (plano.modo === 'build-e-servir') {
    etapa({ passo: 'instalando', detalhe: 'construindo o site do template' })
    log('\n[este template precisa ser construído — rodando o build]\n')
    const falha = 'o build do template falhou'
    const construir = () => tentarNpm(oficina, ['run', 'build'], PRAZO_DO_BUILD_MS, falha)
    if (!(await naFilaDoBuild(realRoot, construir, superado))) return falhar(falha)
    const saida = await acharSaida(realRoot)
    if (!saida) {
      log('[o build terminou, mas não achei a pasta de saída com um index.html]\n')
      return falhar('build sem pasta de saída reconhecível')
    }
    const servidor = await servirPasta(saida, await portaPara(id, pedida))
    log('[site construído e no ar]\n')
    return servidor
  }

  for (let vez = 1; ; vez++) {
    const port = await portaPara(id, pedida)
    superado.throwIfAborted()
    etapa({ passo: 'subindo', detalhe: `localhost:${port}` })
    const servidor = startDevServer({
      ...node,
      cwd: realRoot,
      env: siteEnv(node.nodePath),
      port,
      script: plano.script,
      vite: plano.vite,
      onLog: texto => log(cortar(texto, MAX_LOG)),
      onEscape: mensagem => {
        log(`\n[${mensagem}]\n`)
        bloqueou?.(mensagem)
      },
    })
    if (await Promise.race([servidor.noAr, once(superado, 'abort').then(() => false)])) return servidor
    const motivo = await Promise.race([servidor.fim, 'o servidor não respondeu na porta'])
    await servidor.stop()
    superado.throwIfAborted()
    // Another program may have taken the port since it was found free.
    if (vez === MAX_PORTAS || !/EADDRINUSE|already in use/.test(motivo)) return falhar(motivo)
  }
}
