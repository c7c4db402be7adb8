/*
 * Drives the auth client, its session check and the window's request handlers over real HTTP
 * against one auth service. Each call of `start` stands for one run of the application; a second
 * call within a test is a restart, since both runs share the session file in `folder`, the memory
 * platform and the keychain listeners. Failures come from `services.faults`, which answers, delays
 * or drops requests by path, and `clockError` shifts the client's clock alone. The service lives
 * through the whole file, so accounts keep what earlier tests wrote to them, while folder,
 * platform, faults and clock begin anew for each test.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { httpFetch } from '../../../platform/http'
import { createListeners } from '../../../platform/listeners'
import { createMemoryPlatform } from '../../../platform/memory'
import { createServices, SEED_PASSWORD, type Services, seeds } from '../../../services'
import { MINUTE_MS } from '../../../shared/durations'
import { createRequests } from '../../ipc/requests'
import { createAuthFetch } from '../fetch/auth-fetch'
import { createAuthClient, type SessionUser } from './client'
import { registerAuthHandlers } from './handlers'
import { createNewcomers } from './newcomers'
import { createSessionCheck } from './session-check'

// The real auth service on a port of its own, and a desktop without a screen.
let services: Services
/**
 * Holds the session file. It is new for each test, so a session can pass from one `start` to the
 * next within a test but not between tests.
 */
let folder: string
/**
 * Its `state` is both input and record: tests switch `encryption` there and read the `opened`
 * addresses.
 */
let platform: ReturnType<typeof createMemoryPlatform>
/**
 * Stands in for the system's word that the keychain can be used; the client reads its session
 * again when this emits.
 */
let keychainUnlock: ReturnType<typeof createListeners>

/** How far this computer's clock is off. */
let clockError = 0
beforeAll(async () => {
  // Port 0 lets the system pick a free port, so addresses must be taken from `services.url`.
  services = await createServices({ port: 0, dataFile: ':memory:', log: () => {} })
})
afterAll(() => services.close())
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'wembrix-auth-'))
  platform = createMemoryPlatform()
  keychainUnlock = createListeners()
})
afterEach(() => {
  clockError = 0
  // A fault without `times` goes on until it is cleared, so one left over would strike the next
  // test too.
  services.faults.clear()
  rmSync(folder, { recursive: true })
})

/** One start of the application. */
function start(backendUrl = services.url, admit = async (_: SessionUser) => true) {
  // What it still has to write when its test is over must not reach the next one.
  const sessionFile = join(folder, 'session.bin')
  const auth = createAuthClient({
    backendUrl: `${backendUrl}/`,
    webSiteUrl: services.url,
    clientKey: '',
    sessionFile: () => sessionFile,
    encryption: { ...platform.encryption, onAvailable: keychainUnlock.add },
    openExternal: platform.app.openExternal,
    admit,
    fetch: httpFetch,
    // Read anew at each call, so a test can shift the clock of a client that is already running.
    now: () => Date.now() + clockError,
    log: () => {},
  })
  const signedIn: SessionUser[] = []
  auth.onAuthenticated((user) => signedIn.push(user))
  const ended = vi.fn()
  auth.onSessionEnded(ended)
  // The session check gets the same client, so its calls and the test's own share one session and
  // its listeners.
  return { auth, signedIn, ended, ...createSessionCheck(auth) }
}

