import type { RuntimeClock, TimerHandle } from '../../../shared/clock'
import { WIDGET_BRIDGE_CHANNELS } from '../../desktop/widget/channels'
import type { StateReport } from '../../desktop/widget/messages'
import { EMPTY_OVERLAY, type WidgetOverlay } from '../../desktop/widget/snapshot'
import type { WidgetPort } from '../ports'
import {
  buildRecordingPatch,
  buildReviewPatch,
  buildShellState,
  derivePhase,
  toWidgetTones,
  type WidgetView,
} from './projections'

const WIDGET_TOAST_MS = 7000

export interface WidgetDialogOptions {
  footerText?: string | null
  actionLabel?: string | null
  /** The section of the main window that the card's button opens. */
  actionSection?: string | null
  /** Shown where the card itself can't be. */
  fallbackToast?: string | null
  /** Stays until something else takes its place. Without a button, it is the card "Ready to paste" then. */
  persist?: boolean
  /** The widget closes the card itself after this time. */
  dismissAfterMs?: number | null
  reminderMode?: boolean
  creditsVariant?: string | null
  creditsNote?: string | null
  /** Comes back when the card's button is pressed. */
  undoActionId?: string | null
  /** The style that the text has. */
  activeToneId?: string | null
  /** The text is another version of the one on the card: refresh it in place. */
  toneUpdate?: boolean
  /** Show it even while the widget is to show nothing. */
  force?: boolean
}

type Overlay = WidgetOverlay & { pasteToneUpdate?: boolean }

export type WidgetPresenter = ReturnType<typeof createWidgetPresenter>

/**
 * Draws the runtime's state on the widget. Each flush compares what should be seen with what was sent last and
 * sends the difference; toast and card are part of that state, so nothing can show them and forget to close them.
 */
