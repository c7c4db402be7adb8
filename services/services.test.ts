/*
 * Drives the services over real HTTP and WebSocket connections, and checks answers, stored state
 * and the log. One server with an in-memory database is started for all tests, so what one test
 * does to an account, its credits, history or dictionary stays for the next. Several tests
 * therefore set the credits they need first. A test gets its cookie from signIn and hands it to
 * call. Only the activity test works without the server, on plain data.
 */
import { once } from 'node:events'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { encodePcm16Wav } from '../shared/speech/wav'
import { createServices, SEED_PASSWORD, type Services, seeds } from './index'
import { activityOf } from './insights/activity'
import { createLocalTime } from './insights/calendar'
import { speak } from './speech/speak'

let services: Services
/**
 * Filled by the running services and never emptied. Tests read a mail from it and search it for
 * words and keys that must not be there.
 */
const log: Record<string, unknown>[] = []

beforeAll(async () => {
  services = await createServices({ port: 0, dataFile: ':memory:', log: (entry) => log.push(entry) })
})
afterAll(() => services.close())

/**
 * A body makes it a POST unless told otherwise. The fields of the JSON answer lie beside status
 * and cookie, so a test reads data or message directly.
 */
async function call(path: string, init: { method?: string; body?: unknown; cookie?: string } = {}) {
  const { body, cookie = '', method = body === undefined ? 'GET' : 'POST' } = init
  const response = await fetch(services.url + path, {
    method,
    headers: { cookie, 'content-type': 'application/json' },
    body: body === undefined ? undefined : JSON.stringify(body),
  })
  const answer = await response.text()
  // Keeps only name=value of each cookie and drops attributes such as Path, so the result can go
  // back as a Cookie header.
  const cookies = response.headers.getSetCookie().map((each) => each.split(';')[0])
  return { status: response.status, cookie: cookies.join('; '), ...(answer ? JSON.parse(answer) : {}) }
}

const signIn = async (email: string): Promise<string> =>
  (await call('/api/auth/sign-in/email', { body: { email, password: SEED_PASSWORD } })).cookie

describe('an account', () => {
  it('is needed for every route that concerns one', async () => {
    expect(await call('/usage/?period=week')).toMatchObject({ status: 401 })
    const cookie = await signIn(seeds.regular.email)
    // The full 2000 words remain only because no earlier test has dictated with this account.
    expect(await call('/usage/?period=week', { cookie })).toMatchObject({
      status: 200,
      data: { billing: { daily: { limit: 2000, remaining: 2000 } }, rates: { creditsPerMinute: 285 } },
    })
  })

  it('gets a new password by a link that works once', async () => {
    const { email } = seeds.newcomer
    await call('/api/auth/request-password-reset', { body: { email, redirectTo: '/new-password' } })
    const { link } = log.findLast(({ mail }) => mail)!.mail as { link: string }
    const opened = await fetch(link)
    expect(await opened.text()).toContain('<form>')
    // fetch has followed the redirects, so the token is read from the address it ended at, not
    // from the link in the mail.
    const token = new URL(opened.url).searchParams.get('token')
    // Sets the password that signIn uses, so that this account can still sign in in later tests.
    await call('/api/auth/reset-password', { body: { newPassword: SEED_PASSWORD, token } })
    expect(await (await fetch(link)).text()).toContain('This link is no longer valid')
  })

  it('pays for a Basic take from the daily pool first, then from what it bought', async () => {
    const { email } = seeds.regular
    const cookie = await signIn(email)
    // A take of 30 words empties the 10 of the daily pool and takes the other 20 from the 100
    // bought, which leaves 80.
    await call('/control/credits', { body: { email, daily: 10, trial: 0, paid: 100 } })
    const rawTranscript = 'word '.repeat(30)
    const take = { rawTranscript, sttSource: 'local', type: 'dictate', appName: 'Notes' }
    expect(await call('/transcription', { cookie, body: take })).toMatchObject({
      data: { credits: { canMakeNextRequest: true, balance: 80 } },
    })
    const { data } = await call('/usage/?period=week', { cookie })
    expect(data).toMatchObject({
      remainingWords: 80,
      billing: { daily: { remaining: 0 }, credits: { balance: 80, usedToday: 20 } },
    })
  })

  it('is refused Pro, but not Basic, without anything in its wallet', async () => {
    const { email } = seeds.newcomer
    const cookie = await signIn(email)
    // The wallet is empty while 50 words of the daily pool remain, so a refusal can't come from
    // the daily limit.
    await call('/control/credits', { body: { email, daily: 50, trial: 0, paid: 0 } })
    // These words are looked for in the log by a later test, which expects not to find them.
    const take = { rawTranscript: 'hello there', type: 'dictate' }
    expect((await call('/transcription', { cookie, body: { ...take, sttSource: 'soniox' } })).status).toBe(
      402,
    )
    expect((await call('/transcription', { cookie, body: { ...take, sttSource: 'local' } })).status).toBe(200)
    expect((await call('/soniox/token', { cookie })).status).toBe(402)
  })
})

