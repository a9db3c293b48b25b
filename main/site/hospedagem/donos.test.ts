/*
 * Publishes small sites to an FTP double whose files lie in a local folder, and compares that
 * folder before and after: what others have there must stay, or go only after a yes. `noHost` and
 * `escrever` change the folder directly, as a client or the host would, while `publicar` and its
 * kin go through the real upload. `ftp.aoPedir` sees each command first and may answer in the
 * double's place, which is how tests count transfers, refuse commands or cut the line. What one
 * upload has noted decides what the next one asks, so the order of the steps within a test
 * matters.
 */
import { mkdir, rm, utimes } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { basename, dirname, join } from 'node:path'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import type { AlvoDeEnvio } from '../../../shared/registros/hospedagem'
import { casa, comHost, enviarSite, ftp, reenviarSite, ver as verPasta } from '../../../test/apoio/envio'
import { type Arquivos, escrever } from '../../../test/apoio/pasta'
import { LOGIN, SEM_FTP } from '../../../test/dubles/ftp'
import { usarPastaDeDados } from '../../base/disco/dados'
import { guardarAlvo } from './alvos'
import { interrompidos, releasesNaTela } from './hospedagem'

// Trying again over a new line waits longer each time.
vi.mock('node:timers/promises', () => ({ setTimeout: async () => {} }))

/**
 * `index.html` and one more page, as `publicar` makes them.
 */
const PRONTO = { ok: true, arquivos: 2 }

