// What a saved section becomes on its way into a site.
import { trocarAtributo } from '../../site/editor/atributos'
import { lerPagina } from '../../site/editor/leitura'
import { aplicar } from '../../site/editor/trocas'

const CORPO = '<body>'

export function comClasse(html: string, classe: string): string {
  const texto = CORPO + html
  const [secao] = lerPagina(texto).children
  const troca =
    secao && trocarAtributo(texto, secao, 'class', `${secao.atributos.class ?? ''} ${classe}`.trim())
  return aplicar(texto, troca ? [troca] : []).slice(CORPO.length)
}
