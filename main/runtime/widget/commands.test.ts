import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { toClipboardHtml } from '../controller/clipboard'
import { createRehearsal, type Script } from '../controller/rehearsal.fixture'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const selected = { success: true, text: ' a long paragraph ', packageId: 'org.mail', appName: 'Mail' }
const styled = (cleanedTranscript: string, uid = 'row-2') => ({ data: { cleanedTranscript, uid } })

describe('a style chosen in the widget', () => {
  const FAILED = "Wembrix couldn't finish that. Please try again."
  it.each<[string, Partial<Script>, { pasted: string[]; told: string; rows: number }]>([
    [
      'puts the selected text in that style',
      { selected, backend: styled('short') },
      { pasted: ['short'], told: '', rows: 1 },
    ],
    [
      'asks for a selection',
      {},
      { pasted: [], told: 'Select some text first, then choose a style.', rows: 0 },
    ],
    [
      'says when the selection may not be read',
      { selected: { success: false, error: 'Accessibility permission required.' } },
      { pasted: [], told: 'Accessibility permission required.', rows: 0 },
    ],
    [
      'leaves the text alone when the backend stays silent',
      { selected, backend: { afterMs: 31_000 } },
      { pasted: [], told: 'That took too long. Please try again.', rows: 0 },
    ],
    ['leaves the text alone offline', { selected, online: false }, { pasted: [], told: FAILED, rows: 0 }],
    [
      'leaves the text alone when the backend fails',
      { selected, backend: { status: 500, data: {} } },
      { pasted: [], told: FAILED, rows: 0 },
    ],
    [
      'shows the text that only reached the clipboard',
      { selected, backend: styled('short'), paste: { success: true, clipboardOnly: true } },
      { pasted: ['short'], told: 'short', rows: 1 },
    ],
  ])('%s', async (_, script, outcome) => {
    const { command, wait, shown, pasted, told, rows, charges } = createRehearsal(script)
    command('set-tone', { toneId: 'chat' })
    await wait(200)
    // The pill stays as it is: the selection bubble shows the work.
    expect(shown().phase).toBe('idle')
    await wait(script.backend?.afterMs ? 31_000 : 1000)
    expect({ pasted, told: told(), rows: rows.length }).toEqual(outcome)
    expect(charges).toHaveBeenCalledTimes(rows.length)
  })

  it.each([
    ['Mail', 'Mail'],
    ['', 'Unknown'],
  ])('is named in the request, and the row tells that the text came from "%s"', async (appName, appLabel) => {
    const { command, wait, requests, rows, event } = createRehearsal({
      selected: { ...selected, appName },
      backend: styled('short'),
    })
    command('set-tone', { toneId: 'chat' })
    await wait(1000)
    expect(requests[0]?.body).toMatchObject({
      rawTranscript: 'a long paragraph',
      toneFromFrontend: 'chat',
      type: 'polish',
      isSelectedText: true,
      sttSource: 'none',
    })
    expect(rows[0]).toMatchObject({
      uid: 'row-2',
      sourceType: 'selected_text',
      appLabel,
      tone: 'Chat',
    })
    for (const name of ['output_regenerated', 'output_inserted', 'style_applied']) {
      expect(event(name)).toMatchObject({ surface: 'widget_bubble' })
    }
  })

  it('is for the selected text, not for what was said in the tour before', async () => {
    const { command, wait, now, dictate, requests } = createRehearsal({ tour: { active: true } })
    await dictate(1000)
    now.tour = {}
    now.selected = selected
    command('set-tone', { toneId: 'chat' })
    await wait(1000)
    expect(requests.at(-1)?.body.rawTranscript).toBe('a long paragraph')
  })

  it('takes the place of the one chosen before it, whose text would land beside it', async () => {
    const { command, wait, now, pasted, rows } = createRehearsal({
      selected,
      backend: { afterMs: 1000, ...styled('short') },
    })
    command('set-tone', { toneId: 'chat' })
    await wait(300)
    now.backend = { afterMs: 1000, ...styled('polite', 'row-3') }
    command('set-tone', { toneId: 'mail' })
    await wait(5000)
    expect([pasted, rows.map(({ uid }) => uid)]).toEqual([['polite'], ['row-3']])
  })

  it('waits on the card when another window has come to the front', async () => {
    const { command, wait, now, pasted, told, calls } = createRehearsal({
      selected,
      backend: styled('short'),
    })
    command('set-tone', { toneId: 'chat' })
    await wait(100)
    now.window = 2
    await wait(1000)
    expect([pasted, told()]).toEqual([[], 'short'])
    expect(calls).toContain('clipboard short')
  })

  it('is forgotten with a sign-out, even when a take has begun since', async () => {
    const { command, wait, pasted, rows, press, signOut } = createRehearsal({
      selected,
      backend: { afterMs: 3000, ...styled('short') },
    })
    command('set-tone', { toneId: 'chat' })
    await wait(100)
    press()
    await wait(1000)
    signOut()
    await wait(5000)
    expect([pasted, rows]).toEqual([[], []])
  })

  it('lets a take begin meanwhile, and leaves that take alone', async () => {
    const { command, wait, now, shown, pasted, told, press, release } = createRehearsal({
      selected,
      backend: { afterMs: 3000, ...styled('short') },
    })
    command('set-tone', { toneId: 'chat' })
    await wait(100)
    now.selected = { success: false }
    press()
    await wait(1000)
    expect(shown()).toMatchObject({ phase: 'recording', isProcessing: false })
    await wait(3000)
    expect(pasted).toEqual(['short'])
    now.backend = {}
    release()
    await wait(1000)
    expect(pasted).toEqual(['short', 'Hello, world.'])
    expect(told()).toBe('')
  })
})

