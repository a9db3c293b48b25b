// What a template's engine and licence mean, in words for whoever isn't a developer.
import { SEM_LICENCA } from '../../../shared/licencas'
import type { Motor, TemplateDeSite } from '../../../shared/registros/templates'

/**
 * The name goes on the seal and the dica in its tip. The Record type makes a new Motor without an
 * entry here fail to compile.
 */
export const MOTORES: Readonly<Record<Motor, { nome: string; dica: string }>> = {
  estatico: { nome: 'roda direto', dica: 'são arquivos: abrem sem instalar nada' },
  node: { nome: 'precisa instalar', dica: 'Astro, Next, Vite — o Mivo roda o npm install antes' },
  outro: { nome: 'outro motor', dica: 'Hugo, Jekyll, WordPress — o Mivo não roda estes' },
}

/**
 * The order matters: livre settles it first, then a missing licence, and any other licence is
 * described as having conditions.
 */
export function dicaDaLicenca({ livre, licenca }: TemplateDeSite): string {
  if (livre) return 'esta licença permite entregar o site a um cliente'
  return licenca === SEM_LICENCA
    ? 'sem licença declarada — não dá para entregar isto a um cliente sem perguntar ao autor'
    : 'esta licença tem condições, como manter o crédito no rodapé — leia antes de entregar o site a um cliente'
}
