// Puts the widget's parts together: messages go to the part that they concern, gestures become messages.

import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import { watchHands } from '../../gjs/desktop/hands'
import type { Native } from '../../gjs/native'
import { MAIN_WINDOW_CLASS } from '../../gjs/x11/applications'
import type { ToWidget } from '../../main/desktop/widget/messages'
import { createTokenOf } from '../../shared/hotkeys/codes'
import type { createCapture } from './audio/capture'
import { createBanners } from './feedback/banners'
import type { createFrontmost } from './frontmost/context'
import { createGestures, type Gesture } from './keys/gestures'
import { createNameKey } from './keys/key-names'
import type { Message, Plain, Send } from './lines'
import type { createPlayers } from './media/players'
import { buildMenu, buildStylesMenu, type MenuActions } from './menus/menu'
import { createOverlay } from './overlay/overlay'
import { createHint } from './pill/hint'
import { createPill } from './pill/pill'
import { createBubble } from './selection/bubble'
import { selectionEnd } from './selection/place'
import { watchSelections } from './selection/watch'
import { isStateMessage, mergeState, type Snapshot, type StateMessage } from './state/snapshot'
import { createTour } from './tour/highlight'
import type { Keyboard } from './ui/comment'
import { openPopover } from './ui/popover'
import { countMonitors } from './ui/screen'
import { createStack } from './ui/stack'

interface Deps {
  send: Send
  capture: ReturnType<typeof createCapture>
  players: ReturnType<typeof createPlayers>
  frontmost: ReturnType<typeof createFrontmost>
  /** The key that stands for Fn. */
  fnKeycode: number
}

/**
 * The parts do not know each other: they get callbacks from here, and whatever concerns several of
 * them is decided in the functions below. The snapshot in `state` is replaced in onState alone and
 * read by the rest.
 */
