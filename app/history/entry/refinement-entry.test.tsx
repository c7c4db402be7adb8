// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { shareEqualWrites } from '../../api/equal-writes'
import { Dialog } from '../../components/ui/dialog'
import { playCore } from '../../page.fixture'
import { type SpeechHistoryItem, toSpeechHistoryItem } from '../item'
import { storedTake } from '../take.fixture'
import { getHistoryFeedback } from './feedback'
import { RefinementEntry, type RefinementEntryProps } from './refinement-entry'
import { rescueDurationLabel } from './shown-text'

/**
 * Holds the bodies that the backend accepted, in the order of their arrival.
 */
const answers: Record<string, unknown>[] = []
let isBackendUp = true
// Vitest hoists this mock above the declarations, so the factory must not read answers or
// isBackendUp itself. Only the request handler does, and it runs later, during a test.
vi.mock('../../api/session/auth', () => {
  const apiFetch = shareEqualWrites(async (_, init) => {
    if (!isBackendUp) return new Response('', { status: 500 })
    answers.push(JSON.parse(String(init?.body)))
    // The id counts the accepted answers, so the first is 'feedback_1' and a refused one uses up
    // no number.
    return Response.json({ data: { uid: `feedback_${answers.length}` } })
  })
  return { useAuth: () => ({ apiFetch }) }
})

const variant = (toneName: string, processedText: string) => ({
  toneName,
  processedText,
  appLabel: 'Notes',
  createdAt: '2026-01-05T15:07:00Z',
})
/**
 * The spaces around the raw transcript are deliberate test data: the entry shows and copies 'hello
 * there', but feedback sends the text untrimmed.
 */
const record = storedTake({
  rawTranscript: ' hello there ',
  processedTexts: [variant('__auto__', 'Hello there.')],
  createdAt: '2026-01-05T15:07:00Z',
})
const itemOf = (more: Partial<SpeechHistoryItem> = {}) => ({ ...toSpeechHistoryItem(record), ...more })
const style = (id: string, label: string) => ({
  id,
  label,
  description: '',
  promptKeywords: [],
  templateId: null,
  copiedFromToneUid: null,
})

const host = { onCopy: vi.fn(), onDelete: vi.fn(), onReprocess: vi.fn(), onRetry: vi.fn() }
/**
 * Since more is spread last, a test can override the tone options and the callbacks too.
 */
const entry = (item: SpeechHistoryItem, more: Partial<RefinementEntryProps> = {}) => (
  <QueryClientProvider client={new QueryClient()}>
    <RefinementEntry
      item={item}
      toneOptions={[style('auto', 'auto'), style('email', 'Email')]}
      isReprocessing={false}
      {...host}
      {...more}
    />
  </QueryClientProvider>
)
const click = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
/**
 * Lists the view buttons that are present, in this fixed order and not in that of the page.
 */
const views = () =>
  ['Original', 'Command', 'Polished'].filter((name) => screen.queryByRole('button', { name }))
/**
 * The menu is opened by keyboard, and its items are awaited because they may not be there right
 * after the key press.
 */
async function openStyles(): Promise<string[]> {
  fireEvent.keyDown(screen.getByRole('button', { name: /^Style/ }), { key: 'Enter' })
  return (await screen.findAllByRole('menuitemradio')).map(({ textContent }) => textContent ?? '')
}

// The dialog is loaded beforehand because tests look for it right after a click, without waiting.
beforeAll(Dialog.load)
beforeEach(() => {
  playCore({})
  // Less motion is asked for, so that a text changes at once.
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  // Votes are remembered in local storage and would otherwise carry over into the next test.
  localStorage.clear()
  // The mock holds on to this very array, so it is emptied in place.
  answers.length = 0
  isBackendUp = true
  for (const callback of Object.values(host)) callback.mockClear()
})
afterEach(cleanup)

