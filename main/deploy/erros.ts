// Why a host couldn't be reached or said no, as the person gets to read it: mostly in the words of the host.
import type { PeerCertificate } from 'node:tls'
import { MASCARA } from '../security/redact'

/** At hosts that many share, the server rarely has a certificate for the names of its clients. Null when it names nobody. */
function deOutroNome({ subjectaltname = '', subject }: PeerCertificate): string | null {
  const alternativos = [...subjectaltname.matchAll(/DNS:([\w.*-]+)/g)].map(([, nome]) => nome!)
  const nomes = alternativos.length ? alternativos : [subject?.CN].flat().filter(nome => nome !== undefined)
  const [geral] = nomes.filter(nome => nome.startsWith('*.'))
  // Beside "*.hospeda.example", "hospeda.example" is the host's own site, and not the server.
  const [nome] = nomes.filter(nome => !nome.startsWith('*.') && !nomes.includes(`*.${nome}`))
  if (nome) return `o certificado deste servidor é para outro nome. no destino, use "${nome}" como host`
  return geral
    ? `o certificado deste servidor é para nomes que terminam em "${geral.slice(1)}". no destino, use como host o nome do servidor que termina assim: está no painel da hospedagem`
    : null
}

export function explicar(erro: unknown, senha: string): string {
  const { code, cert, errors, message } = Object(erro)
  const outroNome = code === 'ERR_TLS_CERT_ALTNAME_INVALID' && cert && deOutroNome(cert)
  if (outroNome) return outroNome
  // Of several addresses that were tried, each has its own.
  const texto = String(errors?.[0]?.message || message || erro)
  return texto.replaceAll(senha, MASCARA).replace(/\s+/g, ' ').trim()
}
