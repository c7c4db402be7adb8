/*
 * Pins down which argument lists the channel schemas let through. Two tables of examples, one
 * accepted and one refused, run against the same `args` schemas, and many entries come in pairs
 * that sit on either side of a limit. Further tests cover the completeness of the table, dropped
 * and defaulted fields, and the longest rescue recording.
 */
import { expect, test } from 'vitest'
import { type ChannelName, ipcSchemas } from './registry'
import * as schemas from './schemas'

test('every channel of every family is in the one table', () => {
  // Families are found by the ending of their export name, so a schema exported under another
  // ending is not counted. Keys are not made unique: a channel declared in two families appears
  // twice and fails the comparison.
  const families = Object.entries(schemas).filter(([name]) => name.endsWith('IpcSchema'))
  expect(families.flatMap(([, family]) => Object.keys(family)).toSorted()).toEqual(
    Object.keys(ipcSchemas).toSorted(),
  )
})

/**
 * The three nulls have to be written out: `{ active: false }` alone is among the refused.
 */
const tourState = {
  active: false,
  toneOverrideId: null,
  additionalInstructions: null,
  commandSelectionText: null,
}
const card = { title: 'a', actionId: 'b' }
/**
 * Valid as it stands, so a refused case that spreads it and changes one field fails because of
 * that field.
 */
const row = {
  id: 'a',
  transcriptionUid: null,
  createdAt: '2025-01-01T00:00:00.000Z',
  updatedAt: '2025-01-01T00:00:00.000Z',
  reason: 'session_backup',
  sttSource: 'local',
  sampleRate: 16000,
  transcriptSnapshot: '',
  audio: new Int16Array(2),
}

/**
 * Each entry is a channel followed by its arguments. `db-history-list` takes both an empty list
 * and a single undefined, which are lists of different length to a schema.
 */
const accepted: [ChannelName, ...unknown[]][] = [
  ['db-history-list'],
  ['db-history-list', undefined],
  ['db-history-list', { limit: null, skip: null }],
  ['db-tone-usage-get-widget-selection', 'user_1'],
  ['window-set-close-holds', ['tour', 'tour']],
  ['window-set-close-holds', []],
  ['widget-feedback-banner-show', { trigger: null }],
  ['rescue-store:save', { audio: new Int16Array(0), reason: 'empty_transcript' }],
  ['rescue-store:import', row],
  ['dictation:start'],
  ['dictation-runtime:show-widget-toast', { message: 'a'.repeat(500) }],
  ['dictation-runtime:show-widget-action-card', { ...card, dismissAfterMs: 600_000 }],
  ['dictation-runtime:show-widget-action-card', { ...card, dismissAfterMs: null }],
  ['dictation-runtime:notify-data-changed', { resources: ['tones', 'tones'] }],
  ['dictation-runtime:apply-credit-deduction', { rawWordCount: 3, mode: null }],
  ['dictation-runtime:set-tour-state', tourState],
  ['auth-request-password-reset', 'a.b@example.com'],
]
test.each(accepted)('%s takes %j', (channel, ...args) => {
  expect(ipcSchemas[channel].args.safeParse(args).error).toBeUndefined()
})

/**
 * The near misses of the table above: 600,000 ms passes there and 600,001 fails here, two holds
 * pass and five fail. `window-minimize` takes no argument, so even an explicit undefined is one
 * too many.
 */
const refused: [ChannelName, ...unknown[]][] = [
  ['window-minimize', undefined],
  ['window-set-close-holds', ['tour', 'tour', 'tour', 'tour', 'tour']],
  ['window-set-close-holds', ['editor']],
  ['widget-placement-set', 'top'],
  ['widget-feedback-banner-show', {}],
  ['screen-context-get', { maxDepth: Number.POSITIVE_INFINITY }],
  ['screen-context-get', null],
  ['db-history-get', ''],
  ['rescue-store:save', { audio: [0, 1], reason: 'empty_transcript' }],
  ['rescue-store:save', { audio: new Int16Array(0), reason: 'empty_transcript', transcriptionUid: '' }],
  ['rescue-store:import', { ...row, sampleRate: 16000.5 }],
  ['rescue-store:import', { ...row, createdAt: 'a'.repeat(65) }],
  ['dictation:start', { language: 'a'.repeat(41) }],
  ['dictation-runtime:show-widget-toast', { message: '' }],
  ['dictation-runtime:show-widget-action-card', { ...card, dismissAfterMs: 600_001 }],
  ['dictation-runtime:show-widget-action-card', { ...card, dismissAfterMs: 1.5 }],
  ['dictation-runtime:notify-data-changed', { resources: [] }],
  ['dictation-runtime:apply-credit-deduction', { rawWordCount: 3.5, mode: null }],
  ['dictation-runtime:apply-credit-deduction', { rawWordCount: 3 }],
  ['dictation-runtime:set-tour-state', { active: false }],
  ['dictation-runtime:set-preferred-audio-input', {}],
  ['auth-sign-in-email', 'nobody', 'secret'],
  ['auth-sign-in-email', 'a@example.com', ''],
  ['auth-request-password-reset', 'a@example.com', '/reset'],
]
test.each(refused)('%s refuses %j', (channel, ...args) => {
  expect(ipcSchemas[channel].args.safeParse(args).success).toBe(false)
})

test('what a record does not declare is dropped, and what it defaults is filled in', () => {
  expect(ipcSchemas['widget-tour-highlight-set'].args.parse([{ active: true, extra: 1 }])).toEqual([
    { active: true },
  ])
  expect(ipcSchemas['local-stt:transcribe'].args.parse([{ audioBase64: '' }])).toEqual([
    { audioBase64: '', language: null },
  ])
})

test('a rescue recording lasts four hours at most', () => {
  // 4 × 3600 s × 16,000 samples is 230,400,000, and the one sample more is what must trip the
  // limit. At two bytes each that still fits in the 512 MiB frame that the pages accept, so it is
  // the schema that sets the bound.
  const audio = new Int16Array(4 * 3600 * 16000 + 1)
  const result = ipcSchemas['rescue-store:save'].args.safeParse([{ audio, reason: 'session_backup' }])
  expect(result.error?.issues[0]?.message).toBe('rescue audio too long')
})