/** What the sign-in page does in the browser, for the address that the application last opened. */
async function signInByBrowser(email: string): Promise<string> {
  // Needs a `requestAuth` before it, since there is no last address otherwise. The query goes on
  // to the service unchanged, and with it the challenge that the client's verifier must match
  // later.
  const { search, searchParams } = new URL(platform.state.opened.at(-1)!)
  const reply = await fetch(`${services.url}/api/auth/sign-in/email${search}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ email, password: SEED_PASSWORD }),
  })
  const { electron_authorization_code: identifier } = (await reply.json()) as Record<string, string>
  // The state comes from the opened address, because that is the key under which `redeem` looks
  // for the verifier. A state of another client finds none.
  const code = JSON.stringify({ identifier, state: searchParams.get('state') })
  const token = encodeURIComponent(Buffer.from(code).toString('base64url'))
  return `ai.wembrix.voice://auth/callback#token=${token}`
}

it('leaves everything to who was here until the window has let somebody else in', async () => {
  const newcomers = createNewcomers()
  const { auth } = start(services.url, newcomers.admit)
  const signIn = async ({ email }: { email: string }) => {
    // Not awaited, since the sign-in stays open until the newcomer is answered. The promise is
    // returned inside an object because an async function would otherwise wait for it, and the
    // test would hang.
    const answer = auth.signInEmail(email, SEED_PASSWORD)
    await expect.poll(newcomers.get).toMatchObject({ email })
    return { answer, id: newcomers.get()!.id }
  }
  const ada = await signIn(seeds.regular)
  // The first person is asked about as well: with nobody known, any id differs from the known one.
  newcomers.answer(ada.id, true)
  await ada.answer
  const cookie = auth.getCookie()

  const sentBack = await signIn(seeds.newcomer)
  // An answer that names somebody other than the one who is waiting must change nothing, neither
  // in memory nor in the file, which the second `start` reads.
  newcomers.answer(ada.id, true)
  expect([auth.getCookie(), start().auth.getKnownUser()?.id]).toEqual([cookie, ada.id])
  newcomers.answer(sentBack.id, false)
  // Being sent back is not a failure, so both fields are null. The cookies of that sign-in were
  // kept apart, and the earlier session goes on.
  expect(await sentBack.answer).toEqual({ data: null, error: null })
  expect((await auth.getSession()).data?.user?.id).toBe(ada.id)

  const forgotten = await signIn(seeds.newcomer)
  const letIn = await signIn(seeds.newcomer)
  // Both attempts are by the same person, so the poll in the second can pass on the entry of the
  // first. Waiting here until the first is displaced makes sure that the answer below goes to the
  // second.
  expect((await forgotten.answer).data).toBeNull()
  newcomers.answer(letIn.id, true)
  await letIn.answer
  expect((await auth.getSession()).data?.user?.id).toBe(letIn.id)
})

describe('signing in by the browser', () => {
  it('ends in a session that survives a restart, sealed by the keychain', async () => {
    const { auth, signedIn, checkSession } = start()
    await auth.requestAuth()
    await auth.handleLink(await signInByBrowser(seeds.regular.email))
    expect(signedIn).toMatchObject([{ email: seeds.regular.email }])
    expect(await checkSession()).toEqual({ status: 'valid', emailVerified: true })

    // The cookie's value must not stand in the file as plain text, which would show that it was
    // written without the keychain.
    expect(readFileSync(join(folder, 'session.bin'), 'utf8')).not.toContain(auth.getCookie().split('=')[1])
    const restarted = start()
    expect(await restarted.fetchSessionUser()).toMatchObject({ has_onboarded: true })
  })

  it('ignores a link that was used, or that answers nobody here', async () => {
    const { auth, signedIn } = start()
    await auth.requestAuth()
    const link = await signInByBrowser(seeds.regular.email)
    await auth.handleLink(link)
    const cookie = auth.getCookie()
    // The first use removed the verifier for this state, so `redeem` returns null and no request
    // is made.
    await auth.handleLink(link)
    expect(signedIn).toHaveLength(1)

    // Somebody else's application began this one.
    const other = start()
    // Both runs share the platform, so the address opened last is now that of the other run. Its
    // state is unknown to the first client, although the service gave a good code for it.
    await other.auth.requestAuth()
    await auth.handleLink(await signInByBrowser(seeds.newcomer.email))
    // `parseToken` turns whatever it can't read into null instead of throwing: a lone `%`, for
    // example, makes `decodeURIComponent` throw, and that is caught.
    for (const broken of ['', '%', 'e30', 'bnVsbA']) {
      await auth.handleLink(`ai.wembrix.voice://auth/callback#token=${broken}`)
    }
    expect(signedIn).toHaveLength(1)
    expect(auth.getCookie()).toBe(cookie)
  })

  it('that fails on the way is told, and the same link can be tried again', async () => {
    const { auth, signedIn } = start()
    const failures: unknown[] = []
    auth.onError((failure) => failures.push(failure))
    await auth.requestAuth()
    const link = await signInByBrowser(seeds.regular.email)
    // Dropped once, the exchange rejects. `authenticate` reports that as a status of 502 and, as
    // this is 500 or more, restores the verifier; a refusal such as 400 would leave the link
    // spent.
    services.faults.add({ path: '/api/auth/electron/token', drop: true, times: 1 })
    await auth.handleLink(link)
    expect(failures).toMatchObject([{ path: '/electron/token' }])
    expect(signedIn).toEqual([])

    await auth.handleLink(link)
    expect(signedIn).toMatchObject([{ email: seeds.regular.email }])
  })

  it('keeps the session in memory only without a keychain', async () => {
    // Must be set before the sign-in, which would otherwise write a sealed session that the second
    // run could find.
    platform.state.encryption = false
    const { auth, checkSession } = start()
    await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
    expect(await checkSession()).toMatchObject({ status: 'valid' })
    expect(await start().checkSession()).toEqual({ status: 'invalid' })
  })

  it('finds the session again that a locked keychain hid', async () => {
    await start().auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
    platform.state.encryption = false
    const { auth, signedIn, checkSession } = start()
    // A session that can't be read looks like none, but that must not be taken as its end, or the
    // file would be lost.
    expect(await checkSession()).toEqual({ status: 'invalid' })
    // A choice is stored beside the session, so writing one while the keychain is locked must not
    // replace the session that is still hidden in the file.
    auth.choose({ sttModel: 'local:apple:speech' })
    platform.state.encryption = true
    // Makes the client ask for the session by itself; nobody calls `checkSession` again here.
    keychainUnlock.emit()
    await expect.poll(() => signedIn).toMatchObject([{ email: seeds.regular.email }])
  })
})

describe('the session check', () => {
  const page = '<title>Back soon</title>'
  // A refusal ends the session only when it comes twice in a row, so a 401 with `times: 1` leaves
  // it valid. A null body says without an error that there is no session. A page in place of JSON,
  // even with status 403, and an object with neither `user` nor `session` count as no word from
  // the service, just like a dropped connection.
  it.each([
    [{ status: 401 }, 'invalid'],
    [{ status: 403 }, 'invalid'],
    [{ status: 200, body: null }, 'invalid'],
    [{ status: 401, times: 1 }, 'valid'],
    [{ status: 500 }, 'unknown'],
    [{ status: 200, body: page }, 'unknown'],
    [{ status: 403, body: page }, 'unknown'],
    [{ status: 200, body: { maintenance: true } }, 'unknown'],
    [{ drop: true }, 'unknown'],
  ])('answers %o by "%s" while a session is stored', async (fault, status) => {
    const { auth, ended, checkSession, fetchUser } = start()
    await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
    services.faults.add({ path: '/api/auth/get-session', ...fault })
    expect(await checkSession()).toMatchObject({ status })
    // While the state is unknown, the user last known is still given out; only a session that has
    // ended yields null.
    const user = status === 'invalid' ? null : expect.objectContaining({ email: seeds.regular.email })
    expect(await fetchUser()).toEqual(user)
    // Two reads have found the session over by now, but `endSession` returns early once user and
    // cookie are gone, so it is told once.
    expect(ended).toHaveBeenCalledTimes(status === 'invalid' ? 1 : 0)

    // The fault may still be in place. It doesn't matter, because without a cookie the client
    // answers by itself and asks nobody.
    await auth.signOut()
    expect(await checkSession()).toEqual({ status: 'invalid' })
  })

  it('knows after a restart who was signed in, also while the backend is away', async () => {
    await start().auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
    // Has no `times`, so both questions of the restarted run fail and their answers can come only
    // from the file.
    services.faults.add({ path: '/api/auth/get-session', drop: true })
    const { checkSession, fetchSessionUser } = start()
    expect(await checkSession()).toEqual({ status: 'unknown', emailVerified: true })
    expect(await fetchSessionUser()).toMatchObject({ email: seeds.regular.email })
  })

  it('ends a session by its age when the service says so, and not by the clock of this computer', async () => {
    const { auth, ended, checkSession } = start()
    await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
    expect(auth.getTimeLeft()).toBeGreaterThan(0)
    // That is 400 days, or 34,560,000,000 ms, and moves the client's clock only. By its own
    // reckoning the session has run out, yet the service's answer decides.
    clockError = 400 * 86_400_000
    expect(await checkSession()).toMatchObject({ status: 'valid' })

    // Now the `Date` of this process moves, and the service with it, so the service finds the
    // session too old. The client is 800 days ahead by then, as it adds `clockError` on top.
    vi.setSystemTime(Date.now() + clockError)
    expect(await checkSession()).toEqual({ status: 'invalid' })
    await checkSession()
    expect(ended).toHaveBeenCalledOnce()
    // Without this the tests that follow would sign in 400 days ahead.
    vi.useRealTimers()
  })

  // The numbers are the delays in milliseconds of the write's answer and of the sign-in. With 1000
  // and 0 the next person is in before the write is answered; with 200 and 1000 the answer comes
  // while their sign-in is still under way.
  it.each([
    ['after', 1000, 0],
    ['while', 200, 1000],
  ])(
    'does not take what one person has written for the next, told %s they sign in',
    async (_, told, signedIn) => {
      const { auth } = start()
      await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
      const written = { status: 200, body: { status: true } }
      services.faults.add({ path: '/api/auth/update-user', delayMs: told, ...written })
      services.faults.add({ path: '/api/auth/sign-in/email', delayMs: signedIn })
      const writing = auth.updateUser({ persona: 'Hers' })
      auth.signOut()
      await auth.signInEmail(seeds.newcomer.email, SEED_PASSWORD)
      // Without a fresh reading to correct it, a value wrongly taken over from the first person's
      // write would stay visible.
      services.faults.add({ path: '/api/auth/get-session', drop: true })
      await writing
      expect(auth.getKnownUser()).toMatchObject({ email: seeds.newcomer.email })
      expect(auth.getKnownUser()?.persona).not.toBe('Hers')
    },
  )

  it.each([{ drop: true }, { status: 502, body: page }])(
    'shows what was written though the answer was lost: %o',
    async (loss) => {
      const { auth } = start()
      await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
      // Starts from the opposite value, so that the later `true` is a real change whatever the
      // account held.
      await auth.updateUser({ saveAudio: false })
      // `afterWork` lets the service store the change before its answer is lost, so the account
      // and the client's view of the outcome differ.
      services.faults.add({ path: '/api/auth/update-user', afterWork: true, ...loss })
      const written = auth.updateUser({ saveAudio: true })
      // A dropped answer rejects and becomes null here, a page becomes an error of status 502.
      // Neither may pass for a success.
      expect(await written.catch(() => null)).not.toMatchObject({ error: null })
      await expect.poll(() => auth.getKnownUser()).toMatchObject({ saveAudio: true })
    },
  )

  it('that began before a sign-out does not bring the user back', async () => {
    const { auth, checkSession } = start()
    await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
    // Delays the first read beyond the sign-out. The generation has changed when it returns, so
    // `readSession` starts again, finds no cookie and reports nobody; cookies of the late answer
    // are discarded by the same comparison.
    services.faults.add({ path: '/api/auth/get-session', delayMs: 100, times: 1 })
    const slow = checkSession()
    await auth.signOut()
    expect(await slow).toEqual({ status: 'invalid' })
    expect(auth.getCookie()).toBe('')
  })
})

it('tells of a changed record only when it holds something else that is used here', async () => {
  const { auth } = start()
  await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
  const record = await readAccount(auth)
  const told = vi.fn()
  auth.onUserUpdated(({ persona }) => told(persona))
  // `readAt` is not among the fields that the application uses. The first two records are
  // therefore stored without a word, and the third is told for its persona.
  for (const change of [{ readAt: 1 }, { readAt: 2 }, { readAt: 3, persona: 'Writes letters' }]) {
    const body = { user: { ...record, ...change } }
    services.faults.add({ path: '/api/auth/get-session', status: 200, body, times: 1 })
    await auth.getSession()
  }
  expect(told.mock.calls).toEqual([['Writes letters']])
})

describe("the window's requests", () => {
  function open(backendUrl?: string) {
    const { auth, ...session } = start(backendUrl)
    // Collects the side effects in the order in which they happen, so tests can check sequence and
    // number at once.
    const done: string[] = []
    const pushed: unknown[] = []
    const requests = createRequests()
    registerAuthHandlers(requests, {
      auth,
      newcomers: createNewcomers(),
      session,
      authFetch: createAuthFetch({
        backendBaseUrl: services.url,
        clientKey: '',
        getCookie: auth.getCookie,
        fetch: httpFetch,
      }),
      showWidgetIfSessionValid: async () => done.push('widget shown'),
      stopWidget: () => done.push('widget stopped'),
      closeWidgetWindow: () => {},
      notifyRuntimeSignedOut: () => done.push('runtime cleared'),
      notifyRuntimeSessionEnded: () => done.push('account forgotten'),
      notifyAccountChanged: () => {},
      notifyPage: (channel, value) => pushed.push([channel, value]),
    })
    return { auth, done, pushed, call: (channel: string, ...args: unknown[]) => requests.call(channel, args) }
  }

  it('sign in, write the account and never see the session', async () => {
    const { auth, done, pushed, call } = open()
    const { email } = seeds.newcomer
    expect(await call('auth-sign-in-email', email, 'wrong-password')).toEqual({
      ok: false,
      message: 'Invalid email or password',
      code: 'INVALID_EMAIL_OR_PASSWORD',
    })
    expect(await call('auth-sign-in-email', email, SEED_PASSWORD)).toEqual({ ok: true })
    expect(await call('auth-update-user', { persona: 'Writes short notes', age: 41 })).toEqual({ ok: true })
    expect(await call('auth-update-user', {})).toMatchObject({ ok: false, message: 'No fields to update' })
    // Covers the two writes that follow. The age rejects, since it counts only once the account
    // has it; the speech model belongs to the device and is answered with success although its
    // request is dropped too.
    services.faults.add({ path: '/api/auth/update-user', drop: true, times: 2 })
    await expect(call('auth-update-user', { age: 42 })).rejects.toThrow()
    // How this device listens holds here already, and the account hears of it later.
    expect(await call('auth-update-user', { sttModel: 'local:apple:speech' })).toEqual({ ok: true })
    expect(await call('better-auth:getUser')).toMatchObject({ email, persona: 'Writes short notes', age: 41 })
    expect(await call('auth-request-password-reset', email)).toMatchObject({ ok: true })
    // A single entry also shows that the refused password did not bring up the widget.
    expect(done).toEqual(['widget shown'])
    expect(pushed).toContainEqual(['better-auth:user-updated', expect.objectContaining({ age: 41 })])

    // Decoded, because the cookie is percent-encoded and the raw value might not match in JSON.
    // The part before the first dot is enough to recognise the session.
    const secret = decodeURIComponent(auth.getCookie().split('=')[1]!).split('.')[0]!
    const session = await call('auth-fetch', `${services.url}/api/auth/get-session`)
    // Shows that there is real content to search; the check for the secret below would pass on
    // empty answers as well.
    expect(JSON.stringify([session, pushed])).toContain(email)
    expect(JSON.stringify([session, pushed])).not.toContain(secret)
  })

  it('sign out here whether or not the backend hears of it', async () => {
    const { auth, done, call } = open()
    await call('auth-sign-in-email', seeds.regular.email, SEED_PASSWORD)
    // Taken before the sign-out, which clears the client's copy at once.
    const stolen = auth.getCookie()
    services.faults.add({ path: '/api/auth/sign-out', drop: true, times: 1 })
    await call('auth-sign-out')
    expect(done).toEqual(['widget shown', 'widget stopped', 'runtime cleared'])
    expect(await call('auth-session-status')).toBe('invalid')
    // A new run finds nothing, so the file was cleared as well and not just the memory.
    expect(start().auth.getCookie()).toBe('')

    // Heard, the backend forgets the session too.
    await call('auth-sign-in-email', seeds.regular.email, SEED_PASSWORD)
    const cookie = auth.getCookie()
    await call('auth-sign-out')
    const read = async (header: string) =>
      (await fetch(`${services.url}/api/auth/get-session`, { headers: { cookie: header } })).json()
    // The service never heard of the first sign-out, so that cookie still opens a session there.
    // The second is polled for, because `signOut` does not wait for its request.
    expect(await read(stolen)).not.toBeNull()
    await expect.poll(() => read(cookie)).toBeNull()
  })

  it('say once that the backend has ended the session', async () => {
    const { done, pushed, call } = open()
    await call('auth-sign-in-email', seeds.regular.email, SEED_PASSWORD)
    services.faults.add({ path: '/api/auth/get-session', status: 401 })
    // Asked at the same time, both must lead to one announcement; the third question below must
    // not add another.
    await Promise.all([call('auth-session-status'), call('better-auth:getUser')])
    expect(await call('auth-session-status')).toBe('invalid')
    // An ended session is not a sign-out: the account is forgotten, but the runtime is not cleared
    // and no stop of the widget is recorded.
    expect(done).toEqual(['widget shown', 'account forgotten'])
    const errors = pushed.filter((push) => (push as unknown[])[0] === 'better-auth:error')
    expect(errors).toMatchObject([[expect.anything(), { error: { status: 401 } }]])
  })
})

/** The user's record as the service has it. */
async function readAccount({ getCookie }: ReturnType<typeof start>['auth']): Promise<SessionUser> {
  // Asks the service directly, since the client lays choices not yet saved over the record and
  // would hide what the account really has.
  const headers = { cookie: getCookie() }
  const reply = await fetch(`${services.url}/api/auth/get-session?disableCookieCache=true`, { headers })
  return ((await reply.json()) as { user: SessionUser }).user
}

it('holds to what was chosen on this device until the account has it, also after a restart', async () => {
  const { auth } = start()
  await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
  const saved = async () => (await readAccount(auth)).sttModel
  const before = await saved()
  // Earlier tests may have changed the account, so the value is picked to differ from whatever is
  // there now.
  const sttModel = before === 'local:apple:speech' ? 'cloud:soniox:stt-rt-v5' : 'local:apple:speech'
  services.faults.add({ path: '/api/auth/update-user', drop: true })
  // Replaces `setTimeout` alone, so that the request itself still runs. Timers of the client that
  // fall due within three seconds then fire at once, while writes are still being dropped.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  await auth.updateUser({ sttModel, persona: 'Not a choice for this device' }).catch(() => {})
  vi.advanceTimersByTime(3000)
  vi.useRealTimers()

  const known = await start().fetchSessionUser()
  // The account still has the old model, but the stored choice is laid over it. The persona is no
  // choice of the device and was given up when its write failed.
  expect(known).toMatchObject({ sttModel })
  expect(known?.persona).not.toBe('Not a choice for this device')
  expect(await saved()).toBe(before)

  services.faults.clear()
  // Reading the session with a working service is what prompts the client to send the choice that
  // was left over.
  await start().fetchSessionUser()
  await expect.poll(saved).toBe(sttModel)
})

it.each([
  ['', 2 * MINUTE_MS],
  [', also when the clock was set back', -2 * MINUTE_MS],
])('tells the account of a choice once the connection is back, without a restart%s', async (_, passed) => {
  const { auth } = start()
  await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
  // The label differs between the two cases; otherwise the second could pass on the shortcut that
  // the first had saved.
  const talkShortcut = { isSystemKey: true, label: `F9 ${passed}` }
  services.faults.add({ path: '/api/auth/*', drop: true })
  await auth.updateUser({ talkShortcut }).catch(() => {})
  services.faults.clear()
  clockError = passed
  // One successful read is the sign that the connection is back, and the write follows from it.
  await auth.getSession()
  await expect.poll(() => readAccount(auth)).toMatchObject({ talkShortcut })
})

it('gives way to what another device has chosen since, and to nothing else', async () => {
  const { auth } = start()
  await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
  const shortcut = (label: string) => ({ talkShortcut: { isSystemKey: true, label } })
  await auth.updateUser({ ...shortcut('F1'), sttModel: 'cloud:soniox:stt-rt-v5' })
  services.faults.add({ path: '/api/auth/update-user', drop: true })
  // Each choice adds the value it replaces to a list: for the shortcut F1 and then F2, for the
  // model first the cloud one and then the local one. A value from this list in the account is
  // taken as older than the choice.
  for (const label of ['F2', 'F3']) {
    await auth.updateUser({ ...shortcut(label), sttModel: 'local:apple:speech' }).catch(() => {})
  }
  services.faults.clear()
  // The account got the earlier of the two shortcuts, and another device has changed the mode.
  const elsewhere = { ...shortcut('F2'), sttModel: 'local:other:speech' }
  await fetch(`${services.url}/api/auth/update-user`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', origin: services.url, cookie: auth.getCookie() },
    body: JSON.stringify(elsewhere),
  })
  // F2 is in the list of replaced shortcuts, so F3 stays and is sent. The other model is not in
  // its list, so it must come from another device and wins.
  const wanted = { ...elsewhere, ...shortcut('F3') }
  // Choices give way only to a reading past the cache; a cached record could be older than the
  // choice itself.
  const { data } = await start().auth.getSession({ disableCookieCache: true })
  expect(data?.user).toMatchObject(wanted)
  await expect.poll(() => readAccount(auth)).toMatchObject(wanted)
})