describe('styles', () => {
  it('shape a text by the program that it is for', async () => {
    const cookie = await signIn(seeds.regular.email)
    // Registered as Geary with a capital, used below as geary: the program is found whatever the
    // case.
    const apps = [{ packageId: 'org.gnome.Geary', appLabel: 'Geary' }]
    await call('/user/installed-apps?sync=true', { cookie, body: { os: 'linux', apps } })
    const body = { rawTranscript: 'um hi sam i am late', sttSource: 'local', packageId: 'org.gnome.geary' }
    const { data } = await call('/transcription', { cookie, body })
    expect(data).toMatchObject({ tone: 'Email' })
    // The filler goes, "hi sam" becomes a greeting with a name and a comma, the formal wording
    // makes it Hello, and the mail layout adds the paragraphs and the closing.
    expect(data.cleanedTranscript).toMatch(/^Hello Sam,\n\nI am late\.\n\nBest regards,\nAda Moss/)

    // The field already has a greeting in it, so the same style adds neither a second one nor a
    // closing.
    const screenContext = 'App: Geary\nTyping into: Message\nText already in the field: Hello Sam, I am late.'
    const next = { ...body, rawTranscript: 'please wait for me', screenContext }
    expect((await call('/transcription', { cookie, body: next })).data.cleanedTranscript).toBe(
      'Please wait for me.',
    )
  })

  it('hand their programs to an edited copy and take them back', async () => {
    const cookie = await signIn(seeds.newcomer.email)
    const [neutral] = (await call('/tone/list', { cookie })).data
    // The description alone changes the result: "upper case" is one of the phrases by which
    // traitsOf sets letters to upper.
    const copy = { label: 'Neutral', promptDescription: 'All in upper case', copiedFromToneUid: neutral.uid }
    const { uid } = (await call('/tone', { cookie, body: copy })).data
    const app = { platform: 'linux', packageId: 'gedit', toneUid: uid }
    await call('/tone/installed-app', { cookie, method: 'PUT', body: app })
    const said = { rawTranscript: 'this matters', sttSource: 'none', packageId: 'gedit' }
    expect((await call('/transcription', { cookie, body: said })).data.cleanedTranscript).toBe(
      'THIS MATTERS.',
    )
    // gedit still uses the copy at this point, and deleting it is answered with a conflict.
    // Reverting works instead and hands the one program back to the original.
    expect((await call(`/tone/${uid}`, { cookie, method: 'DELETE' })).status).toBe(409)
    expect((await call(`/tone/revert/${uid}`, { cookie, method: 'POST' })).data).toMatchObject({
      reassignedApps: 1,
      original: { uid: neutral.uid },
    })
    expect((await call('/transcription', { cookie, body: said })).data.cleanedTranscript).toBe(
      'This matters.',
    )
  })
})

