import { expect, test } from 'vitest'
import { isCreditsBlockMessage } from '../../../shared/credits/block-message'
import type { TranscriptionMode } from '../../ipc/schemas'
import {
  buildManualPasteToastMessage,
  classifyTranscriptionError,
  normalizeTranscriptionRuntimeErrorToast,
} from './errors'
import { hasWeeklyLimitReachedFromPayload } from './quota'

const GENERIC = "Wembrix couldn't finish that. Please try again."
const WEEKLY = "You've used your free credits for this week."

test.each<[string | null, TranscriptionMode, string | null]>([
  ['  ', 'soniox', null],
  ['Request failed: HTTP 402', 'soniox', WEEKLY],
  ['402 from soniox', 'soniox', WEEKLY],
  ['took 402 ms', 'soniox', GENERIC],
  ['Too many requests', 'local', 'Wembrix is busy right now. Try again in a moment.'],
  [
    'NotAllowedError',
    'macos-speech',
    'Microphone access is off. Turn it on in System Settings to use dictation.',
  ],
  [
    'No microphone device was found.',
    'soniox',
    'Your microphone disconnected. Reconnect it or pick another in Settings.',
  ],
  ['Apple Speech stopped', 'soniox', GENERIC],
  ['Apple Speech stopped', 'local', 'Basic is unavailable right now. Try again, or switch to Pro.'],
])('the engine error %j in %s reads %j', (error, mode, toast) => {
  expect(normalizeTranscriptionRuntimeErrorToast(error, mode)).toBe(toast)
})

test.each([
  ['WebSocket timed out', false, 'connection_failed'],
  ['permission request timeout', false, 'permission_denied'],
  ['got 429', false, 'rate_limited'],
  ['got 429', true, 'quota_exceeded'],
  [null, false, 'unknown'],
])('the engine error %j (quota record: %s) counts as %s', (error, quota, type) => {
  expect(classifyTranscriptionError(error, quota)).toBe(type)
})

test('a spent allowance is recognised in errors and in replies', () => {
  expect(isCreditsBlockMessage('Insufficient Weekly Allowance')).toBe(true)
  expect(isCreditsBlockMessage('HTTP 402')).toBe(false)
  expect(hasWeeklyLimitReachedFromPayload({ data: { weeklyUsed: 0 } })).toBe(true)
  expect(hasWeeklyLimitReachedFromPayload({ data: null, message: 'Weekly limit reached' })).toBe(true)
  expect(hasWeeklyLimitReachedFromPayload({ message: 5 })).toBe(false)
})

test('a paste that the user has to finish names the key, unless the error says more', () => {
  expect(buildManualPasteToastMessage(' ', 'windows')).toBe('Click a text box and press Ctrl+V to paste.')
  expect(buildManualPasteToastMessage(' No field. ', 'macos')).toBe('No field.')
})