export function createWidget({ send, capture, players, frontmost, fnKeycode }: Deps) {
  // Null until the first state has been merged. Until then onMessage serves audio and the front
  // context but drops whatever would show something.
  let state: Snapshot | null = null
  // Also tells whether a menu is open, so it must go back to null however the menu closes.
  let closeMenu: (() => void) | null = null
  let requests = 0
  /** The selection that the core was asked to read, until it has answered. */
  let selectionRequest: { id: string; window: number } | null = null

  const tokenOf = createTokenOf(fnKeycode)
  const nameKey = createNameKey(fnKeycode)
  // The counter keeps two requests in the same millisecond apart, ending in -1 and -2; the clock
  // keeps them apart from those of an earlier run, whose counter also began at 0.
  const newRequestId = () => `widget-${Date.now()}-${++requests}`
  const keyboard: Keyboard = {
    lend(window) {
      // Remembers the program in front, which gets the keyboard back.
      frontmost.window()
      // Surfaces are created refusing the keyboard, so this has to come before the window is
      // presented.
      window.set_accept_focus(true)
      // Window managers compare this time with the user's last action and may refuse the focus to
      // a request that looks old.
      window.present_with_time(Gtk.get_current_event_time())
    },
    giveBack: () => frontmost.window()?.focus(Gtk.get_current_event_time()),
  }

  // The callbacks name `hint` and `stack`, which are declared further down because the stack needs
  // the pill first. That works as long as none of them runs before those lines have been reached.
  const pill = createPill({
    onToggle: () => send('toggle-recording'),
    onStop: () => send('stop-recording'),
    onCancel: () => send('cancel-recording'),
    onStyles: () => toggleMenu(buildStylesMenu),
    onMenu: () => toggleMenu(buildMenu),
    onHover(hovered) {
      // The hint gives way to whatever else asks for attention, and a hover while recording hides
      // it too.
      if (hovered && state?.phase === 'idle' && !isAttended()) hint.show(state)
      else hint.hide()
    },
    onDrag: () => hint.hide(),
    onPlacement: (placement) => send('placement-changed', { placement }),
    onMoved: () => stack.layout(),
  })
  // Both are passed as functions, so each layout asks the pill anew where it is.
  const stack = createStack({ side: pill.side, pill: pill.place })
  const hint = createHint({ stack, nameKey })
  const banners = createBanners({ stack, send, keyboard, onChange: attend })
  const overlay = createOverlay({
    stack,
    onChange: attend,
    actions: {
      openSettings: (section) => send('open-settings', { section }),
      stopRecording: () => send('stop-recording'),
      runAction: (actionId) => send('overlay-action', { actionId }),
      chooseTone: (toneId) => send('paste-tone-change', { toneId }),
      rate: (verdict) => send('transcription-feedback', { ...verdict, surface: 'paste-dialog' }),
      cardClosed: (text) => send('card-closed', { text }),
    },
  })
  const tour = createTour({
    stack,
    pill: pill.place,
    story: () => frontmost.window()?.place ?? null,
    nameKey,
    // What is raised last ends on top, so the column comes to lie above the pill.
    raise() {
      pill.raise()
      stack.raise()
    },
  })
  const bubble = createBubble({
    send,
    // The assertion holds because the bubble is used after the first state: onMessage returns
    // before that, and the watchers start in onState.
    state: () => state!,
    frontWindow: frontmost.window,
    newRequestId,
  })
  const gestures = createGestures({
    // Microseconds become milliseconds, the unit that `after` takes: 1500000 gives 1500. This
    // clock does not jump when the time of day is set.
    now: () => GLib.get_monotonic_time() / 1000,
    after(ms, run) {
      const timer = setTimeout(run, ms)
      return () => clearTimeout(timer)
    },
    tokenOf,
    emit: onGesture,
  })

  function isAttended(): boolean {
    return overlay.isShown() || banners.isShown() || closeMenu !== null || tour.isActive()
  }

  /** With several monitors, people look at the one with the window in front. */
  function joinFront(): void {
    // With one monitor the window in front is not even looked up, and `front` is false.
    const front = countMonitors() > 1 && frontmost.window()
    if (front) pill.standBeside(front.place)
  }

  function attend(): void {
    pill.setAttention(isAttended())
  }

  function toggleMenu(build: (state: Snapshot, actions: MenuActions) => Native): void {
    // Either button closes whichever menu is open: pressing the styles button while the main menu
    // shows opens nothing.
    if (closeMenu) return closeMenu()
    if (!state) return
    hint.hide()
    // `closeMenu` is read at the click, since it is not yet set while the menu is being built.
    const does = (channel: Plain) => () => {
      closeMenu?.()
      send(channel)
    }
    const content = build(state, {
      toggleMode: does('toggle-mode'),
      openStyles: does('open-styles'),
      openDictionary: does('open-dictionary'),
      openSettings: does('open-settings-overview'),
      applyTone(toneId) {
        closeMenu?.()
        send('apply-tone', { toneId })
      },
    })
    closeMenu = openPopover(content, {
      stack,
      onClose() {
        closeMenu = null
        attend()
      },
    })
    // Comes after the assignment, because isAttended reads `closeMenu`.
    attend()
  }

  function onGesture(gesture: Gesture): void {
    switch (gesture.kind) {
      case 'armed':
        // Ctrl, Alt and Shift are part of shortcuts all day long: they must not open the microphone each time.
        if (!gesture.isByModifier && state?.canTalk) capture.prepare()
        // Sent for modifiers as well; just the microphone is left alone for them.
        return send('push-to-talk-armed')
      case 'start':
        capture.hold(true)
        // A condition that fails spreads nothing, so its field is absent from the message instead
        // of false.
        return send('start-recording', {
          ...(gesture.key === 'Fn' && { nativeTrigger: 'fn_key' }),
          ...(gesture.blocksPaste && { blocksPaste: true }),
        })
      case 'stop':
        capture.hold(false)
        return send('stop-recording')
      case 'cancel':
        capture.hold(false)
        return send('cancel-recording', { isShortcut: true })
      case 'toggle':
        return send('toggle-recording')
      case 'captured':
        return send('push-to-talk-captured', { token: gesture.token })
    }
  }

  function onMessage(message: Message): void {
    if (isStateMessage(message)) return onState(message)
    const { channel, payload } = message
    switch (channel) {
      case 'audio-capture-start':
        return capture.start(payload.requestId, payload.deviceLabel)
      case 'audio-capture-stop':
        return capture.stop()
      case 'get-frontmost-context':
        // The request's own fields go back with the answer; where names clash, the fresh reading
        // wins.
        return send('frontmost-context-result', { ...payload, ...frontmost.read() })
    }
    // All other messages show something, which has to wait for the first state.
    if (!state) return
    switch (channel) {
      case 'show-post-paste-feedback':
        return banners.showPostPaste()
      case 'show-csat-survey':
        return banners.showSurvey('csat')
      case 'show-nps-survey':
        return banners.showSurvey('nps')
      case 'host-selection-changed':
        if (!payload.text) return bubble.dismiss()
        return bubble.offer({
          text: payload.text,
          program: null,
          place: payload.bounds,
          hint: payload.hint ?? null,
        })
      case 'tour-highlight':
        bubble.coach(payload.active ? payload.selectionAction : null)
        // Asked before the update below makes the tour active, so the pill changes monitor when a
        // tour begins and not at each step.
        if (payload.active && !tour.isActive()) joinFront()
        tour.update(payload)
        return attend()
      case 'selection-result':
        return onSelection(payload)
      case 'error':
        return bubble.previewFailed(payload.requestId, payload.message)
      case 'processing-finished':
        return bubble.previewFinished(payload.requestId, payload.text)
      case 'paste-result':
        return bubble.pasted(payload)
    }
  }

  function onState(message: StateMessage): void {
    const { channel, payload } = message
    const before = state
    state = mergeState(state, message)
    if (!state) return
    const recording = state.phase === 'recording'
    // Stands before the early return, so that every patch reaches the pill; outside a recording
    // the empty list clears it.
    pill.hear(recording ? state.audioSamples : [])
    if (before && channel === 'recording-patch') return
    if (!before) {
      // Runs for the first state alone, so later ones add no second set of watchers.
      watchHands({ onHeld: gestures.holdFromBefore, onKey, onButton: gestures.button })
      watchSelections(onSelected)
    }
    // Without an earlier state the right side is false, so a first state that is already recording
    // counts as a beginning.
    if (recording !== (before?.phase === 'recording')) {
      hint.hide()
      if (recording) {
        banners.takeBegins()
        closeMenu?.()
        joinFront()
      }
      // Does not look at the setting, so players paused at the start also resume if it was
      // switched off meanwhile.
      if (!recording) players.resume()
      else if (state.pauseMediaWhileRecording) players.pause()
    }
    gestures.configure(state)
    pill.update(state)
    // Follows the pill's update, as the column hangs from the pill's new place.
    if (before?.widgetPlacement !== state.widgetPlacement) stack.layout()
    bubble.update(before, state)
    // Asks whether the field is there, not what it holds, so a null that clears a toast gets
    // through too.
    if ('pasteText' in payload || 'toast' in payload) {
      overlay.update(state, 'pasteToneUpdate' in payload && payload.pasteToneUpdate === true)
    }
  }

  function onKey(code: number, pressed: boolean): void {
    if (!pressed) return gestures.release(code)
    gestures.press(code)
    // An ordinary key types over the selected text.
    if (!tokenOf(code)) bubble.dismiss()
  }

  function onSelected(): void {
    if (!state?.bubbleEnabled || state.phase === 'recording' || state.isProcessing) return
    const front = frontmost.window()
    // The application's own window tells about its selections itself.
    if (!front?.pid || front.windowClass === MAIN_WINDOW_CLASS) return
    // A newer selection replaces the request, and the answer to the older one then fails the
    // comparison of ids.
    selectionRequest = { id: newRequestId(), window: front.id }
    send('read-selection', { requestId: selectionRequest.id })
  }

  function onSelection({ requestId, success, text, end }: ToWidget['selection-result']): void {
    if (!selectionRequest || requestId !== selectionRequest.id) return
    const { window } = selectionRequest
    // Cleared at once, so a repeated answer is ignored.
    selectionRequest = null
    const front = frontmost.window()
    const program = frontmost.read()
    // The answer takes time: if another window has come to the front, the text no longer belongs
    // to what the user sees.
    const isThere = front?.id === window && program.success
    if (!isThere || !success || text === undefined) return bubble.dismiss()
    bubble.offer({
      text,
      program: { appName: program.name, packageId: program.bundleId },
      place: selectionEnd(end, front.place),
      hint: null,
    })
  }

  return {
    onMessage,
    hasState: () => state !== null,
    /** A survey that is still open counts as dismissed, or it would never be asked again. */
    close: banners.close,
  }
}
