/*
 * Drives the whole dictation runtime against a running backend: each test signs a seeded user in,
 * sends widget commands and looks at what was pasted, stored or switched. One backend serves all
 * the tests, while every call of start() builds a runtime with its own folder, database and
 * session, like a separate device. What a test changes in an account or in the backend's faults
 * therefore outlives it. Background work is polled for; what must be done by the time a call
 * returns is checked directly.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { httpFetch } from '../../platform/http'
import { createMemoryPlatform } from '../../platform/memory'
import { createServices, SEED_PASSWORD, type Services, seeds } from '../../services'
import { settings } from '../../shared/build-settings'
import { createAuthClient } from '../backend/auth/client'
import { createSessionCheck } from '../backend/auth/session-check'
import { createAuthFetch, createBackendApiFetch } from '../backend/fetch/auth-fetch'
import type { TranscriptionMode } from '../ipc/schemas'
import { createPersistence } from '../persistence'
import { takeAt } from '../persistence/testing'
import { createRehearsedEngine, later } from './controller/rehearsed-engine.fixture'
import type { SystemIntegration } from './ports'
import { createDictationRuntime } from './runtime'

// The real backend on a port of its own, the real database, and a desktop without a screen.
let services: Services
beforeAll(async () => {
  // Port 0 lets the system pick a free port, so the address is known only once the services are
  // up.
  services = await createServices({ port: 0, dataFile: ':memory:', log: () => {} })
  settings.backendUrl = services.url
})
afterAll(() => services.close())

/**
 * Has to be called inside a test, since onTestFinished ties the cleanup to the one that is
 * running.
 */
function start() {
  const folder = mkdtempSync(join(tmpdir(), 'wembrix-runtime-'))
  const platform = createMemoryPlatform()
  const persistence = createPersistence({ folder, encryption: platform.encryption, clock: Date })
  onTestFinished(() => {
    // The database is closed before its folder goes, as some systems refuse to delete a file that
    // is still open.
    persistence.database.closeAppDatabase()
    rmSync(folder, { recursive: true })
  })
  const auth = createAuthClient({
    backendUrl: services.url,
    webSiteUrl: services.url,
    clientKey: '',
    sessionFile: () => join(folder, 'session.bin'),
    encryption: platform.encryption,
    openExternal: async () => {},
    admit: async () => true,
    fetch: httpFetch,
    now: Date.now,
    log: () => {},
  })
  const authFetch = createAuthFetch({
    backendBaseUrl: services.url,
    clientKey: '',
    getCookie: auth.getCookie,
    fetch: httpFetch,
  })
  // The leading "um" is there to be taken out: the raw transcript in the history keeps it, the
  // pasted text doesn't.
  const script = { words: 'um hello it is done', lastWordMs: 0, connectMs: 0, engineStop: 'ok' } as const
  // The mode of the speech side. The runtime reads it through getMode and changes it through
  // applyTranscriptionMode.
  let mode: TranscriptionMode = 'soniox'
  const pasted: string[] = []
  const toWindow: string[] = []
  const withdrawText = vi.fn(async () => {})
  const system: SystemIntegration = {
    platform: 'linux',
    isOnline: () => true,
    isLocked: () => false,
    onLockChange: () => () => {},
    getFocusedApp: async () => null,
    captureScreenContext: async () => '',
    copySelection: async () => ({ success: false }),
    notePlace: async () => null,
    async pasteText({ text }) {
      pasted.push(text)
      return { success: true, verified: true }
    },
    removeSelection: async () => ({ success: true }),
    offerText: async () => {},
    onTextPasted: () => () => {},
    followText: async () => {},
    withdrawText,
    getMicrophonePermission: () => 'granted',
    requestMicrophonePermissionIfNeeded: async () => {},
    disableWidgetInteractionMode: async () => {},
    getPrimaryHotkeyLabel: async () => 'Fn Fn',
    onPrimaryHotkeyLabelChange: () => () => {},
  }
  const runtime = createDictationRuntime({
    platform,
    folder,
    settings,
    persistence,
    backend: { baseUrl: services.url, apiFetch: createBackendApiFetch(authFetch) },
    session: { ...auth, ...createSessionCheck(auth) },
    mainWindow: {
      get: () => null,
      isVisible: () => true,
      // push returns the new length, which is at least 1, so each message counts as sent. Only its
      // channel name is kept.
      send: (...message: unknown[]) => toWindow.push(String(message[0])) > 0,
      showAndFocusMainWindow: () => {},
      ensureMainWindowForInactiveRuntime: () => {},
    },
    broadcast: { historyChanged: () => {}, queryInvalidation: () => {} },
    widget: {
      state: { report: () => {} } as never,
      ratingPrompts: {
        checkAndMaybeShowFeedbackBanner: async () => false,
        checkAndMaybeShowRatingPrompt: async () => null,
        seedRatingPromptAction: async () => {},
      } as never,
    },
    system,
    speech: {
      engine: createRehearsedEngine(script).engine,
      getMode: () => mode,
      applyTranscriptionMode: async (next) => {
        mode = next
      },
      createPrewarm: () => ({ start: () => {}, stop: () => {}, refresh: () => {} }),
    },
    fetch: httpFetch,
    log: () => {},
  })
  return {
    runtime,
    withdrawText,
    persistence,
    getMode: () => mode,
    // Changes the mode behind the runtime's back, so a test has to follow it with modeSetByWindow.
    setMode(next: TranscriptionMode) {
      mode = next
    },
    pasted,
    toWindow,
    // The account is loaded before the session is declared valid. sessionValid isn't awaited, so
    // the poll on usage is what tells that the rest has arrived.
    async signIn(email: string) {
      await auth.signInEmail(email, SEED_PASSWORD)
      await runtime.accountLoaded()
      runtime.sessionValid()
      await expect.poll(() => runtime.accountData.get().usage.loaded).toBe(true)
    },
    // The session ends first; signedOut then clears this device's data before it returns.
    async signOut() {
      await auth.signOut()
      runtime.signedOut()
    },
  }
}