it('tells the account at the next start what it did not take just before the application ended', async () => {
  const { auth } = start()
  await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
  // Here the restart follows the failed write directly. After a 503 the choice is kept and the new
  // run shows and sends it; after a 400, which is a final refusal, it is dropped.
  const leave = async (persona: string, fault: object) => {
    services.faults.add({ path: '/api/auth/update-user', times: 1, ...fault })
    await auth.updateUser({ persona }).catch(() => {})
    const known = await start().fetchSessionUser()
    return known?.persona
  }
  expect(await leave('Writes letters', { status: 503 })).toBe('Writes letters')
  await expect.poll(async () => (await readAccount(auth)).persona).toBe('Writes letters')
  expect(await leave('Refused', { status: 400 })).not.toBe('Refused')
})

it.each([true, false])(
  'holds up the end for what was chosen only without a keychain: %s',
  async (hasKeychain) => {
    platform.state.encryption = hasKeychain
    const { auth } = start()
    await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
    let answer = () => {}
    const hold = () => new Promise<void>((done) => (answer = done))
    // `hold` runs when the request arrives and puts its own resolver into `answer`, so the service
    // replies when the test calls it.
    services.faults.add({ path: '/api/auth/update-user', times: 1, hold })
    const order: string[] = []
    const told = auth.updateUser({ persona: 'Writes letters' }).then(() => order.push('told'))
    const ended = auth.whenTold().then(() => order.push('ended'))
    // Looks up `answer` when the timer fires. Passed directly, it would still be the empty
    // function from above and the request would stay open.
    setTimeout(() => answer(), 100)
    await Promise.all([told, ended])
    // With a keychain the choice is on disk and the next run can send it, so the end need not
    // wait. Without one it would be lost, so `whenTold` waits for the answer.
    expect(order).toEqual(hasKeychain ? ['ended', 'told'] : ['told', 'ended'])
  },
)

it('goes back to what the account has when it will never take a choice, also of this device', async () => {
  const { auth } = start()
  await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
  const { sttModel } = await readAccount(auth)
  services.faults.add({ path: '/api/auth/update-user', status: 400 })
  // A refusal resolves with an error instead of rejecting, and unlike a lost connection it makes
  // even a choice of the device give way.
  expect(await auth.updateUser({ sttModel: 'local:refused' })).toMatchObject({ error: { status: 400 } })
  await expect.poll(() => auth.getKnownUser()?.sttModel).toBe(sttModel)
})

it('holds to the later of two choices when only the earlier one reached the account', async () => {
  const { auth } = start()
  await auth.signInEmail(seeds.regular.email, SEED_PASSWORD)
  // Keeps readings from the service out of it, so the result depends on how the client orders its
  // own two choices.
  services.faults.add({ path: '/api/auth/get-session', drop: true })
  const earlier = auth.updateUser({ sttModel: 'local:apple:speech' })
  // Made while the earlier write is still under way; when that succeeds, its value must not
  // replace this one.
  auth.choose({ sttModel: 'cloud:soniox:stt-rt-v5' })
  await earlier
  expect(auth.getKnownUser()?.sttModel).toBe('cloud:soniox:stt-rt-v5')
})
