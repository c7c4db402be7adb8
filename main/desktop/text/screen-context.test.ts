import { expect, it } from 'vitest'
import type { ScreenContext, ScreenContextNode } from '../../ipc/schemas'
import type { AccessibilityAddon } from './addon-types'
import { createScreenContext } from './screen-context'
import { formatScreenContextForPrompt } from './screen-context-prompt'

const node = (text: string, fields: Partial<ScreenContextNode> = {}): ScreenContextNode => ({
  depth: 1,
  role: 'AXStaticText',
  text,
  ...fields,
})
const rows = (count: number) => Array.from({ length: count }, (_, at) => node(`row ${at}`))
const content = (items: ScreenContextNode[], label?: string) => ({
  role: 'AXList',
  source: 'visible' as const,
  items,
  label,
})
const format = (context: Partial<ScreenContext>) =>
  formatScreenContextForPrompt({
    success: true,
    source: 'macos-accessibility',
    application: { name: 'Chat', pid: 1 },
    ...context,
  })

it('describes field and surroundings, without controls, dates, hints and repetitions', () => {
  expect(
    format({
      window: { title: 'Team room' },
      focusedElement: { title: '', placeholder: 'Message', value: 'So  far', focused: true, editable: true },
      content: content(
        [
          node('Ann: are you\ncoming? Press Enter to reply.'),
          node('Reply', { role: 'AXButton' }),
          node('5 minutes ago'),
          node('Mar 3, 2024 at 9:05 pm'),
          node('—…'),
          node('TEAM ROOM'),
          node('Bo: yes'),
        ],
        'Messages',
      ),
      nearbyElements: [node('are you coming'), node('3 people online'), node('Message', { focused: true })],
    }),
  ).toBe(
    [
      'App: Chat',
      'Window: Team room',
      'Typing into: Message',
      'Text already in the field: So far',
      'On screen (Messages):',
      '- Ann: are you coming?',
      '- Bo: yes',
      'Also visible:',
      '- 3 people online',
    ].join('\n'),
  )
})

it('says nothing when there is nothing but names', () => {
  expect(format({ window: { title: 'Report' } })).toBe('')
  expect(format({ quality: 'none', content: content(rows(3)) })).toBe('')
  expect(format({ success: false, content: content(rows(3)) })).toBe('')
  expect(format({ window: { title: 'CHAT' }, content: content(rows(1)) })).toBe(
    'App: Chat\nOn screen:\n- row 0',
  )
})

it('prefers the rows around the caret, and the last ones without a caret', () => {
  const listed = (text: string) => [...text.matchAll(/row (\d+)/g)].map((match) => Number(match[1]))
  const items = rows(40)
  expect(listed(format({ content: content(items) }))).toEqual(Array.from({ length: 20 }, (_, at) => at + 20))
  items[10]!.focused = true
  expect(listed(format({ content: content(items) }))).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 11, 12, 13, 14])
})

it.each([
  [11, true],
  [12, false],
])('with %i rows it looks for other texts: %s', (count, looks) => {
  const text = format({ content: content(rows(count)), nearbyElements: [node('elsewhere')] })
  expect(text.includes('elsewhere')).toBe(looks)
})

it('keeps to its size, and rather cuts the most important row than leave it out', () => {
  const long = (word: string, words: number) => node(Array(words).fill(word).join(' '))
  const value = 'x'.repeat(1000)
  const cut = format({
    focusedElement: { value, title: 'T', focused: true, editable: true },
    content: content([long('end', 500)]),
  })
  expect(cut).toContain(`field: ${'x'.repeat(599)}…\n`)
  expect(cut.split(/\s+/)).toHaveLength(300)
  expect(cut.endsWith('end…')).toBe(true)
  const two = format({ content: content([long('far', 500), node('near by')]) })
  expect(two).toBe('App: Chat\nOn screen:\n- near by')
})

it('cuts no character in two, which services refuse to read', () => {
  const value = '😀'.repeat(2000)
  const field = format({
    window: { title: 'Ann' },
    focusedElement: { value, title: 'T', focused: true, editable: true },
  })
  expect(field.endsWith(`field: ${'😀'.repeat(299)}…`)).toBe(true)
  // One of the two would be cut in the middle of a face.
  for (const row of [`so ${value}`, `oh, ${value}`]) {
    const text = format({ content: content([node(row)]) })
    expect(text.endsWith('😀…')).toBe(true)
  }
})

it('reads the window without holding up the core where it can', async () => {
  const read = async (addon: Partial<AccessibilityAddon> | null, accessibility = true) =>
    createScreenContext({
      can: { accessibility },
      accessibility: { loadMacAxAddon: () => addon as AccessibilityAddon },
    }).getScreenContext()
  const answer = (code: string): ScreenContext => ({
    success: false,
    source: 'macos-accessibility',
    error: { code, message: '' },
  })
  const getScreenContext = () => answer('sync')
  expect((await read({ getScreenContext })).error?.code).toBe('sync')
  expect(
    (await read({ getScreenContext, getScreenContextAsync: async () => answer('async') })).error?.code,
  ).toBe('async')
  expect((await read({ getScreenContextAsync: async () => answer('async') })).error?.code).toBe(
    'ADDON_UNAVAILABLE',
  )
  expect((await read(null, false)).error?.code).toBe('UNSUPPORTED_PLATFORM')
  const failing = await read({
    getScreenContext: () => {
      throw new Error('broken')
    },
  })
  expect(failing.error).toEqual({ code: 'FAILED', message: 'broken' })
})
