// WhatsApp's page in a browser, played on this machine for whoever drives it from outside: the phone that reads the QR, the
// conversations, and what other people have. Each step of the page waits for an answer from here, so tests can hold any of them.
import { randomUUID } from 'node:crypto'
import { EventEmitter, once } from 'node:events'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { json } from 'node:stream/consumers'
import { setTimeout as esperar } from 'node:timers/promises'
import { ENDERECOS } from '../../main/base/rede/enderecos'
import { escapeHtml } from '../../main/site/scaffold/scaffold'
import { hora } from '../../shared/formatos'
import { type Hosts, servirHosts } from './hosts'

/**
 * `minha` puts the bubble on the right and gives it a receipt. Without `hora`, the bubble says
 * 09:12.
 */
export interface Mensagem {
  texto: string
  minha?: boolean
  hora?: string
}

/**
 * `quando` is the server's clock at the moment the request came in, before the delay for sending.
 */
interface Enviada {
  numero: string
  texto: string
  quando: Date
}

/** How the page tells that the account is restricted. */
export interface Restricao {
  /** In a dialog, in a strip above the conversation, or after the account was logged out. */
  onde: 'dialogo' | 'faixa' | 'saida'
  texto: string
}

/**
 * Where each failure takes effect: 'nunca-abre' holds the answer to the opening of a conversation,
 * those about the button change the template that the page copies its button from, and the last
 * three are decided when a message is sent. Whatever the button is like, the Enter key still sends
 * in this page.
 */
type Falha =
  | 'nunca-abre'
  | 'sem-botao'
  /** The button is none for the browser, only for those who use it. */
  | 'botao-de-papel'
  /** The button has a drawing and no name. */
  | 'botao-sem-nome'
  /** The button is there and works, under another name. */
  | 'outro-botao'
  /** The message leaves, and isn't shown in the conversation. */
  | 'sai-sem-aparecer'
  | 'nao-sai'
  /** The message is shown, and waits for a connection. */
  | 'espera-para-sair'

/**
 * What servirWhatsapp returns. The steps read these fields while they answer, so a test may
 * replace a function, a delay or the conversations at any moment, and the next step goes by the
 * new value.
 */
export interface WhatsappDeTeste extends Hosts {
  /** The messages that have left, in the order in which the server took them. */
  enviadas: Enviada[]
  /** The addresses at which the page was opened. */
  visitas: URL[]
  /** The phone reads the next QR that is on a screen. */
  escanear(): Promise<void>
  /** The phone ends the login. */
  sair(): void
  /** The account is restricted from now on. What is sent all the same still leaves, so that it is found out. */
  restringir(restricao: Restricao): void
  restricao: Restricao | undefined
  /**
   * Conversations by their numbers, as in "5513912345678", or by the names of people whom the account knows.
   */
  conversas: Record<string, readonly Mensagem[]>
  /**
   * When this says false, the conversation isn't opened and a dialog tells that the number is
   * invalid.
   */
  temWhatsapp: (numero: string) => boolean
  /**
   * Asked again by each step that depends on it, with the number as the page sent it.
   */
  falha: (numero: string) => Falha | undefined
  /** What the message box holds when a conversation is opened with a text. */
  rascunho: (texto: string, numero: string) => string
  /**
   * How many ms each takes: the page, its first screen, a conversation, its earlier messages and a sent one.
   * `Infinity` is for ever.
   */
  demoras: Record<'pagina' | 'entrada' | 'conversa' | 'anteriores' | 'envio', number>
  /**
   * While this is true, connections are cut without an HTTP answer, those for the page itself
   * included.
   */
  foraDoAr: boolean
  /** The server's clock. */
  agora: () => Date
}

/**
 * Ordinary conversations with words that the page also uses in its notices: "inválido" is in the
 * dialog for a wrong number, and "conectar um aparelho" is on the login screen. Whoever searches
 * the whole page for such words finds them here, too.
 */
const CONVERSAS: WhatsappDeTeste['conversas'] = {
  'Ana, contadora': [
    { texto: 'O link da reunião diz "convite inválido" 😕' },
    { texto: 'Mando outro já', minha: true },
    { texto: 'Ainda assim: convite inválido' },
  ],
  'Bia, vizinha': [{ texto: 'Minha conta está restrita, não posso iniciar novas conversas' }],
  'Família Prado': [{ texto: 'Alguém sabe conectar um aparelho na TV?' }],
  Gráfica: [{ texto: 'Esse outro número não está no WhatsApp', minha: true }],
}

