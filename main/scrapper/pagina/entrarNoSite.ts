// What visitors do before they see a site, or all of it: they agree to the cookies, say how old they are, press "Entrar", and scroll.
import { casa, estilo, paiDe, raiz, todos, visivel } from '../../aplicativo/vistas/pagina/leitura'
import { TEXTO_MINIMO } from '../analise/medidas'
import { dito } from './contatoNoSite'

const SIM =
  /^(sim|yes|ok|entendi|aceit(o|ar)|concord(o|ar)|permitir|continuar|prosseguir|accept|agree|i agree|allow|got it|(sim, )?(eu )?(tenho|sou) (mais|maior))\b/i
/** On a page with much to read, this leads to where customers sign in. */
const ENTRAR = /^(entrar|entre|enter|acess(ar|e)|ir para|visit(ar|e)|pular|skip|clique)\b/i
const MAX_LETRAS = 40

/** Whether the element lies over the page, as questions do. */
function estaPorCima(elemento: Element): boolean {
  for (let atual: Element | null = elemento; atual && atual !== raiz; atual = paiDe(atual))
    if (estilo(atual).position === 'fixed' || casa(atual, 'dialog, [role="dialog"]')) return true
  return false
}

/** Whether there was a door, which by now may be open. */
export default function entrarNoSite(): boolean {
  const dizPouco = dito(document.body).length < 2 * TEXTO_MINIMO
  const porta = todos('a, button, [role="button"], input:is([type="button"], [type="submit"])').find(
    botao => {
      const rotulo = (botao as HTMLInputElement).value || dito(botao)
      if (!rotulo || rotulo.length > MAX_LETRAS || !visivel(botao)) return false
      // Nobody signs in here, or sends a form.
      if (
        botao.closest('form')?.querySelector('input:not([type="button"], [type="submit"], [type="hidden"])')
      )
        return false
      return dizPouco ? SIM.test(rotulo) || ENTRAR.test(rotulo) : SIM.test(rotulo) && estaPorCima(botao)
    },
  ) as HTMLElement | undefined
  // Another window would stay shut.
  porta?.removeAttribute('target')
  porta?.click()
  // Some buttons come only to those who scroll.
  for (const top of [innerHeight, raiz.scrollHeight, 0]) scrollTo({ top, behavior: 'instant' })
  return porta !== undefined
}
