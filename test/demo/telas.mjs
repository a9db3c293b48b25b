// `npm run screens`: a picture of each screen in both themes, taken on the way of a person who comes for the first time.
// They land in out/telas. `npm run screens -- 1024x680` takes them in another window.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { prepare, root } from '../../scripts/prepare.mjs'

await prepare()
// `runnerImport` loads everything anew, so each import adds its own listeners for the end of the process.
process.setMaxListeners(0)
const { runnerImport } = await import('vite')
const importar = async nome => (await runnerImport(join(root, 'test', nome))).module
const { servirColecoes3D } = await importar('dubles/colecoes3d.ts')
const { abrir, apagar, pastaNova } = await importar('apoio/aplicacao.ts')
const { LOGIN, servirFtp, temFtp } = await importar('dubles/ftp.ts')
const { servirGithub } = await importar('dubles/github.ts')
const { juntarHosts, servirHosts } = await importar('dubles/hosts.ts')
const { Lancamentos } = await importar('dubles/lancamentos.ts')
const { marcarNoMapa, servirGooglePlaces } = await importar('dubles/googlePlaces.ts')
const { lerComoClaude, servirGoogleMaps } = await importar('dubles/googleMaps.ts')
const { Modelo, modeloLocal } = await importar('dubles/modelo.ts')
const { Registro } = await importar('dubles/registroDeSkills.ts')
const { RegistroMcp } = await importar('dubles/registroMcp.ts')
const { fusoDoMeioDia, servirWhatsapp } = await importar('dubles/whatsapp.ts')
const { TEMPLATES } = await importar('demo/templates.ts')
const { atuar } = await importar('demo/roteiro.ts')
const { ABERTOS, SKETCHFAB } = await importar('demo/vasos.ts')

const tamanho = process.argv[2] ?? '1440x900'
const [largura, altura] = tamanho.split('x').map(Number)
const destino = join(root, 'out', 'telas')
const OUTROS = [
  'Associação dos Moradores e Amigos do Bairro da Boa Vista',
  'Clínica Vereda',
  'Ateliê Jandira',
  'Barbearia Dois Irmãos',
  'Oficina do Tonho',
  'Horta da Serra',
]

const PUBLICAS = [
  [
    'css-layout',
    'design',
    12_400,
    'Page layouts with grid and flexbox that hold from phone to desktop, without fixed widths.',
  ],
  [
    'design-system',
    'design',
    8_100,
    'Keeps colours, type and spacing consistent across every page of a small site.',
  ],
  ['landing-page', 'design', 640, 'Structure and order of a one-page site: promise, proof, price, contact.'],
  [
    'schema-design',
    'data',
    3_400,
    'Names tables and fields before any code, and writes down why each one exists.',
  ],
  ['sql-review', 'data', 2_200, 'Reads queries for missing indexes, unsafe deletes and slow joins.'],
  ['seo-audit', 'documents', 900, 'Finds what keeps a page out of search results, and mends it.'],
]

const LIGADAS = ['airtable', 'hostinger', 'memoria-mcp', 'notion', 'playwright']

const CASA = await readFile(join(root, 'test/demo/estudos/3.html'))
const VELHO = await readFile(join(root, 'test/demo/site-velho.html'))

const comPagina = html => (_, resposta) => resposta.setHeader('content-type', 'text/html').end(html)

const FOTOS = ['Pão francês.jpg', 'balcão de manhã.jpg', 'sonho.jpg']

async function fazerFoto(name, i) {
  const cores = ['#f4d9a8', '#c8643a', '#8aa9c9']
  const mesa = { width: 1800, height: 1200, channels: 3, background: cores[i] }
  const pao = `<svg width="1800" height="1200"><ellipse cx="900" cy="650" rx="620" ry="330" fill="#b06a2c"/></svg>`
  const buffer = await sharp({ create: mesa })
    .composite([{ input: Buffer.from(pao) }])
    .jpeg()
    .toBuffer()
  return { name, mimeType: 'image/jpeg', buffer }
}

