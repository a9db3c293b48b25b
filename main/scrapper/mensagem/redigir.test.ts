import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Lead, ProgressoDoLote } from '../../../shared/registros/scrapper'
import { subirClaude } from '../../../test/apoio/claude'
import { leadDeTeste } from '../../../test/apoio/lead'
import type { Modelo } from '../../../test/dubles/modelo'
import { usarPastaDeDados } from '../../base/disco/dados'
import { terminarGravacoes } from '../../base/disco/disco'
import { analisarLead } from '../analise/analise'
import type { ClaudeDoScrapper } from '../claude/perguntar'
import { acharLead, apagarLeads, juntar, mudarLead } from '../leads/leads'
import { guardarAbordagem } from './correcao'
import { redigir, redigirLote, SemEvidencia } from './redigir'

// With no factory given, every function of the module becomes an empty mock: `analisarLead` gives
// undefined until a test says otherwise.
vi.mock('../analise/analise')

let modelo: Modelo
let ia: ClaudeDoScrapper
beforeEach(async () => {
  const claude = await subirClaude()
  ;({ modelo, ia } = claude)
  // Vitest runs a function returned from `beforeEach` as the cleanup of that test, so each one
  // closes what it started.
  return claude.fechar
})
// Takes away answers set for `analisarLead`, used or not, so that none reaches the next test.
afterEach(() => void vi.resetAllMocks())

/**
 * `haDias` sets the age of the analysis: 0 is made just now and passes as fresh, 2 is 48 hours old
 * and beyond the 24 that `redigir` accepts.
 */
const analise = (texto: string, haDias = 0) =>
  ({
    quando: new Date(Date.now() - haDias * 24 * 3_600_000).toISOString(),
    achados: [{ id: '', texto, ruim: true }],
  }) as Lead['analise']
const guardada = async (id: string) => (await acharLead(id))?.abordagem

test('a message is kept with its lead, by its channel, and stays when the next one fails', async () => {
  const lead = leadDeTeste('a')
  await juntar([lead])
  // One entry for each call below. The first is a good answer, the second is well-formed JSON
  // whose message is only asterisks, which counts as none, and the third is a failed request.
  modelo.roteiro.push(
    { texto: '{"mensagem": "Oi!"}' },
    { texto: '{"mensagem": "**"}' },
    { erro: { status: 400 } },
  )
  expect(await redigir(ia, lead, 'email')).toEqual({ mensagem: 'Oi!', gasto: { entrada: 100, saida: 20 } })
  await expect(redigir(ia, lead, 'email')).rejects.toThrow('sem nenhuma mensagem')
  await expect(redigir(ia, lead, 'email')).rejects.toThrow()
  // The two failures came after the first message was kept, and neither wiped it. The WhatsApp
  // field is still empty because only the field of the channel asked for is written.
  expect(await acharLead('a')).toMatchObject({ abordagemPorEmail: 'Oi!', abordagem: '' })
  expect(JSON.stringify(modelo.pedidos[0])).toContain('Canal: E-mail.')
})

test('what the person types while Claude writes stays', async () => {
  const lead = leadDeTeste('a', { abordagem: 'De antes.' })
  await juntar([lead])
  // The correction is made after `redigir` was handed the lead with "De antes." and before it
  // keeps the answer. It then finds "Corrigida." where it expected "De antes.", and leaves the
  // lead as it is.
  modelo.responder = () => {
    void guardarAbordagem('a', 'whatsapp', 'Corrigida.')
    return { texto: '{"mensagem": "Oi!"}' }
  }
  await redigir(ia, lead, 'whatsapp')
  expect(await guardada('a')).toBe('Corrigida.')
})

