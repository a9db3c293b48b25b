// A site on its way to the client's host, as a person sends it from the panel.
import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { type Aplicacao, abrir, conectar, criarSite, nomesRepetidos, pedir } from './apoio/aplicacao'
import { type HostFtp, LOGIN, SEM_FTP, servirFtp } from './dubles/ftp'
import { Modelo, modeloLocal } from './dubles/modelo'

/**
 * What a published site's folder at the host holds, in the order in which the listing is compared.
 * `escrever` writes only the `index.html` of these. A film or an upload folder left behind would
 * make the comparison fail.
 */
const PAGINAS = ['form.js', 'index.html', 'style.css']

// `SEM_FTP`, when set, is both the condition for skipping and the reason shown in the title. The
// tests share one application, one host and one model, and each starts from the sites, targets and
// passwords that the former ones left, so they can't be reordered or run singly.
describe.skipIf(SEM_FTP)(`publishing from the panel${SEM_FTP ? ` (${SEM_FTP})` : ''}`, () => {
  let ftp: HostFtp
  let modelo: Modelo
  let app: Aplicacao

  // The FTP host and the model have to be up first, since the application gets both through its
  // environment when it opens.
  beforeAll(async () => {
    ftp = await servirFtp()
    modelo = await Modelo.subir()
    app = await abrir({ env: { MIVO_HOSTS: ftp.arquivo, ...modeloLocal(modelo) } })
    await conectar(app)
    await criarSite(app, 'Padaria')
  })
  afterAll(async () => {
    await app.fechar()
    await ftp.fechar()
    modelo.fechar()
  })

  // These are functions because `app` has no value yet while the suite is being declared.
  const painel = () => app.pagina.getByRole('dialog', { name: 'publicar' })
  const clicar = (name: string) => painel().getByRole('button', { name }).click()
  // The same message can stand in the panel more than once, and a locator with several matches
  // would be refused, hence `last`.
  const ler = (texto: string | RegExp) => painel().getByText(texto).last().waitFor()
  // Without `exact` the name would also match 'publicar o site', as names are compared by
  // substring.
  const abrirPainel = () => app.pagina.getByRole('button', { name: 'publicar', exact: true }).click()
  const fecharPainel = () => app.pagina.keyboard.press('Escape')

  /** A site whose build needs no packages. */
  async function escrever(site: string, titulo: string, filme?: string): Promise<void> {
    const pasta = join(app.dados, `projetos/${site}/${site} - Copy`)
    // `node -e` offers `fs` without a require, so the build is a mere copy of `src` to `deploy`.
    const build = "node -e \"fs.cpSync('src', 'deploy', { recursive: true })\""
    await mkdir(join(pasta, 'src'), { recursive: true })
    await writeFile(join(pasta, 'package.json'), JSON.stringify({ scripts: { build } }))
    await writeFile(join(pasta, 'src/index.html'), titulo)
    // A film from an earlier call stays in `src` when none is given now.
    if (filme) await writeFile(join(pasta, 'src/filme.mp4'), filme)
  }
  // The panel must already be open at this site. Waiting for the message about the weight keeps a
  // following click on publish from coming before the build is done.
  async function construir(site: string, titulo: string, filme?: string): Promise<void> {
    await escrever(site, titulo, filme)
    await clicar('construir')
    await ler('build dentro do orçamento de peso.')
  }
  // A file that isn't there yet counts as 0, so `filmeChegando` can ask from the moment an upload
  // starts and goes on once more than 1,000,000 bytes have arrived.
  const tamanho = (arquivo: string) =>
    stat(arquivo).then(
      ({ size }) => size,
      () => 0,
    )
  /** What has come so far takes no time; the rest does. */
  const filmeChegando = () =>
    vi.waitUntil(async () => (await tamanho(join(ftp.pasta, 'public_html/mivo-envio/novo/filme.mp4'))) > 1e6)
  // Reads from the host's folder on disk, so what is checked doesn't depend on what the panel
  // claims.
  const noHost = () => readFile(join(ftp.pasta, 'public_html/index.html'), 'utf8')

  // The keys of the object are the labels of the form's fields. With an empty `senha` the target
  // is saved without a password, which is then asked for by a button of its own.
  async function adicionarDestino(nome: string, senha: string, pasta = '/public_html'): Promise<void> {
    await clicar('adicionar destino')
    const conta = { host: LOGIN.host, usuário: LOGIN.user, senha, 'pasta no servidor': pasta }
    const campos = { 'nome do destino': nome, ...conta }
    for (const [name, valor] of Object.entries(campos))
      await painel().getByRole('textbox', { name, exact: true }).fill(valor)
    await clicar('salvar destino')
    await painel().getByRole('radio', { name: nome }).waitFor()
  }

  /** Types it where the focus is. */
  async function salvarSenha(senha: string): Promise<void> {
    await app.pagina.keyboard.type(senha)
    await app.pagina.keyboard.press('Enter')
    // This button's return is the sign that the password form has closed.
    await painel().getByRole('button', { name: 'adicionar destino' }).waitFor()
  }

  test('a client’s site is published, survives a lost line, and goes back to what it was', async () => {
    await abrirPainel()
    await adicionarDestino('FTP', LOGIN.senha)
    await clicar('testar conexão')
    await ler('conexão ok, pasta encontrada')
    expect(await nomesRepetidos(app)).toEqual([])
    // Two publications leave two versions to go back to, told apart by the text of their
    // `index.html`.
    for (const titulo of ['um', 'dois']) {
      await construir('Padaria', titulo)
      await clicar('publicar o site')
      await ler('site publicado')
      expect(await noHost()).toBe(titulo)
    }

    // Four million bytes, so that the line can be cut while the film is still on its way.
    await construir('Padaria', 'três', 'x'.repeat(4e6))
    await clicar('publicar o site')
    await filmeChegando()
    ftp.cortar()
    await ler(/não publicou: .*o site no ar continua como estava/)
    // The upload gathers in `mivo-envio/novo`, apart from the live pages, so the cut leaves those
    // as they were.
    expect(await noHost()).toBe('dois')

    const anteriores = painel().getByRole('button', { name: 'republicar esta' })
    // Three were sent but only two are offered: the one that was cut off isn't a version to return
    // to. The last button brings back 'um', the older of the two.
    expect(await anteriores.count()).toBe(2)
    await anteriores.last().click()
    await ler('publicação anterior restaurada')
    expect(await noHost()).toBe('um')
    // Polled, since tidying up at the host may end after the message has appeared.
    await expect.poll(() => readdir(join(ftp.pasta, 'public_html'))).toEqual(PAGINAS)
    await fecharPainel()
  })

  test('another site’s target of the same name has a password of its own', async () => {
    await app.pagina.getByRole('button', { name: 'voltar para os sites' }).click()
    await criarSite(app, 'Loja')
    await abrirPainel()
    // Same name as the target of 'Padaria' but no password. If passwords were kept by the target's
    // name alone, the right one would be found and the refusal with 530, FTP's reply to a failed
    // login, wouldn't come. The wrong password stays in place for the next two tests that need a
    // refusal.
    await adicionarDestino('FTP', '', '/loja')
    await clicar('pôr a senha')
    await salvarSenha('errada')
    await clicar('testar conexão')
    await ler(/não conectou: .*530/)
    await fecharPainel()
  })

  test('a site on its way isn’t mistaken for another, whose upload fails meanwhile', async () => {
    // The button's name only begins with the site's name, hence the pattern.
    const irPara = async (site: string) => {
      await app.pagina.getByRole('button', { name: 'voltar para os sites' }).click()
      await app.pagina
        .getByRole('button', { name: new RegExp(`^${site}`) })
        .first()
        .click()
      await abrirPainel()
    }
    await irPara('Padaria')
    await construir('Padaria', 'quatro', 'x'.repeat(3e6))
    await clicar('publicar o site')
    await filmeChegando()
    // Holds the transfer until `seguir` is called, so 'Padaria' is surely still sending while
    // 'Loja' fails.
    const seguir = ftp.deter()
    await fecharPainel()
    await irPara('Loja')
    await construir('Loja', 'loja')
    await clicar('publicar o site')
    await ler(/não publicou: .*530/)
    await fecharPainel()
    await irPara('Padaria')
    await ler(/enviando/)
    // Has to be looked at before the transfer goes on: the failure of 'Loja' mustn't show in the
    // panel of a site that is still sending.
    expect(await painel().innerText()).not.toContain('530')
    seguir()
    await ler('site publicado')
    await fecharPainel()
    // The following tests work on 'Loja' and expect to find it open.
    await irPara('Loja')
    await fecharPainel()
  })

  test('a provider is the agent’s to publish to, once there is a conversation', async () => {
    await escrever('Loja', 'loja')
    await abrirPainel()
    await clicar('adicionar destino')
    await painel().getByRole('radio', { name: 'Hostinger, Vercel, Netlify, GitHub' }).check()
    await painel().getByRole('textbox', { name: 'nome do destino' }).fill('Prévia')
    await painel().getByRole('combobox', { name: 'provedor' }).selectOption('netlify')
    await clicar('salvar destino')
    // Whoever adds a target means that one from now on.
    await painel().getByRole('radio', { name: 'Prévia', checked: true }).waitFor()
    // `count` doesn't wait, so the wait for the checked radio above has to come first.
    expect(await painel().getByRole('button', { name: 'testar conexão' }).count()).toBe(0)
    await clicar('publicar o site')
    await ler('não publicou: conecte o netlify em conexões antes de publicar')
    await fecharPainel()

    // Two answers are queued ahead: the first for 'oi', the second for the request that publishing
    // sends to the agent.
    modelo.roteiro.push({ texto: 'bom dia' }, { texto: 'a prévia está em https://loja.example' })
    await pedir(app, 'oi')
    await app.pagina.getByText('bom dia').waitFor()
    const conexoes = join(app.dados, 'projetos/Loja/Loja - Copy/.mcp.json')
    // An entry named `netlify`, even an empty one, is enough for the provider to count as
    // connected, which is what the refusal above asked for.
    await writeFile(conexoes, JSON.stringify({ mcpServers: { netlify: {} } }))
    await abrirPainel()
    await painel().getByRole('radio', { name: 'Prévia' }).check()
    await clicar('publicar o site')
    await ler(/pedido enviado ao agente/)
    await fecharPainel()
    await app.pagina.getByText('a prévia está em').waitFor()
    // Looks at the last message that the model was sent, so it's the instruction itself that is
    // checked and not only the panel's note.
    expect(JSON.stringify(modelo.pedidos.at(-1)?.messages.at(-1))).toContain(
      'Use deploy de prévia (draft) primeiro',
    )

    await abrirPainel()
    await painel().getByRole('radio', { name: 'Prévia' }).check()
    await clicar('excluir')
    await app.pagina.getByRole('button', { name: 'excluir o destino' }).click()
    // With the chosen target gone, the choice falls back to the one that remains. The panel stays
    // open, and the next test counts on that.
    await painel().getByRole('radio', { name: 'FTP', checked: true }).waitFor()
    expect(await painel().getByRole('radio').count()).toBe(1)
  })

  const essenciais = 'projetos/Loja/mivo essentials'

  test('a refused password is corrected, and nothing else of its target changes', async () => {
    const campo = (name: string) => painel().getByRole('textbox', { name, exact: true })
    await adicionarDestino('Cópia', LOGIN.senha, '/copia')
    await painel().getByRole('radio', { name: /^FTP/ }).check()
    // Kept as text, so that the comparison after the correction covers the whole file. A changed
    // password mustn't show in it.
    const alvos = await app.ler(`${essenciais}/deploy.json`)
    await clicar('testar conexão')
    await ler(/não conectou: .*530/)
    await clicar('corrigir usuário e senha')
    await salvarSenha(LOGIN.senha)
    expect(await app.ler(`${essenciais}/deploy.json`)).toBe(alvos)

    // Whoever adds it once more is led to the one that there is.
    await clicar('adicionar destino')
    // Differs from 'FTP' only in case and still counts as taken, so saving is barred and the
    // existing target is offered for changing.
    await campo('nome do destino').fill('ftp')
    expect(await painel().getByRole('button', { name: 'salvar destino' }).isDisabled()).toBe(true)
    await clicar('mudar esse')
    expect(await campo('pasta no servidor').inputValue()).toBe('/loja')
    await campo('nome do destino').fill('FTP da loja')
    // An empty folder is a value of its own: it has to come back empty and not as a default.
    // Afterwards '/loja' is put back, which the next test needs.
    await campo('pasta no servidor').fill('')
    await clicar('salvar destino')
    await painel().getByRole('radio', { name: 'FTP da loja', checked: true }).waitFor()
    await clicar('mudar')
    expect(await campo('pasta no servidor').inputValue()).toBe('')
    await campo('pasta no servidor').fill('/loja')
    await clicar('salvar destino')
    await painel().getByText('· /loja').waitFor()
    // Here `ftp` is the saved target and hides the host of the same name. The edited target is
    // expected at the end of the list, with only its name changed, so 'Cópia' is now the first.
    const [ftp, copia] = JSON.parse(alvos).targets
    expect(JSON.parse(await app.ler(`${essenciais}/deploy.json`)).targets).toEqual([
      copia,
      { ...ftp, nome: 'FTP da loja' },
    ])
  })

  test('what others have put at the host goes only after a yes', async () => {
    const la = join(ftp.pasta, 'loja')
    await mkdir(la)
    await writeFile(join(la, 'wp-config.php'), 'de outra pessoa')
    await construir('Loja', 'loja')
    await clicar('publicar o site')
    const pergunta = app.pagina.getByRole('dialog', { name: 'Apagar o que já está no host?' })
    await pergunta.getByText('wp-config.php').waitFor()
    // Enter on the open question must mean no: the other person's file is still there and nothing
    // has been uploaded beside it.
    await app.pagina.keyboard.press('Enter')
    await pergunta.waitFor({ state: 'detached' })
    expect(await readdir(la)).toEqual(['wp-config.php'])
    // Declining is neither a failure nor a connection still being tried, so the panel mustn't
    // speak of either.
    expect(await painel().innerText()).not.toMatch(/não publicou|conectando/)

    await clicar('publicar o site')
    await pergunta.getByRole('button', { name: 'apagar e publicar' }).click()
    await ler('site publicado em “FTP da loja”')
    await ler('no ar em FTP da loja')
    await expect.poll(() => readdir(la)).toEqual(PAGINAS)
  })

  test('an upload that was cut off is told of, whichever target is chosen', async () => {
    const { targets } = JSON.parse(await app.ler(`${essenciais}/deploy.json`))
    // The first target is 'Cópia' by now. The record is written by hand, as an interrupted upload
    // would leave it.
    const cortado = { alvo: targets[0].id, quando: new Date().toISOString(), noAr: 'incompleto' }
    await writeFile(join(app.dados, essenciais, 'releases/envios.json'), JSON.stringify([cortado]))
    // Closed and opened again so that the panel takes in the record just written.
    await fecharPainel()
    await abrirPainel()
    for (const name of ['Cópia', 'FTP da loja']) {
      await painel().getByRole('radio', { name }).check()
      await ler(/o último envio para “Cópia” .* parou no meio/)
    }
  })
})