it('gives the text on the card another style, on the clipboard too', async () => {
  const { command, now, wait, dictate, told, shown, calls, charges } = createRehearsal({
    paste: { success: true, clipboardOnly: true },
  })
  now.backend = { data: { cleanedTranscript: 'Hello, world.', uid: 'row-1', tone: 'Chat' } }
  await dictate(1000)
  expect(shown().pasteActiveToneId).toBe('chat')
  now.backend = { afterMs: 100, ...styled('<hey> &\nyou') }
  command('paste-tone-change', { toneId: 'chat' })
  await wait(200)
  expect(told()).toBe('<hey> &\nyou')
  expect(shown()).toMatchObject({ pasteActiveToneId: 'chat', pasteToneUpdate: true, pastePersist: true })
  expect(calls).toEqual(
    expect.arrayContaining(['clipboard &lt;hey&gt; &amp;<br>you', 'variant row-1 Chat <hey> &\nyou']),
  )
  expect(charges).toHaveBeenCalledTimes(2)

  now.backend = { status: 402 }
  for (const toneId of ['mail', 'mail']) {
    command('paste-tone-change', { toneId })
    await wait(1000)
  }
  expect(told()).toBe("<hey> &\nyou | Couldn't apply the style. You're out of talk time.")
  expect(shown().pasteActiveToneId).toBe('chat')
  expect(charges).toHaveBeenCalledTimes(2)
})

it('shows the same text on a new card when the former one was closed', async () => {
  const paste = { success: true, clipboardOnly: true }
  const { command, wait, told } = createRehearsal({ selected, backend: styled('short'), paste })
  for (let time = 0; time < 2; time++) {
    for (const toneId of ['mail', 'chat']) {
      command('set-tone', { toneId })
      await wait(1000)
      expect(told()).toBe('short')
    }
    command('card-closed', { text: 'short' })
    await wait(0)
    expect(told()).toBe('')
  }
})

it('asks for another style with what stood around the cursor', async () => {
  const paste = { success: true, clipboardOnly: true }
  const { command, wait, dictate, requests } = createRehearsal({ paste })
  await dictate(1000)
  command('paste-tone-change', { toneId: 'chat' })
  await wait(1000)
  expect(requests.map(({ body }) => body.screenContext)).toEqual(['around the cursor', 'around the cursor'])
})

it('takes an old failure away once something has worked', async () => {
  const { command, now, wait, told } = createRehearsal({ selected, backend: { status: 500, data: {} } })
  command('set-tone', { toneId: 'chat' })
  await wait(1000)
  expect(told()).not.toBe('')
  now.backend = styled('short')
  command('set-tone', { toneId: 'chat' })
  await wait(1000)
  expect(told()).toBe('')
})

it('turns the selection bubble off on the way to its settings', async () => {
  const { command, wait, calls } = createRehearsal()
  command('open-settings', { section: 'widget', bubbleWidgtTooltip: 'false' })
  command('open-settings', { section: 'history' })
  command('open-settings', { section: 'anything' })
  await wait(0)
  expect(calls.filter((call) => /bubble|navigate/.test(call)).sort()).toEqual([
    'bubble off',
    'navigate history {}',
    'navigate settings {"settingsSection":"widget","settingsHighlight":"selection-interaction"}',
  ])
})

it.each<[string, Partial<Script>, string[], string]>([
  ['from Pro to Basic', {}, ['prefer macos-speech'], ''],
  ['from Basic to Pro', { mode: 'macos-speech' }, ['prefer soniox'], ''],
  [
    'not to a Pro that cannot be paid for',
    { mode: 'macos-speech', usage: { canUseCloud: false, cloudBlockedMessage: 'No credits.' } },
    [],
    'No credits.',
  ],
])('switches the mode %s', async (_, script, preferred, message) => {
  const { command, wait, calls, told } = createRehearsal(script)
  command('toggle-mode')
  await wait(0)
  expect(calls.filter((call) => call.startsWith('prefer'))).toEqual(preferred)
  expect(told()).toBe(message)
})

it('does not switch the mode during a take', async () => {
  const { command, press, wait, calls, told } = createRehearsal()
  press()
  await wait(500)
  command('toggle-mode')
  await wait(0)
  expect(told()).toBe('Finish or cancel this dictation before switching modes.')
  expect(calls).not.toContain('prefer macos-speech')
})

it('ignores what it does not know, and fields of the wrong type', async () => {
  const { command, wait, told, calls, events } = createRehearsal()
  await wait(0)
  const before = [calls.length, events.length]
  for (const action of ['overlay-action', 'constructor', '']) command(action)
  command('set-tone', { toneId: 7 })
  command('transcription-feedback', { isAccurate: 'true' })
  command('nps-feedback', { score: '9' })
  await wait(1000)
  expect([calls.length, events.length, told()]).toEqual([...before, ''])
})

it('writes text for the clipboard as HTML', () => {
  expect(toClipboardHtml('a < b & c\nd')).toBe('a &lt; b &amp; c<br>d')
})