it('writes the words of an account as it was taught', async () => {
  const cookie = await signIn(seeds.newcomer.email)
  await call('/control/credits', { body: { email: seeds.newcomer.email, daily: 2000, paid: 100 } })
  const word = { from: 'wembrik, wem brick', to: 'Wembrix' }
  const { data: entry } = await call('/user/dictionary', { cookie, body: word })
  expect((await call('/user/dictionary', { cookie, body: word })).status).toBe(409)
  const write = async (rawTranscript = 'call wem brick now') => {
    const body = { rawTranscript, sttSource: 'local' }
    return (await call('/transcription', { cookie, body })).data.cleanedTranscript
  }
  expect(await write()).toBe('Call Wembrix now.')
  // A hyphen between the words counts like the space in "wem brick", and the comma after them
  // stays.
  expect(await write('Wem-brick, call me.')).toBe('Wembrix, call me.')
  await call('/user/dictionary', { cookie, body: { from: 'engine x', to: 'nginx' } })
  // A replacement keeps its own small letter inside a sentence but gets a capital at the start of
  // one.
  expect(await write('Start Engine X. Engine X is down.')).toBe('Start nginx. Nginx is down.')
  await call(`/user/dictionary/${entry.uid}`, { cookie, method: 'PUT', body: { isActive: false } })
  expect(await write()).toBe('Call wem brick now.')

  const { data: name } = await call('/user/dictionary', {
    cookie,
    body: { from: 'Zoe', to: 'Zoe', isVocabulary: true },
  })
  // An entry with equal sides only teaches a word; once from holds other spellings it becomes a
  // replacement, so isVocabulary turns false.
  const misspelled = { cookie, method: 'PUT', body: { from: 'Zoey, Zowie' } }
  expect((await call(`/user/dictionary/${name.uid}`, misspelled)).data.isVocabulary).toBe(false)
  // Removed again, because the last check expects a single entry.
  await call(`/user/dictionary/${name.uid}`, { cookie, method: 'DELETE' })

  const path = `/user/dictionary/${entry.uid}?alsoNotes=true`
  expect(await call(path, { cookie, method: 'DELETE' })).toMatchObject({ data: { alsoDeleted: true } })
  // toMatchObject compares the length of arrays, so nothing but the nginx entry may be left.
  expect((await call('/user/dictionary', { cookie })).data).toMatchObject([{ to: 'nginx' }])
})

