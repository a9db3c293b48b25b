// A change of the site's own style sheet: of the token that holds the value, or else of the selector's rule.
import { Comment, type Declaration, type Root } from 'postcss'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { gravar, ler } from './arquivoDaPagina'
import {
  declaracoesDe,
  declarar,
  ehSeletor,
  emTexto,
  lerCss,
  lerValor,
  novaRegra,
  porNoFim,
  regrasDe,
} from './css'
import { FOLHA_DO_SITE as FOLHA } from './folhas'

/** The comment above the rules that are added here. */
const AVISO = 'editado no Mivo'

interface Mudanca {
  seletor: string
  prop: string
  valor: string
  valorAtual: string | null
}

/** To be called as a step of the site's queue. */
export async function editarEstilo(
  realRoot: string,
  { seletor, prop, valor: pedido, valorAtual }: Mudanca,
): Promise<Resultado<{ detalhe: string }>> {
  const lida = await ler(realRoot, FOLHA)
  if (!lida.ok) return recusa(`não foi possível ler ${FOLHA}`)
  const css = lerCss(FOLHA, lida.texto)
  if (!css.ok) return css
  const valor = lerValor(pedido)
  if (!valor || !ehSeletor(seletor)) return recusa('isto não é um estilo que o CSS entenda')

  const token = valorAtual ? tokenComValor(css.raiz, valorAtual) : undefined
  if (token) token.value = valor
  else mudarRegra(css.raiz, seletor, prop, valor)
  if (!(await gravar(realRoot, FOLHA, emTexto(css.raiz), lida.texto)))
    return recusa('escrita negada pela contenção')
  return {
    ok: true,
    detalhe: token ? `mudou o token ${token.prop} — vale no site inteiro` : 'mudou só este elemento',
  }
}

/** A site's tokens are the custom properties of its first ":root". */
function tokenComValor(raiz: Root, valor: string): Declaration | undefined {
  let tokens: Declaration[] = []
  raiz.walkRules(regra => {
    if (!regra.selectors.includes(':root')) return
    tokens = declaracoesDe([regra]).filter(({ prop }) => prop.startsWith('--'))
    return false
  })
  return tokens.find(({ value }) => normalizarCor(value) === normalizarCor(valor))
}

const normalizarCor = (valor: string) =>
  valor
    .trim()
    .toLowerCase()
    .replace(/^#([\da-f])([\da-f])([\da-f])$/, '#$1$1$2$2$3$3')

function mudarRegra(raiz: Root, seletor: string, prop: string, valor: string): void {
  const regras = regrasDe(raiz, este => este === seletor)
  if (!regras.length) {
    if (!raiz.nodes.some(no => no.type === 'comment' && no.text === AVISO))
      porNoFim(raiz, new Comment({ text: AVISO }))
    regras.push(novaRegra(raiz, seletor))
  }
  declarar(regras, prop, valor)
}
