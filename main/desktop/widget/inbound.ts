// What the widget says: answers go to whoever waits, a few requests are served here, and gestures become
// commands for the dictation runtime, or for the main window while the runtime is inactive.

import { isValueOf, type WidgetPlacement } from '../../../shared/settings/widget'
import type { WidgetCommand } from '../../ipc/notifications'
import type { Bounds, Place } from '../text/addon-types'
import { WIDGET_BRIDGE_CHANNELS as CHANNEL, type WidgetBridgeMessage } from './channels'
import type { Frontmost } from './frontmost'
import type { FrontmostContext, MessageToWidget } from './messages'
import type { TonePreviewRequest } from './polish-preview'
import type { RatingPrompts } from './rating-prompts'
import type { WidgetState } from './state'

interface InsertedText {
  success: boolean
  method?: string
  error?: string
  verified?: boolean
}

interface SelectedText {
  success: boolean
  text?: string
  end?: Bounds
  appBundleId?: string
  error?: string
}

export interface InboundDeps {
  send(message: MessageToWidget): void
  state: Pick<WidgetState, 'whole' | 'syncSetting'>
  frontmost: Pick<Frontmost, 'receive'>
  ratingPrompts: Pick<RatingPrompts, 'recordRatingPromptAction' | 'takeRatingPromptAnswered'>
  onCaptureMessage(message: WidgetBridgeMessage): void
  preview(request: TonePreviewRequest): Promise<void>
  /**
   * A rejection counts like an unsuccessful result: the text is then put on the clipboard.
   */
  insertText(text: string): Promise<InsertedText>
  copySelectedText(): Promise<SelectedText>
  notePlace(): Promise<Place | null>
  /** Whether that text is no longer what is selected there. */
  hasMovedOn(place: Place | null, selected: string): Promise<boolean>
  hasAccessibilityPermission(): Promise<boolean>
  /**
   * May finish at once or return a promise; a throw and a rejection both count as not being on the
   * clipboard.
   */
  writeClipboard(text: string): unknown
  setWidgetPlacement(placement: WidgetPlacement): Promise<unknown>
  /** Somebody is there to act on it: the active runtime, or a main window. */
  hasListener(): boolean
  deliverCommand(command: WidgetCommand): void
  /** A click on the widget must not bring the main window forward. */
  widgetInteractionGuard(): void
  showAndFocusMainWindow(): void
  broadcastCapturedKey(token: string): void
  /** Whether the card's button belongs to the dictionary suggestions, which then act on it. */
  handleDictionaryCorrectionAction(actionId: string): boolean
}

type Fields = Record<string, unknown>

/**
 * Payload fields are unchecked input, so anything but a string reads as empty, which the callers
 * treat the same as a missing field.
 */
const text = (value: unknown): string => (typeof value === 'string' ? value : '')
const trimmed = (value: unknown): string => text(value).trim()

/** The same fields without the empty ones. */
const filled = (fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== '' && value !== undefined))

/**
 * Declared as `string[]` so that `includes` accepts whatever channel name arrives.
 */
const CAPTURE_CHANNELS: string[] = [
  CHANNEL.AUDIO_CAPTURE_STARTED,
  CHANNEL.AUDIO_CAPTURE_ERROR,
  CHANNEL.AUDIO_CAPTURE_STOPPED,
]
const GUARDED_CHANNELS: string[] = [
  CHANNEL.TOGGLE_RECORDING,
  CHANNEL.START_RECORDING,
  CHANNEL.STOP_RECORDING,
  CHANNEL.CANCEL_RECORDING,
  CHANNEL.APPLY_TONE,
]
const SECTIONS_THAT_SHOW_THE_WINDOW: unknown[] = ['widget', 'history', 'account']