async function publicar(pagina) {
  const painel = pagina.getByRole('dialog', { name: 'publicar' })
  const clicar = name => painel.getByRole('button', { name }).click()
  await clicar('adicionar destino')
  const campos = {
    'nome do destino': 'site da padaria',
    host: LOGIN.host,
    usuário: LOGIN.user,
    senha: LOGIN.senha,
  }
  for (const [name, valor] of Object.entries(campos))
    await painel.getByRole('textbox', { name, exact: true }).fill(valor)
  await clicar('salvar destino')
  await painel.getByRole('radio', { name: 'site da padaria' }).waitFor()
  await clicar('construir')
  await painel.getByText('build dentro do orçamento de peso.').waitFor()
  await clicar('publicar o site')
  await painel.getByText('site publicado').waitFor()
}

/** A vase for the client's first screen. */
async function olharEm3D(pagina, foto) {
  const botao = name => pagina.getByRole('button', { name, exact: true })
  await botao(/^3D/).click()
  await botao(/^Móveis & Casa/).click()
  await botao('Vaso').click()
  await pagina.getByText(/› Vaso$/).waitFor()
  await pagina.waitForFunction(() =>
    [...document.querySelectorAll('.ilustrado-capa')].every(
      capa => capa.getBoundingClientRect().top > innerHeight || capa.querySelector('img'),
    ),
  )
  await foto('3d')
  await botao('baixar Fluted Vase').click()
  await botao('ver Fluted Vase girando').click()
  await pagina.getByRole('application').waitFor()
  await foto('3d-poly-haven')
  await botao('fechar').click()
  await botao('ver girando Speckled Terracotta').first().click()
  await pagina.getByText('abrindo o modelo…').waitFor({ state: 'detached' })
  await foto('3d-sketchfab')
  await botao('fechar').click()
  await pagina.getByRole('tab', { name: /^baixados/ }).click()
  await foto('3d-baixados')
}

const PETS = ['Tosa da Ilha', 'Bicho da Maré', 'Pelo & Prosa', 'Canil Vento Terral', 'Rações Arataca'].map(
  (nome, i) => ({
    nome,
    categoria: 'Pet shop',
    endereco: `R. Bahia, ${i * 40 + 12}`,
    telefone: `(13) 3222-12${i}7`,
    nota: `4,${i + 3}`,
    avaliacoes: `${i * 31 + 4}`,
    site: i % 3 ? undefined : `https://pet${i}.example/`,
  }),
)

const AREAS = [
  { lat: -23.959, lng: -46.389 },
  { lat: -23.955, lng: -46.333 },
  { lat: -23.957, lng: -46.277 },
]

