// A controller among stand-ins that remember, for tests: every port answers from memory and time is the test's.

import { vi } from 'vitest'
import { createRuntimeClock } from '../../../shared/clock'
import { INITIAL_CREDIT_BALANCE_STATE } from '../../../shared/credits/balance'
import type { NewHistoryEntry } from '../../../shared/history/entry'
import type { RuntimeAccount } from '../../backend/account/runtime-account'
import type { AccountDataSnapshot } from '../../backend/account/snapshot'
import { createCreditBalanceStore } from '../../backend/credits/store'
import type { Place } from '../../desktop/text/addon-types'
import type { WidgetSnapshot } from '../../desktop/widget/snapshot'
import type {
  SelectionCaptureResult,
  SystemPasteResult,
  TourRecordingState,
  TranscriptionMode,
} from '../../ipc/schemas'
import type { DictationControllerDeps, RescueInput, WidgetCommand } from '../ports'
import { createDictationController } from './controller'
import { createRehearsedEngine, type EngineScript, later } from './rehearsed-engine.fixture'

export interface Script extends EngineScript {
  selected: SelectionCaptureResult
  mode: TranscriptionMode
  online: boolean
  microphone: 'granted' | 'denied' | 'not-determined'
  /** How long the microphone prompt stays open. */
  promptMs: number
  /** The backend's answer to the words. */
  backend: {
    status?: number
    data?: object
    afterMs?: number
    error?: string
    body?: 'stalls' | 'breaks off'
  }
  /** The program in front, and which of all windows that is. */
  front: string
  window: number
  paste: SystemPasteResult | null
  /** How long the program in front takes for the text. */
  pasteMs: number
  historyFails: boolean
  rescueFails: boolean
  tour: Partial<TourRecordingState>
  usage: Partial<AccountDataSnapshot['usage']>
  wallet: number
}

const account: RuntimeAccount = {
  userUid: 'ada',
  email: 'ada@b.c',
  hasOnboarded: true,
  defaultToneId: 'mail',
  sttModel: '',
  saveAudio: false,
  bubbleWidgtTooltip: null,
  activeConfirmIntervalMinutes: null,
  ratingPromptActions: null,
}
const tone = (id: string, label: string) => ({ id, label, description: '', promptKeywords: [] })