/** Messages that become a command without any fields. */
const PLAIN_COMMANDS: Record<string, string> = {
  [CHANNEL.TOGGLE_RECORDING]: 'toggle-recording',
  [CHANNEL.STOP_RECORDING]: 'stop-recording',
  [CHANNEL.PUSH_TO_TALK_ARMED]: 'prepare-recording',
  [CHANNEL.TOGGLE_MODE]: 'toggle-mode',
}
/** Messages that become a command with all of their fields. */
const COMMANDS_WITH_FIELDS: Record<string, string> = {
  [CHANNEL.START_RECORDING]: 'start-recording',
  [CHANNEL.CANCEL_RECORDING]: 'cancel-recording',
  [CHANNEL.PASTE_RESULT]: 'paste-result',
  [CHANNEL.CARD_CLOSED]: 'card-closed',
}
/** Messages that become a command for the main window, which comes forward to carry it out. */
const COMMANDS_IN_THE_WINDOW: Record<string, string> = {
  [CHANNEL.OPEN_STYLES]: 'open-styles',
  [CHANNEL.OPEN_SETTINGS_OVERVIEW]: 'open-settings-overview',
  [CHANNEL.OPEN_DICTIONARY]: 'open-dictionary',
}

/**
 * Returns null unless there is a tone and some text that is not blank. The encoded text is
 * preferred: 'aGk=' gives 'hi', while a missing or blank `textBase64` decodes to nothing and
 * `text` is used. The chosen text keeps its outer spaces.
 */
function parsePreviewRequest(payload: Fields): TonePreviewRequest | null {
  const decoded = Buffer.from(trimmed(payload.textBase64), 'base64').toString('utf8')
  const request: TonePreviewRequest = {
    toneId: trimmed(payload.toneId),
    text: decoded.trim() ? decoded : text(payload.text),
    requestId: trimmed(payload.requestId),
    historyUid: trimmed(payload.historyUid),
    appName: text(payload.appName) || undefined,
    packageId: text(payload.packageId) || undefined,
    platform: text(payload.platform) || undefined,
  }
  return request.toneId && request.text.trim() ? request : null
}

/**
 * Builds the single handler for all messages of the widget. The handler itself returns nothing;
 * slower work such as pasting runs on by itself and reports through `send`. Its only memory
 * between messages is the last previewed text with its place.
 */
