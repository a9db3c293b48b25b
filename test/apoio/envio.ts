// What tests of uploads have in common: a real host, and for each test a site that nobody has sent yet.
import { readdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, vi } from 'vitest'
import { andar } from '../../main/base/disco/arvore'
import { usarPastaDeDados } from '../../main/base/disco/dados'
import { terminarGravacoes } from '../../main/base/disco/disco'
import { guardarAlvo } from '../../main/site/hospedagem/alvos'
import * as hospedagem from '../../main/site/hospedagem/hospedagem'
import type { ProgressoDoEnvio } from '../../shared/registros/hospedagem'
import { type HostFtp, LOGIN, servirFtp } from '../dubles/ftp'
import { desviar } from './desviar'
import { type Arquivos, escrever, pastaDoTeste } from './pasta'

export const ANTIGO: Arquivos = {
  'index.html': 'um',
  'sobre.html': 'um',
  '.htaccess': 'um',
  'assets/app-1.css': 'um',
  'fotos/a b/[1].jpg': 'um',
}
export const NOVO: Arquivos = {
  'index.html': 'dois',
  'sobre.html': 'dois',
  '.htaccess': '',
  'assets/app-2.css': 'dois',
  'novidades/index.html': 'dois',
}
export const OUTRO: Arquivos = { 'index.html': 'três', 'assets/app-1.css': 'três' }

export let ftp: HostFtp
/** The running test's folder, and what lies in it: the site's working copy, its essentials and the application's data. */
export let casa: string
export let realRoot: string
export let essenciais: string
export let dados: string
/** What the person was told of the site's uploads. */
export let eventos: ProgressoDoEnvio[]

/** To be called where the tests are described. */
export function comHost(): void {
  beforeAll(async () => {
    ftp = await servirFtp()
    await desviar(ftp.arquivo)
  })
  afterAll(() => ftp.fechar())
  beforeEach(async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    casa = await pastaDoTeste()
    realRoot = join(casa, 'Loja - Copy')
    essenciais = join(casa, 'mivo essentials')
    dados = join(casa, 'dados')
    eventos = []
    usarPastaDeDados(dados)
    await guardarAlvo(realRoot, destino().alvo)
    ftp.aoPedir = () => {}
    for (const nome of await readdir(ftp.pasta)) await rm(join(ftp.pasta, nome), { recursive: true })
  })
}

type Destino = hospedagem.Destino

export const destino = (alvo: Partial<Destino['alvo']> = {}, senha = LOGIN.senha): Destino => ({
  alvo: { id: 'hospedagem', nome: 'Hospedagem', kind: 'ftp', host: LOGIN.host, user: LOGIN.user, ...alvo },
  senha,
  podeApagar: true,
  onProgresso: evento => eventos.push(evento),
})

const ateOFim =
  <A extends unknown[], T>(enviar: (...args: A) => Promise<T>) =>
  async (...args: A): Promise<T> => {
    const envio = await enviar(...args)
    await terminarGravacoes()
    return envio
  }

/** As the application does, and then until nothing is left to tidy up at the host. */
export const enviarSite = ateOFim(hospedagem.enviarSite)
export const reenviarSite = ateOFim(hospedagem.reenviarSite)

export async function construir(site: Arquivos, copia = realRoot): Promise<void> {
  await rm(join(copia, 'deploy'), { recursive: true, force: true })
  await escrever(join(copia, 'deploy'), site)
}

export async function publicarSite(site: Arquivos, alvo?: Partial<Destino['alvo']>, copia = realRoot) {
  await construir(site, copia)
  return enviarSite(copia, destino(alvo))
}

export async function ver(pasta: string): Promise<Arquivos> {
  const achados: Arquivos = {}
  for await (const { rel, caminho, tipo } of andar(pasta))
    if (tipo === 'arquivo') achados[rel] = await readFile(caminho, 'utf8')
  return achados
}

export const noHost = (pasta = 'public_html') => ver(join(ftp.pasta, pasta))

/** What the host has in place, without what is on its way there. */
export const noAr = async (pasta?: string) =>
  Object.fromEntries(Object.entries(await noHost(pasta)).filter(([rel]) => !rel.startsWith('mivo-envio/')))
