/*
 * Publishes whole sites to a test FTP host and checks what its folder holds while one site
 * replaces another and after that. The usual path is to put an old site in place, set
 * `ftp.aoPedir`, publish again and compare the folder with one of the two sites. That hook is
 * handed commands as they are asked, and what it returns can refuse one or cut its line. It stays
 * set until it is replaced, so a test that goes on to an upload without trouble has to put an
 * empty hook there first.
 */
import { existsSync, readFileSync } from 'node:fs'
import { readlink, stat, symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { Client, type FileInfo } from 'basic-ftp'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import {
  ANTIGO,
  casa,
  comHost,
  eventos,
  ftp,
  NOVO,
  noAr,
  noHost,
  OUTRO,
  publicarSite,
  realRoot,
  ver,
} from '../../../test/apoio/envio'
import { type Arquivos, escrever } from '../../../test/apoio/pasta'
import { type Intervencao, SEM_FTP, SEM_SOBREPOR } from '../../../test/dubles/ftp'
import { listarReleases } from './releases'

// Trying again over a new line waits longer each time.
vi.mock('node:timers/promises', () => ({ setTimeout: async () => {} }))

describe.skipIf(SEM_FTP)(`sites that replace others at a host${SEM_FTP ? ` (${SEM_FTP})` : ''}`, () => {
  comHost()

  /** A site whose first page loads all the others of its many files. */
  function grande(versao: string, escala: number): Arquivos {
    // The groups differ in what a swap has to do: the photos are the same in both versions, the
    // styles and services keep their names but change, and the scripts and the folder named after
    // the version exist in one version only.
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
  // With one file on its way per line, four may be missing for a moment where the old file has to
  // move out before the new one can move in. Where a rename may replace a file, none may be.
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
      // The names come from whichever first page is in place at that moment, so the old page asks
      // for old files and the new one for new files. A missing first page counts as one missing
      // name.
      const nomes = existsSync(pagina) ? readFileSync(pagina, 'utf8').split('\n') : ['index.html']
      faltas.push(nomes.filter(nome => !existsSync(join(pasta, nome))))
    }
    expect(await publicarSite(grande('dois', escala), { remoteDir })).toMatchObject({ ok: true })
    expect(faltas.filter(nomes => nomes.length > max)).toEqual([])
    // Without this the check above would also pass if the hook had seen nothing. A scale of 0.3
    // makes 150 files beside the first page, so more than 150 commands must have been looked at.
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

    // The first page goes in last, so by the time it is refused the rest of the new site is in
    // place and has to be taken out again.
    ftp.aoPedir = comando => /^RNFR .*inteiro\/index.html/.test(comando) && '550 não'
    // Both additions collide with what is there: one lies below the name of a link, the other is a
    // file named like a folder that holds something.
    const site = { ...NOVO, 'fotos/festa.jpg': 'dois', 'assets/velhos': 'dois' }
    expect(await publicarSite(site)).toMatchObject({ erro: expect.stringMatching(/550 não.*como estava$/) })
    expect(await noHost()).toEqual(antes)
    expect(await readlink(join(publico, 'fotos'))).toBe('../fotos-da-cliente')

    ftp.aoPedir = () => {}
    expect(await publicarSite(site)).toMatchObject({ ok: true })
    expect(await noHost()).toEqual(site)
    // The link itself has to make room. Had the upload gone through it, the file outside the site
    // would now read 'dois'.
    expect(await ver(fora)).toEqual({ 'festa.jpg': 'um' })
  })

  const [UM, DOIS] = ['um', 'dois'].map(texto => ({
    'index.html': texto,
    'sobre.html': texto,
    [`assets/${texto}.css`]: texto,
  }))
  // Refusing STOR stops the new upload after the old swap has been dealt with, so what is in place
  // shows how that ended. With 'antigo' the files in `inteiro` go in and give DOIS, unless the
  // first page is refused, which brings back `sobre.html` from `antigo` and gives UM. With 'volta'
  // the putting back goes on.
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
    // A loose match, as files that just one of the two sites had may stay after a swap is finished
    // in another run.
    expect(await noAr()).toMatchObject(fica!)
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
    // The first line works, the second is refused at its password, the third is lost at its first
    // STOR, and a fourth takes over.
    expect(daSubida).toBe(4)
    expect(await noHost()).toEqual(paginas('um'))
    const enviados = eventos.flatMap(evento => (evento.fase === 'enviando' ? [evento] : []))
    // The file whose line was cut is sent again but counted once, so the numbers run from 1 to 90
    // without a gap or repeat.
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
      // Once true it stays true, so new lines are cut as well and the upload can't recover. The
      // pattern means the page's final place, not its place in the upload folder.
      perdida ||= /^RNTO .*html\/pagina-50/.test(comando)
      return perdida && 'cortar antes'
    }
    expect(await publicarSite(paginas('dois'))).toMatchObject({ erro: expect.stringMatching(/incompleto/) })

    ftp.aoPedir = comando => comando.startsWith('STOR') && '552 cheio'
    expect(await publicarSite(OUTRO)).toMatchObject({ erro: expect.stringMatching(/como estava$/) })
    // The upload of the other site failed, but before it began the cut swap was finished, list
    // after list, until all 90 pages were the new ones.
    expect(await noHost()).toEqual(paginas('dois'))

    ftp.aoPedir = () => {}
    expect(await publicarSite(OUTRO)).toMatchObject({ ok: true })
    expect(await noHost()).toEqual(OUTRO)
  })

  test('somebody else’s site goes whole, though the host lists only its first thousand files', async () => {
    mostrarSo(lista => lista.slice(0, 1_000))
    const fotos = Array.from({ length: 1_100 }, (_, i) => [`foto-${i}.jpg`, 'um'])
    await escrever(join(ftp.pasta, 'public_html'), Object.fromEntries(fotos))
    expect(await publicarSite(OUTRO)).toMatchObject({ ok: true })
    expect(await noHost()).toEqual(OUTRO)
  })

  test('names that a host doesn’t show are put back as well, and are in no later upload’s way', async () => {
    mostrarSo(lista => lista.filter(({ name }) => !name.startsWith('.')))
    await publicarSite(ANTIGO)
    // The first refusal comes during the swap, when files have to be put back; the second during
    // the upload, when the old site is still untouched.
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
      // Not awaited, as the transfer has to go on for the file to grow. The cut comes once more
      // than 1 MB of the 4 MB has arrived, and a further attempt at this file sets off another.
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
    /** What happens to the commands for each folder: several sites are on their way at once, as there are many places to cut. */
    const cortes = new Map<string, (comando: string) => Intervencao | undefined>()
    // The first part of the path names the site's folder, so `RNTO /lado-2/index.html` goes to the
    // cuts of `lado-2`. Commands without a path find no entry and pass.
    ftp.aoPedir = comando => cortes.get(comando.split('/')[1]!)?.(comando)

    const cortarCada = async (primeira: number, passo: number) => {
      const pasta = `lado-${primeira}`
      const copia = join(casa, pasta, 'Loja - Copy')
      const publicar = (site: Arquivos) => publicarSite(site, { remoteDir: `/${pasta}` }, copia)
      await publicar(ANTIGO)
      let [antes, site] = [ANTIGO, NOVO]
      let ultima: string | undefined = ''
      // Each round cuts one change further on, by `passo`. The loop ends with the first upload
      // that has fewer changes than `vez`, as then nothing was cut and `ultima` is still
      // undefined.
      for (let vez = primeira; ultima !== undefined; vez += passo) {
        // Adding one to minus infinity changes nothing, so no command is counted before the
        // finished upload gets its name `inteiro` and the count starts at 0.
        let mudancas = Number.NEGATIVE_INFINITY
        ultima = undefined
        cortes.set(pasta, comando => {
          if (/^RNTO .*envio\/inteiro$/.test(comando)) mudancas = 0
          else if (recusar && /^RNFR .*inteiro\/index.html/.test(comando)) return '550 fica'
          else if (/^(MKD|STOR|RNTO|DELE)/.test(comando) && ++mudancas === vez) {
            ultima = comando
            // In `lado-2` the second round has `vez` 7: six changes pass and the seventh is
            // carried out before the line is cut. An even number loses the command itself.
            return vez % 2 ? 'cortar depois' : 'cortar antes'
          }
        })
        expect((await publicar(site)).ok, ultima).toBe(!recusar)
        expect(await noAr(pasta), ultima).toEqual(recusar ? antes : site)
        // After a success the two sites change roles, so the next round again replaces one with
        // the other.
        if (!recusar) [antes, site] = [site, antes]
      }
    }
    // Starting at 1 to 5 in steps of 5, the runs share out the places to cut without overlap: the
    // first takes 1, 6, 11, the second 2, 7, 12.
    await Promise.all([1, 2, 3, 4, 5].map(primeira => cortarCada(primeira, 5)))
  })
})
