// DNS servers on this machine, each with its own opinion of the same names. A test that follows `desviar` names their ports
// among the hosts, in the place of public ones.
import { createSocket } from 'node:dgram'
import { once } from 'node:events'

export interface Nome {
  a?: readonly string[]
  cname?: readonly string[]
  ns?: readonly string[]
}

const TIPOS: Readonly<Record<number, keyof Nome>> = { 1: 'a', 2: 'ns', 5: 'cname' }

const rotulos = (nome: string) =>
  Buffer.concat([...nome.split('.'), ''].flatMap(parte => [Buffer.of(parte.length), Buffer.from(parte)]))

const endereco = (ip: string) => Buffer.from(ip.split('.').map(Number))

function responder(pergunta: Buffer, nomes: Readonly<Record<string, Nome | null>>): Buffer | null {
  const partes: string[] = []
  let onde = 12
  for (let tamanho = pergunta[onde]!; tamanho; tamanho = pergunta[onde]!) {
    partes.push(pergunta.toString('latin1', onde + 1, onde + 1 + tamanho))
    onde += 1 + tamanho
  }
  const nome = nomes[partes.join('.').toLowerCase()]
  if (nome === null) return null
  const tipo = pergunta.readUInt16BE(onde + 1)
  const qual = TIPOS[tipo]
  const valores = (qual && nome?.[qual]) ?? []

  const cabeca = Buffer.alloc(12)
  pergunta.copy(cabeca, 0, 0, 2)
  cabeca.writeUInt16BE(nome ? 0x8180 : 0x8183, 2)
  cabeca.writeUInt16BE(1, 4)
  cabeca.writeUInt16BE(valores.length, 6)
  const respostas = valores.map(valor => {
    const dados = qual === 'a' ? endereco(valor) : rotulos(valor)
    // The beginning of each record: it is about the name in the question, and holds for a minute.
    const inicio = Buffer.from('c00c000000010000003c0000', 'hex')
    inicio.writeUInt16BE(tipo, 2)
    inicio.writeUInt16BE(dados.length, 10)
    return Buffer.concat([inicio, dados])
  })
  return Buffer.concat([cabeca, pergunta.subarray(12, onde + 5), ...respostas])
}

/**
 * Starts a server for these names. Of any other name it says that there is none; about one that is null it
 * never answers.
 */
export async function servirNomes(nomes: Readonly<Record<string, Nome | null>>) {
  const servidor = createSocket('udp4')
  servidor.on('message', (pergunta, { port, address }) => {
    const resposta = responder(pergunta, nomes)
    if (resposta) servidor.send(resposta, port, address)
  })
  await once(servidor.bind(0, '127.0.0.1'), 'listening')
  return { porta: servidor.address().port, fechar: () => void servidor.close() }
}