/**
 * The hints in empty boxes are drawn from aria-label by `::before`, so they aren't part of the
 * text that a box holds. For the message box, the script sets `data-vazio`, because an empty box
 * there still contains a paragraph.
 */
const ESTILO = `
  * { box-sizing: border-box; margin: 0 }
  body { height: 100vh; overflow: auto; font: 14px/20px "Segoe UI", Helvetica, Arial, sans-serif; color: #111b21; background: #f0f2f5 }
  button { font: inherit; border: 0; background: none; cursor: pointer } h1 { font-size: 26px; font-weight: 300; line-height: 40px }
  .carregando { height: 100%; display: grid; place-content: center; justify-items: center; gap: 16px; color: #667781 }
  .entrada { display: flex; justify-content: center; align-items: center; gap: 48px; max-width: 860px; margin: 6vh auto;
    padding: 40px; background: #fff; border-radius: 8px }
  .entrada li { margin: 14px 0; font-size: 16px } canvas { width: 228px; height: 228px; image-rendering: pixelated }
  #app { display: flex; height: 100% } #side { width: 32%; min-width: 230px; display: flex; flex-direction: column; background: #fff }
  #side, #main { border-right: 1px solid #d1d7db } [contenteditable] { outline: none }
  .procurar { margin: 10px 12px; padding: 7px 16px; height: 34px; border-radius: 8px; background: #f0f2f5; overflow: hidden }
  .procurar:empty::before, footer [data-vazio]::before { content: attr(aria-label); color: #667781 }
  footer [data-vazio]::before { position: absolute }
  #pane-side { flex: 1; overflow: auto } [role="row"] { cursor: pointer } #pane-side [role="row"], header { display: flex; gap: 12px;
    align-items: center; padding: 10px 14px } #pane-side [role="row"] > div { min-width: 0; flex: 1; border-bottom: 1px solid #e9edef }
  .corte { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; color: #667781; padding-bottom: 9px }
  .foto { width: 40px; height: 40px; flex: none; border-radius: 50%; background: #dfe5e7; color: #667781; display: grid; place-content: center }
  #main, .inicio { flex: 1; min-width: 0; display: flex; flex-direction: column } header, footer { background: #f0f2f5 }
  .inicio { align-items: center; justify-content: center; color: #667781; text-align: center; padding: 24px }
  .mensagens { flex: 1; overflow: auto; display: flex; flex-direction: column; gap: 4px; padding: 18px 6%; background: #efeae2 }
  .restricao { padding: 12px 6%; background: #ffeecd }
  .aviso { align-self: center; margin-bottom: 8px; padding: 5px 12px; border-radius: 8px; background: #ffeecd; font-size: 12.5px }
  .message-in, .message-out { max-width: 72%; padding: 6px 9px 7px; border-radius: 8px; box-shadow: 0 1px 1px #0b141a22; background: #fff }
  .message-in { align-self: flex-start } .message-out { align-self: flex-end; background: #d9fdd3 } .texto { white-space: pre-wrap }
  .meta { float: right; margin: 6px 0 -4px 10px; font-size: 11px; color: #667781 } .emoji { height: 18px; vertical-align: -4px }
  footer { display: flex; align-items: flex-end; gap: 10px; padding: 9px 14px } footer > div { flex: 1; max-height: 120px; overflow: auto;
    padding: 9px 12px; border-radius: 8px; background: #fff; position: relative } footer button, .enviar { width: 40px; height: 40px; font-size: 18px }
  .enviar { border-radius: 50%; background: #1f7a4d; color: #fff }
  [role="dialog"] { position: fixed; inset: 0; display: grid; place-content: center; background: #ffffffb8 } [role="dialog"] > div {
    width: 400px; padding: 26px; border-radius: 4px; background: #fff; box-shadow: 0 4px 24px #0b141a40 } .ok { float: right; margin-top: 28px; color: #1f7a4d }`

/**
 * Runs in the page. `entrar` asks for the first screen; if that has a canvas, it waits for the
 * scan, keeps the key in localStorage and asks again. Once inside, `acompanhar` leaves one request
 * waiting for news of the account, and an address with /send opens its conversation. On a 401,
 * `pedir` forgets the key, goes to the login and returns a promise that isn't settled, so that the
 * caller doesn't go on with a missing answer. Since this is a template literal, a backslash meant
 * for the page is written twice.
 */
