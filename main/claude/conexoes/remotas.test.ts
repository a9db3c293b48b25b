/*
 * Three stub hosts, each with one fixed status and content type, are asked for entry without a
 * key, then with an old one, and last for a page. The verdicts come from status and type alone,
 * never from the error in the body.
 */
import type { RequestListener } from 'node:http'
import { expect, onTestFinished, test } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import { servirHosts } from '../../../test/dubles/hosts'
import { conferirEntrada, temPagina } from './remotas'

const responde =
  (status: number, tipo: string): RequestListener =>
  (_, resposta) =>
    resposta.writeHead(status, { 'content-type': tipo }).end('{"error":{"code":-32000}}')

test('an address tells whether it lets the person in, and whether they would see anything there', async () => {
  const hosts = await servirHosts({
    'fechada.example': responde(401, 'application/json'),
    'aberta.example': responde(405, 'application/json'),
    'pagina.example': responde(200, 'text/html; charset=utf-8'),
  })
  onTestFinished(hosts.fechar)
  await desviar(hosts.arquivo)
  const ver = async (nome: string) => {
    const url = `https://${nome}.example/mcp`
    // Without headers a 401 leads to the advice to sign in by browser; with an Authorization it
    // blames the key.
    const entrar = (headers = {}) => conferirEntrada({ type: 'http', url, headers })
    return [await entrar(), await entrar({ Authorization: 'Bearer velho' }), await temPagina(url)]
  }
  const entrou = { ok: true }
  // 405 isn't 401, so it lets in, yet it isn't below 400, so there is no page.
  expect(await ver('aberta')).toEqual([entrou, entrou, false])
  expect(await ver('pagina')).toEqual([entrou, entrou, true])
  expect(await ver('fechada')).toEqual([
    { ok: false, motivo: expect.stringContaining('entre pelo navegador') },
    { ok: false, motivo: expect.stringContaining('não aceitou a chave') },
    false,
  ])
})