describe('the history of an account', () => {
  const wav = (samples: Int16Array) => Buffer.from(encodePcm16Wav(samples))

  it('gives back what was dictated and restyled, page by page', async () => {
    const cookie = await signIn(seeds.newcomer.email)
    await call('/control/credits', { body: { email: seeds.newcomer.email, daily: 2000, paid: 100 } })
    const uids: string[] = []
    for (const word of ['one', 'two', 'three']) {
      const body = { rawTranscript: `um number ${word}`, sttSource: 'local', appName: 'Notes' }
      // Put in front, since the history lists the newest first.
      uids.unshift((await call('/transcription', { cookie, body })).data.uid)
    }
    // Restyling names the dictation it belongs to, so its text joins that entry instead of making
    // a new one.
    const again = {
      rawTranscript: 'number three',
      sttSource: 'none',
      type: 'polish',
      transcriptionUid: uids[0],
    }
    await call('/transcription', { cookie, body: { ...again, toneFromFrontend: 'Bullet list' } })

    const first = (await call('/transcription/history?limit=2&skip=0', { cookie })).data
    const { items } = (await call('/transcription/history?limit=2&skip=2', { cookie })).data
    // Older dictations of this account can follow on the second page, so only the first three are
    // compared. They span both pages, which shows that none is lost or repeated between them.
    expect([...first.items, ...items].map(({ uid }) => uid).slice(0, 3)).toEqual(uids)
    expect(first.items[0]).toMatchObject({
      appName: 'Notes',
      processesTexts: [{ processText: 'Number three.' }, { toneName: 'Bullet list' }],
    })
    const path = `/transcription/history/${uids[0]}`
    expect((await call(path, { cookie, method: 'DELETE' })).status).toBe(200)
    expect((await call(path, { cookie, method: 'DELETE' })).status).toBe(404)

    const fixes = (await call('/transcription/insights/fixes', { cookie })).data
    expect(fixes.fillerWords).toMatchObject({ top: [{ word: 'um', ambiguous: false }] })
  })

  it('understands a recording that was cut off, and says when there is nothing in it', async () => {
    const cookie = await signIn(seeds.regular.email)
    const send = async (sound: Buffer) => {
      // call can't be used here: it sends JSON, while fetch must set the multipart content type
      // with its boundary by itself.
      const form = new FormData()
      form.append('audio', new Blob([new Uint8Array(sound)], { type: 'audio/wav' }), 'take.wav')
      form.append('sttSource', 'soniox')
      form.append('appName', 'Notes')
      const init = { method: 'POST', headers: { cookie }, body: form }
      const reply = await fetch(`${services.url}/soniox/transcribe-and-process`, init)
      return (await reply.json()) as { message?: string; data: { text: string } }
    }
    const words = speak('We will meet on Friday.')
    expect((await send(wav(words))).data.text).toBe('We will meet on Friday.')
    // The array is all zeros, which is silence. No words come out of it, and the message is the
    // same as for a blank transcript.
    expect(await send(wav(new Int16Array(16_000)))).toMatchObject({ message: 'rawTranscript is required' })
    expect(
      await call('/transcription/process-everyday', { cookie, body: { rawTranscript: ' ' } }),
    ).toMatchObject({ status: 400, message: 'rawTranscript is required' })
  })
})

it('tells the activity of a day in the time zone of whoever asks', () => {
  const at = (time: string, more = {}) => ({
    at: time,
    words: 300,
    seconds: 120,
    app: 'Geary',
    packageId: 'geary',
    domain: '',
    ...more,
  })
  // Berlin is one hour ahead of UTC in winter. 23:30 UTC on 1 February is therefore 00:30 on the
  // 2nd, which gives three days in a row instead of two.
  const dictations = [
    at('2026-01-31T20:00:00Z', { words: 100 }),
    at('2026-02-01T22:30:00Z'),
    at('2026-02-01T23:30:00Z', { words: 400, app: 'Notes', packageId: 'notes' }),
  ]
  const activity = activityOf(dictations, createLocalTime('Europe/Berlin'), '2026-02-03')
  // Today, the 3rd, has no dictation yet and doesn't break the streak. The range begins on the
  // first of March, so it covers twelve calendar months including February.
  expect(activity).toMatchObject({ currentStreak: 3, longestStreak: 3, rangeStart: '2025-03-01' })
  // Each day has one request, so the level follows the words: 100, 300 and 400 give 1, 2 and 3.
  expect(activity.days.map(({ date, requests, level }) => [date, requests, level])).toEqual([
    ['2026-01-31', 1, 1],
    ['2026-02-01', 1, 2],
    ['2026-02-02', 1, 3],
  ])
  expect(activity.days[1]).toMatchObject({ peak: { startHour: 22, endHour: 24, count: 1 } })
  expect(activity.monthlyWords.slice(-2)).toEqual([
    { month: '2026-01', words: 100 },
    { month: '2026-02', words: 700 },
  ])
})

