// Campaigns through the messenger's page as it behaves, in a real Chromium, on a clock that runs ahead.
import { writeFile } from 'node:fs/promises'
import { setTimeout as pausa } from 'node:timers/promises'
import { BrowserWindow } from 'electron'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { apagar, pastaNova } from '../../../test/apoio/aplicacao'
import { fecharCamada, subirCamada } from '../../../test/apoio/camada'
import { desviar } from '../../../test/apoio/desviar'
import { leadDeTeste } from '../../../test/apoio/lead'
import { type Restricao, servirWhatsapp, type WhatsappDeTeste } from '../../../test/dubles/whatsapp'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { installGlobalWebContentsGuards } from '../../base/security/windows/windows'
import { guardada } from './arquivo'
import { enviarPara, lerConversa } from './envio'
import { criarMotor } from './motor'
import type { Relogio } from './relogio'
import { criarWhatsapp, type Whatsapp } from './whatsapp'

const LUGAR = { x: 0, y: 0, width: 1000, height: 600 }

/** Time passes only while somebody waits, and then fast; a page gets some of it, however slow the machine is. */
function relogioRapido(inicio: Date): Relogio {
  // The sum of all waits asked for, not real time; `ms` and `data` both read it, so they can't
  // disagree.
  let passou = 0
  return {
    ms: () => passou,
    data: () => new Date(inicio.getTime() + passou),
    async esperar(ms, signal) {
      // Counted in full before the pause, even if the signal then cuts it short. A wait of 300 ms
      // takes 20 real ones, which gives the page a chance to work; one of an hour takes a single
      // turn of the timer.
      passou += ms
      await pausa(ms < 1_000 ? ms / 15 : 0, undefined, { signal }).catch(() => {})
    },
  }
}

let pasta: string
let whatsapp: WhatsappDeTeste
let janela: BrowserWindow
let pagina: Whatsapp
/**
 * A few minutes before nine on 4 January. All tests here share this clock and it never goes back,
 * so each starts at the time that the one before it has left.
 */
const relogio = relogioRapido(new Date(2027, 0, 4, 8, 58))

beforeAll(async () => {
  pasta = await pastaNova()
  usarPastaDeDados(pasta)
  whatsapp = await servirWhatsapp()
  await desviar(whatsapp.arquivo)
  await subirCamada(pasta)
  installGlobalWebContentsGuards()
  janela = new BrowserWindow({ width: 1200, height: 800 })
  pagina = criarWhatsapp(janela)
  // Set before the first `beforeEach`, so these short delays are part of what is put back after
  // each test.
  whatsapp.demoras = { pagina: 0, entrada: 5, conversa: 5, anteriores: 5, envio: 5 }
})
beforeEach(() => {
  // Emptied in place, since tests hold on to this very array.
  whatsapp.enviadas.length = 0
  // A shallow copy: a test has to replace a value such as `demoras` whole, because a change inside
  // it would outlast the test. The function returned below runs as the cleanup.
  const deAntes = { ...whatsapp }
  return () => void Object.assign(whatsapp, deAntes)
})
afterAll(async () => {
  await fecharCamada()
  await whatsapp.fechar()
  await apagar(pasta)
})

test('the account is connected once, with the phone', async () => {
  // Without a loaded page the answer is undefined, which differs from the false of a page that
  // asks for the phone.
  expect(await pagina.conectado()).toBeUndefined()
  await pagina.mostrar(LUGAR)
  await expect.poll(() => pagina.conectado()).toBe(false)
  await whatsapp.escanear()
  await expect.poll(() => pagina.conectado()).toBe(true)
  // The tests below send through the page while it is put aside, and rely on the account connected
  // here.
  pagina.esconder()
})

/**
 * The `&`, the blank line and the emoji have to survive the address that opens a conversation.
 * Left unencoded, the `&` would end the text after `*Sol `.
 */
const TEXTO = 'Oi, Ana! 😀\n\n*Sol & Mar* abre aos domingos?'
let numeros = 5513900000000
/**
 * A new number for each case, so that no conversation already holds the text. The first is
 * 5513900000001; the one before it is used by name further down.
 */
const novoNumero = () => String(++numeros)

