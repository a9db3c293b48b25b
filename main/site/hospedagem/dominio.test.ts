/*
 * Runs `checarDominio` against servers on this machine: a name server for each of the three that
 * are asked, an HTTPS double, and two bare TCP servers for hosts that hang or hang up. `CASOS`
 * feeds both the set-up, which turns each column of `ditos` into one name server's data, and the
 * table of verdicts. The servers are shared by the whole file and started once. The last test
 * closes the first name server for good, so anything that needs it has to come before.
 */
import { once } from 'node:events'
import { type AddressInfo, createServer, type Server } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import { type Nome, servirNomes } from '../../../test/dubles/dns'
import { type Hosts, servirHosts } from '../../../test/dubles/hosts'
import { DNS_PUBLICOS } from '../../base/rede/enderecos'
import { checarDominio } from './dominio'

const NOVO: Nome = { a: ['203.0.113.7'], ns: ['ns1.hospeda.example'] }
const VELHO: Nome = { a: ['198.51.100.9'] }
/**
 * Differs in case and final dot from the target `LOJA.hospeda.example.`; both become
 * `loja.hospeda.example` before they are compared.
 */
const OUTRO_NOME: Nome = { a: ['203.0.113.7'], cname: ['Loja.Hospeda.example'] }
/**
 * The name exists but has no A record: the server still counts as knowing it, unlike one for which
 * the entry is undefined.
 */
const SEM_ENDERECO: Nome = {}

const SEM_CERTIFICADO =
  'aponta certo, mas o certificado ainda não vale para este nome. normalmente sai em minutos.'
const NAO_APONTA = 'o domínio existe, mas não tem registro A nem CNAME. é aqui que você cria o apontamento.'
const PROPAGANDO =
  'parte dos resolvedores já vê o valor novo e parte ainda vê o antigo. está propagando — não mexa em mais nada.'

/** What this machine's DNS server, Cloudflare's and Google's say; undefined for "no such name". */
type Ditos = [Nome?, Nome?, Nome?]

/**
 * The texts are compared whole, so a change to `VEREDITOS` has to be repeated here. In
 * `discorda.example` the blank target is trimmed to nothing and the servers give two different
 * values, hence the second `sem-alvo`. In `pronta.example` the third server doesn't know the name
 * and is left out, so two of two have the new address. The `$&` of `velha.example` would turn into
 * `<alvo>` if the target were put in as a plain replacement string.
 */
const CASOS: [dominio: string, ditos: Ditos, alvo: string, veredito: string, resumo: string][] = [
  [
    'nunca.example',
    [],
    '203.0.113.7',
    'dominio-nao-existe',
    'esse domínio não existe no DNS. confira se digitou certo e se ele já foi registrado.',
  ],
  ['vazia.example', [SEM_ENDERECO, undefined, SEM_ENDERECO], '203.0.113.7', 'sem-registro', NAO_APONTA],
  [
    'aponta.example',
    [NOVO, NOVO, NOVO],
    '',
    'sem-alvo',
    'já aponta para algum lugar. diga para onde deveria apontar e eu confiro.',
  ],
  [
    'discorda.example',
    [NOVO, VELHO, NOVO],
    ' ',
    'sem-alvo',
    'os resolvedores ainda discordam — está propagando.',
  ],
  [
    'pronta.example',
    [NOVO, NOVO, undefined],
    ' 203.0.113.7 ',
    'aponta-certo',
    'aponta certo e já responde em HTTPS com certificado válido. está no ar.',
  ],
  [
    'espera.example',
    [OUTRO_NOME, OUTRO_NOME, OUTRO_NOME],
    'LOJA.hospeda.example.',
    'aponta-certo',
    SEM_CERTIFICADO,
  ],
  [
    'fechada.example',
    [NOVO, NOVO, NOVO],
    '203.0.113.7',
    'aponta-certo',
    'aponta certo, mas o servidor ainda não responde nesse nome.',
  ],
  ['muda.example', [VELHO, NOVO, NOVO], '203.0.113.7', 'propagando', PROPAGANDO],
  [
    'velha.example',
    [VELHO, VELHO, VELHO],
    'https://$&.example',
    'aponta-errado',
    'aponta para outro lugar. troque o registro para https://$&.example.',
  ],
]

let hosts: Hosts
/** In the order of `Ditos`. */
const servidoresDeNomes: Awaited<ReturnType<typeof servirNomes>>[] = []
/** A host that begins to answer, and goes on like that for hours. */
const lento = createServer(conexao => {
  conexao.write(Buffer.from('1603033fff', 'hex'))
  // A byte each second keeps the connection from ever being silent for the 8 seconds of
  // `SILENCIO_MS`, so nothing but the deadline of the whole check ends it.
  const relogio = setInterval(() => conexao.write('\0'), 1_000)
  conexao.on('error', () => {}).once('close', () => clearInterval(relogio))
})
const fechado = createServer(conexao => conexao.destroy())

