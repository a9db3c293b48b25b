// Why a host couldn't be reached or said no, as the person gets to read it: mostly in the words of the host.
import type { PeerCertificate } from 'node:tls'
import { MASCARA } from '../../base/security/redact'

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

/** What many people meet, and what to do about it. What was really said follows, for the host's support. */
const COMUNS: readonly [RegExp, string][] = [
  [/^530/, 'o host não deixou entrar. confira o usuário e a senha'],
  [/^[45]52/, 'acabou o espaço no host. veja no painel da hospedagem o que ocupa lugar, ou peça mais espaço'],
  [
    /data connection|transfer strategies/,
    'o host deixou entrar, mas não abriu caminho para os arquivos. tente em outra rede, ou fale com a hospedagem',
  ],
  [/^5\d\d.*permission denied/i, 'o host não deixa gravar nesta pasta. confira a pasta no destino'],
  [
    /Premature close|ended by the other party|(RESET|PIPE).*data socket/,
    'o host parou de receber no meio de um arquivo. veja se ainda há espaço lá',
  ],
  [/ENOTFOUND|EAI_AGAIN/, 'não achei este host. confira o nome dele, e a sua internet'],
  [/ECONNREFUSED/, 'este host não atende por FTP. confira o nome dele no painel da hospedagem'],
  [
    /Timeout|ETIMEDOUT|EHOSTUNREACH|ENETUNREACH/,
    'o host não responde. confira o nome dele, e a sua internet',
  ],
  [/FIN packet|closed connection|transmission error|ECONNRESET|EPIPE/, 'a conexão com o host caiu'],
  [
    /self.signed certificate|unable to .*certificate|certificate has expired/,
    'o certificado deste servidor não vale. pergunte à hospedagem que host usar com FTPS',
  ],
  [/SSL routines/, 'a conexão segura com o host falhou. tente de novo, ou fale com a hospedagem'],
]

export function explicar(erro: unknown, senha: string): string {
  const { code, cert, errors, message } = Object(erro)
  const outroNome = code === 'ERR_TLS_CERT_ALTNAME_INVALID' && cert && deOutroNome(cert)
  if (outroNome) return outroNome
  // When a host has several addresses and none answers, each has an error of its own.
  const texto = String(errors?.[0]?.message || message || erro)
  const limpo = texto
    .replaceAll(senha, MASCARA)
    .replace(/^Client is closed because | \((control|data) socket\)$/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  const [, emPortugues] = COMUNS.find(([qual]) => qual.test(texto)) ?? []
  return emPortugues ? `${emPortugues} (${limpo.replace(/\.$/, '')})` : limpo
}