describe.skipIf(SEM_FTP)(`folders in use at hosts${SEM_FTP ? ` (${SEM_FTP})` : ''}`, () => {
  comHost()

  // The same text goes into each file, so that the content tells later who wrote it: a site's
  // name, or `de outros`.
  const encher = (pasta: string, arquivos: readonly string[], texto: string) =>
    escrever(pasta, Object.fromEntries(arquivos.map(rel => [rel, texto])))
  const noHost = async (...arquivos: string[]) => {
    await encher(ftp.pasta, arquivos, 'de outros')
    return ver()
  }
  const ver = (pasta = '') => verPasta(join(ftp.pasta, pasta))

  const copia = (site: string) => join(casa, site, `${site} - Copy`)
  // The login is the same by default, so two targets lead to the same place when their folders do,
  // whatever their ids.
  const alvo = (remoteDir = '/public_html', id = 'ftp'): AlvoDeEnvio => ({
    ...{ id, nome: id, kind: 'ftp', remoteDir },
    ...{ host: LOGIN.host, user: LOGIN.user },
  })
  const destino = (para: AlvoDeEnvio, podeApagar = false) => ({
    ...{ alvo: para, senha: LOGIN.senha, podeApagar },
    onProgresso: () => {},
  })
  // Builds the site anew: without the removal, the page of an earlier call would go along and the
  // count would no longer be 2. The site's name is the content of both files, so `Loja` and
  // `Padaria` differ in each.
  async function publicar(site: string, para = alvo(), podeApagar?: boolean, pagina = 'assets/a.css') {
    await rm(join(copia(site), 'deploy'), { recursive: true, force: true })
    await encher(join(copia(site), 'deploy'), ['index.html', pagina], site)
    return enviarSite(copia(site), destino(para, podeApagar))
  }

  // Each row gives the folder of the target, what that is, the better folder that the message has
  // to name, and the files that make the account look that way.
  const DOMINIOS = ['domains/cliente.com.br/public_html/index.html', 'domains/loja.net/public_html/index.php']
  test.each([
    ['/', 'a home', '"/public_html"', ['public_html/index.html', 'mail/new/1', 'etc/a', '.cpanel/x']],
    ['/', 'an account of domains', `"/${dirname(DOMINIOS[0]!)}" ou "/${dirname(DOMINIOS[1]!)}"`, DOMINIOS],
    ['/domains/loja.net', 'what lies around it', '"/domains/loja.net/public_html"', DOMINIOS],
    ['/public_html', 'missing there', '"/domains/cliente.com.br/public_html" ou', DOMINIOS],
    ['/public_html', 'where the login begins', '"/"', ['cgi-bin/a', 'loja.net/a']],
    ['/', 'an account with a folder for each', '"/cliente.com.br"', ['cliente.com.br/a', 'logs/a', 'tmp/a']],
    ['/', 'such a one with a page', '"/cliente.com.br"', ['cliente.com.br/a', 'index.html', 'mail/a']],
    ['/', 'an account with all of them in one', '"/sites/padaria.café"', ['sites/padaria.café/index.html']],
    ['/', 'an account that has it as “web”', '"/web"', ['web/index.html', 'private/a', 'ssl/a']],
    ['/var/www', 'around a server’s only one', '"/var/www/html"', ['var/www/html/index.html']],
  ])('%s isn’t taken for the folder of a site when that is %s', async (pasta, _, certa, arquivos) => {
    const antes = await noHost(...arquivos)
    // Even with a yes to deleting, the upload is refused and nothing is touched.
    const envio = await publicar('Padaria', alvo(pasta), true)
    expect(envio).toMatchObject({ ok: false, erro: expect.stringContaining(certa) })
    expect(await ver()).toEqual(antes)
  })

  test('what the host keeps among the pages stays unasked, and so do the sites of other domains', async () => {
    // Neither these nor the other domain's folder lead to a question, though each pass goes
    // without a yes. The third pass returns to the first page, which shows that a `stats` folder
    // of the site's own is cleared away again while the host's `awstats` stays.
    const deles = ['.well-known/acme-challenge/a', 'cgi-bin/a', '.ftpquota', 'awstats/a', 'error_log']
    const antes = await noHost(...[...deles, 'loja.com.br/index.html'].map(nome => `public_html/${nome}`))
    // A page of the site's own may have such a name as well.
    for (const pagina of ['assets/a.css', 'stats/index.html', 'assets/a.css']) {
      expect(await publicar('Padaria', alvo(), false, pagina)).toEqual(PRONTO)
      const nova = { 'public_html/index.html': 'Padaria', [`public_html/${pagina}`]: 'Padaria' }
      expect(await ver()).toEqual({ ...antes, ...nova })
    }
  })

  test('the person is asked once before what others have put there goes, and again when another site lies there', async () => {
    // Nine names, of which the question lists six and counts the other three. `cgi-bin` belongs to
    // the host and isn't among them.
    const nomes = ['index.php', 'wp-admin', 'wp-content', ...'abcdef']
    const antes = await noHost(...nomes.map(nome => `public_html/${nome}/a`), 'public_html/cgi-bin/a')
    // `interrompidos` reports by saved target, so without this its empty answer below would prove
    // nothing.
    await guardarAlvo(copia('Padaria'), alvo())
    const deles = expect.stringMatching(new RegExp(`^(${nomes.join('|')})$`))
    const vaiApagar = { nomes: Array(6).fill(deles), mais: 3 }
    expect(await publicar('Padaria')).toEqual({ ok: false, vaiApagar })
    expect(await ver()).toEqual(antes)
    expect(await interrompidos(copia('Padaria'))).toEqual(new Map())

    expect(await publicar('Padaria', alvo(), true)).toEqual(PRONTO)
    // Another id and another way to write the folder, but the same place: what lies there is
    // known, and nobody is asked.
    expect(await publicar('Padaria', alvo('public_html/', 'outro'))).toEqual(PRONTO)

    const deOutro = {
      ok: false,
      vaiApagar: { nomes: expect.arrayContaining(['index.html', 'assets']), mais: 0 },
    }
    expect(await publicar('Loja')).toEqual(deOutro)
    expect(await publicar('Loja', alvo(), true)).toEqual(PRONTO)
    // The earlier yes doesn't hold for this: `Loja` lies there now.
    expect(await publicar('Padaria')).toEqual(deOutro)
  })

  test('what comes into a known folder later stays, unless visitors would be shown that in the site’s place', async () => {
    await publicar('Padaria')
    const chegados = ['blog/index.php', 'assets/mensagens.txt', 'fotos/da-cliente.jpg']
    const todos = await noHost(...chegados.map(nome => `public_html/${nome}`))
    // Both pages have the same content, so the text of the one that goes is also what `b.css` must
    // hold.
    const { 'public_html/assets/a.css': saiu, ...ficam } = todos
    expect(await publicar('Padaria', alvo(), false, 'b.css')).toEqual(PRONTO)
    expect(await ver()).toEqual({ ...ficam, 'public_html/b.css': saiu })

    // At the top of the site an `index.php` may be served instead of `index.html`, so this time
    // the person is asked, and the `blog` that was left alone before is named too.
    await noHost('public_html/index.php')
    expect(await publicar('Padaria')).toMatchObject({
      vaiApagar: { nomes: expect.arrayContaining(['index.php', 'blog']) },
    })
    expect(await publicar('Padaria', alvo(), true)).toEqual(PRONTO)
    expect(Object.keys(await ver('public_html')).sort()).toEqual(['assets/a.css', 'index.html'])
  })

  test('a site may have others of Mivo’s within its folder', async () => {
    const loja = alvo('/public_html/loja', 'loja')
    await publicar('Loja', loja)
    // The second pass replaces a page, so something of the outer site is deleted while the inner
    // one has to stay.
    for (const pagina of ['a.css', 'b.css']) {
      expect(await publicar('Padaria', alvo(), false, pagina)).toEqual(PRONTO)
      expect(Object.keys(await ver('public_html')).sort()).toEqual([
        ...[pagina, 'index.html'],
        ...['loja/assets/a.css', 'loja/index.html'],
      ])
    }
    // Here a page of the outer site would overwrite one of the inner site's.
    expect(await publicar('Padaria', alvo(), false, 'loja/index.html')).toEqual({
      ok: false,
      vaiApagar: { nomes: ['loja/index.html'], mais: 0 },
    })
  })

  test('what a client has changed at the host goes only after a yes, and what visitors have written never', async () => {
    const deploy = join(copia('Padaria'), 'deploy')
    const enviar = (podeApagar?: boolean) => enviarSite(copia('Padaria'), destino(alvo(), podeApagar))
    const pronto = { ok: true, arquivos: 5 }
    // `contato.php` is what makes `mensagens.txt` count as written by visitors; in a site without
    // a program it would be treated like any other file.
    await encher(deploy, ['index.html', 'precos.html', 'contato.php', 'mensagens.txt', 'foto.jpg'], 'um')
    await enviar()
    // `de outros` is longer than `um`, so the size alone gives both changes away.
    await noHost('public_html/precos.html', 'public_html/mensagens.txt')
    // Only the last few releases are kept, and this one may have gone to another target since.
    await rm(join(casa, 'Padaria/mivo essentials/releases'), { recursive: true })
    // Nothing else differs between the two versions: `precos.html` is sent again only because the
    // host's has changed.
    await encher(deploy, ['index.html'], 'dois')
    const enviados: string[] = []
    ftp.aoPedir = comando => {
      if (comando.startsWith('STOR')) enviados.push(basename(comando))
    }
    const antes = await ver('public_html')
    expect(await enviar()).toEqual({ ok: false, vaiApagar: { nomes: ['precos.html'], mais: 0 } })
    expect(await ver('public_html')).toEqual(antes)
    expect(await interrompidos(copia('Padaria'))).toEqual(new Map())
    // The question comes before the first file is sent.
    expect(enviados).toEqual([])

    expect(await enviar(true)).toEqual(pronto)
    // The visitors' messages keep the text that they had at the host, while the price returns to
    // the site's.
    expect(await ver('public_html')).toEqual({ ...antes, 'index.html': 'dois', 'precos.html': 'um' })
    expect(enviados.sort()).toEqual(['index.html', 'precos.html'])
    // The price is the site's own again and the messages still differ from what was sent, yet
    // neither leads to a question.
    expect(await enviar()).toEqual(pronto)

    // The new site no longer has the file, so its digest differs from the old one and the
    // exception for visitors ends: what they wrote would be lost.
    await rm(join(deploy, 'mensagens.txt'))
    expect(await enviar()).toMatchObject({ vaiApagar: { nomes: ['mensagens.txt'] } })
  })

  // The columns are what the first site has, what the client puts at the host, what the next site
  // has, and the commands that the host doesn't know. `R$ 10` and `R$ 12` are of the same size, so
  // time or content has to tell them apart.
  test.each<[string, Arquivos, Arquivos, Arquivos, RegExp?]>([
    [
      'a price in a folder that the new site lacks',
      { 'promo/a.html': 'R$ 10' },
      { 'promo/a.html': 'R$ 12' },
      {},
    ],
    ['a menu of the same size', { 'menu.pdf': 'R$ 10' }, { 'menu.pdf': 'R$ 12' }, { 'menu.pdf': 'R$ 10' }],
    ['a page with the name of a new folder', {}, { promo: 'R$ 12' }, { 'promo/a.html': 'R$ 10' }],
    ['a folder with the name of a new page', {}, { 'promo/a.html': 'R$ 12' }, { promo: 'R$ 10' }],
    [
      'a price at a host that tells no times',
      { 'a.html': 'R$ 10' },
      { 'a.html': 'R$ 12' },
      { 'a.html': 'R$ 10' },
      /^(FEAT|MDTM)/,
    ],
  ])('a client’s work goes only after a yes: %s', async (_, antes, daCliente, depois, naoSabe) => {
    // Without a pattern this gives undefined, and the double answers as usual.
    ftp.aoPedir = comando => naoSabe?.test(comando) && '500 não sei'
    const [deploy, la] = [join(copia('Padaria'), 'deploy'), join(ftp.pasta, 'public_html')]
    const enviar = async (site: Arquivos) => {
      await rm(deploy, { recursive: true, force: true })
      await escrever(deploy, { 'index.html': 'um', ...site })
      return enviarSite(copia('Padaria'), destino(alvo()))
    }
    await enviar(antes)
    await escrever(la, daCliente)
    // Written moments after the upload, the files might otherwise bear the same time as it and
    // pass for untouched.
    for (const rel of Object.keys(daCliente)) await utimes(join(la, rel), 1e9, 1e9)
    const vaiApagar = { nomes: [expect.stringMatching(/^(promo|a\.html|menu)/)], mais: 0 }
    expect(await enviar(depois)).toEqual({ ok: false, vaiApagar })
    expect(await ver('public_html')).toMatchObject(daCliente)
  })

  test.each([
    ['lists', false],
    ['tells one by one', '211 nothing special' as const],
  ])(
    'a changed price is noticed by its time, which the host %s, and a host that has moved isn’t taken for a client',
    async (_, extras) => {
      const levados: string[] = []
      ftp.aoPedir = comando => {
        if (/^(STOR|RETR)/.test(comando)) levados.push(comando.slice(0, 4))
        return comando === 'FEAT' && extras
      }
      const [deploy, la] = [join(copia('Padaria'), 'deploy'), join(ftp.pasta, 'public_html')]
      const paginas = ['index.html', 'precos.html', 'contato.html']
      const enviar = () => enviarSite(copia('Padaria'), destino(alvo()))
      // Gives all pages a time that no upload has noted, as when the host has moved to another
      // machine.
      const mudarHora = () => Promise.all(paginas.map(rel => utimes(join(la, rel), 1e9, 1e9)))
      await encher(deploy, paginas, 'R$ 10')
      await enviar()
      await encher(la, ['precos.html'], 'R$ 12')
      await mudarHora()
      // All three times differ, so all three are fetched; the content clears the two others.
      expect(await enviar()).toEqual({ ok: false, vaiApagar: { nomes: ['precos.html'], mais: 0 } })

      await encher(la, ['precos.html'], 'R$ 10')
      await mudarHora()
      // Forgets the transfers so far, so that just the next two uploads are counted.
      levados.length = 0
      for (let vez = 0; vez < 2; vez++) expect(await enviar()).toEqual({ ok: true, arquivos: 3 })
      // The first upload fetches all three, finds them unchanged and notes their new times; the
      // second finds those times and fetches nothing. Neither sends a file.
      expect(levados).toEqual(['RETR', 'RETR', 'RETR'])
    },
  )

  test('nobody is asked about what another computer has published, but about what has changed there since', async () => {
    // A new data folder each time, as on a computer that has never published this site.
    const esquecer = () => usarPastaDeDados(join(casa, `dados-${Math.random()}`))
    await publicar('Padaria')
    await noHost('public_html/mivo-envio/novo/a', 'public_html/assets/error_log')
    esquecer()
    expect(await publicar('Padaria')).toEqual(PRONTO)
    // `Cliente` has as many letters as `Padaria`, so the size doesn't give the change away.
    await escrever(ftp.pasta, { 'public_html/assets/a.css': 'Cliente' })
    esquecer()
    expect(await publicar('Padaria')).toEqual({
      ok: false,
      vaiApagar: { nomes: ['assets/a.css'], mais: 0 },
    })
    await noHost('public_html/assets/da-cliente.jpg')
    esquecer()
    expect(await publicar('Padaria')).toMatchObject({ vaiApagar: { mais: 0 } })
  })

  test('a release is on air wherever a target leads to it, until something else takes its place', async () => {
    const [site, outro] = [alvo(), alvo('/previa', 'previa')]
    for (const um of [site, outro]) await guardarAlvo(copia('Padaria'), um)
    const noAr = async () => (await releasesNaTela(copia('Padaria'))).map(({ noArEm }) => noArEm)
    await publicar('Padaria', site)
    await publicar('Padaria', outro)
    // The newest release comes first, each with the ids of the targets where it is on air.
    expect(await noAr()).toEqual([['previa'], ['ftp']])
    const [ultima] = await releasesNaTela(copia('Padaria'))
    await reenviarSite(copia('Padaria'), ultima!.id, destino(site))
    expect(await noAr()).toEqual([['ftp', 'previa'], []])

    // Refuses one rename, so this upload fails: what was on air remains so, and the list still has
    // two releases.
    ftp.aoPedir = comando => /^RNFR .*inteiro\/b.css/.test(comando) && '550 não'
    await publicar('Padaria', site, false, 'b.css')
    expect(await noAr()).toEqual([['ftp', 'previa'], []])
    ftp.aoPedir = () => {}
    await publicar('Loja', site, true)
    expect(await noAr()).toEqual([['previa'], []])
    // The first target now leads to where the release still lies, and the second, with another
    // user, to another account. The ids thus change places though nothing was sent.
    await guardarAlvo(copia('Padaria'), { ...site, remoteDir: 'previa/' })
    await guardarAlvo(copia('Padaria'), { ...outro, user: 'outra' })
    expect(await noAr()).toEqual([['ftp'], []])
  })

  test('an upload that was cut off is told of each target that leads where it went', async () => {
    await publicar('Padaria')
    let perdida = false
    ftp.aoPedir = comando => {
      // Once true it stays so: every later command is cut off too, and trying again over a new
      // line can't finish the upload.
      perdida ||= /^RNTO .*html\/b.css/.test(comando)
      return perdida && 'cortar antes'
    }
    await publicar('Padaria', alvo(), false, 'b.css')
    ftp.aoPedir = () => {}
    // The target that the upload used now leads elsewhere, so it isn't told of it, while `de-novo`
    // leads to the folder that was left half done. The one of kind `mcp` isn't told either, though
    // its folder is the same.
    await guardarAlvo(copia('Padaria'), alvo('/loja'))
    await guardarAlvo(copia('Padaria'), alvo('public_html', 'de-novo'))
    await guardarAlvo(copia('Padaria'), { ...alvo('public_html', 'agente'), kind: 'mcp' })
    const cortado = { quando: expect.any(String), noAr: 'incompleto' }
    expect(await interrompidos(copia('Padaria'))).toEqual(new Map([['de-novo', cortado]]))
    // The entry was noted under the id `ftp`, but it is found by its place, so an upload through
    // `de-novo` closes it.
    expect(await publicar('Padaria', alvo('public_html', 'de-novo'))).toEqual(PRONTO)
    expect(await interrompidos(copia('Padaria'))).toEqual(new Map())
  })

  test('a list without an end fills no memory, and the person is told what to do', async () => {
    let bytes = 0
    const semFim = createServer(linha => {
      const pagina = Buffer.from('type=file;size=1; pagina.html\r\n'.repeat(2_000))
      const mandar = () => {
        // Writes until the socket's buffer is full and goes on at each `drain`, so `bytes` grows
        // only as fast as the other side reads.
        while (linha.writable && linha.write(pagina)) bytes += pagina.length
      }
      linha.on('drain', mandar).on('error', () => {})
      // `drain` comes only after a write has filled the buffer, so the first round has to be
      // started by hand.
      mandar()
    })
    await new Promise<void>(pronto => semFim.listen(0, '127.0.0.1', pronto))
    onTestFinished(() => void semFim.close())
    const { port } = semFim.address() as AddressInfo
    ftp.aoPedir = comando => {
      // Sends the client to the endless server for its data; `MLSD` is then answered as begun, and
      // no end is ever announced.
      if (comando === 'EPSV') return `229 Entering Extended Passive Mode (|||${port}|)`
      if (comando === 'MLSD') return '150 Opening data connection'
    }
    // The folder has to exist, so that there is something to list.
    await mkdir(join(ftp.pasta, 'public_html'))
    expect(await publicar('Padaria')).toMatchObject({ erro: expect.stringMatching(/^a lista .* não acaba/) })
    // A page is 2,000 lines of 31 bytes, so the upload has to give up before some 480 of them.
    expect(bytes).toBeLessThan(30e6)
  })
})