it('breaks a route as told, and logs each request without what it carried', async () => {
  // With times at 1 the first request uses the fault up; the second gets the ordinary 401, as no
  // cookie is sent.
  await call('/control/faults', { body: { path: '/usage/', status: 503, times: 1 } })
  expect((await call('/usage/')).status).toBe(503)
  expect((await call('/usage/')).status).toBe(401)
  await call('/control/faults', { body: { path: '/usage/', drop: true, times: 1 } })
  await expect(call('/usage/')).rejects.toThrow('fetch failed')
  // Other tests have asked for the same path, so only the last three records count. A dropped
  // request has a record too, though without a status.
  expect(log.filter(({ path }) => path === '/usage/').slice(-3)).toMatchObject([
    { status: 503 },
    { status: 401 },
    { dropped: true },
  ])
  expect(JSON.stringify(log)).not.toContain('hello there')
})

it('rewards an invitation once the guest has dictated a little', async () => {
  const host = await signIn(seeds.regular.email)
  const { referralCode: code } = (await call('/user/referral-code', { cookie: host, method: 'POST' })).data
  const guest = { name: 'Mia Lind', email: 'mia@example.com', password: SEED_PASSWORD }
  const { cookie } = await call('/api/auth/sign-up/email', { body: guest })
  await call('/referrals/accept', { cookie, body: { code } })
  const guests = async () => (await call('/referrals/referred-users', { cookie: host })).data
  expect(await guests()).toMatchObject([
    { email: guest.email, canNudge: true, referralRewardGrantedAt: null },
  ])

  const balanceOf = async (who: string) =>
    (await call('/usage/', { cookie: who })).data.billing.credits.balance
  // Earlier tests have changed the balance of the host, so its reward is measured as a difference.
  // The guest is new, and its 5000 can be compared directly.
  const before = await balanceOf(host)
  const take = { rawTranscript: 'word '.repeat(500), sttSource: 'local' }
  await call('/transcription', { cookie, body: take })
  expect(await guests()).toMatchObject([{ wordsUsed: 500, canNudge: false }])
  expect(await balanceOf(cookie)).toBe(5000)
  expect(await balanceOf(host)).toBe(before + 2000)
})

it('takes a recording only by the link that was signed for it', async () => {
  const cookie = await signIn(seeds.regular.email)
  const body = { fileName: 'take.wav', contentType: 'audio/wav' }
  const { url } = (await call('/audio-upload/presigned-url', { cookie, body })).data
  const put = async (link: string) => (await fetch(link, { method: 'PUT', body: 'RIFF' })).status
  expect(await put(url)).toBe(200)
  // The signature covers the file name and the expiry time, so a link with either changed is
  // refused.
  expect(await put(url.replace('take.wav', 'other.wav'))).toBe(403)
  expect(await put(url.replace(/expires=\d+/, 'expires=9999999999999'))).toBe(403)
})

it('remembers on the account when a rating prompt was closed', async () => {
  const cookie = await signIn(seeds.regular.email)
  await call('/rating-prompts/action', { cookie, body: { prompt: 'nps', action: 'dismissed' } })
  const { user } = await call('/api/auth/get-session', { cookie })
  expect(user.ratings.nps.lastActionAt).toMatch(/^\d{4}-/)
})

it('lets nobody dictate without a key from here', async () => {
  const cookie = await signIn(seeds.regular.email)
  const { api_key } = await call('/soniox/token', { cookie })
  // With a refused key the first message is the error. With a good one the service says nothing
  // until its next progress message, so this can wait about half a second.
  const firstAnswer = async (key: string) => {
    const socket = new WebSocket(`${services.url.replace('http', 'ws')}/transcribe-websocket`)
    await once(socket, 'open')
    const start = { api_key: key, audio_format: 's16le', sample_rate: 16_000, num_channels: 1 }
    socket.send(JSON.stringify(start))
    const [message] = await once(socket, 'message')
    socket.close()
    return JSON.parse(String(message))
  }
  expect(await firstAnswer('invented')).toMatchObject({ error_code: 401 })
  expect((await firstAnswer(api_key)).error_code).toBeUndefined()
  expect(JSON.stringify(log)).not.toContain(api_key)
})
