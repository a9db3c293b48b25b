/*
 * Calls the schemas as plain functions: each answers the value it accepts and undefined for what
 * it refuses, so it also serves as a filter's predicate.
 */
import { expect, test } from 'vitest'
import { EmptySchema, ehRelativo, ProjectRefSchema, stripControlChars } from './base'
import { InspectorSelectionSchema } from './editor'

const projectId = '0b0e0c8e-1a2b-4c3d-8e9f-0123456789ab'

test('control characters go, tabs, line breaks and letters stay', () => {
  expect(stripControlChars('\u0000a\tb\r\n\u001b[1mç\u007f\u0085')).toBe('a\tb\r\n[1mç\u0085')
})

test('a leading backslash is a root on Windows and a name elsewhere', () => {
  expect([ehRelativo('\\img', true), ehRelativo('\\img', false)]).toEqual([false, true])
})

test('only plain records pass for records', () => {
  const vazios = [new Date(), new Map(), new Uint8Array(), [], null, undefined, 'a', { a: undefined }]
  expect(vazios.filter(EmptySchema)).toEqual([])
  // The id is valid but inherited, not the object's own.
  expect(ProjectRefSchema(Object.create({ projectId }))).toBeUndefined()
})

test('a selection reported by the preview is held to its size and shape', () => {
  // RetanguloSchema would refuse this fractional x and distant y.
  const rect = { x: 0.5, y: -2e9, width: 10, height: 10 }
  const selecao = { tag: 'h1', id: '', classes: ['a'], cssPath: 'h1', rect, outerHTML: 'a'.repeat(8_192) }
  expect(InspectorSelectionSchema(selecao)).toEqual(selecao)
  // Each breaks one rule: an extra key, an infinite number, one character over 8,192.
  const recusadas = [
    { ...selecao, rect: { ...rect, top: 0 } },
    { ...selecao, rect: { ...rect, x: Number.POSITIVE_INFINITY } },
    { ...selecao, outerHTML: 'a'.repeat(8_193) },
  ]
  expect(recusadas.filter(InspectorSelectionSchema)).toEqual([])
})
