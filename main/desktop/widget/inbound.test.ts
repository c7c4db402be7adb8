/*
 * Drives the inbound handler with raw channel names and payloads, and checks what comes out:
 * commands in `commands`, replies in `sent`, or calls on the faked dependencies. Two tables cover
 * the synchronous gestures, one for accepted messages and one for payloads that must have no
 * effect. Pasting and selection reading answer later, so those tests poll `sent` before they look
 * at it.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { WidgetCommand } from '../../ipc/notifications'
import type { WidgetBridgeMessage } from './channels'
import { createInboundMessages, type InboundDeps } from './inbound'

const end = { x: 1, y: 2, width: 1, height: 18 }
let sent: WidgetBridgeMessage[]
let commands: WidgetCommand[]
let deps: InboundDeps
let receive: ReturnType<typeof createInboundMessages>
/**
 * Adds the prefix that names carry on the line, so the tables can use the short names.
 */
const from = (name: string, payload?: unknown) => receive({ channel: `widget-bridge:${name}`, payload })

// Every test gets its own handler, because the handler remembers the last previewed text. Tests
// may still replace functions such as `deps.insertText` afterwards: those are looked up on `deps`
// at the moment of the call.
beforeEach(() => {
  sent = []
  commands = []
  deps = {
    send: (message) => sent.push(message),
    state: { whole: vi.fn(), syncSetting: vi.fn() },
    frontmost: { receive: vi.fn() },
    ratingPrompts: { recordRatingPromptAction: vi.fn(async () => {}), takeRatingPromptAnswered: () => false },
    onCaptureMessage: vi.fn(),
    preview: vi.fn(async () => {}),
    insertText: vi.fn(async () => ({ success: true, verified: true })),
    copySelectedText: async () => ({ success: true, text: ' chosen ', end, appBundleId: 'Editor' }),
    notePlace: async () => ({ id: 1, window: 1 }),
    // Only the text 'still there' counts as still selected; after a preview of anything else, a
    // paste is refused.
    hasMovedOn: async (_, selected) => selected !== 'still there',
    hasAccessibilityPermission: async () => true,
    writeClipboard: vi.fn(),
    setWidgetPlacement: vi.fn(async () => {}),
    hasListener: () => true,
    deliverCommand: (command) => commands.push(command),
    widgetInteractionGuard: vi.fn(),
    showAndFocusMainWindow: vi.fn(),
    broadcastCapturedKey: vi.fn(),
    handleDictionaryCorrectionAction: () => false,
  }
  receive = createInboundMessages(deps)
})

// The rows also pin the clean-up of fields: ' t ' becomes 't' and wins over the package, a blank
// tone falls back to the package, the issues [1, 'a'] keep only 'a', and an unknown surface
// becomes 'main-widget'.
it.each([
  ['start-recording', { nativeTrigger: 'fn_key' }, { action: 'start-recording', nativeTrigger: 'fn_key' }],
  ['push-to-talk-armed', undefined, { action: 'prepare-recording' }],
  ['apply-tone', { toneId: ' t ', packageId: 'p' }, { action: 'set-tone', toneId: 't' }],
  [
    'apply-tone',
    { toneId: ' ', packageId: 'p', appName: ' A ' },
    { action: 'set-tone-from-package', packageId: 'p', appName: 'A' },
  ],
  [
    'transcription-feedback',
    { isAccurate: false, issues: [1, 'a'], surface: 'x' },
    { action: 'transcription-feedback', isAccurate: false, feedbackSurface: 'main-widget', issues: ['a'] },
  ],
  [
    'transcription-feedback',
    { isAccurate: true, issues: [], comment: '' },
    { action: 'transcription-feedback', isAccurate: true, feedbackSurface: 'main-widget' },
  ],
  ['csat-feedback', { rating: 4 }, { action: 'csat-feedback', rating: 4 }],
  ['nps-dismissed', undefined, { action: 'nps-dismissed', answered: false }],
  ['overlay-action', { actionId: 'a' }, { action: 'overlay-action', overlayActionId: 'a' }],
  ['open-settings', { section: 'history' }, { action: 'open-settings', section: 'history' }],
])('%s %j is a command', (name, payload, command) => {
  from(name, payload)
  expect(commands).toEqual([{ source: 'native_widget', ...command }])
})