export function createRehearsal(script: Partial<Script> = {}) {
  const now: Script = {
    words: 'hello well',
    selected: { success: false, error: 'No text selected' },
    mode: 'soniox',
    online: true,
    microphone: 'granted',
    promptMs: 0,
    lastWordMs: 0,
    connectMs: 100,
    engineStop: 'ok',
    backend: {},
    front: 'org.gnome.TextEditor',
    window: 1,
    paste: { success: true, verified: true },
    pasteMs: 0,
    historyFails: false,
    rescueFails: false,
    tour: {},
    usage: {},
    wallet: 5000,
    ...script,
  }
  const requests: { url: string; body: Record<string, unknown> }[] = []
  /** Copies that the account no longer keeps. */
  const deleted: string[] = []
  const pasted: string[] = []
  const rows: NewHistoryEntry[] = []
  const recordings = new Map<string, RescueInput>()
  /** Takes whose sound is written down while it is spoken. */
  const followed = new Set<string>()
  const inFlight = new Set<string>()
  const events: { name: string; properties: Record<string, unknown> }[] = []
  const tourOutput: string[] = []
  const calls: string[] = []
  /** The style that the account gave to an app. */
  const appStyles: Record<string, string> = {}
  let shown: Partial<WidgetSnapshot> = {}
  let isLocked = false
  const isElsewhere = (place: Place | null) => isLocked || place?.window !== now.window
  let onTextPasted = (): void => {}
  let onLockChange = (_isLocked: boolean): void => {}

  const snapshot: AccountDataSnapshot = {
    account,
    usage: {
      loaded: true,
      canUseCloud: true,
      cloudBlockedMessage: null,
      canUseEveryday: true,
      overdrawnCredits: 0,
      effectiveSttMode: 'soniox',
      ...now.usage,
    },
    tones: [tone('mail', 'Mail'), tone('chat', 'Chat')],
    hasAppToneMappings: true,
  }

  const { engine, publish } = createRehearsedEngine(now, (call) => calls.push(call))

  const credits = createCreditBalanceStore({ analytics: { capture() {} }, onCostBilledSpend() {} })
  Object.assign(credits, {
    getState: () => ({
      ...INITIAL_CREDIT_BALANCE_STATE,
      initialized: true,
      walletCredits: now.wallet,
    }),
  })
  const charges = vi.spyOn(credits, 'applyDeduction')

  const accountListeners = new Set<Parameters<DictationControllerDeps['accountData']['subscribe']>[0]>()
  const deps: DictationControllerDeps = {
    engine,
    credits,
    widget: {
      send: ({ payload }) => {
        shown = { ...shown, ...(payload as object) }
      },
      async showFeedbackBanner(triggered) {
        calls.push(`feedback banner ${triggered}`)
        return false
      },
      async checkAndMaybeShowRatingPrompt() {
        calls.push('rating prompt')
        return null
      },
      seedRatingPromptAction: async (prompt, date) => void calls.push(`answered ${prompt} ${date}`),
    },
    accountData: {
      get: () => snapshot,
      subscribe: (listener) => {
        accountListeners.add(listener)
        return () => void accountListeners.delete(listener)
      },
      refresh: async () => {},
      revalidateIfStale: () => {},
      updateUser: async () => ({ ok: true }),
      resolveToneForApp: (packageId) => ({
        toneId: appStyles[packageId ?? ''] ?? null,
        appName: '',
        toneLabel: '',
        toneDescription: '',
      }),
    },
    mode: {
      getMode: () => now.mode,
      setMode: async (mode) => {
        now.mode = mode
      },
      persistPreference: (mode) => void calls.push(`prefer ${mode}`),
    },
    page: {
      getTourState: () => ({
        active: false,
        toneOverrideId: null,
        additionalInstructions: null,
        commandSelectionText: null,
        ...now.tour,
      }),
      publishTourOutput: (text) => void tourOutput.push(text),
      navigate: (target, options) => void calls.push(`navigate ${target} ${JSON.stringify(options ?? {})}`),
      openFreeCredits: () => {},
      showMainWindow: () => {},
    },
    rescue: {
      async save(input) {
        if (!input.audio.length) return 'nothing_to_save'
        if (now.rescueFails) return 'failed'
        recordings.set(input.transcriptionUid ?? 'engine', input)
        return 'saved'
      },
      has: (uid) => recordings.has(uid),
      follow({ transcriptionUid }) {
        followed.add(transcriptionUid)
        return { stop() {}, remove: () => void followed.delete(transcriptionUid) }
      },
      markInFlight: (uid) => void inFlight.add(uid),
      clearInFlight: (uid) => void inFlight.delete(uid),
      clearInFlightAfterRefresh: (uid) => void inFlight.delete(uid),
      deleteByTranscriptionUid: async (uid) => void recordings.delete(uid),
    },
    analytics: {
      capture: (name, properties = {}) => void events.push({ name, properties }),
      captureException: (error, properties = {}) =>
        void events.push({ name: `exception ${error instanceof Error ? error.message : error}`, properties }),
    },
    settings: {
      getCreditsNudgeLatches: () => ({ tier: null, freeCreditsOut: false }),
      setCreditsNudgeLatches: () => {},
      getPreferredAudioInputLabel: () => null,
    },
    audioAnalytics: { upload: async () => {} },
    system: {
      platform: 'linux',
      isOnline: () => now.online,
      isLocked: () => isLocked,
      onLockChange: (listener) => {
        onLockChange = listener
        return () => {}
      },
      getFocusedApp: async () => ({
        name: 'Text Editor',
        packageId: now.front,
        windowTitle: null,
        url: null,
        platform: 'linux',
      }),
      captureScreenContext: async () => 'around the cursor',
      copySelection: async () => now.selected,
      notePlace: async () => ({ id: 0, window: now.window }),
      async pasteText({ text }, destination) {
        if (destination && isElsewhere(destination.place)) return { success: true, clipboardOnly: true }
        pasted.push(text)
        if (now.pasteMs) await later(now.pasteMs)
        return now.paste
      },
      async removeSelection(destination) {
        if (destination && isElsewhere(destination.place)) return { success: false, error: 'Not removed.' }
        pasted.push('')
        return { success: true, verified: true }
      },
      async offerText({ html }) {
        calls.push(`clipboard ${html}`)
      },
      onTextPasted: (listener) => {
        onTextPasted = listener
        return () => {}
      },
      followText: async () => {},
      withdrawText: async () => {},
      getMicrophonePermission: () => now.microphone,
      requestMicrophonePermissionIfNeeded: () => later(now.promptMs),
      disableWidgetInteractionMode: async () => void calls.push('bubble off'),
      getPrimaryHotkeyLabel: async () => 'Fn Fn',
      onPrimaryHotkeyLabelChange: () => () => {},
    },
    db: {
      async saveNewTranscription(entry) {
        if (now.historyFails) throw new Error('disk full')
        rows.push(entry)
        return entry.uid
      },
      appendToneVariant: async (uid, label, text) => void calls.push(`variant ${uid} ${label} ${text}`),
      getToneUsage: async () => ({ records: [], error: null }),
      getWidgetToneSelection: async () => ({ record: null, error: null }),
      setWidgetToneSelection: async () => {},
      recordToneUsage: async (_user, packageId, toneId) => void calls.push(`used ${toneId} in ${packageId}`),
    },
    backend: {
      baseUrl: 'http://backend',
      async apiFetch(url, init) {
        if (init?.method === 'DELETE') deleted.push(String(url))
        if (init?.method !== 'POST')
          return { ok: true, status: 200, json: async () => ({}), text: async () => '' }
        requests.push({ url: String(url), body: JSON.parse(String(init?.body)) })
        const { status = 200, data, afterMs = 300, error, body } = now.backend
        await later(afterMs)
        if (error) throw new Error(error)
        const answer = JSON.stringify({
          data: data ?? { cleanedTranscript: 'Hello, world.', tone: 'Mail', uid: 'row-1' },
        })
        const text = async () => {
          if (body === 'stalls') await later(60_000)
          if (body === 'breaks off') throw new TypeError('terminated')
          return answer
        }
        return { ok: status < 300, status, json: async () => JSON.parse(await text()), text }
      },
    },
    clock: createRuntimeClock(),
    log: () => {},
  }

  const controller = createDictationController(deps)
  controller.activate()
  const command = (action: string, fields: Partial<WidgetCommand> = {}) =>
    controller.handleCommand({ action, source: 'native_widget', ...fields })

  return {
    controller,
    deps,
    now,
    command,
    publish,
    snapshot,
    wait: (ms: number) => vi.advanceTimersByTimeAsync(ms),
    press: () => command('start-recording', { nativeTrigger: 'fn_key' }),
    release: () => command('stop-recording'),
    /** Somebody pastes what waits on the clipboard. */
    paste: () => onTextPasted(),
    lock(next: boolean) {
      isLocked = next
      onLockChange(next)
    },
    /** Press, speak for a second, release, and wait until everything is settled. */
    async dictate(settleMs = 60_000) {
      command('start-recording', { nativeTrigger: 'fn_key' })
      await vi.advanceTimersByTimeAsync(1000)
      command('stop-recording')
      await vi.advanceTimersByTimeAsync(settleMs)
    },
    changeAccount(fields: Partial<typeof account>) {
      snapshot.account = { ...account, ...fields }
      for (const listener of accountListeners) listener(snapshot, ['account'])
    },
    signOut() {
      snapshot.account = null
      for (const listener of accountListeners) listener(snapshot, ['account', 'usage', 'tones'])
      controller.deactivate()
    },
    requests,
    deleted,
    pasted,
    rows,
    recordings,
    followed,
    inFlight,
    events,
    tourOutput,
    calls,
    appStyles,
    charges,
    /** The card or toast on the widget, with its footer. */
    told: () => [shown.pasteText ?? shown.toast, shown.pasteFooterText].filter(Boolean).join(' | '),
    shown: () => shown,
    event: (name: string) => events.find((event) => event.name === name)?.properties,
  }
}
