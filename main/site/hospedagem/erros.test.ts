import { expect, test } from 'vitest'
import { explicar } from './erros'

const deOutroNome = (subjectaltname?: string, CN?: string) =>
  Object.assign(new Error('altnames'), {
    code: 'ERR_TLS_CERT_ALTNAME_INVALID',
    cert: { subjectaltname, subject: { CN } },
  })

test.each([
  [deOutroNome('DNS:br12.hospeda.example, DNS:www.br12.hospeda.example'), /use "br12.hospeda.example" como/],
  [deOutroNome('DNS:*.hospeda.example, DNS:hospeda.example'), /terminam em "\.hospeda.example"/],
  [deOutroNome(undefined, 'br12.hospeda.example'), /use "br12.hospeda.example" como/],
  [deOutroNome(), /^altnames$/],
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
])('%s tells the person what to do', (erro, motivo) => {
  expect(explicar(erro, 'segredo')).toMatch(motivo)
})
