// What the panel for a site's hosting makes of names and answers, apart from its drawing.
import { dia, diaEHora, kb } from '../../../shared/formatos'
import { PASTA_PADRAO } from '../../../shared/hospedagem'
import type {
  AlvoDeEnvio,
  AlvoNaTela,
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
 * For a new target. The id also names the password, and all sites keep theirs in one place: it ends in digits of the site's
 * own. Names may differ only in accents, or far to the right, and targets be renamed: each gets an id that no other has.
 */
export function idDoAlvo(nome: string, projectId: string, alvos: readonly Pick<AlvoDeEnvio, 'id'>[]): string {
  const parte = nome
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '')
  for (let vez = 1; ; vez++) {
    const fim = vez === 1 ? projectId.slice(0, 8) : `${vez}-${projectId.slice(0, 8)}`
    const id = parte ? `${parte.slice(0, MAXIMO_DO_ID - fim.length - 1)}-${fim}` : fim
    if (alvos.every(alvo => alvo.id !== id)) return id
  }
}

/** Which target people would take for the one of this name. */
export const deMesmoNome = (nome: string, alvos: readonly AlvoNaTela[], menos: string | undefined) =>
  alvos.find(alvo => alvo.id !== menos && alvo.nome.toLowerCase() === nome.trim().toLowerCase())

/** Whether a target has to be stored. What it lacks is as good as empty. */
export const mudou = (antes: AlvoDeEnvio | undefined, agora: AlvoDeEnvio): boolean =>
  Object.entries(agora).some(
    ([campo, valor]) => (valor ?? '') !== (antes?.[campo as keyof AlvoDeEnvio] ?? ''),
  )

export const faltaSenha = ({ kind, temSenha }: AlvoNaTela): boolean => kind !== 'mcp' && !temSenha

/** Whether the person can mend it where the target's user and password stand. Hosts say no for many reasons with one code. */
export const faltouEntrar = (erro: string): boolean => /^sem senha|não deixou entrar/.test(erro)

/** The folder at the host. */
export const pastaDe = ({ remoteDir }: AlvoDeEnvio): string => remoteDir || PASTA_PADRAO

/** Whether the site may open at "cliente.com.br/novo". What lies in folders of these names, hosts show at the address itself. */
export const abreNumaPasta = (pasta: string): boolean =>
  !/^\/*$|(?:^|\/)(?:public_html|public|httpdocs|htdocs|html|web|www|[^/]+\.[^/]+)\/*$/.test(pasta.trim())

export const pesoEmTexto = ({ js, css, total }: NonNullable<BuildDoSite['peso']>) =>
  `js ${kb(js)} · css ${kb(css)} · total ${kb(total)}`

const FASES: Record<PassoDoEnvio['fase'], string> = {
  conectando: 'conectando',
  comparando: 'vendo o que mudou',
  enviando: 'enviando',
  trocando: 'pondo no ar',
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
export function recadoDaInterrupcao(
  nome: string,
  { quando, noAr }: EnvioInterrompido,
  temAnteriores: boolean,
): string {
  const parou = `o último envio para “${nome}” (${diaEHora(quando)}) parou no meio`
  if (noAr === 'anterior')
    return `${parou}, mas nada se perdeu: quem visita vê o site de antes, inteiro. publique nele de novo quando quiser.`
  const ou = temAnteriores ? ' ou use “republicar esta”, mais abaixo' : ''
  return `${parou}. quem visita pode ver páginas novas misturadas com as antigas. para consertar, publique nele de novo${ou}.`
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