// The last column says whether the message left, apart from what the sender reports: one that is
// never seen counts as a failure although it went out.
test.each<[string, Partial<WhatsappDeTeste>, object, boolean]>([
  ['a conversation that opens', {}, { tipo: 'enviado' }, true],
  ['a number that nobody has there', { temWhatsapp: () => false }, { tipo: 'sem-whatsapp' }, false],
  ['a page that stays away', { foraDoAr: true }, { motivo: 'não deu para abrir a conversa' }, false],
  [
    'a conversation that takes its time',
    { demoras: { pagina: 0, entrada: 5, conversa: 3_000, anteriores: 5, envio: 5 } },
    { tipo: 'enviado' },
    true,
  ],
  [
    'a conversation that never opens',
    { falha: () => 'nunca-abre' },
    { motivo: 'o WhatsApp está lento, e a conversa não abriu — tente de novo em alguns minutos' },
    false,
  ],
  [
    'a box in which the person is writing',
    { rascunho: texto => `oito já sai${texto}` },
    { motivo: 'a conversa não abriu em 30s — logado, sem a conversa aberta ainda' },
    false,
  ],
  ['a button that is none for the browser', { falha: () => 'botao-de-papel' }, { tipo: 'enviado' }, true],
  ['a button without a name', { falha: () => 'botao-sem-nome' }, { tipo: 'enviado' }, true],
  [
    'a button that has another name',
    { falha: () => 'outro-botao' },
    { motivo: 'o botão de enviar não foi encontrado — a tela do WhatsApp mudou' },
    false,
  ],
  [
    'a message that is never seen',
    { falha: () => 'sai-sem-aparecer' },
    { motivo: 'cliquei em enviar e a mensagem não apareceu na conversa' },
    true,
  ],
  [
    'a message that waits for a connection',
    { falha: () => 'espera-para-sair' },
    { motivo: 'a mensagem está na conversa e sai sozinha quando a internet voltar — não mande de novo' },
    false,
  ],
])('one message, and %s', async (_, mudanca, fim, saiu) => {
  Object.assign(whatsapp, mudanca)
  const numero = novoNumero()
  expect(await enviarPara(pagina, numero, TEXTO, { relogio })).toMatchObject(fim)
  // Compares the whole list, so a message sent twice fails as well as one sent by mistake.
  expect(whatsapp.enviadas.map(({ numero, texto }) => [numero, texto])).toEqual(saiu ? [[numero, TEXTO]] : [])
})

test('a page that comes to the click when nobody waits for it any more sends nothing', async () => {
  // The timer lets `sondar` answer first; then the loop blocks the page for 5.5 real seconds. The
  // click that follows the permission thus gets its turn when the sender has stopped waiting.
  const ocupar = 'setTimeout(() => { const ate = Date.now() + 5500; while (Date.now() < ate); })'
  const autorizar = async () => {
    await pagina.sondar(ocupar)
    return true
  }
  expect(await enviarPara(pagina, novoNumero(), TEXTO, { autorizar, relogio })).toMatchObject({
    tipo: 'ficou',
  })
  expect(whatsapp.enviadas).toEqual([])
})

/**
 * Polled, as the page may need a moment until the box is empty again.
 */
const nadaNaCaixa = () =>
  expect.poll(() => lerConversa(pagina)).toMatchObject({ conectado: true, temRascunho: false })

test('earlier messages that come late are no proof that a new one left, and a refused one isn’t left in the box', async () => {
  const numero = novoNumero()
  whatsapp.conversas[numero] = [{ texto: 'Oi', minha: true }]
  // The old message turns up 60 ms late, so a sender that counted too soon would take it for the
  // new one.
  whatsapp.demoras = { ...whatsapp.demoras, anteriores: 60 }
  const autorizar = vi.fn(async () => false)
  expect(await enviarPara(pagina, numero, TEXTO, { autorizar, relogio })).toEqual({ tipo: 'recusado' })
  // One message of the person's own was there before, and none with this text: the late one was
  // counted before permission was asked.
  expect(autorizar).toHaveBeenCalledWith(expect.objectContaining({ escritas: 1, iguais: 0 }))
  await nadaNaCaixa()
  // A permission that fails differs from one refused: its error reaches the caller, but the box
  // has to be emptied all the same.
  autorizar.mockRejectedValue(new Error('disco cheio'))
  await expect(enviarPara(pagina, numero, TEXTO, { autorizar, relogio })).rejects.toThrow('disco cheio')
  await nadaNaCaixa()
  expect(whatsapp.enviadas).toEqual([])
})

