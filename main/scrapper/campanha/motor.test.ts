// A thousand lives of a campaign: the application dies at any moment, the machine sleeps, its clock is changed, its disk is full,
// numbers are unknown, messages get lost. Whatever happens, the rules hold.
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Lead } from '../../../shared/registros/scrapper'
import { leadDeTeste } from '../../../test/apoio/lead'
import SCRIPT_ENVIAR from '../pagina/enviarMensagem.ts?script'
import type { Conversa } from './conversa'
import { criarMotor } from './motor'
import { type Campanha, diaDe } from './regras'

const HORA = 3_600_000
/**
 * The text itself marks a single message: the page below compares with it to tell such a message
 * from one of the campaign, so the template must never yield the same words.
 */
const AVULSA = 'Só para você.'
const MOLDE = { nome: '', variacoes: [{ id: '1', texto: 'Oi, {{nome}}!', ativa: true }] }

/** The same numbers for the same seed (mulberry32). */
function dado(semente: number): () => number {
  let s = semente
  return () => {
    // "| 0" keeps the state within 32 bits, where plain addition would grow past them.
    s = (s + 0x6d2b79f5) | 0
    let t = Math.imul(s ^ (s >>> 15), 1 | s)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    // ">>> 0" makes the number unsigned, so that the quotient lies from 0 up to, but not
    // including, 1.
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
}

type Numero =
  | 'existe'
  /** The person has written to them before, from elsewhere. */
  | 'conhecido'
  | 'nao-existe'
  | 'nunca-abre'
  /** The page is at work on the conversation for longer than anybody waits. */
  | 'demora'
  | 'sem-botao'
  | 'sai-sem-aparecer'
  | 'nao-sai'
  | 'derruba'
  /** The message arrives, and WhatsApp restricts the account for it. */
  | 'restringe'

/**
 * What the page shows for these numbers however often it is asked; a number that isn't listed here
 * shows "pronto".
 */
const ESTADOS: { readonly [N in Numero]?: Conversa['estado'] } = {
  'nao-existe': 'numero-invalido',
  'nunca-abre': 'fechada',
  demora: 'carregando',
}

/**
 * A message that has really left, noted at the click, whether or not the conversation will ever
 * show it.
 */
interface Saida {
  numero: string
  texto: string
  /** A single message, sent by the person outside of the campaign. */
  avulsa: boolean
  /** When it happened, on a stopwatch that only ever goes on. */
  ms: number
  /** When it happened, by the machine's clock. */
  data: Date
  /** How often the machine's clock had been changed by then. */
  acertos: number
}

/** The people outside, and what stays when the application dies. */
class Mundo {
  readonly sortear: () => number
  readonly numeros = new Map<string, Numero>()
  /**
   * Noted before the opening can fail, so this counts attempts and not conversations that opened.
   */
  readonly visitados: string[] = []
  readonly saidas: Saida[] = []
  /**
   * Every date that the machine's clock has shown when asked; the limit per day in "conferir" is
   * reckoned from their number.
   */
  readonly dias = new Set<string>()
  disco: Campanha | null = null
  conectado = true
  restrita = false
  ms = 0
  gravadoEm = 0
  acertos = 0
  /** What the person does while a conversation opens, and whether they are typing the message of a lead. */
  aoAbrir = (_numero: string): void => {}
  estaCorrigindo = (_id: string): boolean => false
  /**
   * Monday at nine in the morning, local time. A change of the clock moves this and leaves "ms"
   * alone, which is why gaps can still be measured afterwards.
   */
  private inicio = new Date(2027, 0, 4, 9).getTime()

  constructor(
    semente: number,
    public calmo = false,
  ) {
    this.sortear = dado(semente)
  }

  /**
   * In a calm world nothing happens by chance, and no number is drawn for it either.
   */
  acontece = (chance: number): boolean => !this.calmo && this.sortear() < chance

  data = (): Date => {
    const data = new Date(this.inicio + this.ms)
    this.dias.add(diaDe(data))
    return data
  }

  passar(ms: number): void {
    this.ms += ms
    if (this.acontece(0.003)) this.ms += this.sortear() * 14 * HORA // the machine slept
    if (this.acontece(0.001)) {
      this.acertos += 1
      // The clock jumps by up to 30 hours either way: a draw of 0.75 puts it 15 hours ahead, one
      // of 0.25 puts it 15 hours back.
      this.inicio += Math.round((this.sortear() - 0.5) * 60 * HORA)
    }
  }
}

/** One life of the application: whoever waits for something when it dies waits for ever. */
function viver(mundo: Mundo, leads: readonly Lead[]) {
  let vivo = true
  let fim = () => {}
  async function respirar(perigo = 0.0005): Promise<void> {
    if (mundo.acontece(perigo)) {
      vivo = false
      // Whoever waits in "campanha" is let go, as the campaign itself will report no end any more.
      fim()
    }
    // A promise that never settles, rather than an error: an error would run the "catch" and
    // "finally" blocks of the code under test, which a dead process doesn't.
    if (!vivo) await new Promise(() => {})
  }

  let aberta = { numero: '', texto: '' }
  const ver = (): Conversa => {
    const { numero, texto } = aberta
    const quem = mundo.numeros.get(numero)!
    if (quem === 'derruba') mundo.conectado = false
    const estado = mundo.restrita ? 'restrita' : !mundo.conectado ? 'sem-sessao' : (ESTADOS[quem] ?? 'pronto')
    // Only these two show what was sent to them. With "sai-sem-aparecer" the message has left, but
    // the page never proves it.
    const vistas = ['existe', 'restringe'].includes(quem)
      ? mundo.saidas.filter(saida => saida.numero === numero)
      : []
    // A single message is compared with single ones, and any other text with those of the
    // campaign, so one kind isn't taken for proof of the other.
    const iguais = vistas.filter(({ avulsa }) => avulsa === (texto === AVULSA)).length
    return {
      ...{ estado, detalhe: '', conectado: mundo.conectado, iguais, enviadas: iguais },
      escritas: vistas.length + Number(quem === 'conhecido'),
      ...{ naCaixa: false, temBotao: quem !== 'sem-botao', temRascunho: false },
    }
  }
  async function clicar(): Promise<boolean> {
    if (mundo.acontece(0.01)) return false // the person has just gone to another conversation
    const { numero, texto } = aberta
    // The message leaves right after it was written down. In this test, others that wait may have made time
    // pass since.
    const { gravadoEm: ms, acertos } = mundo
    const quem = mundo.numeros.get(numero)
    // With "nao-sai" the click is reported as done all the same, and nothing leaves.
    if (quem !== 'nao-sai')
      mundo.saidas.push({ numero, texto, avulsa: texto === AVULSA, ms, data: mundo.data(), acertos })
    if (quem === 'restringe') mundo.restrita = true
    // The worst moment to die, hence forty times the usual danger: the message is out, and the
    // engine hasn't learned of it yet.
    await respirar(0.02)
    return true
  }
  const pagina = {
    conectado: async () => mundo.conectado,
    emUso: () => mundo.acontece(0.02),
    irParaInicio: respirar,
    async irParaConversa(numero: string, texto: string) {
      await respirar()
      mundo.visitados.push(numero)
      mundo.passar(3_000)
      // The conversation opened before stays in "aberta", as the new one is set only after this.
      if (mundo.acontece(0.02)) throw new Error('sem rede')
      aberta = { numero, texto }
      mundo.aoAbrir(numero)
    },
    async sondar(script: string) {
      await respirar()
      // The page doesn't answer. If it was asked to send, the click hasn't happened, but the
      // sender can't know that: only "false" tells it that nothing left.
      if (mundo.acontece(0.01)) return undefined
      // The sender puts a line with the message before each script, so only the end can be
      // compared.
      return script.endsWith(SCRIPT_ENVIAR) ? clicar() : ver()
    },
  }

  const motor = criarMotor({
    guardada: {
      async mudar(muda) {
        await respirar()
        const novo = muda(mundo.disco)
        // The same object back means that there is nothing to write: no time passes, and the disk
        // can't fail.
        if (novo === mundo.disco) return novo
        if (mundo.acontece(0.005)) throw new Error('disco cheio')
        mundo.passar(20)
        mundo.disco = novo
        mundo.gravadoEm = mundo.ms
        // Death can come on either side of the writing: before it the old content stays, and here
        // the new one is on the disk without the engine having heard of it.
        await respirar()
        return novo
      },
    },
    whatsapp: () => pagina,
    acharLeads: async ids => leads.filter(({ id }) => ids.includes(id) && !mundo.acontece(0.005)),
    estaCorrigindo: id => mundo.estaCorrigindo(id),
    avisar: ({ situacao }) => void (situacao !== 'rodando' && fim()),
    aoParar: () => {},
    ligado: () => true,
    relogio: {
      ms: () => mundo.ms,
      data: mundo.data,
      async esperar(ms, sinal) {
        await respirar()
        // A wait that was called off takes no time.
        if (!sinal?.aborted) mundo.passar(ms)
        if (mundo.acontece(0.002)) void motor.parar()
        // Neither this nor the stop above is awaited, so they run into the campaign while it is in
        // the middle of something.
        if (mundo.acontece(0.01)) void escreverAUm()
      },
    },
    sortear: mundo.sortear,
  })

  /** The lead that the campaign is about to write to. */
  async function escreverAUm(): Promise<void> {
    const jaTem = new Set(mundo.saidas.map(({ numero }) => numero))
    const lead = leads.find(({ telefone }) => !jaTem.has(`55${telefone}`))
    if (!lead) return
    // Twice at once, like a double click: at most one of the two may get through, or "conferir"
    // finds a number with two messages.
    await Promise.all([1, 2].map(() => motor.enviarUm({ ...lead, abordagem: AVULSA })))
  }

  /** The person looks somebody up whom no message has reached, and puts them back. */
  async function devolverUm(): Promise<void> {
    const lead = leads[Math.floor(mundo.sortear() * leads.length)]!
    // Whoever has a message already isn't put back, since "conferir" allows no number a second
    // one.
    if (!mundo.saidas.some(({ numero }) => numero === `55${lead.telefone}`)) await motor.devolver(lead)
  }
  const ateOFim = () =>
    new Promise<void>(resolver => {
      // There is room for one waiter only: a later call takes the place of the earlier one.
      fim = resolver
    })

  return {
    motor,
    /** Runs until the campaign has ended, or the application. */
    async campanha(): Promise<void> {
      mundo.conectado = true
      // If the application dies while somebody is put back, "devolverUm" never returns, and only
      // the race gets out of here.
      await Promise.race([ateOFim(), devolverUm()])
      if (!vivo) return
      // Set up before the start, so that an end that comes while "iniciar" is still running isn't
      // missed.
      const acabou = ateOFim()
      const ids = leads.map(({ id }) => id)
      const comecou = await Promise.race([motor.iniciar(ids, MOLDE), acabou])
      // Nothing is there if the end came first, and "ok" is false if the start was refused; in
      // both cases there is no end to wait for.
      if (comecou?.ok) await acabou
    },
    vivo: () => vivo,
    matar: () => {
      vivo = false
    },
  }
}

const leadsDe = (mundo: Mundo, quem: readonly Numero[]) =>
  quem.map((como, i) => {
    // The map has the number with the country's code, the lead has it without: the first is
    // "5513980000000" here and "13980000000" there.
    mundo.numeros.set(`55139${80_000_000 + i}`, como)
    return leadDeTeste(`lead ${i}`, { telefone: `139${80_000_000 + i}` })
  })

/**
 * Thirteen of the 21 are ordinary numbers. "derruba" and "restringe" are left to the table of
 * cases further down.
 */
const SORTES: readonly Numero[] = [
  ...Array<Numero>(13).fill('existe'),
  'conhecido',
  'nao-existe',
  'nao-existe',
  'nunca-abre',
  'demora',
  'sem-botao',
  'sai-sem-aparecer',
  'nao-sai',
]

test('a thousand lives', { timeout: 120_000 }, async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  onTestFinished(() => void vi.restoreAllMocks())
  for (let semente = 0; semente < 1_000; semente++) {
    const mundo = new Mundo(semente)
    // Drawn from the world's own sequence, so the seed in a failed message is enough to repeat all
    // of its lives.
    const sortes = Array.from({ length: 60 }, () => SORTES[Math.floor(mundo.sortear() * SORTES.length)]!)
    const leads = leadsDe(mundo, sortes)
    for (let vidas = 0; vidas < 12; vidas++) {
      // The last three of the twelve lives are calm, so that campaigns may also run to their end
      // on whatever the earlier ones left on the disk.
      mundo.calmo = vidas > 8
      const vida = viver(mundo, leads)
      while (vida.vivo() && mundo.sortear() < 0.7) await vida.campanha()
      vida.matar()
    }
    conferir(mundo, `semente ${semente}`)
  }
})