const press = { action: 'start-recording', source: 'native_widget' } as const
const release = { action: 'stop-recording', source: 'native_widget' } as const

it('takes dictation for who is signed in, and keeps it in their history', async () => {
  const { runtime, persistence, pasted, signIn, toWindow } = start()
  // Nobody is signed in, so the controller is inactive and the command is left to the caller.
  expect(runtime.dispatchWidgetCommand(press)).toBe('legacy')
  await signIn(seeds.regular.email)
  expect(runtime.dispatchWidgetCommand(press)).toBe('controller')
  expect(toWindow).toContain('widget-hotkey')
  await later(20)
  runtime.dispatchWidgetCommand(release)
  await expect.poll(() => pasted).toEqual(['Hello it is done.'])

  const { userUid } = runtime.accountData.get().account!
  // The paste doesn't prove that the record is saved yet, hence a poll of its own.
  await expect.poll(() => persistence.history.listHistoryRecords({ userId: userUid })).toHaveLength(1)
  expect(persistence.history.listHistoryRecords({ userId: userUid })[0]).toMatchObject({
    rawTranscript: 'um hello it is done',
    processedTexts: [{ toneName: 'Neutral', processedText: 'Hello it is done.' }],
  })
})

it('remembers which style was used, and which one was chosen since', async () => {
  const { runtime, persistence, pasted, signIn } = start()
  await signIn(seeds.regular.email)
  // At least two styles are needed, or there would be no other one to choose below.
  await expect.poll(() => runtime.accountData.get().tones.length).toBeGreaterThan(1)
  const { account, tones } = runtime.accountData.get()
  // Both are functions, so that each round of a poll reads the database again.
  const used = () => persistence.toneUsage.getToneUsageForUserPackage(account!.userUid, null)
  const chosen = () =>
    persistence.toneUsage.getWidgetToneSelectionForUserPackage(account!.userUid, null)?.selectedToneUid
  runtime.dispatchWidgetCommand(press)
  await later(20)
  runtime.dispatchWidgetCommand(release)
  await expect.poll(() => pasted).toHaveLength(1)
  const neutral = tones.find(({ label }) => label === 'Neutral')!.id
  // One take with the neutral style counts as a use of it and also makes it the selected one.
  await expect.poll(() => [used().map(({ toneUid }) => toneUid), chosen()]).toEqual([[neutral], neutral])

  const other = tones.find(({ id }) => id !== neutral)!.id
  // Choosing a style without a take moves the selection but leaves the single usage entry alone.
  // There is no poll, so the choice must be stored before the dispatch returns.
  runtime.dispatchWidgetCommand({ action: 'set-tone', source: 'window_api', toneId: other })
  expect([used().length, chosen()]).toEqual([1, other])
})

