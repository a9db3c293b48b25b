import { existsSync, readFileSync } from 'node:fs'
import { cp, mkdir, readdir, readFile, readlink, rm, stat, symlink, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { Client, type FileInfo } from 'basic-ftp'
import { afterAll, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import type { ProgressoDoEnvio } from '../../../shared/registros/hospedagem'
import { desviar } from '../../../test/apoio/desviar'
import { enviarSite, reenviarSite } from '../../../test/apoio/envio'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import {
  type HostFtp,
  type Intervencao,
  LOGIN,
  OUTRO_NOME,
  SEM_FTP,
  SEM_SOBREPOR,
  servirFtp,
} from '../../../test/dubles/ftp'
import { andar } from '../../base/disco/arvore'
import { usarPastaDeDados } from '../../base/disco/dados'
import { guardarAlvo } from './alvos'
import {
  type Destino,
  enviarSite as enviarSemEsperar,
  interrompidos,
  releasesNaTela,
  testarFtp,
} from './hospedagem'
import { listarReleases } from './releases'

// Trying again over a new line waits longer each time.
vi.mock('node:timers/promises', () => ({ setTimeout: async () => {} }))

type Arquivos = Record<string, string>

const ANTIGO: Arquivos = {
  'index.html': 'um',
  'sobre.html': 'um',
  '.htaccess': 'um',
  'assets/app-1.css': 'um',
  'fotos/a b/[1].jpg': 'um',
}
const NOVO: Arquivos = {
  'index.html': 'dois',
  'sobre.html': 'dois',
  '.htaccess': '',
  'assets/app-2.css': 'dois',
  'novidades/index.html': 'dois',
}
const OUTRO: Arquivos = { 'index.html': 'três', 'assets/app-1.css': 'três' }

describe.skipIf(SEM_FTP)(`sites sent to a host${SEM_FTP ? ` (${SEM_FTP})` : ''}`, { timeout: 60_000 }, () => {
  let ftp: HostFtp
  let realRoot: string
  let essenciais: string
  let dados: string
  let eventos: ProgressoDoEnvio[]

  beforeAll(async () => {
    ftp = await servirFtp()
    await desviar(ftp.arquivo)
  })
  afterAll(() => ftp.fechar())
  beforeEach(async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    const raiz = await pastaDoTeste()
    realRoot = join(raiz, 'Loja - Copy')
    essenciais = join(raiz, 'mivo essentials')
    eventos = []
    dados = join(raiz, 'dados')
    usarPastaDeDados(dados)
    await guardarAlvo(realRoot, destino().alvo)
    ftp.aoPedir = () => {}
    for (const nome of await readdir(ftp.pasta)) await rm(join(ftp.pasta, nome), { recursive: true })
  })

  const destino = (alvo: Partial<Destino['alvo']> = {}, senha = LOGIN.senha): Destino => ({
    alvo: { id: 'hospedagem', nome: 'Hospedagem', kind: 'ftp', host: LOGIN.host, user: LOGIN.user, ...alvo },
    senha,
    podeApagar: true,
    onProgresso: evento => eventos.push(evento),
  })

  async function escrever(pasta: string, site: Arquivos) {
    for (const [rel, texto] of Object.entries(site)) {
      await mkdir(dirname(join(pasta, rel)), { recursive: true })
      await writeFile(join(pasta, rel), texto)
    }
  }
  async function construir(site: Arquivos) {
    await rm(join(realRoot, 'deploy'), { recursive: true, force: true })
    await escrever(join(realRoot, 'deploy'), site)
  }
  const publicarSite = async (site: Arquivos, alvo?: Partial<Destino['alvo']>) => {
    await construir(site)
    return enviarSite(realRoot, destino(alvo))
  }

  async function ver(pasta: string): Promise<Arquivos> {
    const achados: Arquivos = {}
    for await (const { rel, caminho, tipo } of andar(pasta))
      if (tipo === 'arquivo') achados[rel] = await readFile(caminho, 'utf8')
    return achados
  }
  const noHost = () => ver(join(ftp.pasta, 'public_html'))
  /** What the host has in place, without what is on its way there. */
  const noAr = async () =>
    Object.fromEntries(Object.entries(await noHost()).filter(([rel]) => !rel.startsWith('mivo-envio/')))

  test('visitors get what was built, and each of the last five releases can be sent again', async () => {
    const copiado = { host: `ftp://${LOGIN.host}/`, remoteDir: ' ' }
    expect(await publicarSite(ANTIGO, copiado)).toEqual({ ok: true, arquivos: 5 })
    expect(await noHost()).toEqual(ANTIGO)
    const [primeira] = await listarReleases(realRoot)

    await construir(NOVO)
    await writeFile(join(realRoot, 'deploy/.DS_Store'), 'x')
    await symlink(essenciais, join(realRoot, 'deploy/atalho'))
    eventos = []
    expect(await enviarSite(realRoot, destino({ kind: 'ftps' }))).toEqual({ ok: true, arquivos: 5 })
    expect(await noHost()).toEqual(NOVO)
    expect(eventos).toEqual([
      { fase: 'conectando', detalhe: LOGIN.host },
      { fase: 'comparando', detalhe: LOGIN.host },
      ...[1, 2, 3, 4, 5].map(enviados => ({
        fase: 'enviando',
        detalhe: expect.any(String),
        enviados,
        total: 5,
      })),
      // "assets/app-2.css", "novidades" and three that replace what is there.
      ...[1, 2, 3, 4, 5].map(enviados => ({
        fase: 'trocando',
        detalhe: expect.any(String),
        enviados,
        total: 5,
      })),
      { fase: 'concluido', detalhe: '5 arquivos', enviados: 5, total: 5 },
    ])

    expect(await reenviarSite(realRoot, primeira!.id, destino({ id: 'outra' }))).toEqual({
      ok: true,
      arquivos: 5,
    })
    expect(await noHost()).toEqual(ANTIGO)
    expect(await listarReleases(realRoot)).toHaveLength(2)

    for (let vez = 0; vez < 4; vez++) await publicarSite(OUTRO)
    const ficam = await listarReleases(realRoot)
    expect(ficam.map(({ arquivos }) => arquivos)).toEqual([2, 2, 2, 2, 5])
    const pastas = (await readdir(join(essenciais, 'releases'))).filter(nome => !nome.endsWith('.json'))
    expect(pastas.sort().reverse()).toEqual(ficam.map(({ id }) => id))
    expect(await reenviarSite(realRoot, primeira!.id, destino())).toEqual({
      ok: false,
      erro: 'publicação desconhecida',
    })
  })

  test('an upload that is stopped leaves the host as it was', async () => {
    await publicarSite(ANTIGO)
    await construir(NOVO)
    const parar = new AbortController()
    const onProgresso = ({ fase }: ProgressoDoEnvio) => fase === 'enviando' && parar.abort()
    expect(await enviarSite(realRoot, { ...destino(), onProgresso, parar: parar.signal })).toEqual({
      ok: false,
      erro: 'o envio foi parado. o site no ar continua como estava',
    })
    expect(await noHost()).toEqual(ANTIGO)
    expect(await interrompidos(realRoot)).toEqual(new Map())
  })

  test('a host keeps its own files, and what lies behind a link', async () => {
    const fora = join(ftp.pasta, 'fotos-da-cliente')
    await mkdir(fora)
    await writeFile(join(fora, 'festa.jpg'), 'x')
    await mkdir(join(ftp.pasta, 'public_html/cgi-bin'), { recursive: true })
    await writeFile(join(ftp.pasta, 'public_html/cgi-bin/contador'), 'x')
    await symlink('../fotos-da-cliente', join(ftp.pasta, 'public_html/fotos'))
    ftp.aoPedir = comando => /^RNFR .*cgi-bin/.test(comando) && '550 Permission denied'

    await construir(OUTRO)
    expect(await enviarSite(realRoot, { ...destino(), podeApagar: true })).toMatchObject({ ok: true })
    expect(await noHost()).toEqual({ ...OUTRO, 'cgi-bin/contador': 'x' })
    expect(await readdir(join(ftp.pasta, 'public_html'))).not.toContain('fotos')
    expect(await ver(fora)).toEqual({ 'festa.jpg': 'x' })
  })

  test('what the host lets nobody delete is in no later site’s way', async () => {
    await publicarSite(ANTIGO)
    ftp.aoPedir = comando => /^DELE .*app-1/.test(comando) && '550 Permission denied'
    for (const site of [NOVO, ANTIGO, NOVO]) {
      expect(await publicarSite(site)).toMatchObject({ ok: true })
      expect(await noAr()).toEqual(site)
    }
  })

  /** A site whose first page loads all the others of its many files. */
  function grande(versao: string, escala: number): Arquivos {
    const site: Arquivos = {}
    const por = (quantos: number, nome: (i: number) => string, texto: string) => {
      for (let i = 0; i < quantos * escala; i++) site[nome(i)] = texto
    }
    por(100, i => `assets/${i}-${versao}.js`, versao)
    por(100, i => `assets/tema/${i}.css`, versao)
    por(150, i => `fotos/${i}.jpg`, 'foto')
    por(100, i => `servicos/${i}/index.html`, versao)
    por(50, i => `${versao}/${i}.svg`, versao)
    return { ...site, 'index.html': Object.keys(site).join('\n') }
  }
  test.each([
    ['nothing that the first page loads', '/public_html', 0.3, 0],
    ['one file for each line, where the old one has to make room,', SEM_SOBREPOR, 0.2, 4],
  ])('visitors miss %s while a new site comes', async (_, remoteDir, escala, max) => {
    const pasta = join(ftp.pasta, remoteDir)
    await publicarSite(grande('um', escala), { remoteDir })
    const faltas: string[][] = []
    // Between these commands, nothing changes that visitors could see.
    ftp.aoPedir = comando => {
      if (!/^(RNFR|RNTO|DELE)/.test(comando)) return
      const pagina = join(pasta, 'index.html')
      const nomes = existsSync(pagina) ? readFileSync(pagina, 'utf8').split('\n') : ['index.html']
      faltas.push(nomes.filter(nome => !existsSync(join(pasta, nome))))
    }
    expect(await publicarSite(grande('dois', escala), { remoteDir })).toMatchObject({ ok: true })
    expect(faltas.filter(nomes => nomes.length > max)).toEqual([])
    expect(faltas.length).toBeGreaterThan(500 * escala)
    expect(await ver(pasta)).toEqual(grande('dois', escala))
  })

  test('a site that Mivo knows nothing of is put back as well, with what lies behind its links', async () => {
    const publico = join(ftp.pasta, 'public_html')
    const fora = join(ftp.pasta, 'fotos-da-cliente')
    const antes = {
      'index.html': 'um',
      novidades: 'um',
      'assets/app-2.css': 'um',
      'assets/velhos/a.css': 'um',
    }
    await escrever(publico, antes)
    await escrever(fora, { 'festa.jpg': 'um' })
    await symlink('../fotos-da-cliente', join(publico, 'fotos'))

    ftp.aoPedir = comando => /^RNFR .*inteiro\/index.html/.test(comando) && '550 não'
    const site = { ...NOVO, 'fotos/festa.jpg': 'dois', 'assets/velhos': 'dois' }
    expect(await publicarSite(site)).toMatchObject({ erro: expect.stringMatching(/550 não.*como estava$/) })
    expect(await noHost()).toEqual(antes)
    expect(await readlink(join(publico, 'fotos'))).toBe('../fotos-da-cliente')

    ftp.aoPedir = () => {}
    expect(await publicarSite(site)).toMatchObject({ ok: true })
    expect(await noHost()).toEqual(site)
    expect(await ver(fora)).toEqual({ 'festa.jpg': 'um' })
  })

  const [UM, DOIS] = ['um', 'dois'].map(texto => ({
    'index.html': texto,
    'sobre.html': texto,
    [`assets/${texto}.css`]: texto,
  }))
  test.each([
    ['comes to its end', 'antigo', /^STOR/, DOIS],
    ['is undone where the host refuses a page', 'antigo', /^STOR|^RNFR .*inteiro\/index.html/, UM],
    ['goes on being undone', 'volta', /^STOR/, UM],
  ])('a swap that another run left half done %s', async (_, pasta, recusado, fica) => {
    const publico = join(ftp.pasta, 'public_html')
    await escrever(publico, { 'index.html': 'um', 'sobre.html': 'dois' })
    await escrever(join(publico, 'mivo-envio/inteiro'), { 'index.html': 'dois', 'assets/dois.css': 'dois' })
    await escrever(join(publico, 'mivo-envio', pasta), { 'sobre.html': 'um', 'assets/um.css': 'um' })
    ftp.aoPedir = comando => recusado.test(comando) && '550 não'
    expect(await publicarSite(OUTRO)).toMatchObject({ ok: false })
    expect(await noAr()).toMatchObject(fica!)
  })

  const recusar = (comando: RegExp, resposta: string) => () => {
    ftp.aoPedir = pedido => comando.test(pedido) && resposta
  }
  test.each<[string, RegExp, () => unknown]>([
    ['a wrong password', /530/, () => destino({}, 'errada')],
    ['a folder that holds more than the site', /"\/public_html"/, () => destino({ remoteDir: '/' })],
    ['a folder that the host calls otherwise', /site: "\/public_html"/, () => destino({ remoteDir: '/www' })],
    [
      'a host without FTPS',
      /não aceita FTPS.*500 AUTH/,
      () => {
        recusar(/^AUTH/, '500 AUTH not understood')()
        return destino({ kind: 'ftps' })
      },
    ],
    [
      'a certificate that nobody vouches for',
      /self-signed/,
      () => destino({ kind: 'ftps', host: '127.0.0.1', port: ftp.porta }),
    ],
    [
      'a certificate for another name',
      new RegExp(`use "${LOGIN.host}" como host`),
      () => destino({ kind: 'ftps', host: OUTRO_NOME }),
    ],
    ['a full disk', /552 cheio/, recusar(/^STOR .*sobre/, `552 cheio ${LOGIN.senha} ${'x'.repeat(1_000)}`)],
    ['no room for the old site beside the new one', /552 cheio/, recusar(/^MKD .*antigo/, '552 cheio')],
    ['a file that the host won’t have', /553 não: sobre\.html/, recusar(/^STOR .*sobre/, '553 não.')],
    [
      'an old folder that can’t make room for a file',
      /550 fica/,
      async () => {
        await writeFile(join(realRoot, 'deploy/fotos'), 'dois')
        recusar(/^RNFR .*html\/fotos/, '550 fica')()
      },
    ],
    ['a new page that can’t take its place', /550 não/, recusar(/^RNFR .*inteiro\/index.html/, '550 não')],
    ['an empty build', /construa o site antes/, () => rm(join(realRoot, 'deploy'), { recursive: true })],
    [
      'a link in the place of the build',
      /construa o site antes/,
      async () => {
        await rm(join(realRoot, 'deploy'), { recursive: true })
        await symlink(essenciais, join(realRoot, 'deploy'))
      },
    ],
  ])('%s leaves the host and the releases as they were', async (_, motivo, preparar) => {
    await publicarSite(ANTIGO)
    const releases = await ver(join(essenciais, 'releases'))
    await construir(NOVO)

    const envio = await enviarSite(realRoot, ((await preparar()) ?? destino()) as Destino)
    expect(envio).toEqual({ ok: false, erro: expect.stringMatching(motivo) })
    const { erro } = envio as { erro: string }
    expect(erro).toMatch(/\. o site no ar continua como estava$/)
    expect(erro.length).toBeLessThanOrEqual(300)
    expect(erro).not.toContain(LOGIN.senha)
    expect(eventos.at(-1)).toEqual({ fase: 'erro', detalhe: erro })

    expect(await noHost()).toEqual(ANTIGO)
    expect(await ver(join(essenciais, 'releases'))).toEqual(releases)
    expect(await interrompidos(realRoot)).toEqual(new Map())
  })

  /** Makes the host list only a part of what its folders hold. */
  function mostrarSo(parte: (lista: FileInfo[]) => FileInfo[]) {
    const { list } = Client.prototype
    const listar = vi.spyOn(Client.prototype, 'list').mockImplementation(async function (this: Client) {
      return parte(await list.call(this))
    })
    onTestFinished(() => listar.mockRestore())
  }
  const paginas = (texto: string) =>
    Object.fromEntries(Array.from({ length: 90 }, (_, i) => [`pagina-${i}.html`, texto]))

  test('a large site takes as many lines as the host allows, and is put back though it isn’t listed whole', async () => {
    mostrarSo(lista => lista.slice(0, 40))
    const linhas: number[] = []
    let daSubida = 0
    ftp.aoPedir = (comando, linha) => {
      if (/^RNTO .*envio\/inteiro$/.test(comando)) daSubida = linhas.length
      if (!linhas.includes(linha)) linhas.push(linha)
      if (linha === linhas[1] && comando.startsWith('PASS')) return '530 too many'
      if (linha === linhas[2] && comando.startsWith('STOR')) return 'cortar depois'
    }
    expect(await publicarSite(paginas('um'))).toEqual({ ok: true, arquivos: 90 })
    expect(daSubida).toBe(4)
    expect(await noHost()).toEqual(paginas('um'))
    const enviados = eventos.flatMap(evento => (evento.fase === 'enviando' ? [evento] : []))
    expect(enviados.map(({ enviados }) => enviados)).toEqual(Array.from({ length: 90 }, (_, i) => i + 1))
    expect(new Set(enviados.map(({ detalhe }) => detalhe)).size).toBe(90)

    ftp.aoPedir = comando => /^RNFR .*inteiro\/pagina-70/.test(comando) && '550 fica'
    expect(await publicarSite(paginas('dois'))).toMatchObject({ erro: expect.stringMatching(/"pagina-70/) })
    expect(await noHost()).toEqual(paginas('um'))
  })

  test('a large site that isn’t listed whole is mended after a cut, and goes when a small one comes', async () => {
    // The folder of an upload comes last in the list, and so isn't in it.
    mostrarSo(lista => lista.sort((a, b) => (a.name < b.name ? 1 : -1)).slice(0, 40))
    await publicarSite(paginas('um'))
    let perdida = false
    ftp.aoPedir = comando => {
      perdida ||= /^RNTO .*html\/pagina-50/.test(comando)
      return perdida && 'cortar antes'
    }
    expect(await publicarSite(paginas('dois'))).toMatchObject({ erro: expect.stringMatching(/incompleto/) })

    ftp.aoPedir = comando => comando.startsWith('STOR') && '552 cheio'
    expect(await publicarSite(OUTRO)).toMatchObject({ erro: expect.stringMatching(/como estava$/) })
    expect(await noHost()).toEqual(paginas('dois'))

    ftp.aoPedir = () => {}
    expect(await publicarSite(OUTRO)).toMatchObject({ ok: true })
    expect(await noHost()).toEqual(OUTRO)
  })

  test('names that a host doesn’t show are put back as well, and are in no later upload’s way', async () => {
    mostrarSo(lista => lista.filter(({ name }) => !name.startsWith('.')))
    await publicarSite(ANTIGO)
    for (const recusado of [/^RNFR .*inteiro\/index.html/, /^STOR .*sobre/]) {
      ftp.aoPedir = comando => recusado.test(comando) && '550 não'
      expect(await publicarSite(NOVO)).toMatchObject({ ok: false })
      expect(await noAr()).toEqual(ANTIGO)
    }
    ftp.aoPedir = () => {}
    expect(await publicarSite(NOVO)).toMatchObject({ ok: true })
    expect(await noAr()).toEqual(NOVO)
  })

  test('a line that is cut in the middle of a file changes nothing', async () => {
    await publicarSite(ANTIGO)
    const grande = join(ftp.pasta, 'public_html/mivo-envio/novo/video.mp4')
    const tamanho = () =>
      stat(grande).then(
        ({ size }) => size,
        () => 0,
      )
    ftp.aoPedir = comando => {
      if (comando.startsWith('STOR') && comando.endsWith('video.mp4'))
        void vi.waitUntil(async () => (await tamanho()) > 1e6).then(() => ftp.cortar())
    }
    expect(await publicarSite({ ...NOVO, 'video.mp4': 'x'.repeat(4e6) })).toMatchObject({ ok: false })
    expect(await noHost()).toEqual(ANTIGO)
    expect(await listarReleases(realRoot)).toHaveLength(1)
  })

  test.each([
    ['the new site takes its place', false],
    ['the old one gets its place back', true],
  ])('wherever the line is cut while %s, that comes to its end', async (_, recusar) => {
    await publicarSite(ANTIGO)
    let ultima: string | undefined = ''
    for (let vez = 1; ultima !== undefined; vez++) {
      let mudancas = Number.NEGATIVE_INFINITY
      ultima = undefined
      ftp.aoPedir = (comando): Intervencao | undefined => {
        if (/^RNTO .*envio\/inteiro$/.test(comando)) mudancas = 0
        else if (recusar && /^RNFR .*inteiro\/index.html/.test(comando)) return '550 fica'
        else if (/^(MKD|STOR|RNTO|DELE)/.test(comando) && ++mudancas === vez) {
          ultima = comando
          return vez % 2 ? 'cortar depois' : 'cortar antes'
        }
      }
      const site = recusar || vez % 2 ? NOVO : ANTIGO
      expect((await publicarSite(site)).ok, ultima).toBe(!recusar)
      expect(await noAr(), ultima).toEqual(recusar ? ANTIGO : site)
    }
  })

  test('a site is published as soon as visitors see it, and the next upload there waits until all is tidied up', async () => {
    await escrever(join(ftp.pasta, 'public_html'), { 'index.php': 'um', 'velha.css': 'um' })
    await construir(NOVO)
    const logins: string[] = []
    let soltar = () => {}
    const solta = new Promise<void>(pronto => {
      soltar = pronto
    })
    ftp.aoPedir = async comando => {
      if (comando.startsWith('USER')) logins.push(comando)
      if (/^DELE .*velha/.test(comando)) await solta
    }
    expect(await enviarSemEsperar(realRoot, destino())).toEqual({ ok: true, arquivos: 5 })
    expect(await noAr()).toEqual({ ...NOVO, 'velha.css': 'um' })
    expect(await releasesNaTela(realRoot)).toMatchObject([{ noArEm: ['Hospedagem'] }])

    const seguinte = publicarSite(OUTRO)
    // An upload that didn't wait would have logged in by the end of this one.
    await testarFtp(destino())
    expect(logins).toHaveLength(2)
    soltar()
    expect(await seguinte).toEqual({ ok: true, arquivos: 2 })
    expect(await noHost()).toEqual(OUTRO)
  })

  test.each([
    ['Mivo’s', () => publicarSite(ANTIGO)],
    ['somebody else’s', () => escrever(join(ftp.pasta, 'public_html'), ANTIGO)],
  ])('what is left of an old site, %s, goes with the next upload if the line is lost', async (_, por) => {
    await por()
    let perdida = false
    ftp.aoPedir = comando => {
      perdida ||= /^(DELE|RNFR) .*html\/fotos/.test(comando)
      return perdida && 'cortar antes'
    }
    expect(await publicarSite(NOVO)).toEqual({ ok: true, arquivos: 5 })
    expect(await noAr()).toMatchObject({ ...NOVO, 'fotos/a b/[1].jpg': 'um' })
    expect(await interrompidos(realRoot)).toEqual(new Map())

    ftp.aoPedir = () => {}
    const daCliente = { 'blog/index.html': 'de outros' }
    await escrever(join(ftp.pasta, 'public_html'), daCliente)
    await construir(OUTRO)
    expect(await enviarSite(realRoot, { ...destino(), podeApagar: false })).toEqual({ ok: true, arquivos: 2 })
    expect(await noHost()).toEqual({ ...OUTRO, ...daCliente })
  })

  test.each([
    ['pages take each other’s place', /^RNTO .*html\/sobre/, NOVO],
    ['the old site’s rules still hold', /^DELE .*html\/.htaccess/, OUTRO],
  ])(
    'a line that is lost for good while %s is no secret, and the next upload mends the site',
    async (_, quando, novo) => {
      await publicarSite(ANTIGO)
      let perdida = false
      ftp.aoPedir = comando => {
        perdida ||= quando.test(comando)
        return perdida && 'cortar antes'
      }
      eventos = []
      const publicando = publicarSite(novo)
      await vi.waitUntil(() => eventos.some(({ fase }) => fase === 'enviando'))
      expect(await enviarSite(realRoot, destino())).toMatchObject({
        erro: expect.stringMatching(/^este site/),
      })
      const outro = join(dirname(realRoot), 'outro', 'Padaria - Copy')
      const mesmaPasta = { host: `ftp://${LOGIN.host}`, remoteDir: 'public_html/' }
      expect(await enviarSite(outro, destino(mesmaPasta))).toMatchObject({
        erro: expect.stringMatching(/^outro site/),
      })
      expect(await interrompidos(realRoot)).toEqual(new Map())
      expect(await publicando).toEqual({ ok: false, erro: expect.stringMatching(/publique de novo para/) })
      const cortado = new Map([['hospedagem', { quando: expect.any(String), noAr: 'incompleto' }]])
      expect(await interrompidos(realRoot)).toEqual(cortado)
      expect(await testarFtp(destino())).toMatchObject({ ok: false })

      ftp.aoPedir = () => {}
      expect(await testarFtp(destino())).toEqual({ ok: true })
      expect(await publicarSite(OUTRO)).toMatchObject({ ok: true })
      expect(await noHost()).toEqual(OUTRO)
      expect(await interrompidos(realRoot)).toEqual(new Map())
    },
  )

  test('whenever the application is ended, visitors have a whole site, or the person is told', async () => {
    const fotos: string[] = []
    await publicarSite(ANTIGO)
    ftp.aoPedir = async comando => {
      if (!/^(STOR|RNTO|RMD)/.test(comando)) return
      const foto = join(dirname(realRoot), `foto-${fotos.length}`)
      await cp(ftp.pasta, join(foto, 'host'), { recursive: true })
      await cp(essenciais, join(foto, 'essenciais'), { recursive: true })
      await cp(dados, join(foto, 'dados'), { recursive: true })
      fotos.push(foto)
    }
    await publicarSite(NOVO)
    ftp.aoPedir = () => {}

    const vistos = new Set<string | undefined>()
    for (const foto of fotos) {
      for (const [de, para] of [
        ['host', ftp.pasta],
        ['essenciais', essenciais],
        ['dados', dados],
      ] as const) {
        await rm(para, { recursive: true })
        await cp(join(foto, de), para, { recursive: true })
      }
      const cortado = (await interrompidos(realRoot)).get('hospedagem')?.noAr
      vistos.add(cortado)
      const site = await noAr()
      expect(site['index.html'], foto).toBeDefined()
      const estilo = site['index.html'] === 'um' ? 'assets/app-1.css' : 'assets/app-2.css'
      expect(Object.keys(site), foto).toContain(estilo)
      if (cortado === 'anterior') expect(site, foto).toEqual(ANTIGO)
      if (!cortado) {
        expect(site, foto).toEqual(NOVO)
        expect(await releasesNaTela(realRoot), foto).toMatchObject([{ noArEm: ['Hospedagem'] }, {}])
      }

      expect(await publicarSite(OUTRO), foto).toMatchObject({ ok: true })
      expect(await noHost(), foto).toEqual(OUTRO)
      expect(await interrompidos(realRoot)).toEqual(new Map())
    }
    expect(vistos).toEqual(new Set(['anterior', 'incompleto', undefined]))
  })

  test('an index from elsewhere leads to no other folder', async () => {
    const alheia = join(essenciais, 'estudos')
    await mkdir(alheia, { recursive: true })
    await writeFile(join(alheia, 'a.html'), 'x')
    const de = (id: unknown) => ({ id, at: '', target: '', arquivos: 1 })
    const ids = ['../estudos', '..', '', '.', null, '/', 'a/../../estudos', '2026-01-31T12-30-00-000Z']
    await mkdir(join(essenciais, 'releases'))
    await symlink(alheia, join(essenciais, 'releases', ids.at(-1)!))
    await writeFile(join(essenciais, 'releases/index.json'), JSON.stringify([7, null, ...ids.map(de)]))

    for (const id of ids)
      expect(await reenviarSite(realRoot, String(id), destino()), `${id}`).toMatchObject({ ok: false })
    for (let vez = 0; vez < 6; vez++) await publicarSite(OUTRO)
    expect(await listarReleases(realRoot)).toHaveLength(5)
    expect(await ver(alheia)).toEqual({ 'a.html': 'x' })
  })
})
