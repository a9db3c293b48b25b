// Releases of Mivo as the update client finds them: signed packages on a server of the test's own.
import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { readFile, writeFile } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { servir } from '../apoio/servidor'

const executar = promisify(execFile)
const ASSINADOR = join(import.meta.dirname, '..', '..', 'scripts', 'sign-release.mjs')
const INSTALADO = new URL('mivoInstalado.mjs', import.meta.url).href

/** The program of the installed application. */
export const ATUAL = '#!/bin/sh\n# 1.0.0\n'

/**
 * `pasta` holds the installed side and the signing key, while the server answers from `publicados`
 * in memory. A test may swap `publicados` or `entregar` at any time, since each request reads them
 * afresh.
 */
export class Lancamentos {
  /** What the server hands out, by file name. */
  publicados: Record<string, string> = {}
  /** How it hands out a package. */
  entregar = (pacote: string, res: ServerResponse): unknown => res.end(pacote)

  private constructor(
    private readonly pasta: string,
    /** The installed application's file, which an update replaces. */
    readonly instalada: string,
    /** What MIVO_ATUALIZADOR takes. */
    readonly atualizador: string,
    readonly fechar: () => void,
  ) {}

  static async subir(pasta: string): Promise<Lancamentos> {
    // Filled in last, because the files below need the server's `url` first. A request that comes
    // before then gets a 404.
    let lancamentos: Lancamentos | undefined
    const { url, fechar } = await servir((req, res) => {
      // The query is dropped and any name that begins with "latest" becomes one:
      // "/latest-linux.yml?x=1" gives "latest.yml".
      const nome = new URL(req.url!, 'http://x').pathname.slice(1).replace(/^latest.*/, 'latest.yml')
      const arquivo = lancamentos?.publicados[nome]
      if (arquivo === undefined) return res.writeHead(404).end()
      res.setHeader('content-length', arquivo.length)
      if (nome === 'latest.yml') res.end(arquivo)
      else lancamentos?.entregar(arquivo, res)
    })
    const em = (nome: string) => join(pasta, nome)
    // The signer's output goes into the module below as `chave`; the key file stays in `pasta`,
    // where `publicar` signs with it.
    const chave = (await executar(process.execPath, [ASSINADOR, '--new-key', em('chave.pem')])).stdout.trim()
    await writeFile(em('Mivo.AppImage'), ATUAL, { mode: 0o755 })
    await writeFile(em('app-update.yml'), `provider: generic\nurl: ${url}\nupdaterCacheDirName: cache\n`)
    // The module is written outside this folder, so it imports by absolute URL. JSON.stringify
    // makes each value a valid string literal, whatever quotes or backslashes a path has.
    await writeFile(
      em('atualizador.mjs'),
      `import { clienteInstalado } from ${JSON.stringify(INSTALADO)}
export const updater = clienteInstalado(${JSON.stringify(pasta)})
export const chave = ${JSON.stringify(chave)}
`,
    )
    lancamentos = new Lancamentos(pasta, em('Mivo.AppImage'), em('atualizador.mjs'), fechar)
    return lancamentos
  }

  /**
   * Replaces the former release, which is still served until the signer is done. Without
   * `assinar`, the description goes out just as written here.
   */
  async publicar(versao: string, pacote: string, assinar = true): Promise<void> {
    const sha512 = createHash('sha512').update(pacote).digest('base64')
    const info = join(this.pasta, 'latest.yml')
    await writeFile(
      info,
      `version: ${versao}
files:
  - url: Mivo.AppImage
    sha512: ${sha512}
    size: ${pacote.length}
path: Mivo.AppImage
sha512: ${sha512}
releaseDate: '2025-01-01T00:00:00.000Z'
`,
    )
    if (assinar) await executar(process.execPath, [ASSINADOR, join(this.pasta, 'chave.pem'), info])
    // Read back from the disk, since the signer works on the file and not on the text above.
    this.publicados = { 'latest.yml': await readFile(info, 'utf8'), 'Mivo.AppImage': pacote }
  }
}