it('runs the mode that the user has changed to, here and wherever else they sign in', async () => {
  const { runtime, signIn, getMode } = start()
  await signIn(seeds.regular.email)
  const change = { action: 'toggle-mode', source: 'native_widget' } as const
  runtime.dispatchWidgetCommand(change)
  await expect.poll(() => getMode()).toBe('macos-speech')
  // A second device with the same account: it starts on soniox and can learn of macos-speech only
  // from the backend.
  const elsewhere = start()
  await elsewhere.signIn(seeds.regular.email)
  await expect.poll(() => elsewhere.getMode()).toBe('macos-speech')
  // Toggling again also returns the shared account to soniox, which the tests below wait for.
  runtime.dispatchWidgetCommand(change)
  await expect.poll(() => getMode()).toBe('soniox')
})

it('keeps the mode that was chosen on this device, whatever the account still says', async () => {
  const { runtime, signIn, getMode, setMode } = start()
  await signIn(seeds.regular.email)
  await expect.poll(getMode).toBe('soniox')
  // The new mode can't reach the account, which goes on saying soniox. Loading it again must not
  // undo the toggle.
  services.faults.add({ path: '/api/auth/update-user', drop: true })
  runtime.dispatchWidgetCommand({ action: 'toggle-mode', source: 'native_widget' })
  await runtime.accountLoaded()
  expect(getMode()).toBe('macos-speech')
  setMode('soniox')
  // With isReset false the window's change counts as a choice of the user.
  runtime.modeSetByWindow({ isReset: false })
  await runtime.accountLoaded()
  expect(getMode()).toBe('soniox')
  // The faults sit in the shared backend and would otherwise hit later tests too.
  services.faults.clear()
})

it('goes back to the mode of the account when what the last user chose is cleared', async () => {
  const { runtime, signIn, getMode, setMode } = start()
  await signIn(seeds.regular.email)
  await expect.poll(getMode).toBe('soniox')
  setMode('macos-speech')
  // With isReset true, macos-speech is what clearing left behind and not a choice, so the
  // account's soniox wins at the next load.
  runtime.modeSetByWindow({ isReset: true })
  await runtime.accountLoaded()
  await expect.poll(getMode).toBe('soniox')
})

// Being signed in isn't enough: the newcomer hasn't finished the set-up, so the controller stays
// inactive.
it('leaves the widget to the main window until onboarding is over', async () => {
  const { runtime, signIn } = start()
  await signIn(seeds.newcomer.email)
  expect(runtime.dispatchWidgetCommand(press)).toBe('legacy')
})

it('forgets a user with everything that they left behind', async () => {
  const { runtime, withdrawText, persistence, signIn, signOut } = start()
  await signIn(seeds.regular.email)
  persistence.history.saveHistoryRecord(takeAt('2026-01-01T00:00:00.000Z'))
  const audio = new Int16Array(1600).fill(9000)
  // Saved while the user is signed in, because the store asks the runtime whose recording it is.
  runtime.rescue.save({ audio, reason: 'session_backup', transcriptSnapshot: 'secret' })
  expect(runtime.rescue.list()).toHaveLength(1)
  await signOut()
  // None of these checks polls: everything must be gone as soon as signedOut returns.
  expect(runtime.isActive()).toBe(false)
  expect(runtime.rescue.list()).toEqual([])
  expect(withdrawText).toHaveBeenCalled()
  expect(persistence.history.listHistoryRecords()).toEqual([])
  expect(runtime.credits.getState().initialized).toBe(false)
})

it('lets an answer that comes after a sign-out change nothing for whoever has signed in since', async () => {
  const { runtime, getMode, signIn, signOut } = start()
  await signIn(seeds.regular.email)
  // Stays undefined until the backend has received the request and begun to hold it; calling it
  // lets the answer go.
  let answer: (() => void) | undefined
  const hold = () =>
    new Promise<void>((resolve) => {
      answer = resolve
    })
  // Only the first transcription request is held, and it is answered with 402, Payment Required.
  services.faults.add({ path: '/transcription', times: 1, status: 402, hold })
  runtime.dispatchWidgetCommand(press)
  await later(20)
  runtime.dispatchWidgetCommand(release)
  await expect.poll(() => answer).toBeDefined()
  await signOut()
  // The same user returns on purpose: comparing user ids can't tell the late answer from a current
  // one.
  await signIn(seeds.regular.email)
  await expect.poll(getMode).toBe('soniox')
  answer?.()
  // That nothing happens can't be polled for, so the late answer gets 100 ms to do its harm.
  await later(100)
  expect(getMode()).toBe('soniox')
})
