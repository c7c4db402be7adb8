import { expect, it } from 'vitest'
import { fateInChromium } from './taken'

it.each([
  ['no field', 'fftfff', 'nowhere so far'],
  ['no field, the other way', 'ftffff', 'nowhere so far'],
  ['no field, while another program looks too', 'ffftfff', 'nowhere so far'],
  ['a page that is busy', 'ftf', 'busy'],
  ['a page that is busy, the other way', 'fftf', 'busy'],
  ['a field', 'fftffffffffft', 'taken'],
  ['a field, the other way', 'ftfffffffffft', 'taken'],
  ['a script that reads by itself', 'fftfffffft', 'taken'],
  ['the address bar', 'ffftf', 'taken unless more is asked'],
  ['the search in a page', 'fffftf', 'taken unless more is asked'],
  ['no field, with a Russian keyboard', 'fff', 'nowhere so far'],
  ['a field, with a Russian keyboard', 'ffffffffft', 'taken'],
  ['a busy page, with a Russian keyboard', '', 'busy'],
])('tells by the requests of Chromium what became of a text: %s', (_, asked, fate) =>
  expect(fateInChromium(asked)).toBe(fate),
)