function conferir({ saidas, dias, disco, numeros: pessoas }: Mundo, onde: string): void {
  const numeros = saidas.map(({ numero }) => numero)
  // Single messages count too: one from the campaign and one by hand to the same number would fail
  // here.
  expect(new Set(numeros).size, `${onde}: nobody gets two`).toBe(numeros.length)
  const daCampanha = saidas.filter(({ avulsa }) => !avulsa)
  for (const { numero, data, ms, acertos } of daCampanha) {
    expect(pessoas.get(numero), `${onde}: no first message to whom one knows`).not.toBe('conhecido')
    expect(data.getHours(), `${onde}: by day`).toBeGreaterThanOrEqual(9)
    expect(data.getHours(), `${onde}: by day`).toBeLessThan(19)
    const antes = saidas.findLast(saida => saida.ms < ms)
    // The gap is only checked if the clock wasn't changed between the two. The message before may
    // be a single one, too.
    if (antes?.acertos === acertos)
      expect(ms - antes.ms, `${onde}: one by one`).toBeGreaterThanOrEqual(45_000)
  }
  for (const dia of dias) {
    const doDia = daCampanha.filter(({ data }) => diaDe(data) === dia).length
    // The bound grows with the dates seen: if the clock has shown three, up to 60 messages may
    // fall on one of them.
    expect(doDia, `${onde}: no more than an account bears`).toBeLessThanOrEqual(20 * dias.size)
  }
  for (const { numero, estado } of disco?.alvos ?? []) {
    if (estado === 'enviado') expect(numeros, `${onde}: what counts as sent was sent`).toContain(numero)
    // Checked against what really left, not against what the page showed. A target in any other
    // state is left out, as the engine makes neither claim about it.
    if (estado === 'espera' || estado === 'falhou')
      expect(numeros, `${onde}: what counts as not sent wasn't`).not.toContain(numero)
  }
}

