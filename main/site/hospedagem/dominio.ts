// How far a customer's domain has come on its way to the hosting: what several DNS servers say of it, as they learn of a
// change one after the other, and whether the site answers there.
import { Resolver } from 'node:dns/promises'
import { request } from 'node:https'
import type { TLSSocket } from 'node:tls'
import type { ChecagemDeDominio } from '../../../shared/registros/hospedagem'
import { DNS_PUBLICOS } from '../../base/rede/enderecos'

type Registros = ChecagemDeDominio['registros'][number]
type Https = ChecagemDeDominio['https']

/**
 * How long the whole check may take. By itself, a lookup by the system or a host that answers byte by byte
 * may take minutes.
 */
const PRAZO_MS = 15_000
const PRAZO_DO_DNS_MS = 4_000
/** How long the site's host may say nothing. */
const SILENCIO_MS = 8_000

/** The DNS servers that are asked; the one without an address is the one that this machine uses. */
const RESOLVEDORES = [
  { resolvedor: 'sistema' },
  { resolvedor: 'Cloudflare', servidor: DNS_PUBLICOS.cloudflare },
  { resolvedor: 'Google', servidor: DNS_PUBLICOS.google },
]

const RE_DOMINIO = /^([a-z\d]([a-z\d-]{0,61}[a-z\d])?\.)+[a-z]{2,63}$/

const semPonto = (nome: string) => nome.toLowerCase().replace(/\.$/, '')

