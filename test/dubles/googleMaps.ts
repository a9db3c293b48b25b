// The map's page that everybody sees, played on this machine. It brings its list after it has loaded, and more of it whenever its
// end is seen. What there is depends on what is searched: a lone business opens in place of the list.
import type { RequestListener } from 'node:http'
import { ENDERECOS } from '../../main/base/rede/enderecos'
import { espalhar } from '../../shared/letras'
import { type Hosts, servirHosts } from './hosts'
import type { Pedido, Resposta } from './modelo'

export interface Empresa {
  nome: string
  categoria: string
  endereco?: string
  telefone?: string
  site?: string
  /** Its card doesn't name the site, as those of restaurants never do. */
  calaOSite?: boolean
  /** Rating and number of reviews as cards write them: "4,6" and "1.210". */
  nota?: string
  avaliacoes?: string
  /** The business has an ad: a second card above the others, whose link doesn't tell its site. */
  anuncia?: boolean
}

export interface Mapa extends Hosts {
  /** What there is for a search, such as "Padaria Santos". */
  achar: (termo: string) => readonly Empresa[]
  /** The searches, in order. */
  buscas: URL[]
  foraDoAr: boolean
  pedeCookies: boolean
  /** The own pages of businesses can't be had. */
  semFichas: boolean
  /** How many more lists the page gives before it takes the visitor for a robot. */
  restam: number
  /** Changes the page, as its makers may do one day. */
  mudar: (pagina: string, termo: string) => string
}

const POR_VEZ = 8
const COOKIE = 'cookies=sim'

const hexa = (texto: string) => `0x${espalhar(texto).toString(16)}`

/**
 * A link to a business, as long as those of the real page, which name the business's number and its place.
 */
function linkDe({ nome }: Empresa): string {
  const [lat, lng] = [-23.9 - (espalhar(nome) % 900) / 1e4, -46.3 - (espalhar(`${nome}!`) % 900) / 1e4]
  const dados = `!4m7!3m6!1s${hexa(nome)}:${hexa(`${nome}?`)}!8m2!3d${lat.toFixed(7)}!4d${lng.toFixed(7)}`
  return `/maps/place/${encodeURIComponent(nome).replaceAll('%20', '+')}/data=${dados}?hl=pt-BR&rclk=1`
}

const ESTILO = `
  * { box-sizing: border-box; margin: 0 }
  body { display: flex; height: 100vh; font: 14px/20px Roboto, Arial, sans-serif; color: #1f1f1f; background: #fff }
  main { width: 408px; flex: none; overflow: auto }
  #mapa { flex: 1; background: #f2efe9 url("data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='220' height='180'%3E\
%3Cpath d='M0 50H220M0 140H220M60 0V180M160 0V180M0 0L220 180' stroke='%23fff' stroke-width='7' stroke-linecap='square'/%3E%3C/svg%3E") }
  h1, p { padding: 16px } .cartao { display: flex; position: relative; padding: 12px 16px; border-bottom: 1px solid #e3e3e3 }
  .lugar { position: absolute; inset: 0 } .texto { flex: 1 } .nome { font-size: 16px; font-weight: 500 }
  .site { position: relative; width: 36px; height: 36px; border-radius: 50%; background: #e6f2ff }`

