import type { NotificationName, Notifications } from '../../ipc/notifications'
import type {
  CreditBalanceState,
  DictationRuntimeEvent,
  DictationRuntimeHostSnapshot,
  DictationRuntimeStatus,
  DictationRuntimeStatusPatch,
  TourRecordingState,
} from '../../ipc/schemas'
import type { PagePort } from '../ports'

/** A request that waited this long for the window is no longer what the user wants, unless the page was loading. */
const QUEUED_EVENT_MAX_AGE_MS = 30_000

const INACTIVE_TOUR: TourRecordingState = {
  active: false,
  toneOverrideId: null,
  additionalInstructions: null,
  commandSelectionText: null,
}

interface MainPageDeps {
  /** Tells whether the main window got it. */
  send<N extends NotificationName>(name: N, ...values: Notifications[N]): boolean
  hasWindow(): boolean
  /** The window is there to be seen. */
  isWindowVisible(): boolean
  showMainWindow(): void
  getCreditBalance(): CreditBalanceState
  now(): number
  /** Runs it on a later turn of the event loop. */
  defer(run: () => void): void
}

export type MainPage = ReturnType<typeof createMainPage>

/** The runtime's one link to the main window, which mirrors its state and does what only a window can. */
export function createMainPage(deps: MainPageDeps) {
  let ready = false
  let tour = INACTIVE_TOUR
  let pageLoadAt = Number.NEGATIVE_INFINITY
  let status: DictationRuntimeStatus = {
    active: false,
    sessionActive: false,
    takeProcessing: false,
    rescueInFlightUids: [],
    modeReconcile: { settled: false, mode: null },
  }
  const queue = new Map<DictationRuntimeEvent['type'], { event: DictationRuntimeEvent; queuedAt: number }>()

  const sendEvent = (event: DictationRuntimeEvent): boolean =>
    ready && deps.send('dictation-runtime:event', event)

  /** One of each kind waits, the latest. */
  function sendOrQueue(event: DictationRuntimeEvent): void {
    if (sendEvent(event) || !deps.hasWindow()) return
    queue.set(event.type, { event, queuedAt: deps.now() })
  }

  function flushQueue(): void {
    if (!ready) return
    const waiting = [...queue.values()]
    queue.clear()
    for (const { event, queuedAt } of waiting) {
      if (queuedAt <= pageLoadAt || deps.now() - queuedAt <= QUEUED_EVENT_MAX_AGE_MS) sendEvent(event)
    }
  }

  return {
    /** No tour while the window is hidden: takes then go to the program in front. */
    getTourState: () => (deps.isWindowVisible() ? tour : INACTIVE_TOUR),
    setTourState(next: TourRecordingState): void {
      tour = next
    },
    publishTourOutput: (text: string): void => void sendEvent({ type: 'tour-output', text }),
    showMainWindow: deps.showMainWindow,
    navigate: (target, options = {}) => sendOrQueue({ type: 'navigate', target, ...options }),
    openFreeCredits: () => sendOrQueue({ type: 'open-free-credits' }),
    notice: (message: string) => sendOrQueue({ type: 'notice', level: 'error', message }),
    sendEvent,
    isReady: () => ready,

    getStatus: () => status,
    /** The window hears of the fields that really changed. */
    setStatus(patch: DictationRuntimeStatusPatch): void {
      const changed = Object.fromEntries(
        Object.entries(patch).filter(
          ([field, value]) =>
            value !== undefined &&
            JSON.stringify(value) !== JSON.stringify(status[field as keyof DictationRuntimeStatus]),
        ),
      )
      if (Object.keys(changed).length === 0) return
      status = { ...status, ...changed }
      if (ready) deps.send('dictation-runtime:status', changed)
    },

    pushCreditBalance(balance: CreditBalanceState): void {
      if (ready) deps.send('dictation-runtime:credit-balance', balance)
    },

    /** The answer reaches the window before anything that waited for it. */
    onReady(): DictationRuntimeHostSnapshot {
      ready = true
      deps.defer(flushQueue)
      return { status, creditBalance: deps.getCreditBalance() }
    },

    onGone({ windowGone = false, newPage = false } = {}): void {
      ready = false
      tour = INACTIVE_TOUR
      if (windowGone) queue.clear()
      if (newPage) pageLoadAt = deps.now()
    },
  } satisfies PagePort & Record<string, unknown>
}
