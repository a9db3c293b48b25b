// The edit mode: the person points at the site's sections and elements, chooses one, types in its texts and drags its
// sections.
import { LIMITES } from '../../shared/limites'
import { tipoDe } from '../../shared/secoes'
import { arrastando, largar as largarSecao, porAlca, tirarAlca } from './arrasto'
import { abrir, estaAberta, fechar, terminar } from './digitacao'
import { type Lugar, lugarNaPagina, secoesDaPagina } from './enderecos'
import { ALTURA_DO_ROTULO, folha, IDS, MARCA, marca, retanguloDe, TAMANHO_DA_ALCA } from './marcas'
import { enviar } from './mensagens'

const SE_DIGITA = ['titulo', 'texto', 'botao']

const caixa = marca(IDS.caixa)
const rotulo = marca(IDS.rotulo)
const vestir = folha(`
  * {
    cursor: default !important;
  }
  [contenteditable="plaintext-only"] {
    outline: 2px solid ${MARCA} !important;
    outline-offset: 2px !important;
    cursor: text !important;
    white-space-collapse: preserve !important;
    user-select: text !important;
    -webkit-user-drag: none !important;
  }
`)

let ligada = false
/** What the marks lie on. */
let marcado: Lugar | null = null
let escolhido: Lugar | null = null

/** `totalSecoes` is how many the page's file has; 0 when nobody knows. A refusal leaves the mode as it was. */
export function mudarModo(liga: boolean, totalSecoes: number): void {
  const total = secoesDaPagina().length
  if (liga && (total === 0 || (totalSecoes > 0 && totalSecoes !== total))) {
    enviar({ acao: 'recusar', texto: total ? 'divergiu' : 'sem-secoes' })
    return
  }
  if (!liga) {
    fechar()
    terminar()
    largarSecao()
    escolhido = null
    marcar(null)
    enviar({ acao: 'sair' })
  }
  ligada = liga
  vestir(liga)
}

export function apontar(alvo: Element): void {
  if (ligada) marcar(arrastando() ? null : lugarNaPagina(alvo))
}

/** The pointer has left the site: what is chosen shows again. */
export function largar(): void {
  if (ligada) marcar(escolhido)
}

/** Answers whether the click was the edit mode's. */
export function escolher(alvo: Element): boolean {
  if (!ligada) return false
  // A click into the text that is being typed places the caret.
  if (estaAberta(alvo)) return true
  fechar()
  const lugar = lugarNaPagina(alvo)
  if (!lugar) return true
  const { elemento, secao, caminho } = lugar
  escolhido = lugar
  enviar({
    acao: 'selecionar',
    tipo: caminho.length ? 'elemento' : 'secao',
    secao,
    indice: caminho[0] ?? -1,
    caminho,
    tag: elemento.localName.slice(0, LIMITES.tag),
  })
  if (caminho.length && SE_DIGITA.includes(tipoDe(elemento.localName))) abrir(lugar)
  marcar(lugar)
  return true
}

function marcar(lugar: Lugar | null): void {
  marcado = lugar?.elemento.isConnected ? lugar : null
  if (marcado) acompanhar()
  else {
    caixa.tirar()
    rotulo.tirar()
    tirarAlca()
  }
}

/** Keeps the marks on their element while the page scrolls or the text in it grows. */
export function acompanhar(): void {
  if (!marcado) return
  const { elemento, raiz } = marcado
  const retangulo = retanguloDe(elemento)
  const alca = porAlca(raiz)
  // A text that is being typed has its own outline.
  if (estaAberta(elemento)) caixa.tirar()
  else caixa.por(retangulo)
  const top = Math.min(Math.max(0, retangulo.top - ALTURA_DO_ROTULO), retangulo.top + retangulo.height)
  const naAlca = top < alca.top + TAMANHO_DA_ALCA && top + ALTURA_DO_ROTULO > alca.top
  const left = Math.max(0, retangulo.left, naAlca ? alca.left + TAMANHO_DA_ALCA + 4 : 0)
  rotulo.por({ left, top }, nomeDe(marcado))
}

function nomeDe({ elemento: { localName: tag }, caminho, secao }: Lugar): string {
  if (!caminho.length) return `seção ${secao + 1}`
  const tipo = tipoDe(tag)
  return tipo === 'outro' ? tag : `${tipo} · ${tag}`
}