export function createInboundMessages(deps: InboundDeps) {
  // These three are fixed here, whereas the other dependencies are looked up on `deps` at each
  // use.
  const { send, state, ratingPrompts } = deps
  /** What the bubble has asked another style for, and where it is. */
  let polished: { text: string; place: Promise<Place | null> } | null = null

  const command = (action: string, fields: Fields = {}) =>
    deps.deliverCommand({ action, source: 'native_widget', ...fields })

  // Turns every failure into a result with an error code, so the widget gets an answer even when
  // the permission check or the copying throws.
  async function readSelection(): Promise<SelectedText & { packageId?: string }> {
    try {
      // Asked first, so that nothing is copied without the permission and the widget can tell this
      // case from an ordinary failure.
      if (!(await deps.hasAccessibilityPermission())) return { success: false, error: 'NO_ACCESSIBILITY' }
      const read = await deps.copySelectedText()
      const { success, end, appBundleId: packageId } = read
      const selected = trimmed(read.text)
      // A successful read of blank text is still a failure, 'FAILED' unless the reader named
      // another error.
      if (success && selected) return { success, text: selected, end, packageId }
      return { success: false, error: read.error ?? 'FAILED' }
    } catch {
      return { success: false, error: 'FAILED' }
    }
  }

  // Empty and undefined fields are left out of the answer, so a request without an id gets an
  // answer without one.
  async function answerSelection(payload: Fields): Promise<void> {
    const { success, text: selected, end, packageId, error } = await readSelection()
    const requestId = text(payload.requestId)
    send({
      channel: CHANNEL.SELECTION_RESULT,
      payload: { success, ...filled({ requestId, text: selected, end, packageId, error }) },
    })
  }

  /** A polished text takes the place of the old one, or none: its user may have written on beside the bubble. */
  async function insertText(wanted: string): Promise<InsertedText> {
    // Without an earlier preview there is nothing to compare and the text is inserted directly.
    // Otherwise the place noted at the preview is awaited, and if the old text is no longer
    // selected there, the result is a failure that sends the new text to the clipboard.
    const isGone = polished && (await deps.hasMovedOn(await polished.place, polished.text))
    return isGone ? { success: false, error: 'FAILED' } : deps.insertText(wanted)
  }

  // Tries to insert first and touches the clipboard only after that has failed. The widget gets
  // one answer for each request, with its own `requestId` so that it can match the two.
  async function pasteText(payload: Fields): Promise<void> {
    const wanted = trimmed(payload.text)
    const requestId = text(payload.requestId) || undefined
    const answer = (result: InsertedText, clipboardOnly: boolean) =>
      send({
        channel: CHANNEL.PASTE_RESULT,
        payload: {
          requestId,
          success: result.success,
          method: result.method,
          error: result.error,
          clipboardOnly,
          verified: result.verified,
        },
      })
    if (!wanted) return answer({ success: false, error: 'FAILED' }, true)

    // The catch also covers a failure while noting or comparing the place, so such an error leads
    // to the clipboard too.
    const inserted = await insertText(wanted).catch(() => ({ success: false, error: 'FAILED' }))
    if (inserted.success === true) return answer(inserted, false)
    // "It is on the clipboard" must be true before it is said.
    const onClipboard = await Promise.resolve(wanted)
      .then(deps.writeClipboard)
      .then(
        () => true,
        () => false,
      )
    // The flag is the real outcome of the clipboard write. The error and method of the failed
    // insertion are kept for the widget.
    answer({ ...inserted, success: false }, onClipboard)
  }

  // A tone id takes precedence, and the package is then ignored. With { toneId: ' ', packageId:
  // 'p', appName: ' A ' } the trimmed id is empty, so the command names package 'p' and app 'A'.
  // With neither, nothing happens.
  function applyTone(payload: Fields): void {
    const toneId = trimmed(payload.toneId)
    const packageId = trimmed(payload.packageId)
    if (toneId) return command('set-tone', { toneId })
    if (!packageId) return
    const app = filled({ appName: trimmed(payload.appName), platform: trimmed(payload.platform) })
    command('set-tone-from-package', { packageId, ...app })
  }

  // The verdict must be a real boolean, since false is a meaningful answer and not a missing one.
  // Issues that are not strings are removed, and an empty list or comment is left out of the
  // command.
  function transcriptionFeedback({ isAccurate, issues, comment, surface }: Fields): void {
    if (typeof isAccurate !== 'boolean') return
    const named = Array.isArray(issues) ? issues.filter((issue) => typeof issue === 'string') : []
    command('transcription-feedback', {
      isAccurate,
      feedbackSurface: surface === 'paste-dialog' ? 'paste-dialog' : 'main-widget',
      ...(named.length > 0 && { issues: named }),
      ...filled({ comment: text(comment) }),
    })
  }

  // `field` names both the payload entry to read and the command field to write: 'csat' uses
  // `rating`, 'nps' uses `score`.
  function surveyFeedback(prompt: 'csat' | 'nps', field: 'rating' | 'score', payload: Fields): void {
    if (typeof payload[field] !== 'number') return
    command(`${prompt}-feedback`, { [field]: payload[field], ...filled({ comment: text(payload.comment) }) })
    // Recorded in the background after the command has gone out; a failure to record does not
    // reach the widget or the listener.
    void ratingPrompts.recordRatingPromptAction(prompt, true).catch(() => {})
  }

  // Closing a prompt is recorded as unanswered only if no answer was noted for it. The command
  // goes out in both cases, and `answered` tells them apart.
  function surveyDismissed(prompt: 'csat' | 'nps'): void {
    const answered = ratingPrompts.takeRatingPromptAnswered(prompt)
    if (!answered) void ratingPrompts.recordRatingPromptAction(prompt, false).catch(() => {})
    command(`${prompt}-dismissed`, { answered })
  }

  function overlayAction(payload: Fields): void {
    const actionId = text(payload.actionId)
    // The dictionary suggestions are asked first; when they claim the button, no command follows,
    // so one click is not acted on twice.
    if (!actionId || deps.handleDictionaryCorrectionAction(actionId)) return
    command('overlay-action', { overlayActionId: actionId })
  }

  function placementChanged({ placement }: Fields): void {
    if (!isValueOf('widgetPlacement', placement)) return
    // The widget is told of the placement only once it has been stored; if storing fails, no sync
    // is sent.
    void deps.setWidgetPlacement(placement).then(
      () => state.syncSetting('widgetPlacement'),
      () => {},
    )
  }

  return function handleIncomingMessage(message: WidgetBridgeMessage): void {
    const { channel } = message
    // A missing payload, null or a plain value becomes an empty object, so the code below can read
    // fields without checking.
    const payload = (typeof message.payload === 'object' && message.payload ? message.payload : {}) as Fields

    // Served whether or not anybody listens for gestures.
    if (CAPTURE_CHANNELS.includes(channel)) return deps.onCaptureMessage(message)
    if (channel === CHANNEL.READ_SELECTION) return void answerSelection(payload)
    if (channel === CHANNEL.FRONTMOST_CONTEXT_RESULT) {
      return deps.frontmost.receive(payload as unknown as FrontmostContext)
    }
    if (channel === CHANNEL.PUSH_TO_TALK_CAPTURED) {
      const token = text(payload.token)
      if (token) deps.broadcastCapturedKey(token)
      return
    }
    // From here on every message is dropped without a reply when nobody listens, including state
    // requests, pastes and previews. A message that must work at such times belongs above this
    // line.
    if (!deps.hasListener()) return
    // Runs before the command is delivered, so the guard is already in place when the listener
    // acts on it.
    if (GUARDED_CHANNELS.includes(channel)) deps.widgetInteractionGuard()

    // The three tables are tried before the switch and each match returns, so a channel listed in
    // one of them would never reach a `case` below.
    const plain = PLAIN_COMMANDS[channel]
    if (plain) return command(plain)
    const copied = COMMANDS_WITH_FIELDS[channel]
    if (copied) return command(copied, payload)
    const inWindow = COMMANDS_IN_THE_WINDOW[channel]
    if (inWindow) {
      deps.showAndFocusMainWindow()
      return command(inWindow)
    }

    switch (channel) {
      case CHANNEL.REQUEST_STATE:
        return send({ channel: CHANNEL.STATE_CHANGED, payload: state.whole() })
      case CHANNEL.APPLY_TONE:
        return applyTone(payload)
      case CHANNEL.PASTE_TONE_CHANGE: {
        // Unlike applying a tone, this has no fallback to a package: a blank id ends it.
        const toneId = trimmed(payload.toneId)
        return toneId ? command('paste-tone-change', { toneId }) : undefined
      }
      case CHANNEL.TRANSCRIPTION_FEEDBACK:
        return transcriptionFeedback(payload)
      case CHANNEL.CSAT_FEEDBACK:
        return surveyFeedback('csat', 'rating', payload)
      case CHANNEL.NPS_FEEDBACK:
        return surveyFeedback('nps', 'score', payload)
      case CHANNEL.CSAT_DISMISSED:
        return surveyDismissed('csat')
      case CHANNEL.NPS_DISMISSED:
        return surveyDismissed('nps')
      case CHANNEL.OPEN_SETTINGS:
        // Other sections still produce the command, but the window is not brought forward for
        // them.
        if (SECTIONS_THAT_SHOW_THE_WINDOW.includes(payload.section)) deps.showAndFocusMainWindow()
        return command('open-settings', payload)
      case CHANNEL.OVERLAY_ACTION:
        return overlayAction(payload)
      case CHANNEL.PLACEMENT_CHANGED:
        return placementChanged(payload)
      case CHANNEL.PASTE_TEXT:
        return void pasteText(payload)
      case CHANNEL.PREVIEW_TONE: {
        const request = parsePreviewRequest(payload)
        if (!request) return
        // The place is requested now, while the selection is the one being polished, and awaited
        // only at the paste. Each new preview replaces the former text and place.
        polished = { text: request.text, place: deps.notePlace() }
        return void deps.preview(request)
      }
    }
  }
}