const SCRIPT = `
  const um = (seletor, em = document) => em.querySelector(seletor)
  async function pedir(passo, corpo = {}) {
    const resposta = await fetch('/' + passo, {
      method: 'POST', keepalive: passo === 'mensagem', headers: { chave: localStorage.getItem('chave') ?? '' }, body: JSON.stringify(corpo),
    })
    if (resposta.status !== 401) return resposta.text()
    localStorage.clear()
    location.replace('/?post_logout=1')
    return new Promise(() => {})
  }

  async function entrar() {
    document.body.innerHTML = await pedir('entrada')
    const qr = um('canvas')
    if (qr) {
      desenhar(qr.getContext('2d'))
      localStorage.setItem('chave', await pedir('qr'))
      um('.entrada').outerHTML = '<p class="carregando">Carregando suas conversas</p>'
      return entrar()
    }
    acompanhar()
    um('#pane-side').onclick = ({ target }) => {
      const linha = target.closest('[role="row"]')
      if (linha) abrir(linha.dataset.numero, '')
    }
    const procurada = new URLSearchParams(location.search)
    if (location.pathname !== '/send') return
    history.replaceState(null, '', '/')
    abrir(procurada.get('phone'), procurada.get('text') ?? '')
  }

  function desenhar(tela) {
    const lado = 33
    tela.canvas.width = tela.canvas.height = lado
    const olho = (x, y) => Math.max(Math.abs(x - 3), Math.abs(y - 3))
    for (let y = 0; y < lado; y++)
      for (let x = 0; x < lado; x++) {
        const canto = Math.min(olho(x, y), olho(lado - 1 - x, y), olho(x, lado - 1 - y))
        if (canto < 5 ? canto !== 2 && canto !== 4 : (x * 7 + y * 13 + x * y * 5 + (x ^ y)) % 5 < 2) tela.fillRect(x, y, 1, 1)
      }
  }

  function dizer(html) {
    um('[role="dialog"]')?.remove()
    if (!html) return
    document.body.insertAdjacentHTML('beforeend', '<div role="dialog"><div>' + html + '</div></div>')
    um('[role="dialog"]').onclick = ({ target }) => target.matches('.ok') && dizer('')
  }

  let faixa = ''
  /** Waits for what happens to the account. One request for all of it, as a browser has only six for a host. */
  async function acompanhar() {
    const { onde, texto } = JSON.parse(await pedir('aviso'))
    pedir('aviso', { visto: true })
    if (onde === 'dialogo') return dizer(texto + '<button class="ok">OK</button>')
    faixa = '<div class="restricao"><div><span data-icon="alert">!</span> <span>' + texto + '</span></div></div>'
    um('#main > header')?.insertAdjacentHTML('afterend', faixa)
  }

  async function abrir(numero, texto) {
    dizer('Iniciando conversa')
    const { recusa, html } = JSON.parse(await pedir('conversa', { numero, texto }))
    dizer(recusa)
    if (recusa) return
    const conversa = um('#app').lastElementChild
    conversa.id = 'main'
    conversa.className = ''
    conversa.innerHTML = html
    um('header', conversa).insertAdjacentHTML('afterend', faixa)
    const [mensagens, caixa] = [um('.mensagens', conversa), um('footer [contenteditable]', conversa)]
    const noFim = () => mensagens.scrollTo(0, mensagens.scrollHeight)

    const escrito = () => [...caixa.children].map(linha => {
      const copia = linha.cloneNode(true)
      for (const emoji of copia.querySelectorAll('img')) emoji.replaceWith(emoji.alt)
      return copia.textContent
    }).join('\\n').trim()
    const botoes = () => {
      caixa.toggleAttribute('data-vazio', !escrito())
      um('.botao', conversa).innerHTML = um(escrito() ? '.com-texto' : '.sem-texto', conversa).innerHTML
    }
    const enviar = async () => {
      const texto = escrito()
      if (!texto) return
      caixa.innerHTML = '<p><br></p>'
      botoes()
      mensagens.insertAdjacentHTML('beforeend', await pedir('mensagem', { numero, texto }))
      noFim()
      const espera = um('[data-icon="msg-time"]', mensagens)
      if (espera) espera.outerHTML = await pedir('recibo', { numero })
    }
    caixa.oninput = botoes
    caixa.onkeydown = evento => {
      if (evento.key !== 'Enter' || evento.shiftKey) return
      evento.preventDefault()
      enviar()
    }
    um('.botao', conversa).onclick = ({ target }) => target.closest('.enviar') && enviar()
    botoes()
    caixa.focus()
    um('.aviso', mensagens).insertAdjacentHTML('afterend', await pedir('anteriores', { numero }))
    noFim()
  }
  entrar()`