export function createWidgetPresenter(deps: {
  send: WidgetPort['send']
  clock: RuntimeClock
  getView(): WidgetView
  /** Asks for a flush at the end of this turn. */
  invalidate(): void
}) {
  const { send, clock, getView, invalidate } = deps
  let overlay: Overlay = EMPTY_OVERLAY
  /** The card of the texts that wait to be pasted. It shows whenever no other one does and no take is at work. */
  let readyCard: Overlay | null = null
  let isAtRest = false
  let overlayTimer: TimerHandle | undefined
  /** The notice in sight has not had its time yet. */
  let isBeingRead = false
  /** It has been sent: before, nobody can have seen it. */
  let isInSight = false
  /** What is fleeting speaks of the last take: once another one begins, it would seem to speak of that. */
  let waiting: { tell(): void; isFleeting?: boolean }[] = []
  let phase: 'idle' | 'recording' = 'idle'
  let knowsAnything = false
  const sent = new Map<string, string>()

  function sendWhenChanged(channel: StateReport['channel'], payload: object): void {
    const key = JSON.stringify(payload)
    if (sent.get(channel) === key) return
    sent.set(channel, key)
    send({ channel, payload })
  }

  function show(next: Overlay, closeAfterMs: number | null): void {
    clock.clearTimeout(overlayTimer)
    overlay = next
    isBeingRead = next !== EMPTY_OVERLAY
    isInSight = false
    const timeIsUp = closeAfterMs === null ? hasBeenRead : clearOverlay
    if (isBeingRead) overlayTimer = clock.setTimeout(timeIsUp, closeAfterMs ?? WIDGET_TOAST_MS)
    invalidate()
  }

  function hasBeenRead(): void {
    isBeingRead = false
    invalidate()
  }

  /** For what comes by itself: it is told when nobody dictates, and the notice before it has had its time. */
  function inTurn(tell: () => void): void {
    waiting.push({ tell })
    invalidate()
  }

  /** Takes the place of another notice, but of none that came a moment ago and was never seen. */
  function replace(next: Overlay, closeAfterMs: number | null): void {
    const tell = () => show(next, closeAfterMs)
    if (isBeingRead && !isInSight) waiting.push({ tell, isFleeting: !next.pasteText })
    else tell()
  }

  const clearOverlay = () => show(EMPTY_OVERLAY, null)
  const shownOverlay = () => (overlay === EMPTY_OVERLAY && isAtRest && readyCard) || overlay

  const text = (value: string | null | undefined) => value?.trim() || null

  const cardOf = (pasteText: string, options: WidgetDialogOptions): Overlay => ({
    toast: text(options.fallbackToast),
    pasteText,
    pasteFooterText: text(options.footerText),
    pasteActionLabel: text(options.actionLabel),
    pasteActionSection: options.actionSection ?? null,
    pastePersist: options.persist ?? false,
    pasteDismissAfterMs: options.dismissAfterMs && options.dismissAfterMs > 0 ? options.dismissAfterMs : null,
    pasteToneOptions: toWidgetTones(getView().toneOptions),
    pasteActiveToneId: options.activeToneId ?? null,
    pasteToneUpdate: options.toneUpdate ?? false,
    pasteReminderMode: options.reminderMode ?? false,
    pasteCreditsVariant: options.creditsVariant ?? null,
    pasteCreditsNote: text(options.creditsNote),
    pasteUndoActionId: text(options.undoActionId),
  })

  return {
    flush(): void {
      const view = getView()
      phase = derivePhase(view)
      isAtRest = phase === 'idle' && (!view.isProcessing || view.suppressed) && !view.isLocked
      if (phase === 'recording') waiting = waiting.filter(({ isFleeting }) => !isFleeting)
      while (isAtRest && !isBeingRead && waiting.length > 0) waiting.shift()!.tell()
      const shell = buildShellState(view, phase)
      const recording = buildRecordingPatch(view, phase)
      const review = buildReviewPatch(view)
      if (!knowsAnything) {
        knowsAnything = true
        const payload = { ...shell, ...recording, ...review, ...shownOverlay() }
        send({ channel: WIDGET_BRIDGE_CHANNELS.STATE_CHANGED, payload })
      }
      sendWhenChanged(WIDGET_BRIDGE_CHANNELS.SHELL_STATE_CHANGED, shell)
      sendWhenChanged(WIDGET_BRIDGE_CHANNELS.RECORDING_PATCH, recording)
      sendWhenChanged(WIDGET_BRIDGE_CHANNELS.REVIEW_PATCH, review)
      sendWhenChanged(WIDGET_BRIDGE_CHANNELS.OVERLAY_PATCH, shownOverlay())
      isInSight = true
    },
    inTurn,

    showToast(message: string): void {
      const toast = text(message)
      if (toast && !getView().suppressed) replace({ ...EMPTY_OVERLAY, toast }, WIDGET_TOAST_MS)
    },

    showDialog(message: string, options: WidgetDialogOptions = {}): void {
      const view = getView()
      const pasteText = text(message)
      if (!pasteText || (view.suppressed && !options.force)) return
      const next = cardOf(pasteText, options)
      // What the widget has closed itself is forgotten here, too: a fresh program must not bring it back.
      const open = () =>
        replace(next, next.pastePersist ? null : (next.pasteDismissAfterMs ?? WIDGET_TOAST_MS))

      const again = JSON.stringify(next) === JSON.stringify(overlay)
      if (again && !isInSight) return
      if (again && !next.pastePersist) {
        // Closed and opened anew, it stays for its full time again.
        show(EMPTY_OVERLAY, null)
        overlayTimer = clock.setTimeout(open, 0)
      } else open()
    },

    /** Closes toast and card, but not that of the texts that wait. */
    clearOverlay,

    showReadyCard(message: string, options: WidgetDialogOptions = {}): void {
      readyCard = cardOf(message.trim(), { persist: true, ...options })
      replace(EMPTY_OVERLAY, null)
    },
    /** From now on it is a card as any other: what takes its place takes it away. */
    releaseReadyCard(): void {
      if (readyCard && shownOverlay() === readyCard) overlay = readyCard
      readyCard = null
    },
    /** Somebody has closed the card with this text. True when it was that of the texts that wait. */
    cardClosed(pasteText: string): boolean {
      const closed = shownOverlay()
      if (closed.pasteText !== pasteText) return false
      const isReadyCard = closed === readyCard
      if (isReadyCard) readyCard = null
      clearOverlay()
      return isReadyCard
    },
    /** Nobody is dictating, or waits for a text. As of the last flush. */
    isAtRest: () => isAtRest,
    /** Closes the question whether the user is still dictating. */
    closeReminder(): void {
      if (overlay.pasteReminderMode) clearOverlay()
    },
    /** As of the last flush. */
    phase: () => phase,

    /** A fresh widget program knows nothing: the next flush sends everything. */
    resync(): void {
      knowsAnything = false
      sent.clear()
      invalidate()
    },
    dispose(): void {
      clock.clearTimeout(overlayTimer)
      overlay = EMPTY_OVERLAY
      isBeingRead = false
      readyCard = null
      waiting = []
      phase = 'idle'
      knowsAnything = false
      sent.clear()
    },
  }
}
