// Why a host couldn't be reached or said no, as the person gets to read it: mostly in the words of the host.
import type { PeerCertificate } from 'node:tls'
import { MASCARA } from '../../base/security/redact'

/** At hosts that many share, the server rarely has a certificate for the names of its clients. Null when it names nobody. */
function deOutroNome({ subjectaltname = '', subject }: PeerCertificate): string | null {
  // Only DNS entries are taken: others, such as IP addresses, are passed over.
  const alternativos = [...subjectaltname.matchAll(/DNS:([\w.*-]+)/g)].map(([, nome]) => nome!)
  // The subject's CN counts only where there are no DNS names. `flat` makes one list of a single
  // name or several, and the filter drops a missing one, on which `startsWith` would fail.
  const nomes = alternativos.length ? alternativos : [subject?.CN].flat().filter(nome => nome !== undefined)
  const [geral] = nomes.filter(nome => nome.startsWith('*.'))
  // Beside "*.hospeda.example", "hospeda.example" is the host's own site, and not the server.
  const [nome] = nomes.filter(nome => !nome.startsWith('*.') && !nomes.includes(`*.${nome}`))
  // A full name wins over a wildcard, since it can be typed in as the host just as it is.
  // "*.hospeda.example" alone gives no more than the ending ".hospeda.example".
  if (nome) return `o certificado deste servidor é para outro nome. no destino, use "${nome}" como host`
  return geral
    ? `o certificado deste servidor é para nomes que terminam em "${geral.slice(1)}". no destino, use como host o nome do servidor que termina assim: está no painel da hospedagem`
    : null
}

/** What many people meet, and what to do about it. What was really said follows, for the host's support. */
const COMUNS: readonly [RegExp, string][] = [
  [
    /^[45]\d\d.*(?:clear-?text|plain ftp|use encryption|(?:tls|ssl) required|requires ssl|use auth first)/is,
    'este host só aceita conexões seguras. no destino, ligue FTPS',
  ],
  [
    /^(?:120|421|[45]\d\d.*(?:too many|max\S* .*(?:connections|clients|users|logins)))/is,
    'o host não aceita outra conexão agora. espere alguns minutos e tente de novo',
  ],
  [/^(?:332|530)/, 'o host não deixou entrar. confira o usuário e a senha'],
  [
    /^[45](?:52|\d\d.*(?:quota|no space left|disk full))/is,
    'acabou o espaço no host. veja no painel da hospedagem o que ocupa lugar, ou peça mais espaço',
  ],
  [
    /data connection|transfer strategies|^425/,
    'o host deixou entrar, mas não abriu caminho para os arquivos. tente em outra rede, ou fale com a hospedagem',
  ],
  [
    /^5\d\d.*(?:permission denied|not permitted|access is denied)/is,
    'o host não deixa gravar nesta pasta. confira a pasta no destino',
  ],
  [
    /^553/,
    'o host não aceita este arquivo. mude o nome dele no site, ou pergunte à hospedagem por que não aceita',
  ],
  [/^[45]\d\d/, 'o host recusou. tente de novo, ou mostre à hospedagem o que ele disse'],
  [
    /Maximum bytes exceeded/,
    'a lista do que há nesta pasta não acaba. veja no painel da hospedagem se há arquivos demais nela',
  ],
  [
    /only supports MLSD|Can't parse response|control response exceeded|Unexpected FTP response/,
    'o host responde de um jeito que o Mivo não entende. confira o nome dele, ou fale com a hospedagem',
  ],
  [
    /control characters/,
    'há uma quebra de linha no usuário, na senha ou na pasta. no destino, escreva de novo',
  ],
  [
    /Premature close|ended by the other party|(RESET|PIPE).*data socket/,
    'o host parou de receber no meio de um arquivo. veja se ainda há espaço lá',
  ],
  [/ENOTFOUND|EAI_AGAIN|getaddrinfo/, 'não achei este host. confira o nome dele, e a sua internet'],
  [/ECONNREFUSED/, 'este host não atende por FTP. confira o nome dele no painel da hospedagem'],
  [
    /connect (?:EACCES|EPERM)/,
    'algo neste computador não deixa o Mivo chegar ao host. veja no antivírus ou no firewall',
  ],
  [
    /Timeout|ETIMEDOUT|EHOSTUNREACH|EHOSTDOWN|ENETUNREACH|ENETDOWN|EADDRNOTAVAIL/,
    'o host não responde. confira o nome dele, e a sua internet',
  ],
  [
    /SSL routines|secure TLS connection|EPROTO/,
    'a conexão segura com o host falhou. tente de novo, ou fale com a hospedagem',
  ],
  [
    /FIN packet|closed connection|transmission error|ECONNRESET|ECONNABORTED|EPIPE|stream was destroyed/,
    'a conexão com o host caiu. tente de novo',
  ],
  [/certificate is not yet valid/, 'o certificado do host ainda não vale. confira a data deste computador'],
  [
    /self.signed certificate|unable to .*certificate|certificate has expired|certificate's altnames/,
    'o certificado deste servidor não vale. pergunte à hospedagem que host usar com FTPS',
  ],
  [/^ENOSPC/, 'acabou o espaço neste computador. apague o que não usa e tente de novo'],
  [
    /^E[A-Z]+: .*, \w+ '/,
    'não consegui ler ou gravar um arquivo neste computador. construa o site e publique de novo',
  ],
]

/**
 * Certificate names come first, then the first entry of `COMUNS` that matches, then the bare
 * message. Entries overlap, so their order decides: "530 … must use encryption" has to meet the
 * FTPS entry before the one for 530, and failed transfer strategies that mention ECONNREFUSED have
 * to meet theirs before the one for a host that doesn't answer. A new entry for a reply code
 * belongs above the one that takes any 4xx or 5xx.
 */
export function explicar(erro: unknown, senha: string): string {
  // `Object` lets null, undefined or a thrown string be destructured without failing; the text
  // then comes from `erro` itself.
  const { code, cert, errors, message } = Object(erro)
  const outroNome = code === 'ERR_TLS_CERT_ALTNAME_INVALID' && cert && deOutroNome(cert)
  if (outroNome) return outroNome
  // When a host has several addresses and none answers, each has an error of its own.
  const texto = String(errors?.[0]?.message || message || erro)
  // The password goes first, while the text is untouched: once runs of whitespace are made one
  // space, a password with two in a row would no longer be found.
  const limpo = texto
    .replaceAll(senha, MASCARA)
    .replace(/^Client is closed because | \((control|data) socket\)$/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  // Tested on the raw text, as `limpo` lacks parts that patterns need, such as the "(data socket)"
  // that tells a reset in the middle of a file from other resets.
  const [, emPortugues] = COMUNS.find(([qual]) => qual.test(texto)) ?? []
  // The host's words end up in brackets, so their full stop goes: "451 Unexpected." becomes "(451
  // Unexpected)".
  return emPortugues ? `${emPortugues} (${limpo.replace(/\.$/, '')})` : limpo
}
