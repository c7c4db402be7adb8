// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, it } from 'vitest'
import { isValidAge } from './age'
import { AgeDial } from './age-dial'
import { buildProfileAttributes } from './attributes'
import { composeReferral, parseReferral } from './referral'

afterEach(cleanup)

it.each([
  ['', false],
  ['17', false],
  ['18', true],
  [' 100 ', true],
  ['101', false],
  ['abc', false],
])('takes the age "%s": %s', (age, isValid) => expect(isValidAge(age)).toBe(isValid))

it.each([
  ['Social Media', ' LinkedIn ', 'Social Media (LinkedIn)'],
  ['Other', '', 'Other'],
  ['', 'Google', ''],
])('keeps the source "%s" with "%s" as "%s"', (category, specific, text) => {
  expect(composeReferral({ category, specific })).toBe(text)
  // An empty category drops the closer answer, so the third row has nothing to read back.
  // Composing trims, hence the trimmed text is expected.
  if (text) expect(parseReferral(text)).toEqual({ category, specific: specific.trim() })
})

it.each([
  ['24', { age: 24, age_bracket: '18-24' }],
  ['25', { age: 25, age_bracket: '25-34' }],
  ['55', { age: 55, age_bracket: '55+' }],
  ['0', {}],
  ['abc', {}],
])('tells of the age "%s" %j and of nothing that was not answered', (age, known) => {
  const answers = { age, company: ' ', designation: '', referralChannel: '', referralDetail: '' }
  // JSON leaves out keys whose value is undefined, so a company of one blank must vanish entirely.
  expect(JSON.parse(JSON.stringify(buildProfileAttributes(answers)))).toEqual(known)
})

/**
 * Holds the value as a form would, so that each event starts from the result of the one before.
 */
function Dial({ initial }: { initial: string }) {
  const [age, setAge] = useState(initial)
  return <AgeDial value={age} onChange={setAge} />
}

it('is turned by keys, wheel and drag, and never leaves its range', () => {
  HTMLElement.prototype.animate ??= () => ({}) as Animation
  HTMLElement.prototype.setPointerCapture ??= () => {}
  render(<Dial initial="" />)
  const field = screen.getByLabelText<HTMLInputElement>('Age')
  fireEvent.keyDown(field, { key: 'ArrowUp' })
  // An empty dial counts from AGE_DEFAULT, so one step up from 20 gives 21.
  expect(field.value).toBe('21')

  // Two turns of half a year each make one year.
  for (let turn = 0; turn < 2; turn++) fireEvent.wheel(field, { deltaY: -11 })
  expect(field.value).toBe('22')
  // At 22 pixels a year this is fifty years down, and the dial stops at AGE_MIN.
  fireEvent.wheel(field, { deltaY: 22 * 50 })
  expect(field.value).toBe('18')

  fireEvent.pointerDown(field, { clientY: 100 })
  // Eleven moves of 6 pixels make 66 upwards, which is three years: 18 becomes 21. The move after
  // the release must change nothing.
  for (let y = 94; y >= 34; y -= 6) fireEvent.pointerMove(field, { clientY: y })
  fireEvent.pointerUp(field)
  fireEvent.pointerMove(field, { clientY: 0 })
  expect(field.value).toBe('21')

  // Typing drops what is not a digit and keeps three of them, so '1501' becomes '150'. The range
  // is not enforced until the field loses focus.
  fireEvent.change(field, { target: { value: '1x5 01' } })
  expect(field.value).toBe('150')
  fireEvent.blur(field)
  expect(field.value).toBe('100')
})
