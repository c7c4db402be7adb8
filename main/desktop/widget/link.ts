/*
 * Builds the parts that serve the widget around one process, whose `send` and `isRunning` they
 * share, and ties their start and end together. What the process says goes to the inbound handler,
 * which passes it to the part concerned or to the dependencies handed in. Reports from the main
 * window's page go straight to the state while the link is started.
 */
import { unlink } from 'node:fs/promises'
import type { DesktopPlatform } from '../../ipc/schemas'
import type { WidgetBridgeMessage } from './channels'
import { createFrontmost } from './frontmost'
import { createInboundMessages, type InboundDeps } from './inbound'
import { createPolishPreview, type PolishPreviewDeps } from './polish-preview'
import { createWidgetProcess, type WidgetProcessDeps } from './process'
import { createRatingPrompts, type RatingPromptStore } from './rating-prompts'
import type { StoredSettings } from './snapshot'
import { createWidgetState, type WidgetStateDeps } from './state'

/** Where earlier versions left a debug log that nobody else cleans up. */
const FORMER_DEBUG_LOG = '/tmp/widget-blink-debug.log'

/**
 * The inbound dependencies that the link supplies itself; its caller provides the rest.
 */
type FromHere = 'send' | 'state' | 'frontmost' | 'ratingPrompts' | 'preview'

interface WidgetLinkDeps {
  platform: DesktopPlatform
  settings: StoredSettings & RatingPromptStore
  program: Omit<WidgetProcessDeps, 'onMessage'>
  state: Omit<WidgetStateDeps, 'send' | 'settings'>
  /** Whoever acts on what the widget says. */
  inbound: Omit<InboundDeps, FromHere>
  polish: Omit<PolishPreviewDeps, 'send' | 'getFrontmostContext'>
  /** Listens to what the main window's page says about the widget; returns how to stop. */
  subscribeToStateReports(listener: (message: WidgetBridgeMessage) => void): () => void
}

export type WidgetLink = ReturnType<typeof createWidgetLink>

/** The floating widget as the rest of the core sees it. */
export function createWidgetLink(deps: WidgetLinkDeps) {
  const program = createWidgetProcess({
    ...deps.program,
    // The handler is a `const` defined further down because it needs `send`; the arrow function
    // looks it up only when a message arrives, and passing the name directly would throw here.
    onMessage: (message) => handleIncomingMessage(message),
  })
  const { send, isRunning } = program
  const state = createWidgetState({ ...deps.state, settings: deps.settings, send })
  const frontmost = createFrontmost({ send, isRunning, platform: deps.platform })
  const ratingPrompts = createRatingPrompts({ store: deps.settings, send })
  const preview = createPolishPreview({ ...deps.polish, send, getFrontmostContext: frontmost.getContext })
  const handleIncomingMessage = createInboundMessages({
    ...deps.inbound,
    send,
    state,
    frontmost,
    ratingPrompts,
    preview,
  })

  let unsubscribe: (() => void) | undefined

  function start(): void {
    if (!deps.program.available || isRunning()) return
    void unlink(FORMER_DEBUG_LOG).catch(() => {})
    // Keeps an existing subscription if the process ended without `stop`, so reports are not
    // handled twice.
    unsubscribe ??= deps.subscribeToStateReports(state.reportFromWindow)
    program.start()
  }

  function stop(): void {
    unsubscribe?.()
    unsubscribe = undefined
    state.forget()
    // Pending questions resolve to null at once, not after their timeout.
    frontmost.abandon()
    program.stop()
  }

  async function restart(): Promise<void> {
    if (isRunning()) stop()
    // `start` does nothing if the process still counts as running after these 300 ms.
    await new Promise((done) => setTimeout(done, 300))
    start()
  }

  return { start, stop, restart, send, isRunning, state, frontmost, ratingPrompts }
}
