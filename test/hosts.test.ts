// Stand-ins for outside hosts, for the application as a whole.
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { abrir } from './apoio/aplicacao'
import { pastaDoTeste } from './apoio/pasta'
import { servirHosts } from './dubles/hosts'

/**
 * One host for each outcome: the first is answered under a valid certificate, the second has a
 * certificate of its own, and the third is missing from the one it is served with.
 */
const NOMES = ['painel', 'intruso', 'outro']

/** Asks each host from inside the main process. */
const PERGUNTA = `
  for (const nome of ${JSON.stringify(NOMES)})
    fetch('https://' + nome + '.example').then(
      async resposta => console.error(nome + ': ' + (await resposta.text())),
      erro => console.error(nome + ': ' + erro.cause.code),
    )
  export const [updater, chave] = [{}, '']`

test('the main process and a view reach a host’s stand-in, and refuse who has no certificate for it', async () => {
  const pasta = await pastaDoTeste()
  // A separate server with a separate certificate. The application is given just the file of the
  // other one, so this certificate stays unknown to it.
  const intruso = await servirHosts({
    'intruso.example': (_pedido, resposta) => void resposta.end('intruso'),
  })
  // Null keeps the third name out of the certificate but still maps it to this server's port,
  // which gives the mismatch of names. The second name is mapped to the other server's port.
  const hosts = await servirHosts(
    {
      'painel.example': (_pedido, resposta) =>
        void resposta.setHeader('content-type', 'text/html').end('bem-vinda'),
      'outro.example': null,
    },
    { hosts: { 'intruso.example': intruso.porta } },
  )
  // Loaded in place of the updater: its requests start on import, and it writes the answers to the
  // error output that app.erros reads.
  await writeFile(join(pasta, 'pergunta.mjs'), PERGUNTA)
  await mkdir(join(pasta, 'dados/skills'), { recursive: true })
  // The names serve as ids too, and are what is passed when a view is opened below.
  const ferramentas = NOMES.map(nome => ({ id: nome, nome, url: `https://${nome}.example/` }))
  await writeFile(join(pasta, 'dados/skills/mcp-baixados.json'), JSON.stringify(ferramentas))
  const env = { MIVO_HOSTS: hosts.arquivo, MIVO_ATUALIZADOR: join(pasta, 'pergunta.mjs') }
  const app = await abrir({ pasta, env })
  try {
    await expect.poll(app.erros).toContain('painel: bem-vinda')
    await expect.poll(app.erros).toContain('intruso: DEPTH_ZERO_SELF_SIGNED_CERT')
    await expect.poll(app.erros).toContain('outro: ERR_TLS_CERT_ALTNAME_INVALID')

    const abre = (nome: string) =>
      app.pagina.evaluate(
        async nome => (await window.mivo.ferramentas.abrir(nome, { x: 0, y: 0, width: 400, height: 300 })).ok,
        nome,
      )
    expect([await abre('intruso'), await abre('outro'), await abre('painel')]).toEqual([false, false, true])
    const textos = (await app.vistas()).map(vista => vista.textContent('body'))
    expect(await Promise.all(textos)).toContain('bem-vinda')
  } finally {
    // The application goes first, while its hosts still answer.
    await app.fechar()
    await Promise.all([hosts.fechar(), intruso.fechar()])
  }
})

// The third case names the file of hosts itself as the certificate: it can be read, but holds
// JSON. The fourth gives a name where the address of a DNS server belongs.
test.each([
  ['that is missing', undefined, 'ENOENT'],
  ['in which a word is wrong', '{"host": {"api.github.com": 8443}}', 'devia ser como {"hosts"'],
  ['whose certificate is none', '{"hosts": {"api.github.com": 8443}, "certificado": "hosts.json"}', 'PEM'],
  ['whose DNS server is none', '{"hosts": {}, "dns": ["dns.google"]}', 'dns.google'],
])('a file of hosts %s ends the start with the reason', async (_qual, texto, motivo) => {
  const pasta = await pastaDoTeste()
  const MIVO_HOSTS = join(pasta, 'hosts.json')
  // Without a text nothing is written, so the path leads nowhere and the start ends with ENOENT.
  if (texto) await writeFile(MIVO_HOSTS, texto)
  await expect(abrir({ pasta, env: { MIVO_HOSTS } })).rejects.toThrow(motivo)
})