const SCRIPT = `
  const novo = (pai, nome, atributos = {}, texto = '') => {
    const elemento = document.createElement(nome)
    for (const [atributo, valor] of Object.entries(atributos)) elemento.setAttribute(atributo, valor)
    elemento.textContent = texto
    pai.append(elemento)
    return elemento
  }
  const painel = document.querySelector('main')
  let lista, fim, quantas = 0
  const cartao = ({ nome, link, linhas, site, anuncio }) => {
    const caixa = novo(novo(lista, 'div'), 'div', { class: 'cartao', jsaction: 'mouseover:pane' })
    novo(caixa, 'a', { class: 'lugar', 'aria-label': nome, href: link, jsaction: 'pane.abrir' })
    const texto = novo(caixa, 'div', { class: 'texto' })
    if (anuncio) novo(texto, 'div', {}, 'Patrocinado')
    novo(texto, 'div', { class: 'nome' }, nome)
    for (const linha of linhas) novo(texto, 'div', {}, linha)
    if (site) novo(caixa, 'a', { class: 'site', 'aria-label': 'Acessar o site', href: site })
  }
  async function mais() {
    const resposta = await fetch('/maps/lista' + location.search + '&de=' + quantas + '&busca=' + location.pathname.split('/')[3])
    if (!resposta.ok) return location.replace('/sorry/index?continue=' + encodeURIComponent(location.href))
    const { termo, total, empresas } = await resposta.json()
    if (total === 0) {
      novo(painel, 'p', {}, 'O Google Maps não encontrou ' + termo)
      return novo(painel, 'p', {}, 'Verifique se a ortografia está correta ou tente adicionar uma cidade.')
    }
    if (total === 1) {
      history.replaceState(null, '', empresas[0].link)
      return novo(painel, 'h1', {}, empresas[0].nome)
    }
    lista ??= novo(painel, 'div', { role: 'feed', 'aria-label': 'Resultados para ' + termo, style: 'height: 100vh; overflow: auto' })
    fim?.remove()
    empresas.forEach(cartao)
    quantas += ${POR_VEZ}
    if (quantas >= total) return novo(lista, 'p', {}, 'Você chegou ao final da lista.')
    fim = novo(lista, 'p', {}, '\\ue5d5')
    new IntersectionObserver(([{ isIntersecting }], vigia) => {
      if (!isIntersecting) return
      vigia.disconnect()
      mais()
    }).observe(fim)
  }
  addEventListener('load', () => setTimeout(mais, 200))`

const pagina = (titulo: string, corpo: string) =>
  `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><title>${titulo}</title><style>${ESTILO}</style><body>${corpo}`

const PAGINA_DO_MAPA = pagina(
  'Google Maps',
  `<main role="main"></main><div id="mapa"></div><script>${SCRIPT}</script>`,
)
/** A business's own page, which comes up bit by bit. */
const fichaDe = ({ nome, endereco, telefone, site }: Empresa) =>
  pagina(
    nome,
    `<main role="main"><h1>${nome}</h1></main><div id="mapa"></div><script>
      const painel = document.querySelector('main')
      const linhas = ${JSON.stringify([
        `<button data-item-id="address">${endereco ?? 'Santos'}</button>`,
        site && `<a data-item-id="authority" aria-label="Site" href="${site}">${site}</a>`,
        telefone && `<button data-item-id="phone:tel:${telefone}">${telefone}</button>`,
      ])}
      linhas.filter(Boolean).forEach((linha, i) => setTimeout(() => painel.insertAdjacentHTML('beforeend', linha), 100 * (i + 1)))
    </script>`,
  )
const PAGINA_DO_ROBO = pagina(
  ENDERECOS.google,
  '<p>Nossos sistemas detectaram tráfego incomum na sua rede de computadores. Esta página verifica se é mesmo você.</p>',
)