describe('an entry', () => {
  it('opens on what the style made of it, and copies what it shows', () => {
    render(entry(itemOf()))
    click('Copy')
    expect(host.onCopy).toHaveBeenLastCalledWith(expect.anything(), 'Hello there.')
    click('Original')
    expect(screen.getByText('hello there')).toBeTruthy()
    click('Copy')
    expect(host.onCopy).toHaveBeenLastCalledWith(expect.anything(), 'hello there')
  })

  it('offers the styles that it was not written in yet, and shows the new text when it comes', async () => {
    const item = itemOf()
    const { rerender } = render(entry(item))
    click('Original')
    // The take's '__auto__' text and the option 'auto' make one item, 'Auto', and not two.
    expect(await openStyles()).toEqual(['Auto', 'Email'])
    fireEvent.click(screen.getByRole('menuitemradio', { name: 'Email' }))
    expect(host.onReprocess).toHaveBeenCalledWith(item, 'email')
    const processedTexts = [...item.processedTexts, variant('Email', 'Dear all, hello.')]
    // The text arrives as a new prop. The entry was showing the original, and must switch to the
    // style asked for by itself.
    rerender(entry({ ...item, processedTexts }))
    expect(screen.getByText('Dear all, hello.')).toBeTruthy()
    // When the new text disappears again, the entry has to fall back to one that exists.
    rerender(entry(item))
    expect(screen.getByText('Hello there.')).toBeTruthy()
  })

  it('without a styled text keeps the original in view until there is one', async () => {
    // Both fields are cleared, since either one could supply a styled text.
    const item = itemOf({ processedTexts: [], processedText: null })
    render(entry(item))
    expect(views()).toEqual(['Original'])
    expect(await openStyles()).toEqual(['auto', 'Email'])
    fireEvent.click(screen.getByRole('menuitemradio', { name: 'Email' }))
    // The choice of 'Email' has no text to show yet, so the view must not go blank.
    expect(screen.getByText('hello there')).toBeTruthy()
  })

  it('of a voice command tells the command and what it was applied to', () => {
    const command = {
      type: 'voice_command',
      voiceCommandRaw: 'hi all',
      voiceCommandName: 'more polite',
    } as const
    render(entry(itemOf(command)))
    expect(views()).toEqual(['Original', 'Command', 'Polished'])
    expect(screen.queryByRole('button', { name: /^Style/ })).toBeNull()
    click('Original')
    // For a voice command the original is 'hi all', the text it was applied to, and not the raw
    // transcript 'hello there'.
    expect(screen.getByText('hi all')).toBeTruthy()
    click('Command')
    expect(screen.getByText('more polite')).toBeTruthy()
  })

  it('is deleted only after a question', () => {
    render(entry(itemOf()))
    click('Delete')
    expect(host.onDelete).not.toHaveBeenCalled()
    // The entry has a 'Delete' button of its own, so the search is limited to the dialog.
    fireEvent.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'Delete' }))
    expect(host.onDelete).toHaveBeenCalledTimes(1)
    expect(screen.queryByRole('dialog')).toBeNull()
  })
})