const X = 'nao-existe'
const F = 'nunca-abre'
// Each case has its name, the numbers in order, how many conversations get opened, and why the
// campaign stops. An empty reason means that it went through to the end.
test.each<[string, Numero[], number, string]>([
  ['all is well', ['existe', 'existe'], 2, ''],
  ['unknown numbers are few', [X, X, 'existe', X, X], 5, ''],
  [
    'three unknown numbers in a row',
    ['existe', X, X, X, 'existe'],
    4,
    '3 números seguidos sem WhatsApp — podem ser telefones fixos. marque "celular" em "precisa ter" e comece outra',
  ],
  ['one fails now and then', [F, 'existe', 'nao-sai', 'existe', F], 5, ''],
  [
    'two fail in a row',
    ['existe', 'sai-sem-aparecer', 'sem-botao', 'existe'],
    3,
    '2 envios seguidos falharam — a tela do WhatsApp provavelmente mudou',
  ],
  [
    'WhatsApp is slow',
    ['demora', 'existe', 'demora', 'demora', 'existe'],
    4,
    'o WhatsApp está lento, e 2 envios seguidos não terminaram. confira a sua internet e continue depois',
  ],
  [
    'WhatsApp restricts the account',
    ['existe', 'restringe', 'existe'],
    2,
    'o WhatsApp restringiu a sua conta. leia o aviso dele na aba WhatsApp e espere passar: quem insiste pode perder o número',
  ],
  [
    'the login is lost',
    ['existe', 'derruba', 'existe'],
    2,
    'a sessão do WhatsApp caiu — reconecte e comece de novo',
  ],
])('how far a campaign goes when %s', async (_, quem, ate, motivo) => {
  // Calm, so that the number of conversations opened depends on nothing but the list.
  const mundo = new Mundo(1, true)
  const { motor, campanha } = viver(mundo, leadsDe(mundo, quem))
  await campanha()
  expect(mundo.visitados).toHaveLength(ate)
  expect(await motor.estado()).toMatchObject({ motivo, situacao: motivo ? 'parada' : 'terminada' })
})