test('nor are those of another conversation, to which the person has gone', async () => {
  whatsapp.falha = () => 'nao-sai'
  // Late enough for the permission to return first. The click on send does nothing here, so the
  // message of the person's own in the other conversation is the false proof.
  const irParaOutra = `setTimeout(() => document.querySelector('[data-numero^="Ana"]').click(), 60)`
  const autorizar = async () => {
    await pagina.sondar(irParaOutra)
    return true
  }
  expect(await enviarPara(pagina, novoNumero(), TEXTO, { autorizar, relogio })).toMatchObject({
    tipo: 'falhou',
  })
  // What is in the other conversation stays there.
  expect(await lerConversa(pagina)).toMatchObject({ escritas: 1 })
})

/**
 * The tests take separate stretches: lead 0, leads 1 to 62, and 63 to 79 for the restrictions.
 * Nobody is thus written to by two different tests.
 */
const LEADS = Array.from({ length: 80 }, (_, i) =>
  leadDeTeste(`lead ${i}`, { telefone: `(13) 9${80_000_000 + i}`, cidade: 'Santos' }),
)
const MOLDE = { nome: '', variacoes: [{ id: '1', texto: 'Oi, {{nome}}! Tudo bem?', ativa: true }] }

/** The application from its start to its sudden end. */
function subir(estaCorrigindo = () => false) {
  // A new view in the same window. It shares the stored session of the earlier ones, so the
  // account needs no second scan.
  const daVez = criarWhatsapp(janela)
  let vivo = true
  const motor = criarMotor({
    guardada: guardada(),
    // Null until the person has opened the page in this run, as `aberta` starts out false for each
    // new view.
    whatsapp: () => (daVez.aberta() ? daVez : null),
    acharLeads: async ids => LEADS.filter(({ id }) => ids.includes(id)),
    estaCorrigindo,
    avisar: () => {},
    aoParar: () => {},
    ligado: () => true,
    relogio: {
      ...relogio,
      esperar: async (ms, sinal) => {
        await relogio.esperar(ms, sinal)
        // After the end a wait never returns, so the engine stays where it was and writes no
        // closing state, as if the process had been killed.
        if (!vivo) await new Promise(() => {})
      },
    },
  })
  const cair = () => {
    vivo = false
    daVez.view.webContents.close()
  }
  return { motor, pagina: daVez, mostrar: () => daVez.mostrar(LUGAR), cair }
}

test('three days of a campaign, with a sudden end on the second', { timeout: 120_000 }, async () => {
  // The messenger stamps what it receives with the campaign's clock, without which the hours and
  // days below would mean nothing.
  whatsapp.agora = relogio.data
  const { enviadas: saidas } = whatsapp
  const ids = LEADS.slice(1, 63).map(({ id }) => id)

  const antes = subir()
  // Refused, because the page hasn't been opened yet in this run.
  expect(await antes.motor.iniciar(ids, MOLDE)).toMatchObject({ ok: false })
  await antes.mostrar()
  expect(await antes.motor.iniciar(ids, MOLDE)).toEqual({ ok: true })
  // With 20 sent on the first day and up to 40 on the second, the 35th falls on the second.
  await vi.waitUntil(() => saidas.length === 35, { timeout: 60_000 })
  antes.cair()

  const { motor, mostrar } = subir()
  // The new engine has only what was stored to go by, and finds there a campaign that never
  // finished.
  expect(await motor.estado()).toMatchObject({
    situacao: 'parada',
    motivo: 'o Mivo foi fechado antes do fim',
  })
  await mostrar()
  // Goes on with those still missing, not with the whole list.
  const { faltam } = (await motor.estado())!
  expect(await motor.iniciar(faltam, MOLDE)).toEqual({ ok: true })
  await vi.waitUntil(async () => (await motor.estado())?.situacao === 'terminada', { timeout: 60_000 })

  expect(new Set(saidas.map(({ numero }) => numero)).size).toBe(saidas.length)
  // One of the 62 may be lost: where the sudden end leaves it unclear whether a message went out,
  // it isn't risked twice.
  expect(saidas.length).toBeGreaterThanOrEqual(ids.length - 1)
  const noDia = (dia: number) => saidas.filter(({ quando }) => quando.getDate() === dia).length
  // The 40 of the second day are 15 before the restart and 25 after it, so the daily count has to
  // outlive the application. At least one message is left for the 6th.
  expect([noDia(4), noDia(5)]).toEqual([20, 40])
  for (const [i, { quando }] of saidas.entries()) {
    expect(quando.getHours()).toBeGreaterThanOrEqual(9)
    expect(quando.getHours()).toBeLessThan(19)
    // Holds across the restart too; the first message has none before it to compare with.
    if (i) expect(quando.getTime() - saidas[i - 1]!.quando.getTime()).toBeGreaterThanOrEqual(45_000)
  }
})

