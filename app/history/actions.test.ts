// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { UserFacingError } from '../api/errors'
import { createHistoryActions } from './actions'
import type { SpeechHistoryItem } from './item'
import { OFFLINE_REPROCESS_MESSAGE } from './reprocess'

/**
 * vi.mock is lifted above the imports, and vi.hoisted lifts this list along with it. Both kinds of
 * toast land here, errors marked with "! ", so one comparison shows what was said and that nothing
 * else was.
 */
const said = vi.hoisted((): string[] => [])
vi.mock('../components/ui/toasts', () => ({
  showSuccessToast: (message: string) => said.push(message),
  showErrorToast: (message: string) => said.push(`! ${message}`),
}))

const item = {
  uid: 't1',
  type: 'polish',
  sourceType: 'selected_text',
  toneLabel: 'Email',
  appName: '',
} as SpeechHistoryItem
/**
 * Has another tone than the item, so the analytics show whose label was taken.
 */
const result = { originalText: 'a', processedText: 'b', toneLabel: 'Casual' }
const capture = vi.fn()
/**
 * Dependencies that all succeed. The failing cases below replace one at a time.
 */
const works = {
  source: 'dashboard',
  typeOf: () => 'refinement',
  writeClipboard: async () => {},
  deleteTakes: async () => true,
  reprocess: async () => result,
  retry: async () => result,
  capture,
  onOffline: () => void said.push('offline'),
}

beforeEach(() => {
  said.length = 0
  capture.mockClear()
})

// Copying and deleting report the item's own tone, the other two that of the result. The 'x'
// serves as text or tone id, and the rest ignore it.
it.each([
  ['onCopy', 'copied', 'Copied to clipboard', 'Email'],
  ['onDelete', 'deleted', 'Deleted', 'Email'],
  ['onReprocess', 'reprocessed', 'Rewritten in Casual', 'Casual'],
  ['onRetry', 'retried', 'Recovered from your saved audio', 'Casual'],
] as const)('%s says what it did', async (name, action, message, tone_label) => {
  await createHistoryActions(works)[name](item, 'x')
  expect(said).toEqual([message])
  expect(capture).toHaveBeenCalledExactlyOnceWith(
    'history_item_acted_on',
    expect.objectContaining({ action, tone_label, source: 'dashboard', history_type: 'refinement' }),
  )
})

/**
 * Rejects when called, not when defined, so no rejection is left unhandled before its test runs.
 */
const failing = (error: Error) => () => Promise.reject<never>(error)
const fail = failing(new Error('500'))
const offline = failing(new UserFacingError(OFFLINE_REPROCESS_MESSAGE))

// Deleting can fail by resolving to false or by rejecting, and both must read the same. A missing
// connection calls onOffline and shows no toast.
it.each([
  ['onCopy', { writeClipboard: fail }, "! Couldn't copy that. Please try again."],
  ['onDelete', { deleteTakes: () => Promise.resolve(false) }, "! Couldn't delete that. Please try again."],
  ['onDelete', { deleteTakes: fail }, "! Couldn't delete that. Please try again."],
  ['onReprocess', { reprocess: fail }, "! Couldn't apply that style. Please try again."],
  ['onReprocess', { reprocess: offline }, 'offline'],
  ['onRetry', { retry: fail }, "! Couldn't recover this transcription. Please try again."],
] as const)('%s reports nothing as done that failed', async (name, broken, message) => {
  await createHistoryActions({ ...works, ...broken })[name](item, 'x')
  expect(said).toEqual([message])
  expect(capture).not.toHaveBeenCalled()
})