test('what leaves is the last that the person has written, and nothing half typed', async () => {
  const mundo = new Mundo(1, true)
  const leads = leadsDe(mundo, ['existe', 'existe', 'existe', 'existe'])
  const [, bia, caio, duda] = leads as [Lead, Lead, Lead, Lead]
  for (const lead of leads) lead.abordagem = 'Oi!'
  const digitados = ['Oi, B', 'Oi, Bia!']
  // The first two times that Bia is asked about she is still being typed, and her text changes
  // each time. Only the third answer lets "Oi, Bia!" go.
  mundo.estaCorrigindo = id => {
    if (id !== bia.id || !digitados.length) return false
    bia.abordagem = digitados.shift()!
    return true
  }
  mundo.aoAbrir = numero => {
    // Both happen while the conversation is opening: Caio loses his own text and gets the template
    // instead, and Duda, the last in the list, is gone from it and counts as failed.
    if (numero === `55${caio.telefone}`) caio.abordagem = ''
    if (numero === `55${duda.telefone}`) leads.pop()
  }
  const { motor, campanha } = viver(mundo, leads)
  await campanha()
  expect(mundo.saidas.map(({ texto }) => texto)).toEqual(['Oi!', 'Oi, Bia!', `Oi, ${caio.nome}!`])
  expect(await motor.estado()).toMatchObject({ enviados: 3, falharam: 1, total: 4 })
})

test('whoever the campaign has written to can be written something else, once', async () => {
  const mundo = new Mundo(1, true)
  const [lead] = leadsDe(mundo, ['existe'])
  const { motor, campanha } = viver(mundo, [lead!])
  await campanha()
  const outra = { ...lead!, abordagem: AVULSA }
  expect(await motor.enviarUm(outra)).toEqual({ ok: true })
  // The same text again is refused, though a different one was let through after the campaign's.
  expect(await motor.enviarUm(outra)).toMatchObject({ ok: false })
  expect(mundo.saidas.map(({ avulsa }) => avulsa)).toEqual([false, true])
})
