/*
 * Checks the queue from filter to message. `separar` is tried first, with filters, earlier
 * outcomes and leads put back; then `montarFila` and `destinosDa` are tried together, and last the
 * longest queue allowed. The leads are plain objects built here, and results are mostly compared
 * as joined ids, so order counts too.
 */
import { expect, test } from 'vitest'
import { MAX_CAMPANHA } from '../../../shared/limites'
import type { LeadNaTela, Molde } from '../../../shared/registros/scrapper'
import { destinosDa, type Filtros, montarFila, SEM_FILTROS, separar } from './fila'

/**
 * The phone is made from the id, so two leads share one only when a test says so. `mais` is spread
 * last and wins over the defaults.
 */
const lead = (id: string, mais: Partial<LeadNaTela> = {}) =>
  ({
    ...{ id, nome: id, nicho: 'Padaria', cidade: 'Santos', telefone: `(13) ${id}`, abordagem: '' },
    ...{ categoria: 'site_ruim', score: 70, instagram: '', facebook: '', email: '', temSite: true },
    ...mais,
  }) as LeadNaTela
const ids = (leads: readonly LeadNaTela[]) => leads.map(({ id }) => id).join(' ')

/**
 * The lead without a phone should pass in no row below, and the Instagram that is a single space
 * should count as none.
 */
const LEADS = [
  lead('sem presença', { categoria: 'sem_presenca', temSite: false, score: 95 }),
  lead('sem site', { categoria: 'sem_site', temSite: false, instagram: 'https://instagram.com/a' }),
  lead('sem telefone', { telefone: '' }),
  lead('ruim'),
  lead('ativo', { categoria: 'ativo', score: 10, nicho: 'Estética', cidade: '', instagram: ' ' }),
]

// The least score is inclusive, as 70 lets 70 through. ' ESTE' finds 'Estética' only because the
// search is trimmed and both texts are folded for case and accents.
test.each<[Partial<Filtros>, string]>([
  [{}, 'sem presença sem site ruim ativo'],
  [{ tipo: 'sem' }, 'sem presença sem site'],
  [{ exige: ['instagram'] }, 'sem site'],
  [{ exige: ['instagram', 'site'] }, ''],
  [{ scoreMin: 70 }, 'sem presença sem site ruim'],
  [{ nicho: ' ESTE' }, 'ativo'],
  [{ cidade: 'santos' }, 'sem presença sem site ruim'],
])('%j lets through: %s', (filtros, passam) => {
  expect(ids(separar(LEADS, { ...SEM_FILTROS, ...filtros }, []).porEnviar)).toBe(passam)
})

test('who was written to once is in no queue any more, though still among the filtered, and who is put back comes last', () => {
  // 'apagado' matches no lead, so it has no phone to mark and changes nothing.
  const feitos = [
    { id: 'apagado', desfecho: 'enviado' },
    { id: 'ruim', desfecho: 'sem-whatsapp' },
  ] as const
  // Has the phone of 'ruim' under another id, so it takes over that lead's outcome and counts as
  // written to.
  const filial = lead('filial', { telefone: '(13) ruim' })
  const { porEnviar, enviados, desfechoDe } = separar(
    [...LEADS, filial],
    { ...SEM_FILTROS, scoreMin: 70 },
    feitos,
  )
  expect([ids(porEnviar), ids(enviados)]).toEqual(['sem presença sem site', 'ruim filial'])
  expect(desfechoDe(filial)).toBe('sem-whatsapp')
  // The two put back keep the order they have in `LEADS`, not that of the list passed in.
  expect(ids(separar(LEADS, SEM_FILTROS, [], ['sem site', 'sem presença']).porEnviar)).toBe(
    'ruim ativo sem presença sem site',
  )
})

const comTextos = (...textos: string[]): Molde => ({
  nome: '',
  variacoes: textos.map((texto, i) => ({ id: String(i), texto, ativa: true })),
})

test('the queue passes over whoever has no message or too long a one, and tells each lead what it gets', () => {
  const leads = [
    lead('a'),
    lead('b', { abordagem: 'Só para b' }),
    lead('c', { cidade: '' }),
    lead('longa', { abordagem: 'a'.repeat(701) }),
    lead('d'),
    lead('e'),
    lead('f'),
  ]
  const molde = comTextos('Oi, {{cidade}}', 'Olá, {{nome}}')
  // Variations turn by the place in the queue: a has place 0, b place 1 although its text is its
  // own, and d place 2, so d gets the first text again. Skipped leads use up no turn. The queue is
  // full at e, and f is never looked at, so both are told as place 3.
  const fila = montarFila(leads, molde, 3)
  expect(ids(fila.leads)).toBe('a b d')
  expect(leads.map(destinosDa(fila, molde))).toEqual([
    { texto: 'Oi, Santos', origem: 'molde', naFila: true },
    { texto: 'Só para b', origem: 'propria', naFila: true },
    { texto: '', origem: 'nenhuma', naFila: false },
    { texto: 'a'.repeat(701), origem: 'longa', naFila: false },
    { texto: 'Oi, Santos', origem: 'molde', naFila: true },
    { texto: 'Olá, e', origem: 'molde', naFila: false },
    { texto: 'Olá, f', origem: 'molde', naFila: false },
  ])
  // A blank template gives nobody a text, which leaves only the lead with a fitting one of its
  // own.
  expect(ids(montarFila(leads, comTextos(' '), 0).leads)).toBe('b')
})

test('a queue without a limit is as long as a campaign may be, and says when that leaves somebody out', () => {
  const muitos = Array.from({ length: MAX_CAMPANHA }, (_, i) => lead(String(i)))
  const molde = comTextos('Oi')
  expect(montarFila(muitos, molde, 0)).toMatchObject({ leads: muitos, sobram: false })
  // `sobram` needs a lead that could get a message but finds no room; a queue that is exactly full
  // isn't enough.
  expect(montarFila([...muitos, lead('mais um')], molde, 0)).toMatchObject({ leads: muitos, sobram: true })
})
