// What the panel for a site's hosting makes of names and answers, apart from its drawing.
import { dia, diaEHora, kb } from '../../../shared/formatos'
import type {
  AlvoDeEnvio,
  BuildDoSite,
  ChecagemDeDominio,
  EnvioInterrompido,
  PassoDoEnvio,
} from '../../../shared/registros/hospedagem'

/** "Hostinger, Vercel e Netlify" */
export const emLista = (provedores: readonly { nome: string }[]): string =>
  new Intl.ListFormat('pt-BR').format(provedores.map(({ nome }) => nome))

const MAXIMO_DO_ID = 40

/**
 * The id also names the password, and all sites keep theirs in one place: it ends in digits of the site's own. The same
 * name gives the same id, and so replaces the target. Two names that only differ in accents, or far to the right, don't.
 */
export function idDoAlvo(
  nome: string,
  projectId: string,
  alvos: readonly Pick<AlvoDeEnvio, 'id' | 'nome'>[],
): string {
  const igual = (outro: string) => outro.toLowerCase() === nome.toLowerCase()
  const parte = nome
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '')
  for (let vez = 1; ; vez++) {
    const fim = vez === 1 ? projectId.slice(0, 8) : `${vez}-${projectId.slice(0, 8)}`
    const id = parte ? `${parte.slice(0, MAXIMO_DO_ID - fim.length - 1)}-${fim}` : fim
    if (alvos.every(alvo => alvo.id !== id || igual(alvo.nome))) return id
  }
}

export const pesoEmTexto = ({ js, css, total }: NonNullable<BuildDoSite['peso']>) =>
  `js ${kb(js)} · css ${kb(css)} · total ${kb(total)}`

const FASES: Record<PassoDoEnvio['fase'], string> = {
  conectando: 'conectando',
  enviando: 'enviando',
  concluido: 'concluído',
}

export function linhaDoProgresso(progresso: PassoDoEnvio) {
  const { enviados = 0, total = 0 } = 'total' in progresso ? progresso : {}
  return {
    fase: FASES[progresso.fase],
    contagem: total > 0 ? `${enviados}/${total}` : '',
    detalhe: progresso.detalhe,
    pct: total > 0 ? (enviados / total) * 100 : 0,
  }
}

/** What is said of an upload that was cut off, to a person who is afraid for the site of a client. */
export function recadoDaInterrupcao({ quando, noAr }: EnvioInterrompido, temAnteriores: boolean): string {
  const parou = `o último envio (${diaEHora(quando)}) parou no meio`
  if (noAr === 'anterior')
    return `${parou}, mas nada se perdeu: quem visita vê o site de antes, inteiro. publique de novo quando quiser.`
  const ou = temAnteriores ? ' ou use “republicar esta”, mais abaixo' : ''
  return `${parou}. quem visita pode ver páginas novas misturadas com as antigas. para consertar, publique de novo${ou}.`
}

type SeloDoDominio = { rotulo: string; tom: 'ok' | 'ambar' | 'erro' | 'neutro' }

const VEREDITOS: Record<ChecagemDeDominio['veredito'], SeloDoDominio> = {
  'aponta-certo': { rotulo: 'no ar', tom: 'ok' },
  'aponta-errado': { rotulo: 'aponta para outro lugar', tom: 'erro' },
  propagando: { rotulo: 'propagando', tom: 'ambar' },
  'sem-registro': { rotulo: 'sem apontamento', tom: 'ambar' },
  'dominio-nao-existe': { rotulo: 'domínio não existe', tom: 'erro' },
  'sem-alvo': { rotulo: 'configurado', tom: 'neutro' },
}

/** A domain may point to the right place while its visitors still meet a warning, or nothing. */
export function seloDoDominio({ veredito, https }: ChecagemDeDominio): SeloDoDominio {
  const selo = VEREDITOS[veredito]
  return selo.tom === 'ok' && !https.certificadoValido ? { ...selo, tom: 'ambar' } : selo
}

export function httpsEmTexto(https: ChecagemDeDominio['https']): string {
  if (!https.certificadoValido) return https.erro || 'não respondeu'
  const { certificadoPara, expiraEm } = https
  const ate = dia(expiraEm)
  return `certificado válido${certificadoPara && ` para ${certificadoPara}`}${ate && `, até ${ate}`}`
}
