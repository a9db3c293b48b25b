/*
 * Runs a real `Conversa` against a stubbed `mivo` and a stubbed animation frame. The listeners
 * that the conversation registers are caught, so a test plays the main process by calling them,
 * and decides itself when a frame passes. Chat box and notices outlive a single test and are
 * emptied before each one; the state of a drawing is kept by site too, which the last test relies
 * on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AgentEvent, Aprovacao, Fala, LedgerEntry } from '../../../shared/registros/agente'
import { avisos } from '../../base/avisos/avisos'
import { caixaDe, porNaCaixa } from '../compositor/caixa'
import { Conversa } from './conversa'
import { agrupar } from './itens'

let eventos: Record<'agente' | 'ledger' | 'cartao' | 'encerrado', (carga: unknown) => void>
let mivo: Record<'send' | 'historico' | 'estado' | 'briefing' | 'respond' | 'gerar', ReturnType<typeof vi.fn>>
let quadro: () => void
let conversa: Conversa
const caixa = caixaDe('padaria')

beforeEach(() => {
  eventos = {} as typeof eventos
  // Keeps one listener for each kind of event, so opening a second conversation takes the events
  // away from the first. Nothing is registered before `abrir` is called.
  const ouve = (nome: keyof typeof eventos) => (ouvinte: (carga: unknown) => void) => {
    eventos[nome] = ouvinte
    return () => {}
  }
  const responde = (valor?: unknown) => vi.fn(async () => valor)
  mivo = {
    send: responde(),
    historico: responde([]),
    estado: responde({ tem: true }),
    briefing: responde({ ok: true }),
    respond: responde(),
    gerar: responde({ ok: true, referencias: 0 }),
  }
  const { send, historico, estado, briefing, respond, gerar } = mivo
  vi.stubGlobal('mivo', {
    agent: { send, historico, onEvent: ouve('agente'), onLedger: ouve('ledger') },
    approvals: { respond, onRequested: ouve('cartao'), onSettled: ouve('encerrado') },
    memoria: { estado, briefing },
    estudio: { gerar },
  })
  // The frame is only stored. Waiting text reaches the list when a test calls `quadro()`, or
  // earlier when another change to the list takes it along.
  vi.stubGlobal('requestAnimationFrame', (passo: () => void) => (quadro = passo))
  caixa.mudar('')
  avisos.mudar([])
  conversa = new Conversa('padaria')
})
afterEach(() => vi.unstubAllGlobals())

/**
 * `carregada` is set as the last step of loading, so the history is in the list by then.
 */
const carregada = () => vi.waitFor(() => expect(conversa.carregada.valor).toBe(true))
async function abrir() {
  conversa.abrir()
  await carregada()
}

const agente = (...lista: AgentEvent[]) => {
  for (const evento of lista) eventos.agente(evento)
}
const dizer = (text: string): AgentEvent => ({ type: 'delta', text })
const fim = (erro: string | null): AgentEvent => ({
  type: 'resultado',
  custoDoTurnoUsd: 0.5,
  duracaoMs: 1,
  tokensDoTurno: 1,
  erro,
})
/**
 * An `id` used before stands for the same line told again, with `mais` overriding what it said.
 */
const linha = (id: number, mais: Partial<LedgerEntry> = {}) =>
  eventos.ledger({ verb: 'leu', target: `${id}.html`, id, at: 'agora', ...mais })
const cartao = (id: string, projectId = 'padaria') => eventos.cartao({ id, projectId } as Aprovacao)

/** The conversation in short: what each item says, a text that still grows with "…" at its end. */
const vista = () =>
  conversa.itens.valor.map(item => {
    switch (item.k) {
      case 'ledger':
        return `${item.entry.verb} ${item.entry.target}`
      case 'aprova':
        return `? ${item.aprovacao.id}`
      case 'agent':
        return `< ${item.text}${item.fechado ? '' : '…'}`
      default:
        return `${item.k === 'user' ? '>' : '!'} ${item.text}`
    }
  })

test('pieces of text reach the list once a frame, and in their place among everything else', async () => {
  await abrir()
  const desenhos = vi.fn()
  // Text of nothing but line breaks makes no item, even after its frame.
  agente({ type: 'inicio' }, dizer('\n\n'))
  quadro()
  expect(vista()).toEqual([])

  conversa.itens.ouvir(desenhos)
  agente(dizer('vou '), dizer('ler '))
  expect(desenhos).not.toHaveBeenCalled()
  quadro()
  expect(vista()).toEqual(['< vou ler …'])
  agente(dizer('e '))
  linha(1)
  linha(2)
  agente({ type: 'fimDoBloco' }, dizer('escrever'), { type: 'fimDoBloco' }, dizer('pronto'))
  linha(3)
  agente(fim('acabou o crédito'))
  expect(vista()).toEqual([
    ...['< vou ler e ', 'leu 1.html', 'leu 2.html', '< escrever', '< pronto', 'leu 3.html'],
    '! acabou o crédito',
  ])
  expect(agrupar(conversa.itens.valor).map(({ itens }) => itens.length)).toEqual([1, 2, 1, 1, 1, 1])
  expect(conversa.trabalhando.valor).toBe(false)

  // The checkpoint of a turn comes after its end, with the last line once more.
  linha(3, { target: '3.html 4f2a91c' })
  // The repeated line is changed where it stands, and does not move behind the error.
  expect(vista().slice(-2)).toEqual(['leu 3.html 4f2a91c', '! acabou o crédito'])
})