// Wrong types are dropped and not converted: the string '4' is no rating and 'true' is no verdict.
it.each([
  ['apply-tone', {}],
  ['paste-tone-change', { toneId: ' ' }],
  ['transcription-feedback', { isAccurate: 'true' }],
  ['csat-feedback', { rating: '4' }],
  ['placement-changed', { placement: 'top' }],
  ['preview-tone', { toneId: 'a', text: ' ' }],
  ['show-widget', {}],
])('%s %j is nothing', (name, payload) => {
  from(name, payload)
  expect([commands, sent]).toEqual([[], []])
  expect(deps.setWidgetPlacement).not.toHaveBeenCalled()
  expect(deps.preview).not.toHaveBeenCalled()
})

describe('a text to paste', () => {
  const answer = async (payload: object) => {
    from('paste-text', payload)
    await expect.poll(() => sent).toHaveLength(1)
    return sent[0]?.payload
  }
  it('is inserted and told so', async () => {
    expect(await answer({ text: ' hi ', requestId: 'r' })).toMatchObject({
      requestId: 'r',
      success: true,
      clipboardOnly: false,
      verified: true,
    })
    expect(deps.insertText).toHaveBeenCalledWith('hi')
  })
  it('is on the clipboard when it is said to be', async () => {
    // Replacing the function after the handler was built works because it is read from `deps` for
    // each paste.
    deps.insertText = async () => ({ success: false, error: 'NO_FOCUSED_FIELD' })
    expect(await answer({ text: 'hi' })).toMatchObject({ success: false, clipboardOnly: true })
    expect(deps.writeClipboard).toHaveBeenCalledWith('hi')
  })
  it('takes the place of no other text than the one that was polished', async () => {
    // The preview stores 'typed over' as the polished text, the fake reports it as moved on, and
    // the paste goes to the clipboard without an insertion attempt.
    from('preview-tone', { toneId: 't', text: 'typed over' })
    expect(await answer({ text: 'hi' })).toMatchObject({ success: false, clipboardOnly: true })
    expect(deps.insertText).not.toHaveBeenCalled()
    from('preview-tone', { toneId: 't', text: 'still there' })
    // Without emptying the list, the poll would succeed at once on the first answer and `sent[0]`
    // would be the old one.
    sent = []
    expect(await answer({ text: 'hi' })).toMatchObject({ success: true })
  })
  it('may be blank', async () => {
    expect(await answer({ text: ' ', requestId: 'r' })).toMatchObject({
      requestId: 'r',
      success: false,
      error: 'FAILED',
      clipboardOnly: true,
    })
  })
})

it('reads the selection also while nobody listens for gestures', async () => {
  // The first two messages are dropped without a listener, so the single entry in `sent` must be
  // the selection.
  deps.hasListener = () => false
  from('toggle-recording')
  from('request-state')
  from('read-selection')
  await expect.poll(() => sent).toHaveLength(1)
  // The text arrives trimmed, `appBundleId` is passed on as `packageId`, and no `requestId`
  // appears because the request had none.
  expect(sent[0]?.payload).toEqual({ success: true, text: 'chosen', end, packageId: 'Editor' })
  expect(commands).toEqual([])
})

it('takes the plain text of a preview when the encoded one is blank', () => {
  from('preview-tone', { toneId: 't', textBase64: ' ', text: 'plain' })
  // When both fields hold text the encoded one wins, and its bytes are read as UTF-8.
  from('preview-tone', { toneId: 't', textBase64: Buffer.from('größer').toString('base64'), text: 'plain' })
  expect(vi.mocked(deps.preview).mock.calls.map(([request]) => request.text)).toEqual(['plain', 'größer'])
})
