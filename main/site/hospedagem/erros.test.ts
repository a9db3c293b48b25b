/*
 * Checks the words a person gets when a connection or a transfer fails. Each row pairs an error,
 * built by the helper in the shape of Node's certificate errors or made with a host's reply as its
 * message, with a pattern for the resulting text. Several replies would suit more than one entry
 * of the table in `erros.ts`, so the rows also hold its order in place.
 */
import { expect, test } from 'vitest'
import { explicar } from './erros'

/**
 * With neither argument the certificate names nobody, and the answer has to come from the general
 * certificate entry instead.
 */
const deOutroNome = (subjectaltname?: string, CN?: string) =>
  Object.assign(new Error("certificate's altnames"), {
    code: 'ERR_TLS_CERT_ALTNAME_INVALID',
    cert: { subjectaltname, subject: { CN } },
  })

test.each([
  [deOutroNome('DNS:br12.hospeda.example, DNS:www.br12.hospeda.example'), /use "br12.hospeda.example" como/],
  [deOutroNome('DNS:*.hospeda.example, DNS:hospeda.example'), /terminam em "\.hospeda.example"/],
  [deOutroNome(undefined, 'br12.hospeda.example'), /use "br12.hospeda.example" como/],
  [deOutroNome(), /^o certificado deste servidor não vale.* \(certificate's altnames\)$/],
  [
    new AggregateError([new Error('connect ECONNREFUSED')]),
    /^este host não atende.* \(connect ECONNREFUSED\)$/,
  ],
  [
    new Error("None of the available transfer strategies work: 'connect ECONNREFUSED'"),
    /^o host deixou entrar/,
  ],
  [new Error('Client is closed because Timeout (control socket)'), /^o host não responde.* \(Timeout\)$/],
  [new Error('530-"segredo"?\n530 não'), /^o host não deixou entrar.* \(530-"\[redigido\]"\? 530 não\)$/],
  [new Error('530 Non-anonymous sessions must use encryption.'), /ligue FTPS \(530/],
  [new Error('421-Sorry, cleartext sessions are not accepted.\n421 Use TLS.'), /ligue FTPS \(421/],
  [new Error('530 Sorry, the maximum number of clients are already connected.'), /espere alguns minutos/],
  [new Error('421 Too many connections (8) from this IP'), /espere alguns minutos/],
  [new Error('550 index.html: Disc quota exceeded'), /^acabou o espaço no host/],
  [new Error('553 Prohibited file name: .htaccess'), /^o host não aceita este arquivo/],
  [new Error('451 Unexpected.'), /^o host recusou.* \(451 Unexpected\)$/],
  [new Error('Invalid command: Contains control characters. (PASS ###)'), /quebra de linha/],
  [new Error("ENOENT: no such file or directory, open '/a'"), /neste computador/],
])('%s tells the person what to do', (erro, motivo) => {
  // All rows share this password, but it occurs in one reply, where the mask must stand between
  // the quotes.
  expect(explicar(erro, 'segredo')).toMatch(motivo)
})