test('a site that was seen long ago is looked at again before its owner hears of it', async () => {
  const lead = leadDeTeste('a', { temSite: true, analise: analise('o site não abre', 2) })
  vi.mocked(analisarLead).mockResolvedValueOnce({ ...lead, analise: analise('a letra é miúda') })
  modelo.roteiro.push({ texto: '{"mensagem": "Oi!"}' })
  await redigir(ia, lead, 'whatsapp')
  expect(JSON.stringify(modelo.pedidos)).toContain('no site atual: a letra é miúda')
  // The same old lead is passed again, but now the site can't be opened. The error comes before
  // Claude is asked, so the count of requests below stays at 1.
  vi.mocked(analisarLead).mockResolvedValueOnce(null)
  await expect(redigir(ia, lead, 'whatsapp')).rejects.toThrow('não deu para abri-lo')
  expect(modelo.pedidos).toHaveLength(1)
})

test('of a site that nobody has looked at nothing can be said, and asking Claude would cost', async () => {
  await expect(redigir(ia, leadDeTeste('a', { temSite: true }), 'email')).rejects.toThrow(SemEvidencia)
  expect(modelo.pedidos).toEqual([])
})

test('a batch writes to whoever has no message yet, and looks at their sites before', async () => {
  await juntar([
    leadDeTeste('sem site'),
    leadDeTeste('tem', { abordagem: 'Já escrita.' }),
    leadDeTeste('visto', { temSite: true }),
    leadDeTeste('fechado', { temSite: true }),
    leadDeTeste('fechado também', { temSite: true }),
    leadDeTeste('apagado'),
    leadDeTeste('depois'),
  ])
  // Only "visto" gets an analysis, which is stored as well as returned, since the batch reads its
  // leads anew. For the closed ones null makes the batch go on with the unanalysed lead, and
  // `redigir` refuses it with `SemEvidencia`.
  vi.mocked(analisarLead).mockImplementation(async id =>
    id === 'visto'
      ? ((await mudarLead(id, lead => ({ ...lead, analise: analise('o site não abre') }))) ?? null)
      : null,
  )
  modelo.responder = () => ({ texto: '{"mensagem": "Oi!"}' })
  const avisos: ProgressoDoLote[] = []
  const ids = ['tem', 'visto', 'nunca houve', 'fechado', 'fechado também', 'sem site', 'apagado', 'depois']
  const feito = await redigirLote(ia, ids, 'whatsapp', {
    // Six notices are let through, one for each lead begun, so "depois" is never reached.
    continua: () => avisos.length < 6,
    avisar: aviso => {
      avisos.push(aviso)
      // Deleted after the batch has made its list: the lead still gets its turn, but is no longer
      // found then and counts as skipped.
      if (aviso.atual === 'visto') void apagarLeads(['apagado'])
    },
  })
  // Written are "visto" and "sem site", skipped are "tem" and "apagado", failed are the two closed
  // ones. Two failures in a row for want of evidence don't end the batch, so there is no `motivo`.
  expect(feito).toEqual({ escritas: 2, pulados: 2, falharam: 2 })
  // The order is that of `ids`, not of storage, and the id that belongs to no lead gets no notice.
  // The empty one at the end is the closing notice.
  expect(avisos.map(({ atual }) => atual)).toEqual([
    ...['tem', 'visto', 'fechado', 'fechado também', 'sem site', 'apagado', ''],
  ])
  // `pronto` is the lead finished just before, so each message stands one place later than its id
  // above: "Já escrita." of "tem" comes with the notice for "visto".
  expect(avisos.map(({ pronto }) => pronto?.abordagem)).toEqual([
    undefined,
    'Já escrita.',
    'Oi!',
    '',
    '',
    'Oi!',
    undefined,
  ])
  // The closing notice reports all 7 as done although the batch stopped after 6.
  expect(avisos.at(-1)).toEqual({ feitos: 7, total: 7, atual: '' })
  // Another run of the application finds the same.
  await terminarGravacoes()
  usarPastaDeDados(ia.cwd)
  expect(await Promise.all(['tem', 'visto', 'sem site', 'depois'].map(guardada))).toEqual([
    'Já escrita.',
    'Oi!',
    'Oi!',
    '',
  ])
  // "tem" is skipped without a request, so the first one is for "visto", and it already speaks of
  // the analysis made during the batch.
  expect(JSON.stringify(modelo.pedidos[0])).toContain('o site não abre')
})
