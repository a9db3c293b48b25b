/*
 * Drives whole uploads against an FTP double and compares the host's folder with sites written as
 * objects from path to content. A test usually puts an old site on the host, builds a new one,
 * sends it, and then looks at the answer, the progress events, the kept releases and the record of
 * interrupted uploads. The double is steered through `ftp.aoPedir`, which sees each command before
 * it is carried out: a text it returns becomes the host's reply, `cortar antes` cuts the line, and
 * nothing lets the command through. That hook and `eventos` are shared state, so tests set or
 * empty them just before the step they are about.
 */
import { cp, mkdir, readdir, rm, symlink, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { describe, expect, test, vi } from 'vitest'
import type { ProgressoDoEnvio } from '../../../shared/registros/hospedagem'
import {
  ANTIGO,
  comHost,
  construir,
  dados,
  destino,
  enviarSite,
  essenciais,
  eventos,
  ftp,
  NOVO,
  noAr,
  noHost,
  OUTRO,
  publicarSite,
  realRoot,
  reenviarSite,
  ver,
} from '../../../test/apoio/envio'
import { escrever } from '../../../test/apoio/pasta'
import { LOGIN, OUTRO_NOME, SEM_FTP } from '../../../test/dubles/ftp'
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

// `SEM_FTP` is both the switch and the reason: when it holds a text, the suite is skipped and its
// title shows why.
describe.skipIf(SEM_FTP)(`sites sent to a host${SEM_FTP ? ` (${SEM_FTP})` : ''}`, () => {
  comHost()

  test('visitors get what was built, and each of the last five releases can be sent again', async () => {
    // Written the way people paste it: `nomeDoHost` strips the scheme and the slash, and a blank
    // folder is trimmed to nothing, so `pastaDoAlvo` falls back to `PASTA_PADRAO`.
    const copiado = { host: `ftp://${LOGIN.host}/`, remoteDir: ' ' }
    expect(await publicarSite(ANTIGO, copiado)).toEqual({ ok: true, arquivos: 5 })
    expect(await noHost()).toEqual(ANTIGO)
    const [primeira] = await listarReleases(realRoot)

    await construir(NOVO)
    // Neither this file nor the link below may reach the host: the upload still counts 5 files,
    // and the host ends up equal to `NOVO`.
    await writeFile(join(realRoot, 'deploy/.DS_Store'), 'x')
    await symlink(essenciais, join(realRoot, 'deploy/atalho'))
    // Emptied in place, as an imported binding can't be assigned anew. The exact list below then
    // holds the second upload's events alone.
    eventos.length = 0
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

    // Another target id, but a kept release: `reenviarSite` hands back the id it was given instead
    // of registering a copy, so there are still two releases afterwards.
    expect(await reenviarSite(realRoot, primeira!.id, destino({ id: 'outra' }))).toEqual({
      ok: true,
      arquivos: 5,
    })
    expect(await noHost()).toEqual(ANTIGO)
    expect(await listarReleases(realRoot)).toHaveLength(2)

    // Two releases and four more make six, one beyond what is kept. The oldest, `primeira`, drops
    // out; what stays is four of `OUTRO` with 2 files each and, last because the list runs from
    // new to old, `NOVO` with 5.
    for (let vez = 0; vez < 4; vez++) await publicarSite(OUTRO)
    const ficam = await listarReleases(realRoot)
    expect(ficam.map(({ arquivos }) => arquivos)).toEqual([2, 2, 2, 2, 5])
    // The index lies beside the release folders and is left out. Sorting the folder names
    // backwards gives the order of the list, so ids must sort as text in the order of their
    // making.
    const pastas = (await readdir(join(essenciais, 'releases'))).filter(nome => !nome.includes('.json'))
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
    // Stops at the first `enviando` event, when the upload is under way but no page has been
    // replaced yet.
    const onProgresso = ({ fase }: ProgressoDoEnvio) => fase === 'enviando' && parar.abort()
    expect(await enviarSite(realRoot, { ...destino(), onProgresso, parar: parar.signal })).toEqual({
      ok: false,
      erro: 'o envio foi parado. o site no ar continua como estava',
    })
    expect(await noHost()).toEqual(ANTIGO)
    // A stop that was asked for is no interruption: nothing may be left in the record that would
    // tell the person to publish again.
    expect(await interrompidos(realRoot)).toEqual(new Map())
  })

  test('a host keeps its own files, and what lies behind a link', async () => {
    const fora = join(ftp.pasta, 'fotos-da-cliente')
    await mkdir(fora)
    await writeFile(join(fora, 'festa.jpg'), 'x')
    await mkdir(join(ftp.pasta, 'public_html/cgi-bin'), { recursive: true })
    await writeFile(join(ftp.pasta, 'public_html/cgi-bin/contador'), 'x')
    await symlink('../fotos-da-cliente', join(ftp.pasta, 'public_html/fotos'))
    // The host refuses to move its own folder away. The upload has to go on regardless and leave
    // `cgi-bin` where it is, even with `podeApagar` set.
    ftp.aoPedir = comando => /^RNFR .*cgi-bin/.test(comando) && '550 Permission denied'

    await construir(OUTRO)
    expect(await enviarSite(realRoot, { ...destino(), podeApagar: true })).toMatchObject({ ok: true })
    expect(await noHost()).toEqual({ ...OUTRO, 'cgi-bin/contador': 'x' })
    // The link itself goes, since the new site has no such name, but the folder it leads to keeps
    // its file. Following the link while clearing up would empty a folder outside the site.
    expect(await readdir(join(ftp.pasta, 'public_html'))).not.toContain('fotos')
    expect(await ver(fora)).toEqual({ 'festa.jpg': 'x' })
  })

  test('what the host lets nobody delete is in no later site’s way', async () => {
    await publicarSite(ANTIGO)
    ftp.aoPedir = comando => /^DELE .*app-1/.test(comando) && '550 Permission denied'
    // Going back to `ANTIGO` needs the name of the undeletable file again while its remains are
    // still on the host, and the second `NOVO` has to get rid of it once more.
    for (const site of [NOVO, ANTIGO, NOVO]) {
      expect(await publicarSite(site)).toMatchObject({ ok: true })
      expect(await noAr()).toEqual(site)
    }
  })

  test.each([
    ['Mivo’s', () => publicarSite({ 'index.html': 'um', 'Fotos/Festa.html': 'um' })],
    [
      'somebody else’s',
      () => escrever(join(ftp.pasta, 'public_html'), { 'index.html': 'um', 'Fotos/Festa.html': 'um' }),
    ],
  ])('an old page, %s, goes when the new one’s name differs in its letter case alone', async (_, por) => {
    const novo = { 'index.html': 'dois', 'fotos/festa.html': 'dois' }
    await por()
    await publicarSite(novo)
    expect(await noHost()).toEqual(novo)

    // To some hosts, both names are the same page's.
    ftp.aoPedir = comando => /^CWD .*MIVO-ENVIO/.test(comando) && '250 OK'
    await por()
    await publicarSite(novo)
    // The reply to the upper-case `CWD` makes `ignoraCaixa` answer true. On such a host, deleting
    // `Fotos/Festa.html` would delete the new `fotos/festa.html`, so the old name has to be left
    // alone. The double's disk tells the two apart, which is why the old page can still be seen
    // here.
    expect(await noHost()).toMatchObject({ 'Fotos/Festa.html': 'um' })
  })

  // Gives back a function, so that the refusal is set up only when a row is prepared, after the
  // old site has gone up undisturbed. That function returns nothing, and the row then uses the
  // default target.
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
        // Called on the spot, because this row must also return a target of its own.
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
        // The old site has a folder by this name and the new one a file, so the folder must be
        // moved away first; the refused `RNFR` prevents just that.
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
        // The link leads to a folder that does exist, so checking for existence alone would
        // publish whatever lies there.
        await symlink(essenciais, join(realRoot, 'deploy'))
      },
    ],
  ])('%s leaves the host and the releases as they were', async (_, motivo, preparar) => {
    await publicarSite(ANTIGO)
    // Taken after the first upload and before the failing one, so a release that was registered
    // too early would show up as a difference.
    const releases = await ver(join(essenciais, 'releases'))
    await construir(NOVO)

    // A row's preparation may answer a target; where it answers nothing, as `rm` and `recusar` do,
    // the default one is used.
    const envio = await enviarSite(realRoot, ((await preparar()) ?? destino()) as Destino)
    expect(envio).toEqual({ ok: false, erro: expect.stringMatching(motivo) })
    const { erro } = envio as { erro: string }
    expect(erro).toMatch(/\. o site no ar continua como estava$/)
    // The full disk's reply repeats the password and adds a thousand letters. What the person
    // reads has to be cut to 300 characters, still end with the sentence about the site on air,
    // and not show the password.
    expect(erro.length).toBeLessThanOrEqual(300)
    expect(erro).not.toContain(LOGIN.senha)
    expect(eventos.at(-1)).toEqual({ fase: 'erro', detalhe: erro })

    expect(await noHost()).toEqual(ANTIGO)
    expect(await ver(join(essenciais, 'releases'))).toEqual(releases)
    expect(await interrompidos(realRoot)).toEqual(new Map())
  })

  test('a site is published as soon as visitors see it, and only the next upload to that folder waits until all is tidied up', async () => {
    await escrever(join(ftp.pasta, 'public_html'), {
      'index.php': 'um',
      'promo.html': 'um',
      'velha.css': 'um',
    })
    await construir(NOVO)
    const logins: string[] = []
    let soltar = () => {}
    // The executor runs at once, so `soltar` is the real release before the hook can need it.
    // Until it is called, the `DELE` of `velha.css` gets no answer and the first upload can't
    // finish tidying up.
    const solta = new Promise<void>(pronto => {
      soltar = pronto
    })
    ftp.aoPedir = async comando => {
      if (comando.startsWith('USER')) logins.push(comando)
      if (/^DELE .*velha/.test(comando)) await solta
    }
    expect(await enviarSemEsperar(realRoot, destino())).toEqual({ ok: true, arquivos: 5 })
    // The old pages `index.php` and `promo.html` are gone before the answer comes; only the
    // stylesheet, whose deletion is being held, may still lie there.
    expect(await noAr()).toEqual({ ...NOVO, 'velha.css': 'um' })
    expect(await releasesNaTela(realRoot)).toMatchObject([{ noArEm: ['Hospedagem'] }])

    // `ocupados` is kept by folder, so another folder at the same host needn't wait for the held
    // one.
    const previa = destino({ id: 'previa', remoteDir: '/previa' })
    expect(await enviarSemEsperar(realRoot, previa)).toEqual({ ok: true, arquivos: 5 })

    // Not awaited: it stands still at `ocupados.get` until `soltar` is called, and awaiting it
    // here would never end.
    const seguinte = publicarSite(OUTRO)
    // An upload that didn't wait would have logged in by the end of this one.
    await testarFtp(destino())
    // One login each for the first upload, the one to `/previa` and `testarFtp`; a fourth would be
    // the upload that ought to be waiting.
    expect(logins).toHaveLength(3)
    // Arrives while the next upload waits. It belongs to neither site, so clearing up after the
    // old one must not take it along.
    const chegou = { 'mensagens.txt': 'de um visitante' }
    await escrever(join(ftp.pasta, 'public_html'), chegou)
    soltar()
    expect(await seguinte).toEqual({ ok: true, arquivos: 2 })
    expect(await noHost()).toEqual({ ...OUTRO, ...chegou })
  })

  test.each([
    ['Mivo’s', () => publicarSite(ANTIGO)],
    ['somebody else’s', () => escrever(join(ftp.pasta, 'public_html'), ANTIGO)],
  ])('what is left of an old site, %s, goes with the next upload if the line is lost', async (_, por) => {
    await por()
    let perdida = false
    ftp.aoPedir = comando => {
      // Once true it stays true, so every later command is cut as well and connecting again
      // doesn't help.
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
    // Even without leave to delete, the remains of the old site go, since the earlier upload had
    // already set out to remove them. The client's blog, which came later, stays.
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
      eventos.length = 0
      const publicando = publicarSite(novo)
      // Waits until files are going up, so that the two attempts below fall into the middle of
      // this upload.
      await vi.waitUntil(() => eventos.some(({ fase }) => fase === 'enviando'))
      expect(await enviarSite(realRoot, destino())).toMatchObject({
        erro: expect.stringMatching(/^este site/),
      })
      const outro = join(dirname(realRoot), 'outro', 'Padaria - Copy')
      // The same folder spelled differently: `lugarDe` must bring both spellings to one key, or
      // two sites would write into one folder.
      const mesmaPasta = { host: `ftp://${LOGIN.host}`, remoteDir: 'public_html/' }
      expect(await enviarSite(outro, destino(mesmaPasta))).toMatchObject({
        erro: expect.stringMatching(/^outro site/),
      })
      // The record is already open at this point, but `interrompidos` leaves out the place to
      // which this run is still sending.
      expect(await interrompidos(realRoot)).toEqual(new Map())
      // `ateOFim` makes six tries with waits of 0, 2, 5, 10 and 20 seconds between them. The
      // mocked timer skips these, so giving up takes no 37 seconds here.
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
    // Copies the host and both local folders before each of these commands is carried out, which
    // is what would be left on disk if the application ended at that moment.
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
      // The three go back together: what is recorded locally only makes sense beside the host's
      // state from the same moment.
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
      // A page whose text is `um` asks for `app-1.css`, the new one for `app-2.css`. Whichever
      // index is there, its stylesheet must be too, even while the site counts as `incompleto`.
      const estilo = site['index.html'] === 'um' ? 'assets/app-1.css' : 'assets/app-2.css'
      expect(Object.keys(site), foto).toContain(estilo)
      if (cortado === 'anterior') expect(site, foto).toEqual(ANTIGO)
      if (!cortado) {
        expect(site, foto).toEqual(NOVO)
        // The newest release must be shown as on air. The `{}` asks only that an older one is
        // listed after it.
        expect(await releasesNaTela(realRoot), foto).toMatchObject([{ noArEm: ['Hospedagem'] }, {}])
      }

      expect(await publicarSite(OUTRO), foto).toMatchObject({ ok: true })
      expect(await noHost(), foto).toEqual(OUTRO)
      expect(await interrompidos(realRoot)).toEqual(new Map())
    }
    // Makes sure that the copies covered all three states; otherwise the conditions above could
    // pass without having been met.
    expect(vistos).toEqual(new Set(['anterior', 'incompleto', undefined]))
  })

  test('an index from elsewhere leads to no other folder', async () => {
    const alheia = join(essenciais, 'estudos')
    await mkdir(alheia, { recursive: true })
    await writeFile(join(alheia, 'a.html'), 'x')
    const de = (id: unknown) => ({ id, at: '', target: '', arquivos: 1 })
    // The last id has the shape of a real one, and a link by that name is put among the releases,
    // so looking at the id's form alone isn't enough.
    const ids = ['../estudos', '..', '', '.', null, '/', 'a/../../estudos', '2026-01-31T12-30-00-000Z']
    await mkdir(join(essenciais, 'releases'))
    await symlink(alheia, join(essenciais, 'releases', ids.at(-1)!))
    await writeFile(join(essenciais, 'releases/index.json'), JSON.stringify([7, null, ...ids.map(de)]))

    for (const id of ids)
      expect(await reenviarSite(realRoot, String(id), destino()), `${id}`).toMatchObject({ ok: false })
    // Six uploads push the planted entries out of a list of five. Dropping them must not delete
    // through the link or the `..` paths, which the untouched `a.html` shows.
    for (let vez = 0; vez < 6; vez++) await publicarSite(OUTRO)
    expect(await listarReleases(realRoot)).toHaveLength(5)
    expect(await ver(alheia)).toEqual({ 'a.html': 'x' })
  })
})
