// The community's registry of skills, and the repositories that it names, played on this machine.
import { gzipSync } from 'node:zlib'
import sharp from 'sharp'
import { ENDERECOS } from '../../main/base/rede/enderecos'
import { type Hosts, servirHosts } from './hosts'

interface EntradaDoRegistro {
  name: string
  repo: string
  path?: string
  description?: string
  category?: string
  tags?: string[]
  stars?: number
  license?: string
  distribution?: string
  author?: string
  branch?: string
}

const FRAGMENTOS = 8
const CAMINHO = new URL(ENDERECOS.registroDeSkills).pathname

export class Registro {
  /** Texts of skills, by the paths of their files: "/owner/name/branch/path". What has none is gone. */
  readonly textos: Record<string, string> = {}
  /** The registry's mark of its present state. */
  carimbo = '2026-12-28T04:26:31Z'
  /** What has been asked for, in order. */
  readonly pedidos: string[] = []
  /** Whether what is asked for fails. */
  quebrado: (url: string) => boolean = () => false
  private hosts!: Hosts

  private total = 0
  private fragmentos: Buffer[] = []

  private constructor() {}

  /**
   * `pastas` are what GitHub lists beside the texts, by the paths of the folders: "/owner/name/path". Without them it isn't
   * asked here, so that another stand-in can play it.
   */
  static async subir(
    entradas: readonly EntradaDoRegistro[] = [],
    pastas?: Record<string, { name: string; type: string }[]>,
  ): Promise<Registro> {
    const registro = new Registro()
    registro.publicar(entradas)
    const figura = sharp({ create: { width: 200, height: 100, channels: 3, background: '#c63' } })
    const avatar = await figura.png().toBuffer()
    registro.hosts = await servirHosts({
      'raw.githubusercontent.com': ({ url = '' }, resposta) => {
        registro.pedidos.push(url)
        const corpo = registro.quebrado(url) ? undefined : registro.responder(url)
        resposta.writeHead(corpo === undefined ? 404 : 200).end(corpo)
      },
      ...(pastas && {
        'api.github.com': ({ url = '' }, resposta) => {
          const pasta = pastas[url.replace('/repos', '').replace('/contents', '').replace(/\?.*/, '')]
          resposta.writeHead(pasta ? 200 : 404).end(JSON.stringify(pasta))
        },
      }),
      ...Object.fromEntries(
        ['avatars.githubusercontent.com', 'logos.padaria.example'].map(host => [
          host,
          ({ url = '' }, resposta) => {
            registro.pedidos.push(url)
            resposta.end(avatar)
          },
        ]),
      ),
    })
    return registro
  }

  /** Publishes these entries in place of those that were there. */
  publicar(entradas: readonly EntradaDoRegistro[]): void {
    this.total = entradas.length
    this.fragmentos = Array.from({ length: FRAGMENTOS }, (_, deste) => {
      const skills = entradas.filter((_, i) => i % FRAGMENTOS === deste).map(comoNoRegistro)
      return gzipSync(JSON.stringify({ skills }))
    })
  }

  /** What MIVO_HOSTS takes. */
  get arquivo(): string {
    return this.hosts.arquivo
  }

  fechar(): Promise<void> {
    return this.hosts.fechar()
  }

  private responder(url: string): string | Buffer | undefined {
    const [, fragmento] = /\/registry-shards\/(\d+)\.json\.gz$/.exec(url) ?? []
    if (url === `${CAMINHO}/registry_summary.json`)
      return JSON.stringify({ registry_updated_at: this.carimbo, total_count: this.total })
    if (url === `${CAMINHO}/registry-manifest.json`) {
      const shards = this.fragmentos.map((_, i) => ({
        path: `registry-shards/${i}.json`,
        gzip_path: `registry-shards/${i}.json.gz`,
      }))
      return JSON.stringify({ shards })
    }
    if (fragmento) return this.fragmentos[Number(fragmento)]
    return this.textos[url]
  }
}

const comoNoRegistro = (entrada: EntradaDoRegistro) => ({
  path: `skills/${entrada.name}/SKILL.md`,
  branch: 'main',
  license: 'MIT',
  distribution: 'compatible',
  stars: 0,
  tags: [],
  ...entrada,
})