test('a site opened again shows its history, then its own turn from the start, and nothing of the site just left', async () => {
  let responder!: (falas: Fala[]) => void
  // The history is held back until `responder` is called, so events can arrive before it. The
  // helper `abrir` would wait for it in vain.
  mivo.historico.mockReturnValue(new Promise(resolver => (responder = resolver)))
  conversa.abrir()
  await vi.waitFor(() => expect(mivo.historico).toHaveBeenCalled())
  // A turn that begins before the history is there is not listened to, so its text is dropped.
  // Cards name their site: c1 is kept at once, c2 is not.
  agente({ type: 'inicio' }, dizer('palavras de outro site'))
  cartao('c1')
  cartao('c2', 'oficina')
  caixa.mudar(' mais uma coisa ')
  await conversa.enviar()

  const em = 'ontem'
  responder([
    { quem: 'voce', texto: 'oi', em },
    { quem: 'agente', texto: 'olá', em },
  ])
  await carregada()
  // The first piece still belongs to no turn heard from its start; only what follows `inicio`
  // counts. Card c1, told twice, shows once.
  agente(dizer('que já vem a seguir'), { type: 'inicio' }, dizer('tudo até aqui'))
  cartao('c1')
  expect(vista()).toEqual(['> oi', '< olá', '? c1', '> mais uma coisa', '< tudo até aqui…'])
  expect(conversa.trabalhando.valor).toBe(true)

  conversa.responder('c1', true, false)
  expect(mivo.respond).toHaveBeenCalledWith('c1', { kind: 'allow', scope: 'once' })
  cartao('c3')
  eventos.encerrado('c3')
  expect(vista()).not.toContainEqual(expect.stringContaining('?'))
})

test('a refused request is back in the box, before what was typed meanwhile, and describes no site', async () => {
  mivo.estado.mockResolvedValue({ tem: false })
  await abrir()
  mivo.send.mockRejectedValueOnce(new Error('E_SCHEMA'))
  caixa.mudar('uma padaria')
  // Not awaited, so that the next line sees the state while the request is still under way.
  const enviado = conversa.enviar()
  expect([vista(), caixa.valor, conversa.trabalhando.valor]).toEqual([['> uma padaria'], '', true])
  caixa.mudar('no largo')
  // Stopped because the agent is busy: it gives the notice "trabalho", sends nothing and leaves
  // the box as it is.
  await conversa.enviar()
  await enviado
  expect([vista(), caixa.valor, conversa.trabalhando.valor]).toEqual([[], 'uma padaria\n\nno largo', false])
  expect(avisos.valor.map(({ tom }) => tom)).toEqual(['trabalho', 'erro'])
  expect(mivo.briefing).not.toHaveBeenCalled()

  await conversa.enviar()
  agente(fim(null))
  caixa.mudar('mude a cor')
  await conversa.enviar()
  expect(mivo.briefing.mock.calls).toEqual([['padaria', { sobre: 'uma padaria\n\nno largo' }]])
  // The refused request, its repetition and the change of colour; the attempt made while busy
  // never got this far.
  expect(mivo.send).toHaveBeenCalledTimes(3)
})

test('a prepared request describes no site; what the person writes next does, without what was prepared', async () => {
  mivo.estado.mockResolvedValue({ tem: false })
  await abrir()
  for (const texto of ['Mostre o vaso.', 'Mostre o vaso. Ponha a mesa ao lado.', 'Mostre o vaso.'])
    porNaCaixa('padaria', texto)
  porNaCaixa('padaria', 'sobre este elemento (h1):\n')
  await conversa.enviar()
  agente(fim(null))
  expect(mivo.send).toHaveBeenCalledWith(
    'padaria',
    expect.stringMatching(/^Mostre.*\n\nsobre este elemento \(h1\):$/s),
  )
  // The site still counts as having no briefing, which lets the next request supply it.
  expect([mivo.briefing.mock.calls, conversa.temBriefing.valor]).toEqual([[], false])

  caixa.mudar('uma padaria no largo')
  porNaCaixa('padaria', 'Mostre o vaso.')
  await conversa.enviar()
  expect(mivo.briefing.mock.calls).toEqual([['padaria', { sobre: 'uma padaria no largo' }]])
})

test('a drawing is told apart from what else was said, also by who comes back to its site in the middle', async () => {
  await abrir()
  linha(1)
  await conversa.desenhar('uma home', 3, [])
  linha(2)
  expect(await conversa.desenhar('outra', 3, [])).toBeNull()

  conversa = new Conversa('padaria')
  conversa.abrir()
  // Comes before the history has loaded, so it must not end the drawing, which is still open for
  // this site.
  agente(fim('no site que ficou para trás'))
  await carregada()
  agente({ type: 'inicio' })
  linha(3)
  agente(fim(null))
  linha(4)
  const { desde, ate, tokens } = conversa.desenho.valor!
  const dele = conversa.itens.valor.filter(({ id }) => id > desde && id < ate)
  expect(dele).toMatchObject([{ entry: { id: 3 } }])
  expect(tokens).toBe(1)

  caixa.mudar('mude a cor')
  await conversa.enviar()
  expect(conversa.desenho.valor).toBeNull()
})
