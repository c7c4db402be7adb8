// The bubble beside a selected text: polish it in a style, or say what should change.

import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import type { PasteResult } from '../../../main/desktop/widget/messages'
import type { ActiveWindow } from '../frontmost/active-window'
import type { Send } from '../lines'
import { buildStyleList } from '../menus/styles'
import type { Snapshot } from '../state/snapshot'
import type { Box } from '../ui/paint'
import { workArea } from '../ui/screen'
import { createSurface, type Face, type Surface } from '../ui/surface'
import {
  type Action,
  actionsFace,
  busyFace,
  explanationFace,
  messageFace,
  resultFace,
  triggerFace,
} from './faces'

/** A bubble that nobody touches goes away by itself, unless the application's own window has asked for it. */
const IGNORED_MS = 9000
const LEAVE_MS = 500
/** How long to wait for a polished text: the core sets no limit of its own. */
const PREVIEW_MS = 60_000
const LONGEST_MS = 10 * 60_000
const REFUSED_MS = 4000
const BETWEEN_MS = 700
const STYLES_WIDTH = 220
const GAP = 8
const TRIGGER_HEIGHT = 28
/** Only while a bubble is open does it matter which window is in front. */
const WATCH_MS = 400
/** A window comes to the front at once, or not at all. */
const COME_FORWARD_MS = 1000
const PLATFORM = 'linux'
const NOT_POLISHED = "Wembrix couldn't polish that. Please try again."

interface Selection {
  text: string
  /** The program that the text is in; null for the application's own window. */
  program: { appName: string; packageId: string } | null
  place: Box
  hint: string | null
}

interface Deps {
  send: Send
  state(): Snapshot
  frontWindow(): ActiveWindow | null
  newRequestId(): string
}

type Step =
  | 'trigger'
  | 'actions'
  /** The core takes a voice command and carries it out: only its state tells when that is over. */
  | 'listening'
  | 'working'
  /** The core answers with the new text, or with a failure. */
  | 'polishing'
  /** Something to read or to choose from: the styles, a result, a message. */
  | 'other'