test('a campaign leaves the page to whoever writes there', async () => {
  const { motor, pagina, mostrar, cair } = subir()
  await mostrar()
  // The assignment's value is the text itself, which `sondar` hands back. While the box isn't
  // there the script fails, and the poll below tries again.
  const escrever = (texto: string) =>
    pagina.sondar(`document.querySelector('footer [contenteditable]').textContent = ${JSON.stringify(texto)}`)
  await pagina.irParaConversa('5513900000000', '')
  await expect.poll(() => escrever('Oi, mãe')).toBe('Oi, mãe')
  await motor.iniciar([LEADS[0]!.id], MOLDE)
  await vi.waitUntil(async () => (await motor.estado())?.espera.startsWith('há uma mensagem sua'))
  expect(whatsapp.enviadas).toEqual([])
  // An emptied box is all the campaign waits for; it then goes on by itself.
  await escrever('')
  await vi.waitUntil(async () => (await motor.estado())?.situacao === 'terminada')
  expect(whatsapp.enviadas).toHaveLength(1)
  cair()
})

test('a single message isn’t sent again where the conversation shows it, even if the file is lost', async () => {
  const lead = leadDeTeste('avulsa', { telefone: novoNumero(), abordagem: TEXTO })
  const antes = subir()
  await antes.mostrar()
  expect(await antes.motor.enviarUm(lead)).toEqual({ ok: true })
  antes.cair()
  // JSON that breaks off, written once the first run has ended. The refusal below can thus come
  // only from what the conversation shows.
  await writeFile(emDados('campanha'), '{"id":"')

  const { motor, mostrar, cair } = subir()
  await mostrar()
  expect(await motor.enviarUm(lead)).toEqual({
    ok: false,
    motivo: 'este lead já recebeu esta mensagem',
  })
  // Another text to the same lead may go. This one is the beginning of the first, so a likeness at
  // the start doesn't count as the same message.
  expect(await motor.enviarUm({ ...lead, abordagem: 'Oi, Ana!' })).toEqual({ ok: true })
  expect(whatsapp.enviadas.map(({ texto }) => texto)).toEqual([TEXTO, 'Oi, Ana!'])
  cair()
})

// Each place where the notice can stand, in Portuguese and in English.
test.each<Restricao>([
  { onde: 'dialogo', texto: 'Sua conta está <b>temporariamente restrita</b>. Saiba mais' },
  { onde: 'dialogo', texto: 'Your account is restricted right now' },
  { onde: 'faixa', texto: 'Você não pode iniciar novas conversas até amanhã às 14:00' },
  { onde: 'faixa', texto: 'You can’t start new chats right now' },
  { onde: 'saida', texto: 'Esta conta não pode mais usar o WhatsApp' },
  { onde: 'saida', texto: 'This account is not allowed to use WhatsApp' },
])('a campaign ends at once when WhatsApp says so ($onde): $texto', async restricao => {
  // Its days pass in moments here. So the second message waits, as it would for hours, until the page has heard.
  let espera = true
  // Holds the campaign back as soon as one message is out, and until `espera` is cleared.
  const { motor, pagina, mostrar, cair } = subir(() => espera && whatsapp.enviadas.length > 0)
  await mostrar()
  const ids = LEADS.slice(63).map(({ id }) => id)
  expect(await motor.iniciar(ids, MOLDE)).toEqual({ ok: true })
  await vi.waitUntil(() => whatsapp.enviadas.length === 1)
  whatsapp.restringir(restricao)
  await vi.waitUntil(async () => (await motor.estado())?.situacao === 'parada')
  expect(await motor.estado()).toMatchObject({ restrita: true, motivo: /^o WhatsApp restringiu a sua conta/ })
  // Nor does anything leave when the person insists.
  espera = false
  // Nothing holds the campaign back now, so only the restriction can keep the count at one.
  await motor.iniciar(ids, MOLDE)
  await vi.waitUntil(async () => (await motor.estado())?.situacao === 'parada')
  expect(whatsapp.enviadas).toHaveLength(1)
  // Being logged out ends the session, so the phone is needed again; the next case starts from a
  // connected account.
  if (restricao.onde === 'saida') await whatsapp.escanear()
  await expect.poll(() => pagina.conectado()).toBe(true)
  cair()
})