export async function servirGoogleMaps(achar: Mapa['achar']): Promise<Mapa> {
  const mapa = {
    achar,
    buscas: [] as URL[],
    foraDoAr: false,
    pedeCookies: false,
    semFichas: false,
    restam: Number.POSITIVE_INFINITY,
    mudar: (pagina: string, _termo: string) => pagina,
  }

  /** What the lists have shown, by the paths of the businesses' own pages. */
  const listadas = new Map<string, Empresa>()

  const google: RequestListener = ({ url: caminho = '', headers, socket }, resposta) => {
    if (mapa.foraDoAr) return void socket.destroy()
    const url = new URL(caminho, ENDERECOS.google)
    const html = (status: number, texto: string) =>
      void resposta.writeHead(status, { 'content-type': 'text/html; charset=utf-8' }).end(texto)
    const mandar = (location: string, mais = {}) => void resposta.writeHead(302, { location, ...mais }).end()

    if (url.pathname === '/sorry/index') return html(429, PAGINA_DO_ROBO)
    if (url.pathname === '/aceitar')
      return mandar(url.searchParams.get('continue')!, { 'set-cookie': `${COOKIE}; Path=/` })
    if (url.pathname === '/maps/lista') {
      if (mapa.restam-- <= 0) return void resposta.writeHead(429).end()
      for (const empresa of mapa.achar(termoDe(url.searchParams.get('busca')!)))
        listadas.set(new URL(linkDe(empresa), url).pathname, empresa)
      return void resposta.end(JSON.stringify(listar(mapa, url)))
    }
    if (url.pathname.startsWith('/maps/place/')) {
      const empresa = listadas.get(url.pathname)
      return empresa && !mapa.semFichas ? html(200, fichaDe(empresa)) : html(404, '')
    }
    if (!url.pathname.startsWith('/maps/search/')) return html(404, '')
    mapa.buscas.push(url)
    const volta = encodeURIComponent(url.href)
    if (mapa.pedeCookies && !headers.cookie?.includes(COOKIE))
      return mandar(`${ENDERECOS.googleCookies}/m?continue=${volta}`)
    if (mapa.restam <= 0) return mandar(`/sorry/index?continue=${volta}`)
    return html(200, mapa.mudar(PAGINA_DO_MAPA, termoDe(url.pathname.split('/')[3]!)))
  }
  const cookies: RequestListener = ({ url = '' }, resposta) =>
    void resposta
      .setHeader('content-type', 'text/html; charset=utf-8')
      .end(
        pagina(
          'Antes de continuar',
          `<p>Antes de continuar no Google <a href="${ENDERECOS.google}/aceitar${url.slice(2)}">Aceitar tudo</a></p>`,
        ),
      )

  const hosts = await servirHosts({
    [new URL(ENDERECOS.google).host]: google,
    [new URL(ENDERECOS.googleCookies).host]: cookies,
  })
  return Object.assign(mapa, hosts)
}

const termoDe = (noEndereco: string) => decodeURIComponent(noEndereco.replaceAll('+', ' '))

function listar({ achar }: Pick<Mapa, 'achar'>, { searchParams }: URL) {
  const termo = termoDe(searchParams.get('busca')!)
  const achadas = achar(termo)
  const de = Number(searchParams.get('de'))
  const anuncios = de ? [] : achadas.filter(({ anuncia }) => anuncia)
  return {
    termo,
    total: achadas.length,
    empresas: [
      ...anuncios.map(empresa => ({ ...cartaoDe(empresa), site: '/aclk?sa=l&adurl=', anuncio: true })),
      // The last card comes again with the next ones.
      ...achadas.slice(Math.max(0, de - 1), de + POR_VEZ).map(cartaoDe),
    ],
  }
}

const cartaoDe = (empresa: Empresa) => ({
  nome: empresa.nome,
  link: linkDe(empresa),
  site: empresa.calaOSite ? undefined : empresa.site,
  linhas: [
    empresa.nota ? `${empresa.nota}(${empresa.avaliacoes})` : 'Nenhuma avaliação',
    [empresa.categoria, empresa.endereco].filter(Boolean).join(' · '),
    ['Fechado ⋅ Abre seg. às 09:00', empresa.telefone].filter(Boolean).join(' · '),
  ],
})

/** What Claude makes of these cards when all goes well; nothing for any other question. */
export function lerComoClaude({ messages }: Pedido): Resposta | undefined {
  const pergunta = [messages.findLast(({ role }) => role === 'user')!.content]
    .flat()
    .map(parte => Object(parte).text ?? parte)
  const [, , cartoes] = /\n<dados_(\w+)>\n(\[0\]\n.*)\n<\/dados_\1>/s.exec(pergunta.join('\n')) ?? []
  if (!cartoes) return undefined
  const lidos = cartoes.split('\n---\n').map(cartao => {
    const [numero = '', ...linhas] = cartao.split('\n').filter(linha => linha !== 'Patrocinado')
    const [, nota = '0', avaliacoes = '0'] = /^(\d,\d)\((.+)\)$/m.exec(cartao) ?? []
    return {
      i: Number(numero.slice(1, -1)),
      nome: linhas[0],
      telefone: /\(\d\d\) [\d-]+$/m.exec(cartao)?.[0].replace(/\D/g, '') ?? '',
      cidade: '',
      uf: '',
      nota: Number(nota.replace(',', '.')),
      avaliacoes: Number(avaliacoes.replace('.', '')),
    }
  })
  return { texto: `\`\`\`json\n${JSON.stringify(lidos)}\n\`\`\`` }
}