/** A freelancer looks for the next client. */
async function procurarClientes(pagina, foto) {
  const botao = name => pagina.getByRole('button', { name, exact: true })
  await botao('Scrapper').click()
  await pagina.locator('.leaflet-tile-loaded').first().waitFor()
  await foto('scrapper-sem-chave')
  await botao('colar a chave').click()
  await pagina.keyboard.type('chave-do-google')
  await pagina.keyboard.press('Enter')
  await pagina.getByText('cota do Google').waitFor()
  for (const area of AREAS) await marcarNoMapa(pagina, area)
  for (const raio of await pagina.getByRole('slider').all()) await raio.fill('3')
  await botao('escolher nichos').click()
  for (const nicho of ['Pet shop', 'Veterinária']) await botao(nicho).click()
  await foto('scrapper-nichos')
  await botao('pronto').click()
  await botao('telefone é obrigatório').click()
  await botao('Instagram').click()
  await pagina.getByText('tokens do Claude').waitFor()
  await foto('scrapper-buscar')
  await botao('Instagram').click()
  await botao('procurar').click()
  await botao('exportar CSV').waitFor()
  await foto('scrapper-leads')
  await pagina.getByRole('tab', { name: 'Buscar' }).click()
  await botao('local (o Claude lê o mapa)').click()
  await botao('procurar').click()
  await pagina.getByText(/lendo 1 de 1/).waitFor()
  await foto('scrapper-lendo')
  await pagina.getByText(/Gastou .* tokens/).waitFor()
  const cliente = pagina.getByRole('listitem').filter({ hasText: 'Tosa da Ilha' })
  await pagina.getByRole('searchbox').fill('tosa da ilha')
  await cliente.hover()
  await pagina.getByRole('img', { name: 'site de Tosa da Ilha' }).waitFor()
  await foto('scrapper-site')
  await botao('analisar o site · grátis').click()
  await botao('escrever a abordagem').waitFor()
  await pagina.getByRole('searchbox').fill('')
  await pagina.getByText('232 de 232').waitFor()
  // The board draws only the cards in sight.
  while (!(await cliente.count()))
    await pagina.locator('.rolo').evaluateAll(async colunas => {
      for (const coluna of colunas) coluna.scrollBy(0, 300)
      // They are drawn in the next frame. Who scrolls on before that may pass the one in question.
      for (let quadro = 0; quadro < 2; quadro++) await new Promise(requestAnimationFrame)
    })
  await cliente.hover()
  await botao('escrever a abordagem').waitFor()
  await foto('scrapper-previa')
  await botao('escrever a abordagem').click()
  await botao(/^escrever · /).click()
  await botao('abrir no WhatsApp').waitFor()
  await foto('scrapper-mensagem')
  await botao('fechar').click()
  await botao(/^analisar \d+ sites/).click()
  await pagina.getByText(/^abrindo /).waitFor()
  await foto('scrapper-analise')
  await botao('parar').click()
}

const VARIACOES = [
  'Olá, {{nome}}! Procurei {{nicho}} em {{cidade}} e achei vocês no mapa, mas sem um site com horário e preços.\nFaço sites pequenos para negócios da região. Posso mandar um exemplo?',
  'Oi, pessoal da {{nome}}, tudo bem? Quem procura {{nicho}} pelo celular em {{cidade}} vê o telefone de vocês e mais nada.\nPosso mostrar como ficaria uma página simples, com fotos e botão de WhatsApp?',
]