/**
 * Port 0 lets the system choose a free one, which is known only once the server listens.
 */
async function ouvir(servidor: Server): Promise<number> {
  await once(servidor.listen(0, '127.0.0.1'), 'listening')
  return (servidor.address() as AddressInfo).port
}

beforeAll(async () => {
  for (const qual of [0, 1, 2]) {
    // A name with an undefined entry is left out, so that this server doesn't know it.
    const nomes = CASOS.flatMap(([dominio, ditos]) => (ditos[qual] ? [[dominio, ditos[qual]]] : []))
    servidoresDeNomes.push(await servirNomes({ ...Object.fromEntries(nomes), 'lenta.example': null }))
  }
  const [sistema, cloudflare, google] = servidoresDeNomes.map(({ porta }) => porta)
  const comOutroCertificado = Object.fromEntries(CASOS.map(([dominio]) => [dominio, null]))
  // `pronta.example` comes after the spread and replaces its null there, which makes it the one
  // name with a valid certificate.
  hosts = await servirHosts(
    { ...comOutroCertificado, 'pronta.example': (_pedido, resposta) => void resposta.end() },
    {
      dns: [`127.0.0.1:${sistema}`],
      hosts: {
        [DNS_PUBLICOS.cloudflare]: cloudflare!,
        [DNS_PUBLICOS.google]: google!,
        'fechada.example': await ouvir(fechado),
        'lenta.example': await ouvir(lento),
      },
    },
  )
  await desviar(hosts.arquivo)
})
afterAll(async () => {
  for (const { fechar } of [...servidoresDeNomes, hosts]) await fechar()
  for (const servidor of [lento, fechado]) servidor.close()
})

test.each(CASOS)('%s', async (dominio, _, alvo, veredito, resumo) => {
  expect(await checarDominio(dominio, alvo)).toMatchObject({ dominio, veredito, resumo })
})

test('the answer tells what each server has said', async () => {
  expect(await checarDominio(' HTTPS://www.Pronta.example/contato ', '')).toEqual({
    dominio: 'pronta.example',
    veredito: 'sem-alvo',
    resumo: 'já aponta para algum lugar. diga para onde deveria apontar e eu confiro.',
    registros: [
      { resolvedor: 'sistema', a: ['203.0.113.7'], cname: [] },
      { resolvedor: 'Cloudflare', a: ['203.0.113.7'], cname: [] },
      { resolvedor: 'Google', a: [], cname: [], erro: 'nao-existe' },
    ],
    ns: ['ns1.hospeda.example'],
    https: {
      responde: true,
      certificadoValido: true,
      status: 200,
      certificadoPara: 'Mivo pronta.example',
      expiraEm: 'Dec 31 23:59:59 2049 GMT',
    },
  })
})

// The last one has 126 × 2 + 2 = 254 characters, one too many, though each of its labels is valid.
test.each([
  'localhost',
  'padaria.example:8080',
  '-padaria.example',
  'padaria.c0m',
  'pão.example',
  `${'a.'.repeat(126)}br`,
])('%s is no domain', async texto => expect(await checarDominio(texto, '')).toBeNull())

test('a check ends also when nobody comes to an end with an answer', async () => {
  const prazo = new AbortController()
  // Takes the place of the 15 seconds, so that the test itself decides when time is up. It has to
  // stand before the check begins.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(prazo.signal)
  const checagem = checarDominio('lenta.example', '203.0.113.7')
  // Makes sure that the HTTPS request is under way when the deadline strikes.
  await once(lento, 'connection')
  prazo.abort()
  expect(await checagem).toMatchObject({
    veredito: 'sem-registro',
    resumo: 'nenhum servidor de DNS respondeu. confira a internet desta máquina e tente de novo.',
    registros: Array(3).fill({ erro: 'sem-resposta' }),
    https: { responde: false, erro: 'não respondeu' },
  })
})

test('on a machine without a DNS server the public ones are enough', async () => {
  // Taken out of the list as well, so that `afterAll` doesn't close it a second time.
  servidoresDeNomes.shift()?.fechar()
  const { registros, veredito } = (await checarDominio('nunca.example', ''))!
  expect(registros.map(({ erro }) => erro)).toEqual(['sem-resposta', 'nao-existe', 'nao-existe'])
  expect(veredito).toBe('dominio-nao-existe')
})
