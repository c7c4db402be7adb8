import { expect, it } from 'vitest'
import { isControl, roleName } from './roles'
import { describeSurroundings, type Scanned } from './surroundings'

const element = (role: string, text = '', children: Scanned[] = []): Scanned => ({
  role: roleName(role),
  text,
  isFocused: false,
  children,
})
const limits = { maxContentItems: 3, maxTextLength: 100 }

it('tells the last rows of the list above the field, without their buttons', () => {
  const rows = [1, 2, 3, 4, 5].map((at) =>
    element('list item', '', [
      element('label', `Ann ${at}`),
      element('label', 'hi'),
      element('push button', 'Reply'),
    ]),
  )
  const field = { ...element('entry', 'Message'), isFocused: true }
  const form = element('form', '', [field, element('push button', 'Send')])
  const page = element('document web', 'Team', [
    element('heading', 'Room'),
    element('list', 'Messages', rows),
    form,
  ])

  const { content, nearbyElements } = describeSurroundings([field, form, page], limits)
  expect(content).toMatchObject({ role: 'AXList', label: 'Messages' })
  expect(content?.items.map((row) => row.text)).toEqual(['Ann 3 hi', 'Ann 4 hi', 'Ann 5 hi'])
  expect(nearbyElements.map((node) => [node.text, !!node.focused])).toEqual([
    ['Team', false],
    ['Room', false],
    ['Message', true],
    ['Send', false],
  ])
})

it('marks the row that holds the caret and keeps its neighbours', () => {
  const field = { ...element('text', 'cell'), isFocused: true }
  const rows = ['a', 'b', 'c', 'd', 'e'].map((text) => element('table row', text))
  rows[1]!.children = [field]
  const { content } = describeSurroundings([field, rows[1]!, element('table', '', rows)], limits)
  expect(content?.items).toEqual([
    { depth: 1, role: 'AXRow', text: 'a' },
    { depth: 1, role: 'AXRow', text: 'b cell', focused: true },
    { depth: 1, role: 'AXRow', text: 'c' },
  ])
})

it('knows a control by any of its names', () => {
  for (const name of ['push button', 'button', 'combo box', 'page tab', 'scroll bar', 'icon'])
    expect(isControl(roleName(name))).toBe(true)
  for (const name of ['label', 'entry', 'list item', 'something new'])
    expect(isControl(roleName(name))).toBe(false)
})