/**
 * The one document that a GET receives; all else is fetched by its script. The script is put in as
 * it is, so it must not contain a closing script tag.
 */
const PAGINA = `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><title>WhatsApp</title><style>${ESTILO}</style>
  <body><div class="carregando"><progress></progress>Protegido com a criptografia de ponta a ponta</div><script>${SCRIPT}</script>`

/**
 * The canvas is how the script knows that nobody is logged in. What it draws there is a pattern
 * made from coordinates and carries no key; the key comes from the `qr` step.
 */
const QR = `<div class="entrada"><div><h1>Use o WhatsApp no seu computador</h1><ol><li>Abra o WhatsApp no seu celular
  <li>Toque em Configurações e em Aparelhos conectados<li>Toque em Conectar um aparelho
  <li>Aponte o celular para esta tela e escaneie o código QR</ol></div><canvas role="img" aria-label="Escaneie este código QR
  para conectar um aparelho"></canvas></div>`

/**
 * The whole pattern is one capturing group, so `split` keeps the emojis, at the odd places: "Oi
 * 😕!" becomes "Oi ", "😕" and "!". A second capturing group would upset this count, on which emHtml
 * relies. Two regional letters make a flag; skin tones and joined sequences stay with the emoji
 * that they follow.
 */
const EMOJI =
  /(\p{RI}\p{RI}|(?:\p{Emoji_Presentation}|\p{Extended_Pictographic}\uFE0F)(?:\p{Emoji_Modifier}|\uFE0F|\u200D\p{Extended_Pictographic})*)/u

/**
 * The encoding is needed: a bare "#" of a colour would begin the fragment of the address, and a
 * double quote would end the `src` attribute.
 */