describe('a take that was cut off', () => {
  // The take carries two texts although its rescue is pending, so the tests show that the pending
  // state decides what is offered. Its 65 seconds read as '1-minute 5-second'.
  const item = itemOf({
    rescuePending: true,
    rescueReason: 'unexpected_socket_close',
    rescueDurationSeconds: 65,
    processedTexts: [variant('Original', 'hello'), variant('Email', 'hello there')],
  })

  it('offers to recover its text, unless the core is still at it', () => {
    const { rerender } = render(entry(item, { toneOptions: [style('email', 'Email')] }))
    expect(views()).toEqual(['Original'])
    expect(screen.queryByRole('button', { name: /^Style/ })).toBeNull()
    screen.getByText(
      'Transcription was interrupted. Recover text from your saved 1-minute 5-second audio recording.',
    )
    click('Retry')
    expect(host.onRetry).toHaveBeenCalledWith(item)
    // Only the in-flight flag changes here, and it alone must remove the Retry button.
    rerender(entry(item, { rescueInFlight: true }))
    screen.getByText('Transcribing… this will update as soon as the text is ready.')
    expect(document.body.textContent).not.toContain(item.appName)
    expect(screen.queryByRole('button', { name: 'Retry' })).toBeNull()
  })

  it('shows its words where they are known to the end', () => {
    // Only the reason differs from the test before: with 'session_backup' the words themselves are
    // in view, and Retry is still offered.
    render(entry({ ...item, rescueReason: 'session_backup' }))
    screen.getByText('hello there')
    expect(screen.getByRole('button', { name: 'Retry' })).toBeTruthy()
  })

  // Seconds are rounded first: 60.4 becomes 60 and stays in seconds, while 60.5 becomes 61 and is
  // split into minutes. A positive length gives at least one second, zero gives no label, and 120
  // has no seconds part.
  it.each([
    [null, null],
    [0, null],
    [0.3, '1-second'],
    [60.4, '60-second'],
    [60.5, '1-minute 1-second'],
    [120, '2-minute'],
  ])('of %s s tells its length as %s', (seconds, label) => {
    expect(rescueDurationLabel(seconds)).toBe(label)
  })
})

describe('an opinion', () => {
  it('is sent with its reasons and remembered, and the next one replaces it', async () => {
    const { unmount } = render(entry(itemOf()))
    click('Bad transcription')
    // 'Meaning' is clicked three times, so it goes on, off and on again. It therefore comes last
    // in the issues expected below.
    for (const reason of ['Meaning', 'Language', 'Transcription', 'Meaning', 'Meaning']) click(reason)
    click('Submit')
    await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
    expect(answers).toEqual([
      {
        source: 'history',
        isAccurate: false,
        issues: ['language_accent', 'transcription_incorrect', 'changed_meaning'],
        rawTranscript: ' hello there ',
        polishedTranscript: 'Hello there.',
      },
    ])
    unmount()
    // A freshly mounted entry has no state of its own left, so the pressed button must come from
    // storage.
    render(entry(itemOf()))
    const bad = screen.getByRole('button', { name: 'Bad transcription' })
    expect(bad.getAttribute('aria-pressed')).toBe('true')
    click('Good transcription')
    await waitFor(() => expect(bad.getAttribute('aria-pressed')).toBe('false'))
    // The second vote carries the id of the first, and none of its reasons or texts.
    expect(answers[1]).toEqual({ source: 'history', isAccurate: true, uid: 'feedback_1' })
  })

  it('is that of its take, though the next one gets the same', async () => {
    // Both votes have the same body, and the mocked apiFetch is wrapped in shareEqualWrites. Each
    // take must still get an id of its own, or changing one vote later would change the other's.
    for (const uid of ['t1', 't2']) {
      const { unmount } = render(entry(itemOf({ uid })))
      click('Good transcription')
      await waitFor(() => expect(getHistoryFeedback(uid)).not.toBeNull())
      unmount()
    }
    expect(['t1', 't2'].map((uid) => getHistoryFeedback(uid)?.uid)).toEqual(['feedback_1', 'feedback_2'])
  })

  it('that does not arrive stays in its dialog', async () => {
    // Each request is now answered with status 500, and nothing is added to answers.
    isBackendUp = false
    render(entry(itemOf()))
    click('Bad transcription')
    click('Too slow')
    click('Submit')
    await waitFor(() => expect(screen.getByRole('button', { name: 'Submit' })).toBeTruthy())
    // The chosen reason has to survive the failure, so that the user can submit again without
    // choosing anew.
    expect(screen.getByRole('button', { name: 'Too slow' }).getAttribute('aria-pressed')).toBe('true')
    // A vote that the backend did not accept must not be remembered on this device either.
    expect(localStorage.getItem('history-feedback-v1')).toBeNull()
  })
})