async function escreverAosClientes(pagina, foto, whatsapp) {
  const botao = name => pagina.getByRole('button', { name, exact: true })
  await pagina.getByRole('tab', { name: 'WhatsApp' }).click()
  await pagina.getByText('leia o QR abaixo').waitFor()
  await foto('scrapper-whatsapp-qr')
  await whatsapp.escanear()
  await pagina.getByText('a campanha manda por aqui').waitFor()
  await foto('scrapper-whatsapp')
  await pagina.getByRole('tab', { name: 'Campanha' }).click()
  await foto('scrapper-campanha-vazia')
  await pagina.getByRole('textbox', { name: 'nome da campanha' }).fill('Pet shops da Baixada')
  await pagina.getByPlaceholder(/^Olá \{\{nome/).fill(VARIACOES[0])
  await botao('+ adicionar variação').click()
  await pagina.getByPlaceholder('a mesma ideia, com outras palavras').fill(VARIACOES[1])
  await foto('scrapper-campanha')
  await botao('disparar campanha').click()
  await pagina.getByText(/^próximo em/).waitFor()
  await foto('scrapper-campanha-rodando')
  await pagina.getByRole('tab', { name: 'WhatsApp' }).click()
  await foto('scrapper-whatsapp-rodando')
  await pagina.getByRole('tab', { name: 'Campanha' }).click()
  await botao('parar a campanha').click()
  await pagina.getByText('a campanha parou').waitFor()
  await foto('scrapper-campanha-parada')
}

async function fotografar(tema) {
  const pasta = await pastaNova()
  await mkdir(join(pasta, 'dados'))
  await mkdir(destino, { recursive: true })
  const guardar = (nome, dados) => writeFile(join(pasta, 'dados', nome), JSON.stringify(dados))
  await guardar('prefs.json', { theme: tema })
  await guardar('layout.json', { janela: { largura, altura, x: null, y: null, maximizada: false } })
  const modelo = await Modelo.subir()
  modelo.responder = pedido => {
    const lidos = lerComoClaude(pedido)
    return lidos ? { ...lidos, demora: 1_500 } : { ...atuar(pedido), demora: 5 }
  }
  const lancamentos = await Lancamentos.subir(pasta)
  const { atualizador: MIVO_ATUALIZADOR, instalada: APPIMAGE } = lancamentos
  const ftp = temFtp() ? await servirFtp() : null
  const registro = await Registro.subir(
    PUBLICAS.map(([name, category, stars, description]) => ({
      ...{ name, category, stars, description },
      repo: `${name.split('-')[0]}works/skills`,
    })),
  )
  const registroMcp = await RegistroMcp.subir()
  const daComunidade = Object.entries(registroMcp.repos).map(([repo, dados]) => ({ repo, ...dados }))
  const github = await servirGithub([...TEMPLATES, ...daComunidade])
  const casa = await servirHosts({
    'casatuia.com.br': comPagina(CASA),
    'pet0.example': comPagina(VELHO),
    'pet3.example': comPagina(CASA),
  })
  const colecoes3D = await servirColecoes3D({ sketchfab: SKETCHFAB, abertos: ABERTOS })
  const lugares = await servirGooglePlaces()
  const mapa = await servirGoogleMaps(() => PETS)
  // When several stand-ins play the same host, the last one counts.
  const whatsapp = await servirWhatsapp()
  const hosts = [casa, registroMcp, github, registro, colecoes3D, lugares, mapa, whatsapp, ftp]
    .filter(Boolean)
    .map(({ arquivo }) => arquivo)
  const MIVO_HOSTS = await juntarHosts(pasta, hosts)
  const env = { TZ: fusoDoMeioDia(), ...modeloLocal(modelo), MIVO_ATUALIZADOR, APPIMAGE, MIVO_HOSTS }
  const app = await abrir({ pasta, env })
  const { pagina } = app
  const botao = name => pagina.getByRole('button', { name, exact: true })
  const pedir = async (frase, fim) => {
    await pagina.getByRole('textbox', { name: 'mensagem' }).fill(frase)
    await botao('enviar').waitFor() // the agent's last words come before the end of its turn
    await pagina.keyboard.press('Enter')
    await pagina.getByText(fim).waitFor()
  }
  let fotos = 0
  const foto = async nome => {
    await pagina.waitForTimeout(400) // waits until whatever has just appeared stands still
    const numero = String(++fotos).padStart(2, '0')
    await pagina.screenshot({ path: join(destino, `${numero}-${nome}-${tema}-${tamanho}.png`) })
  }

  try {
    await botao('procurar de novo').waitFor()
    await foto('boas-vindas')
    await botao('não tenho o Claude aqui — usar chave de API').click()
    await pagina.keyboard.type('demo')
    await foto('chave')
    await pagina.keyboard.press('Enter')
    await pagina.getByRole('heading', { name: 'Meus sites' }).waitFor()
    await foto('sem-sites')
    for (const nome of OUTROS)
      await pagina.evaluate(nome => mivo.projects.pickFolder(nome, undefined, 'nova'), nome)
    await pagina.keyboard.press('Control+n')
    await pagina.keyboard.type('Padaria do Largo')
    await foto('novo-site')
    await botao('criar uma pasta nova').click()
    await botao('rodar agora').waitFor()
    await foto('site-parado')
    await botao('rodar agora').click()
    await botao('parar o site').waitFor()
    await pedir('um site para uma padaria de bairro', /^Pronto, o topo/)
    await pedir('outra cor', /^Cor nova/)
    await pedir('quanto pesam os arquivos?', 'rodar no terminal')
    await foto('pergunta')
    await botao(/^confirmar/).click()
    await pagina.getByText(/^O que mais pesa/).waitFor()
    await pedir('ponha uma foto da equipe', /^Consertado/)
    await pagina.getByText('revisão automática: passou').last().waitFor()
    await foto('revisao')
    await botao('editar').click()
    await foto('edicao')
    const linha = name => pagina.getByRole('treeitem', { name }).first()
    await linha(/^seção 2/).click()
    await foto('edicao-secao')
    await linha(/ h2$/).click()
    for (const aba of ['conteúdo', 'estilo', 'avançado']) {
      await pagina.getByRole('tab', { name: aba }).click()
      await foto(`edicao-${aba}`)
    }
    await botao('sair').click()
    await botao('histórico').click()
    await pagina.getByRole('dialog').getByRole('button', { name: 'publicar as alterações' }).click()
    await pagina.getByText('o site está igual ao seu trabalho').waitFor()
    await foto('historico')
    await botao('projeto').click()
    await foto('projeto')
    await botao('ferramentas').click()
    await pagina.locator('input[type=file]').setInputFiles(await Promise.all(FOTOS.map(fazerFoto)))
    await botao(/^usar no site/)
      .last()
      .waitFor()
    await foto('ferramentas-fotos')
    await pagina.getByRole('tab', { name: 'link de aprovação' }).click()
    await botao('gerar link de aprovação').click()
    await botao('desligar link').waitFor()
    await foto('ferramentas-link')
    await pagina.getByRole('tab', { name: 'terminal' }).click()
    await pagina.getByRole('textbox', { name: 'comando' }).fill('npm run build')
    await pagina.keyboard.press('Enter')
    await foto('ferramentas-terminal')
    await pagina
      .getByRole('dialog')
      .getByRole('button', { name: /^ignorar/ })
      .click()
    await pagina.keyboard.press('Escape') // while a panel is open, the chat's bar takes no click
    await botao('biblioteca').click()
    await pagina.getByRole('radio', { name: 'acervo inteiro (42)' }).check()
    await foto('biblioteca')
    await pagina.getByRole('tab', { name: 'brand kits' }).click()
    await botao('novo brand kit').click()
    await foto('biblioteca-kits')
    await pagina.getByRole('tab', { name: 'blocos salvos' }).click()
    await pagina.getByRole('textbox', { name: 'nome do componente' }).fill('Serviços')
    await pagina.keyboard.press('Enter')
    await pagina.getByText('bloco salvo na biblioteca').waitFor()
    await foto('biblioteca-blocos')
    await pagina.keyboard.press('Escape')
    await guardar('mcp-custos.json', { hostinger: 78_361, 'memoria-mcp': 1_584, playwright: 6_067 })
    await guardar('conexoes-ativas.json', LIGADAS) // not earlier: the agent would miss their packages
    await botao('conexões').click()
    await botao('desligar em todos Hostinger').waitFor()
    await foto('conexoes-do-site')
    await pagina.keyboard.press('Escape')
    await botao('skills').click()
    await botao(/^desinstalar/)
      .first()
      .waitFor()
    await foto('skills')
    await pagina.getByRole('tab', { name: 'explorar' }).click()
    await botao('baixar o catálogo').waitFor()
    await foto('skills-sem-catalogo')
    await botao('baixar o catálogo').click()
    await pagina.getByText('banco de dados').waitFor()
    await foto('skills-explorar')
    await botao('Estúdio de referências').click()
    await foto('estudio-vazio')
    await pagina.locator('.estudio input[type=file]').setInputFiles(await Promise.all(FOTOS.map(fazerFoto)))
    await pagina.getByText(/^3 imagem/).waitFor()
    await pagina.getByRole('textbox', { name: 'link de um site' }).fill('casatuia.com.br')
    await pagina.keyboard.press('Enter')
    await pagina.getByText('casatuia.com.br', { exact: true }).waitFor()
    await pagina
      .getByRole('textbox', { name: 'o que você quer' })
      .fill('a home da padaria: o cheiro de broa já na primeira dobra, os horários das fornadas e os preços.')
    await botao('desenhar 3 variações').click()
    await botao(/^guardar Mesa/).click()
    await pagina.getByText('modelos salvos').waitFor()
    await botao(/^refinar Quadro/).click()
    await foto('estudio')
    await botao(/^ampliar Mesa/).click()
    await foto('estudio-ampliado')
    await botao('fechar').click()
    await botao('publicar').click()
    await foto('publicar')
    if (ftp) {
      await publicar(pagina)
      await foto('publicado')
    }
    await pagina.keyboard.press('Escape')
    await botao('voltar para os sites').click()
    await foto('sites')
    await botao('abrir site').click()
    await foto('abrir-um-site')
    await botao('cancelar').click()
    await botao(/^Assets/).click()
    await pagina.getByText('42 peças', { exact: true }).waitFor()
    await foto('assets')
    await botao(/^tabela de preços/).click()
    await foto('assets-peca')
    await botao('fechar').click()
    await botao(/^Modelos/).click()
    await pagina.locator('.ilustrado img').nth(1).waitFor() // only templates in sight have a cover
    await foto('modelos')
    await botao('baixar o catálogo').click()
    await botao(/^conferir quais sites/).waitFor()
    await botao(/^baixar /)
      .first()
      .click()
    await foto('modelos-do-github')
    await botao(/^ver o site/)
      .first()
      .click()
    await botao('começar um site com este modelo').waitFor()
    await foto('modelos-site')
    await botao('começar um site com este modelo').click()
    await foto('modelos-onde')
    await botao('cancelar').click()
    await olharEm3D(pagina, foto)
    await botao('Skills').click()
    await pagina.getByText('orçamento e tabela de preço em .xlsx').waitFor()
    await foto('skills-da-maquina')
    await botao('Conexões').click()
    await botao('colar a chave Hostinger').click()
    await pagina.keyboard.type('demo')
    await pagina.keyboard.press('Enter')
    await botao('trocar chave Hostinger').waitFor()
    await foto('conexoes')
    await botao('colar a chave Sanity').click()
    await pagina.keyboard.type('demo')
    await foto('conexoes-chaves')
    await pagina.getByRole('searchbox').fill('cms')
    await botao('procurar "cms" no registro público').click()
    await botao(/^baixar/)
      .first()
      .waitFor()
    await foto('conexoes-registro')
    await procurarClientes(pagina, foto)
    await escreverAosClientes(pagina, foto, whatsapp)
    await botao('Configurações').click()
    for (const aba of ['Geral', 'Conta', 'Features', 'Uso', 'Avançado']) {
      await pagina.getByRole('tab', { name: aba }).click()
      await foto(`ajustes-${aba.toLowerCase()}`)
    }
    await lancamentos.publicar('2.0.0', '#!/bin/sh')
    await pagina.evaluate(() => mivo.atualizacao.procurar())
    await botao('baixar').waitFor()
    await foto('atualizacao')
  } finally {
    await app.fechar()
    lancamentos.fechar()
    modelo.fechar()
    await ftp?.fechar()
    await registro.fechar()
    await registroMcp.fechar()
    await github.fechar()
    await casa.fechar()
    await colecoes3D.fechar()
    await lugares.fechar()
    await mapa.fechar()
    await whatsapp.fechar()
    await apagar(pasta)
  }
}

await Promise.all(['dark', 'light'].map(fotografar))
console.log(`telas em ${destino}`)
process.exit()