export function createBubble({ send, state, frontWindow, newRequestId }: Deps) {
  let surface: Surface | null = null
  let selection: Selection | null = null
  /** The window that the text was selected in. */
  let home: ActiveWindow | null = null
  /** What the polished text is called in History, unless the account has a name for it. */
  let historyUid = ''
  let step: Step = 'trigger'
  let timer: number | undefined
  let watch: number | undefined
  let preview: { requestId: string; toneId: string; failure?: string } | null = null
  let pasteId: string | null = null
  let coached: Action | null = null
  /** What the application's own window has offered while the bubble was busy. Its turn comes afterwards. */
  let upcoming: Selection | null = null

  function offer(next: Selection): void {
    const isBusy = step === 'listening' || step === 'working' || step === 'polishing'
    if (surface && isBusy && !isOutcome(next)) {
      upcoming = next.program ? null : next
      return
    }
    close()
    selection = next
    historyUid = `selected-text-${newRequestId()}`
    surface = createSurface({ ...trigger(), onResize: place })
    step = 'trigger'
    const { window } = surface
    window.connect('enter-notify-event', () => {
      clearTimeout(timer)
      if (step === 'trigger') showActions()
    })
    window.connect('leave-notify-event', () => {
      // GTK also tells of the mouse leaving one button for the next.
      if (step === 'actions') after(LEAVE_MS, () => surface?.hasPointer() || showTrigger())
    })
    place()
    surface.show()
    leaveUnnoticed()
    // The styles on offer become those of the program that the text is in.
    if (next.program) send('apply-tone', { ...next.program, platform: PLATFORM })
    home = frontWindow()
    watch = setInterval(() => {
      if (!isHomeInFront()) dismiss()
    }, WATCH_MS)
  }

  /** The application's own window selects what was made of its text before the work on it counts as over. */
  const isOutcome = ({ text, program }: Selection) =>
    !program && !selection?.program && text !== selection?.text

  const isHomeInFront = () => frontWindow()?.id === home?.id

  function after(ms: number, run: () => void): void {
    clearTimeout(timer)
    timer = setTimeout(run, ms)
  }

  function leaveUnnoticed(): void {
    after(IGNORED_MS, () => {
      if (surface?.hasPointer()) return leaveUnnoticed()
      if (selection?.program) close()
      else if (step !== 'trigger') showTrigger()
    })
  }

  function show(next: Step, face: Face): void {
    clearTimeout(timer)
    step = next
    surface?.setFace(face)
  }

  const dark = (content: Face['content'], padding = 5): Face => ({ content, look: 'dark hint', padding })
  const trigger = (): Face => dark(triggerFace(selection?.hint ?? null), 7)

  function showTrigger(): void {
    show('trigger', trigger())
    leaveUnnoticed()
  }

  function showActions(): void {
    if (!selection) return
    const { toneLabel, activeToneId } = state()
    const { program, hint } = selection
    const content = actionsFace({
      toneLabel,
      // Only the set-up has a text of the window's own without a tour: there, a change is to be said.
      coached: coached ?? (program ? null : 'voice'),
      hint,
      onPolish: () => polish(activeToneId),
      onStyles: showStyles,
      onVoice: speak,
      onExplain: showExplanation,
    })
    show('actions', dark(content, 4))
  }

  function showStyles(): void {
    const { toneOptions, activeToneId } = state()
    const content = buildStyleList({
      options: toneOptions,
      activeId: activeToneId,
      width: STYLES_WIDTH,
      onPick: polish,
    })
    show('other', { content, padding: 6 })
    leaveUnnoticed()
  }

  function showExplanation(): void {
    const answer = (keep: boolean) => () => {
      send('open-settings', { section: 'widget', bubbleWidgtTooltip: String(keep) })
      close()
    }
    show('other', { content: explanationFace({ onKeep: answer(true), onTurnOff: answer(false) }) })
  }

  function speak(): void {
    send('start-recording', { nativeTrigger: 'command_bubble' })
    show(
      'listening',
      dark(
        busyFace('Say what should change…', () => send('stop-recording')),
        8,
      ),
    )
    // The core may refuse, and says so elsewhere.
    after(REFUSED_MS, close)
  }

  function polish(toneId: string): void {
    if (!selection) return
    if (!selection.program) {
      // The application's own text: the core re-styles its last take there.
      send('apply-tone', { toneId })
      show('working', dark(busyFace('Polishing…'), 8))
      after(PREVIEW_MS, close)
      return
    }
    preview = { requestId: newRequestId(), toneId }
    send('preview-tone', {
      toneId,
      textBase64: toBase64(selection.text),
      requestId: preview.requestId,
      historyUid,
      ...selection.program,
      platform: PLATFORM,
    })
    show('polishing', dark(busyFace('Polishing…'), 8))
    after(PREVIEW_MS, () => fail('That took too long. Please try again.'))
  }

  function fail(message: string): void {
    preview = null
    show('other', dark(messageFace(message, close), 8))
    leaveUnnoticed()
  }

  function previewFailed(requestId: unknown, message: unknown): void {
    if (preview && preview.requestId === requestId) preview.failure = String(message)
  }

  function previewFinished(requestId: unknown, polished: unknown): void {
    if (!preview || preview.requestId !== requestId) return
    const { failure, toneId } = preview
    if (failure || typeof polished !== 'string' || !polished) {
      // What the core says then is an error's own text, which tells people nothing.
      return fail(failure && !failure.startsWith('Preview failed') ? failure : NOT_POLISHED)
    }
    preview = null
    const toneLabel = state().toneOptions.find(({ id }) => id === toneId)?.label ?? 'Polished'
    const content = resultFace({ toneLabel, polished, onReplace: () => replace(polished), onClose: close })
    show('other', { content })
  }

  /** Pastes once the window of the selection is in front again: the user may have looked into another one. */
  function replace(text: string): void {
    if (isHomeInFront()) return paste(text)
    home?.focus(Gtk.get_current_event_time())
    show('other', dark(busyFace('Replacing…'), 8))
    const end = Date.now() + COME_FORWARD_MS
    const look = () => {
      if (isHomeInFront()) paste(text)
      else if (Date.now() < end) after(20, look)
      else fail('That window is gone. The new text is in your history.')
    }
    look()
  }

  function paste(text: string): void {
    pasteId = newRequestId()
    send('paste-text', { text, requestId: pasteId })
    close()
  }

  /** The core tells the widget, and wants it told back: only so does it count the text as inserted. */
  function pasted(result: PasteResult): void {
    if (!pasteId || result.requestId !== pasteId) return
    pasteId = null
    const { success, clipboardOnly, verified } = result
    send('paste-result', { success, clipboardOnly, verified })
  }

  /** Follows a voice command and a re-styling, which the core runs and only shows in the state. */
  function update(before: Snapshot | null, now: Snapshot): void {
    const busy = now.phase === 'recording' || now.isProcessing
    const wasBusy = before !== null && (before.phase === 'recording' || before.isProcessing)
    if (now.phase === 'recording') dismiss()
    if (step !== 'listening' && step !== 'working') return
    if (busy && !wasBusy) after(LONGEST_MS, close)
    if (step === 'listening' && now.isProcessing) {
      show('working', dark(busyFace('Working on it…'), 8))
      after(LONGEST_MS, close)
    }
    // Between the last word and the work on it the core is idle for a moment.
    if (wasBusy && !busy) after(BETWEEN_MS, finish)
  }

  function finish(): void {
    const next = upcoming
    close()
    if (next) offer(next)
  }

  function place(): void {
    if (!surface || !selection) return
    const { width, height } = surface.size()
    const { place: at, program } = selection
    const screen = workArea(at)
    // Text goes on behind a selection in a document, but not behind the end of a field's whole text.
    const beside = { x: at.x + at.width + GAP, y: at.y + at.height / 2 - TRIGGER_HEIGHT / 2 }
    const above = { x: at.x - GAP, y: at.y - TRIGGER_HEIGHT - 2 }
    // A result is read next to the text that it would replace.
    const below = { x: at.x - GAP, y: at.y + at.height + GAP }
    const { x, y } = step === 'other' ? below : program && above.y > screen.y + GAP ? above : beside
    surface.moveTo(
      Math.max(screen.x + GAP, Math.min(x, screen.x + screen.width - width - GAP)),
      Math.max(screen.y + GAP, Math.min(y, screen.y + screen.height - height - GAP)),
    )
  }

  function close(): void {
    clearTimeout(timer)
    clearInterval(watch)
    preview = null
    selection = null
    upcoming = null
    const leaving = surface
    surface = null
    leaving?.hide(leaving.destroy)
  }

  /** The text is being typed over, or its program is no longer in front. */
  function dismiss(): void {
    upcoming = null
    if (step === 'trigger' || step === 'actions') close()
  }

  return {
    offer,
    update,
    previewFailed,
    previewFinished,
    pasted,
    dismiss,
    coach(action: Action | null): void {
      coached = action
    },
  }
}

const toBase64 = (text: string): string => GLib.base64_encode(new TextEncoder().encode(text))
