// How long it takes until the person reads that a site is published which the host has already, but for one page, and how
// long a plain upload of the same files takes with the FTP library alone.
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { Client } from 'basic-ftp'
import { usarPastaDeDados } from '../../main/base/disco/dados'
import { terminarGravacoes } from '../../main/base/disco/disco'
import { enviarSite } from '../../main/site/hospedagem/hospedagem'
import { LOGIN, servirFtp } from '../dubles/ftp'
import { emPasta, medir } from './medir'

export { temFtp } from '../dubles/ftp'

/** A third of the files are pages in folders of their own. */
function nomeDe(i: number): string {
  if (i === 0) return 'index.html'
  return [`servicos/${i}/index.html`, `assets/${i}.js`, `fotos/${i}.jpg`][i % 3]!
}

/** The host answers each command `atraso` milliseconds late. */
export const medirEnvios = (arquivos: number, atraso: number, vezes: number) =>
  emPasta(async pasta => {
    const ftp = await servirFtp()
    usarPastaDeDados(join(pasta, 'dados'))
    const realRoot = join(pasta, 'Loja - Copy')
    const deploy = join(realRoot, 'deploy')
    const escrever = async (rel: string, texto: string) => {
      await mkdir(dirname(join(deploy, rel)), { recursive: true })
      await writeFile(join(deploy, rel), `${texto} `.repeat(2_000))
    }
    for (let i = 0; i < arquivos; i++) await escrever(nomeDe(i), `${i}`)

    const conta = { host: '127.0.0.1', port: ftp.porta, user: LOGIN.user }
    const alvo = { id: 'ftp', nome: 'FTP', kind: 'ftp', ...conta } as const
    const publicar = async () => {
      const envio = await enviarSite(realRoot, { alvo, senha: LOGIN.senha, onProgresso: () => {} })
      if (!envio.ok) throw new Error(JSON.stringify(envio))
    }
    const enviar = async () => {
      const cliente = new Client()
      await cliente.access({ ...conta, password: LOGIN.senha })
      await cliente.uploadFromDir(deploy, '/sozinha')
      cliente.close()
    }

    const tempos = { mivo: [] as number[], biblioteca: [] as number[] }
    try {
      await publicar()
      await terminarGravacoes()
      ftp.aoPedir = () => (atraso ? pausa(atraso) : undefined)
      for (let vez = 0; vez < vezes; vez++) {
        await escrever('index.html', `vez ${vez}`)
        tempos.mivo.push(await medir(publicar))
        await terminarGravacoes()
        tempos.biblioteca.push(await medir(enviar))
      }
    } finally {
      await ftp.fechar()
    }
    return tempos
  })