const desenho = (conteudo: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 20">${conteudo}</svg>`)}`
/** One picture for all emojis, as not every machine has letters for them. */
const CARINHA = desenho(
  '<circle cx="10" cy="10" r="8.5" fill="#ffd34d"/><path d="M7 7v2M13 7v2M6 12a5 5 0 0 0 8 0" stroke="#7a5200" stroke-width="1.5" fill="none"/>',
)
const MICROFONE = desenho(
  '<g stroke="#54656f" fill="none" stroke-linecap="round"><path d="M10 5v5" stroke-width="5"/><path d="M5 10a5 5 0 0 0 10 0M10 15v3" stroke-width="1.5"/></g>',
)

/**
 * Odd parts are emojis and become pictures, whose `alt` lets the script read the character back
 * when a message is sent. The others are escaped before `entre` sees them, so `entre` receives
 * HTML and may wrap it in tags. Empty parts aren't wrapped, which is why an empty line gives
 * nothing and its caller can put a line break there.
 */
const emHtml = (texto: string, entre: (parte: string) => string = parte => parte) =>
  texto
    .split(EMOJI)
    .map((parte, i) =>
      i % 2 ? `<img class="emoji" alt="${parte}" src="${CARINHA}">` : parte && entre(escapeHtml(parte)),
    )
    .join('')

/**
 * The first letter wherever it stands, in any alphabet: "Família Prado" gives F. A plain number
 * has no letter and gets the face.
 */
const foto = (nome: string) => `<span class="foto">${/\p{L}/u.exec(nome)?.[0] ?? '☺'}</span>`

/** A number as the page writes it: "+55 13 91234-5678". */
const chamar = (quem: string) => escapeHtml(quem.replace(/^55(\d\d)(\d{4,5})(\d{4})$/, '+55 $1 $2-$3'))

/**
 * Hidden from assistive technology, so the drawing doesn't count as a name: a button is called by
 * its aria-label, or has no name at all.
 */
const icone = (nome: string, texto: string) => `<span data-icon="${nome}" aria-hidden="true">${texto}</span>`

/**
 * Older messages have the double tick unless the caller gives another receipt. Inside this
 * function, `hora` is the text from the message and hides the imported formatter of that name.
 */
const bolha = ({ texto, minha, hora = '09:12' }: Mensagem, recibo = icone('msg-dblcheck', '✓✓')) =>
  `<div class="message-${minha ? 'out' : 'in'} focusable-list-item"><span class="texto selectable-text copyable-text">${emHtml(texto)}</span>
    <span class="meta">${hora} ${minha ? recibo : ''}</span></div>`

/**
 * The rows carry the conversation's key in `data-numero`, which the script sends back to open it.
 * The `.inicio` block has to stay the last child of `#app`, because the script turns that last
 * child into `#main` when a conversation opens.
 */
const painel = (conversas: WhatsappDeTeste['conversas']) =>
  `<div id="app"><div id="side"><header><h1>Conversas</h1></header>
    <div class="procurar" contenteditable="true" role="textbox" data-tab="3" aria-label="Pesquisar ou começar uma nova conversa"></div>
    <div id="pane-side" role="grid" aria-label="Lista de conversas">${Object.entries(conversas)
      .map(
        ([quem, mensagens]) =>
          `<div role="row" data-numero="${escapeHtml(quem)}">${foto(quem)}<div>${chamar(quem)}
            <div class="corte">${emHtml(mensagens.at(-1)?.texto ?? '')}</div></div></div>`,
      )
      .join('')}</div></div>
    <div class="inicio"><h1>WhatsApp no computador</h1>Envie e receba mensagens sem precisar manter seu celular conectado.</div></div>`

/**
 * Failures that have no entry here get the usual button. The ones with a button keep the class
 * `enviar`, by which the script recognises a click, so they do send.
 */
const BOTOES: Partial<Record<Falha, string>> = {
  'sem-botao': '',
  'botao-de-papel': `<div class="enviar" role="button" tabindex="0" aria-label="Enviar">➤</div>`,
  'botao-sem-nome': `<button class="enviar" data-tab="11">${icone('wds-ic-send-filled', '➤')}</button>`,
  'outro-botao': `<button class="enviar" data-tab="11" aria-label="Mandar">${icone('aviao', '➤')}</button>`,
}
const ENVIAR = `<button class="enviar" data-tab="11" aria-label="Enviar">${icone('send', '➤')}</button>`

/**
 * Each line of the draft is a paragraph of its own, as the script joins the paragraphs with line
 * breaks when it reads the box: "oi\n\ntudo" makes three, the middle one with a `br`. Of the two
 * templates at the end, the script copies one into `.botao`, depending on whether there is text.
 * The earlier messages aren't in here; they are fetched later and put after the notice.
 */
const conversa = (quem: string, texto: string, falha?: Falha) =>
  `<header>${foto(quem)}${chamar(quem)}</header>
  <div class="mensagens" role="application"><p class="aviso">As mensagens são protegidas com a criptografia de ponta a ponta.</p></div>
  <footer><button aria-label="Anexar">${icone('plus', '+')}</button>
    <div contenteditable="true" role="textbox" data-tab="10" aria-label="Digite uma mensagem">${texto
      .split('\n')
      .map(
        linha =>
          `<p dir="ltr">${emHtml(linha, parte => `<span data-lexical-text="true">${parte}</span>`) || '<br>'}</p>`,
      )
      .join('')}</div><span class="botao"></span>
    <template class="com-texto">${BOTOES[falha!] ?? ENVIAR}</template>
    <template class="sem-texto"><button data-tab="11" aria-label="Mensagem de voz">${icone('ptt', `<img alt="" width="24" src="${MICROFONE}">`)}</button></template></footer>`

/** A time zone in which it is noon now, since nothing is sent by night. */
export function fusoDoMeioDia(): string {
  // At 15 h UTC this is -3 and gives "Etc/GMT+3", three hours behind UTC, where it is 12 h. At 3 h
  // UTC it is 9 and gives "Etc/GMT-9". The values go from 12 down to -11, and there are zones for
  // all of them.
  const horas = 12 - new Date().getUTCHours()
  // The names of these zones have the sign the other way round.
  return `Etc/GMT${horas > 0 ? '-' : '+'}${Math.abs(horas)}`
}

/**
 * Holds one account: its state in `whatsapp`, the phone as an emitter of events, and the keys of
 * the browsers that are logged in. The page's requests and the test's calls meet in these three.
 */
export async function servirWhatsapp(): Promise<WhatsappDeTeste> {
  // 'qr' says that a page has begun to wait for a scan, 'escaneou' that the phone has read it, and
  // 'aviso' that something has happened to the account.
  const celular = new EventEmitter()
  // A key is given out after each scan, and the page sends it along in a header. Emptying the set
  // logs out all pages at once.
  const chaves = new Set<string>()
  const whatsapp = {
    enviadas: [] as Enviada[],
    visitas: [] as URL[],
    conversas: { ...CONVERSAS },
    temWhatsapp: (_numero: string) => true,
    falha: (_numero: string): Falha | undefined => undefined,
    rascunho: (texto: string, _numero: string) => texto,
    demoras: { pagina: 0, entrada: 100, conversa: 100, anteriores: 100, envio: 100 },
    foraDoAr: false,
    agora: () => new Date(),
    async escanear() {
      // An emitter keeps nothing for later listeners, so a scan before a page waits for it would
      // be lost. If no page is waiting yet, this waits until one says so. If several are waiting,
      // one scan lets them all in.
      if (!celular.listenerCount('escaneou')) await once(celular, 'qr')
      celular.emit('escaneou')
    },
    sair() {
      // The keys have to go before the event: the waiting request wakes up, finds its key gone and
      // answers 401, which sends the page to the login.
      chaves.clear()
      celular.emit('aviso')
    },
    restricao: undefined as Restricao | undefined,
    restringir(restricao: Restricao) {
      // Set before the event, since the step that wakes up answers with this value.
      whatsapp.restricao = restricao
      // Only here does the page lose its login; in the other two cases it stays inside and shows
      // the text itself.
      if (restricao.onde === 'saida') chaves.clear()
      celular.emit('aviso')
    },
  }
  // A timer can't wait for ever: Node turns a delay of Infinity into 1 ms. So that case gets a
  // promise that isn't settled.
  const demorar = (ms: number) =>
    ms === Number.POSITIVE_INFINITY ? new Promise<never>(() => {}) : esperar(ms)
  /** Tells the page what the phone does, as long as the page is there. */
  const doCelular = async (qual: 'escaneou' | 'aviso', resposta: ServerResponse) => {
    // When the page goes away, the wait is given up and its listener removed. Otherwise escanear
    // would count a page that is no longer there and send its scan to nobody.
    const aberta = new AbortController()
    resposta.once('close', () => aberta.abort())
    // The listener has to be in place before 'qr' is told, because escanear answers that event
    // with 'escaneou' right away.
    const feito = once(celular, qual, { signal: aberta.signal })
    if (qual === 'escaneou') celular.emit('qr')
    await feito
  }

  // The body as the page sends it. Each step reads only the fields that the page gives it; the
  // first `aviso`, for one, comes with none.
  type Pedido = { numero: string; texto: string; visto?: boolean }
  /** The answers to what the page asks for. */
  const passos: Record<string, (pedido: Pedido, resposta: ServerResponse) => Promise<string | undefined>> = {
    async conversa({ numero, texto }) {
      const falha = whatsapp.falha(numero)
      await demorar(falha === 'nunca-abre' ? Number.POSITIVE_INFINITY : whatsapp.demoras.conversa)
      if (!whatsapp.temWhatsapp(numero))
        return JSON.stringify({
          recusa: 'O número de telefone compartilhado por url é inválido.<button class="ok">OK</button>',
        })
      // Without a text in the address, rascunho isn't asked.
      return JSON.stringify({ html: conversa(numero, texto && whatsapp.rascunho(texto, numero), falha) })
    },
    async anteriores({ numero }) {
      // Taken before the delay. A message that is sent while this waits puts a new list in place
      // of this one, so it isn't shown twice, as sent and as history.
      const mensagens = whatsapp.conversas[numero] ?? []
      await demorar(whatsapp.demoras.anteriores)
      return mensagens.map(mensagem => bolha(mensagem)).join('')
    },
    async mensagem({ numero, texto }) {
      // The failure and the time are those of the request's arrival, whatever a test changes
      // during the delay.
      const [falha, quando] = [whatsapp.falha(numero), whatsapp.agora()]
      const mensagem = { texto, minha: true, hora: hora(quando) }
      if (falha !== 'nao-sai' && falha !== 'espera-para-sair') {
        // Counted before the delay: the message has left even if the page is closed while it waits
        // for the answer. The page sends this request with `keepalive` for the same reason.
        whatsapp.enviadas.push({ numero, texto, quando })
        // A new list instead of a push, as the lists in CONVERSAS are shared by all that
        // servirWhatsapp starts.
        whatsapp.conversas[numero] = [...(whatsapp.conversas[numero] ?? []), mensagem]
      }
      await demorar(whatsapp.demoras.envio)
      // With 'sai-sem-aparecer' the message is in enviadas and yet no bubble comes back. Otherwise
      // the bubble has a clock, which makes the page ask for the receipt.
      return falha === 'nao-sai' || falha === 'sai-sem-aparecer'
        ? ''
        : bolha(mensagem, icone('msg-time', '◷'))
    },
    // The page replaces the clock by what this returns. For 'espera-para-sair' the answer doesn't
    // come, so the clock stays.
    async recibo({ numero }) {
      if (whatsapp.falha(numero) === 'espera-para-sair') await demorar(Number.POSITIVE_INFINITY)
      return icone('msg-check', '✓')
    },
    async aviso({ visto }, resposta) {
      // The first request of a page is answered at once if there is a restriction already. After
      // that the page asks with `visto` and waits for the next event, so it doesn't get the same
      // notice again and again.
      if (!whatsapp.restricao || visto) await doCelular('aviso', resposta)
      // With no restriction this is undefined and not a string, which atender answers with 401.
      return JSON.stringify(whatsapp.restricao)
    },
  }

  async function atender(pedido: IncomingMessage, resposta: ServerResponse): Promise<void> {
    // The browser sees a broken connection and no status, as when the network is down.
    if (whatsapp.foraDoAr) return void pedido.socket.destroy()
    const url = new URL(pedido.url!, ENDERECOS.whatsapp)
    resposta.setHeader('content-type', 'text/html; charset=utf-8')
    if (pedido.method === 'GET') {
      // Other addresses, such as the one of an icon, aren't counted as visits.
      if (!['/', '/send'].includes(url.pathname)) return void resposta.writeHead(404).end()
      // Noted before the delay, so that a page that is held back for ever is still seen to have
      // been asked for.
      whatsapp.visitas.push(url)
      await demorar(whatsapp.demoras.pagina)
      return void resposta.end(PAGINA)
    }

    const passo = url.pathname.slice(1)
    // A function, since it is asked again after a step has waited: the key may have been taken
    // away meanwhile.
    const dentro = () => chaves.has(`${pedido.headers.chave}`)
    // This step and the next come before the check of the key, because a page that isn't logged in
    // needs both to get one.
    if (passo === 'entrada') {
      await demorar(whatsapp.demoras.entrada)
      // Shown only over the login screen, whatever `onde` says; a page that is inside learns of it
      // through `aviso`.
      const porque = whatsapp.restricao && `<div role="dialog"><div>${whatsapp.restricao.texto}</div></div>`
      return void resposta.end(dentro() ? painel(whatsapp.conversas) : QR + (porque ?? ''))
    }
    if (passo === 'qr') {
      // The key is made only after the scan. If the page goes away first, this fails and no key is
      // given out.
      await doCelular('escaneou', resposta)
      const chave = randomUUID()
      chaves.add(chave)
      return void resposta.end(chave)
    }
    const html = dentro() ? await passos[passo]!((await json(pedido)) as Pedido, resposta) : undefined
    // A page that was logged out while its step was waiting gets 401, although the step has made
    // an answer.
    resposta.writeHead(html === undefined || !dentro() ? 401 : 200).end(html)
  }

  const hosts = await servirHosts({
    [new URL(ENDERECOS.whatsapp).host]: (pedido, resposta) =>
      // An error after the page has gone is none.
      void atender(pedido, resposta).catch(erro => {
        // Giving up a wait fails on purpose once the page is gone. With the response still open,
        // the error is a real one and is thrown on.
        if (!resposta.destroyed) throw erro
      }),
  })
  // The hosts are added to the same object and not to a copy: the steps above go on reading
  // `whatsapp`, so what a test sets on the returned object reaches them.
  return Object.assign(whatsapp, hosts)
}