/** The domain alone, as people also paste the address of a page. Null when it is none. */
function normalizarDominio(bruto: string): string | null {
  const endereco = bruto.trim().toLowerCase()
  const dominio = semPonto(endereco.replace(/^https?:\/\//, '').replace(/\/.*/s, '')).replace(/^www\./, '')
  return dominio.length <= 253 && RE_DOMINIO.test(dominio) ? dominio : null
}

function resolver(prazo: AbortSignal, tries?: number): Resolver {
  const novo = new Resolver({ timeout: PRAZO_DO_DNS_MS, tries })
  prazo.addEventListener('abort', () => novo.cancel(), { once: true })
  return novo
}

async function consultar(
  dominio: string,
  { resolvedor, servidor }: (typeof RESOLVEDORES)[number],
  prazo: AbortSignal,
): Promise<Registros> {
  const dns = resolver(prazo, 2)
  if (servidor) dns.setServers([servidor])
  try {
    // A name may exist without an address.
    const a = await dns.resolve4(dominio).catch(erro => {
      if (erro.code === 'ENODATA') return []
      throw erro
    })
    return { resolvedor, a, cname: await dns.resolveCname(dominio).catch(() => []) }
  } catch (erro) {
    const naoExiste = ['ENOTFOUND', 'NXDOMAIN'].includes((erro as NodeJS.ErrnoException).code ?? '')
    return { resolvedor, a: [], cname: [], erro: naoExiste ? 'nao-existe' : 'sem-resposta' }
  }
}

const DO_CERTIFICADO = /^(ERR_TLS|UNABLE_TO_|CERT_|DEPTH_ZERO_SELF_SIGNED_CERT$|SELF_SIGNED_CERT_IN_CHAIN$)/

const checarHttps = (dominio: string, prazo: AbortSignal): Promise<Https> =>
  new Promise(responder => {
    // A connection of its own: one that is still open would tell of the certificate that there was before.
    const opcoes = { host: dominio, servername: dominio, agent: false, timeout: SILENCIO_MS, signal: prazo }
    const pedido = request({ ...opcoes, method: 'HEAD' })
    pedido.once('response', resposta => {
      const { subject, valid_to } = (resposta.socket as TLSSocket).getPeerCertificate()
      resposta.resume()
      responder({
        responde: true,
        certificadoValido: true,
        status: resposta.statusCode ?? 0,
        certificadoPara: String(subject?.CN ?? dominio),
        expiraEm: valid_to ?? '',
      })
    })
    pedido.once('timeout', () => pedido.destroy(new Error('timeout')))
    pedido.on('error', ({ code = '' }: NodeJS.ErrnoException) => {
      const responde = DO_CERTIFICADO.test(code)
      const erro = responde ? 'certificado ainda não vale para este nome' : 'não respondeu'
      responder({ responde, certificadoValido: false, erro })
    })
    pedido.end()
  })

interface Visto {
  registros: readonly Registros[]
  /** The DNS servers that know the name. */
  conhecem: readonly Registros[]
  alvo: string
  https: Https
}

const valores = ({ a, cname }: Registros) => [...a, ...cname].sort().join()

const chegou = ({ a, cname }: Registros, alvo: string) =>
  a.includes(alvo) || cname.some(nome => semPonto(nome) === alvo)

const chegouATodos = ({ conhecem, alvo }: Visto) => conhecem.every(um => chegou(um, alvo))

/** What the person is told: the first of these that holds. */
const VEREDITOS: readonly [ChecagemDeDominio['veredito'], (visto: Visto) => boolean, string][] = [
  [
    'dominio-nao-existe',
    ({ registros, conhecem }) => !conhecem.length && registros.some(({ erro }) => erro === 'nao-existe'),
    'esse domínio não existe no DNS. confira se digitou certo e se ele já foi registrado.',
  ],
  [
    'sem-registro',
    ({ conhecem }) => !conhecem.length,
    'nenhum servidor de DNS respondeu. confira a internet desta máquina e tente de novo.',
  ],
  [
    'sem-registro',
    ({ conhecem }) => !conhecem.some(valores),
    'o domínio existe, mas não tem registro A nem CNAME. é aqui que você cria o apontamento.',
  ],
  [
    'sem-alvo',
    ({ alvo, conhecem }) => !alvo && new Set(conhecem.map(valores)).size === 1,
    'já aponta para algum lugar. diga para onde deveria apontar e eu confiro.',
  ],
  ['sem-alvo', ({ alvo }) => !alvo, 'os resolvedores ainda discordam — está propagando.'],
  [
    'aponta-certo',
    visto => chegouATodos(visto) && visto.https.certificadoValido,
    'aponta certo e já responde em HTTPS com certificado válido. está no ar.',
  ],
  [
    'aponta-certo',
    visto => chegouATodos(visto) && visto.https.responde,
    'aponta certo, mas o certificado ainda não vale para este nome. normalmente sai em minutos.',
  ],
  ['aponta-certo', chegouATodos, 'aponta certo, mas o servidor ainda não responde nesse nome.'],
  [
    'propagando',
    ({ conhecem, alvo }) => conhecem.some(um => chegou(um, alvo)),
    'parte dos resolvedores já vê o valor novo e parte ainda vê o antigo. está propagando — não mexa em mais nada.',
  ],
  ['aponta-errado', () => true, 'aponta para outro lugar. troque o registro para <alvo>.'],
]

/** `bruto` as the person typed it, `alvo` as the hosting asked for, or empty. Null when that is no domain. */
export async function checarDominio(bruto: string, alvo: string): Promise<ChecagemDeDominio | null> {
  const dominio = normalizarDominio(bruto)
  if (!dominio) return null
  const prazo = AbortSignal.timeout(PRAZO_MS)
  const [registros, ns, https] = await Promise.all([
    Promise.all(RESOLVEDORES.map(um => consultar(dominio, um, prazo))),
    resolver(prazo)
      .resolveNs(dominio)
      .catch(() => []),
    checarHttps(dominio, prazo),
  ])
  const conhecem = registros.filter(({ erro }) => !erro)
  const visto = { registros, conhecem, alvo: semPonto(alvo.trim()), https }
  const [veredito, , resumo] = VEREDITOS.find(([, vale]) => vale(visto))!
  return { dominio, veredito, resumo: resumo.replace('<alvo>', () => visto.alvo), registros, ns, https }
}
