// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { renderHook, waitFor } from '@testing-library/react'
import { createElement, type ReactNode } from 'react'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import type { HistoryRecord, ToneVariantInput } from '../../main/ipc/schemas'
import type { ApiFetch } from '../../shared/backend/request'
import { CREDITS_ERROR_MESSAGE } from '../api/errors'
import { playCore } from '../page.fixture'
import { type SpeechHistoryItem, toSpeechHistoryItem } from './item'
import {
  createReprocessor,
  OFFLINE_RETRY_MESSAGE,
  SILENT_RESCUE_MESSAGE,
  useHistoryToneReprocessor,
} from './reprocess'
import { storedTake } from './take.fixture'

/**
 * Two seconds matter below: the speed of a recovered text is worked out from this stored duration.
 */
const record = storedTake({ userId: 'user_a', durationSeconds: 2, synced: true })
const style = { description: '', promptKeywords: [], templateId: null, copiedFromToneUid: null }
const email = { ...style, id: 'email', label: 'Email' }
const brief = { ...style, id: 'brief', label: 'Brief' }

/**
 * These variables are the whole state behind the fake core and backend. The fakes read them at the
 * time of each call, so a test can change them even while a request is being answered.
 */
let saved: HistoryRecord[] = []
let variants: ToneVariantInput[] = []
/**
 * One sample is enough: 9000 passes as speech, while the last test uses 5 to get a recording that
 * counts as silent.
 */
let samples = Int16Array.of(9000)
let hasRecording = true
/** The id that the take of the recording has by now. */
let transcriptionUid = 't1'
let reason = 'session_backup'
let sttSource = 'soniox'
let inAccount: HistoryRecord | null = null
let isDiskFull = false
/** What a change of the history does first. */
const write = async () => {
  if (isDiskFull) throw new Error('database or disk is full')
}
const requests: { method: string; path: string; body: unknown }[] = []
/**
 * Gets the `onLate` of the request, so that a test can report lateness before it answers.
 */
let answer: (onLate?: () => void) => Response | Promise<Response> = () => Response.json({})

const apiFetch: ApiFetch = async (url, init = {}) => {
  const { pathname, search } = new URL(url)
  // HEAD requests succeed and are not recorded, so the counts of `requests` below cover only the
  // calls that do work, and a test that makes `answer` fail still passes this step.
  if (init.method === 'HEAD') return new Response()
  requests.push({ method: init.method ?? 'GET', path: pathname + search, body: init.body })
  return answer(init.onLate)
}

/**
 * Vitest moves `vi.mock` above the imports, so the mock function has to be hoisted too, or the
 * factory would use it before it exists.
 */
const showInfoToast = vi.hoisted(() => vi.fn())
vi.mock('../components/ui/toasts', () => ({ showInfoToast }))
// Without a token the hook does not look for a copy in the account. Only the reprocessor built
// below does, through `inAccount`.
vi.mock('../api/session/auth', () => ({ useAuth: () => ({ apiFetch, token: null }) }))

beforeEach(() => {
  saved = [record]
  variants = []
  requests.length = 0
  samples = Int16Array.of(9000)
  hasRecording = true
  transcriptionUid = 't1'
  reason = 'session_backup'
  sttSource = 'soniox'
  inAccount = null
  isDiskFull = false
  // A paid text that could not be stored stays in this cache without expiry, under the id of its
  // recording. Every test uses 'r1', so without this a text left by one test would answer the next
  // without a request.
  cache.clear()
  playCore({
    db: {
      getHistory: async (uid: string) => saved.find((each) => each.uid === uid) ?? null,
      // Adds the entry without replacing an older one of the same uid, which is why the tests look
      // at `saved.at(-1)` for the result.
      saveHistory: (entry: HistoryRecord) => write().then(() => void saved.push(entry)),
      appendHistoryToneVariant: (variant: ToneVariantInput) =>
        write().then(() => void variants.push(variant)),
      // Replaces the whole list, so that after it `getHistory` finds the copy from the account and
      // not the first record.
      upsertHistoryServerRecords: (records: HistoryRecord[]) =>
        write().then(() => {
          saved = records
          return []
        }),
    },
    rescueStore: {
      list: async () => (hasRecording ? [{ id: 'r1', transcriptionUid }] : []),
      get: async () =>
        hasRecording ? { id: 'r1', reason, sttSource, sampleRate: 16_000, audio: samples } : null,
      remove: async () => {
        hasRecording = false
      },
    },
  })
})

const item = (more: Partial<SpeechHistoryItem> = {}) => ({ ...toSpeechHistoryItem(record), ...more })
const cache = new QueryClient()
const reprocessor = createReprocessor({
  apiFetch,
  cache,
  tones: () => [email, brief],
  findInAccount: async () => inAccount,
})

it('writes a take in another style and keeps the result with it', async () => {
  answer = () => Response.json({ data: { cleanedTranscript: 'Hello!', tone: ' Mail ' } })
  expect(await reprocessor.reprocessHistoryItem(item(), 'email')).toMatchObject({ toneLabel: 'Mail' })
  expect(requests[0]?.path).toBe('/transcription?os=linux')
  expect(JSON.parse(String(requests[0]?.body))).toMatchObject({ type: 'polish', toneFromFrontend: 'email' })
  // The caller gets the label of the answer, trimmed to 'Mail', but the variant is stored under
  // the style's own label, 'Email'.
  expect(variants).toEqual([{ uid: 't1', toneName: 'Email', processedText: 'Hello!', appLabel: 'Notes' }])

  // Item and style are the same as before, yet a new request goes out: the first text left the
  // cache once it was stored. The failed answers must add no variant.
  answer = () => Response.json({ message: 'Too long.' }, { status: 400 })
  await expect(reprocessor.reprocessHistoryItem(item(), 'email')).rejects.toThrow('Too long.')
  answer = () => Response.json({ status: 'maintenance' })
  await expect(reprocessor.reprocessHistoryItem(item(), 'email')).rejects.toThrow('Failed to process')
  expect(variants).toHaveLength(1)
  // The style is looked up before anything is sent, so an unknown id fails without a request.
  await expect(reprocessor.reprocessHistoryItem(item(), 'gone')).rejects.toThrow('no longer exists')
})

it('pays once for a style, however often somebody tries it on a full disk', async () => {
  answer = () => Response.json({ data: { cleanedTranscript: 'Hello!' } })
  isDiskFull = true
  const rewrite = () => reprocessor.reprocessHistoryItem(item(), 'email')
  // The first try pays and keeps the text, then fails to store it. The second finds the text under
  // the same uid, transcript and style, and fails at the store alone. With room on the disk, the
  // third stores it, still after one request.
  for (const _ of [1, 2]) await expect(rewrite()).rejects.toThrow('Is the disk full?')
  isDiskFull = false
  await rewrite()
  expect(variants).toMatchObject([{ processedText: 'Hello!' }])
  expect(requests).toHaveLength(1)
})

it('says that the credits are spent, whatever the backend calls it', async () => {
  answer = () => Response.json({ message: 'Nothing left.' }, { status: 402 })
  await expect(reprocessor.reprocessHistoryItem(item(), 'email')).rejects.toThrow(CREDITS_ERROR_MESSAGE)
  // A recovery goes through its own mapping of errors, so it is checked apart from the restyling
  // above. Its recording must stay for a later try.
  const pending = item({ rescuePending: true })
  await expect(reprocessor.retryRescueHistoryItem(pending)).rejects.toThrow(CREDITS_ERROR_MESSAGE)
  expect(hasRecording).toBe(true)
})

describe('a take that was cut off', () => {
  // The 3 seconds serve only when no take is stored. While `record` is there, its 2 seconds count.
  const pending = () => item({ rescuePending: true, rescueDurationSeconds: 3 })
  const recovered = { text: 'good morning all', cleanedTranscript: 'Good morning, all.', tone: 'email' }
  const recoveredText = {
    toneName: 'Email',
    processedText: recovered.cleanedTranscript,
    appLabel: '',
    createdAt: '',
  }

  it('gets its text, and its recording goes', async () => {
    answer = () => Response.json({ data: recovered })
    await reprocessor.reprocessHistoryItem(pending(), 'email')
    // The recovered text already has the style asked for, so no second request restyles it.
    expect(requests).toHaveLength(1)
    // Three words in two seconds make 3 / 2 * 60 = 90 words per minute. `synced` goes from true to
    // false because the text has changed.
    expect(saved.at(-1)).toMatchObject({ uid: 't1', userId: 'user_a', rawWPM: 90, synced: false })
    expect(saved.at(-1)?.processedTexts).toHaveLength(1)
    expect(hasRecording).toBe(false)
  })

  it('stays where it was spoken when nothing but its recording was there', async () => {
    // With no stored take, the recording alone shows that the take was not deleted. A new entry is
    // then built from the item and keeps its `createdAt`, so the take does not jump to the
    // present.
    saved = []
    answer = () => Response.json({ data: recovered })
    const createdAt = '2025-12-24T08:00:00.000Z'
    await reprocessor.retryRescueHistoryItem({ ...pending(), createdAt })
    expect(saved).toMatchObject([{ uid: 't1', createdAt }])
  })

  it('gets the text that the account has already, and is not sent again', async () => {
    inAccount = { ...record, processedTexts: [recoveredText] }
    expect(await reprocessor.retryRescueHistoryItem(pending())).toMatchObject({ toneLabel: 'Email' })
    expect(requests).toEqual([])

    // The copy in the account has the style 'Email', so recovering again costs nothing and only
    // the change to 'Brief' is sent.
    answer = () => Response.json({ data: { cleanedTranscript: 'Hi!', tone: 'Brief' } })
    await reprocessor.reprocessHistoryItem(pending(), 'brief')
    expect(variants).toMatchObject([{ uid: 't1', toneName: 'Brief' }])
  })

  it.each([
    ['nothing when the account has its text', () => ({ ...record, processedTexts: [recoveredText] }), 0],
    ['once what the account has not', () => null, 1],
  ])('costs %s, however often somebody tries on a full disk', async (_, copy, paid) => {
    isDiskFull = true
    inAccount = copy()
    answer = () => Response.json({ data: recovered })
    const retry = () => reprocessor.retryRescueHistoryItem(pending())
    for (const _ of [1, 2]) await expect(retry()).rejects.toThrow('Is the disk full?')
    // The recording is removed after the text is stored, so a failed store must leave it in place.
    expect(hasRecording).toBe(true)
    isDiskFull = false
    expect(await retry()).toMatchObject({ processedText: recovered.cleanedTranscript })
    expect(saved.at(-1)?.processedTexts).toMatchObject([{ processedText: recovered.cleanedTranscript }])
    expect(requests).toHaveLength(paid)
  })

  it.each([
    [
      'the backend finds no words',
      () => Response.json({ message: 'rawTranscript is required' }, { status: 400 }),
      SILENT_RESCUE_MESSAGE,
    ],
    ['the answer is odd', () => new Response('<p>Back soon</p>'), 'unreadable answer'],
  ])('keeps its recording when %s', async (_, reply, message) => {
    // Unlike silence found in the samples themselves, a refusal or an odd answer from the backend
    // does not delete the recording.
    answer = reply
    await expect(reprocessor.retryRescueHistoryItem(pending())).rejects.toThrow(message)
    expect(hasRecording).toBe(true)
    expect(saved).toHaveLength(1)
  })

  it('may take long to hear, and gets a text that comes after people were told that it is late', async () => {
    vi.useFakeTimers()
    // Restores the real timers even when an expectation fails, so that later tests do not hang on
    // a fake clock.
    onTestFinished(() => void vi.useRealTimers())
    const listen = () => new Promise((heard) => setTimeout(heard, 600_000, { text: recovered.text }))
    Object.assign(window.conveyor, { localTranscription: { transcribe: listen } })
    sttSource = 'local'
    answer = (onLate) => {
      onLate?.()
      return Response.json({ data: recovered })
    }
    // Not awaited yet: the local transcription ends only when the fake clock moves on by its
    // 600,000 ms, ten minutes.
    const retrying = reprocessor.retryRescueHistoryItem(pending())
    await vi.advanceTimersByTimeAsync(600_000)
    expect(await retrying).toMatchObject({ processedText: recovered.cleanedTranscript })
    expect(showInfoToast).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('is still working'))
  })

  it('is seen to be worked on when somebody changes the page', async () => {
    // Both renderings share this client, and its mutation cache is where the second one finds work
    // that the first began.
    const cache = new QueryClient()
    const wrapper = ({ children }: { children: ReactNode }) =>
      createElement(QueryClientProvider, { client: cache }, children)
    let reply = (_: Response) => {}
    answer = () =>
      new Promise((resolve) => {
        reply = resolve
      })
    const home = renderHook(useHistoryToneReprocessor, { wrapper })
    const retrying = home.result.current.retryRescueHistoryItem(pending())
    home.unmount()
    const history = renderHook(useHistoryToneReprocessor, { wrapper })
    expect(history.result.current.reprocessingUids).toEqual(['t1'])
    // `reply` does nothing until the request has arrived and put its `resolve` there. Called
    // earlier, it would be lost and `retrying` would never settle.
    await waitFor(() => expect(requests).toHaveLength(1))
    reply(Response.json({ data: recovered }))
    await retrying
    await waitFor(() => expect(history.result.current.reprocessingUids).toEqual([]))
  })

  it('stays one take when the core could store it meanwhile', async () => {
    answer = () => {
      // The id changes while the request is under way. The reprocessor lists the recordings again
      // after paying, finds 'r1' by its own id and stores the text under the new uid, not as a
      // second take 't1'.
      transcriptionUid = 'stored'
      saved.push({ ...record, uid: 'stored' })
      return Response.json({ data: recovered })
    }
    expect(await reprocessor.retryRescueHistoryItem(pending())).toMatchObject({ uid: 'stored' })
    expect(saved.at(-1)?.uid).toBe('stored')
  })

  it('does not come back when it was deleted meanwhile', async () => {
    answer = () => {
      // Recording and take are both gone when the answer comes, which tells a deletion from a mere
      // change of id. The text is then dropped.
      hasRecording = false
      saved = []
      return Response.json({ data: recovered })
    }
    await expect(reprocessor.retryRescueHistoryItem(pending())).rejects.toThrow('not found')
    expect(saved).toEqual([])
  })

  it('says that it is offline, and forgets only silence', async () => {
    answer = () => {
      // The HEAD request has succeeded by now, so this covers a connection that breaks during the
      // paid request itself.
      throw new TypeError('Failed to fetch')
    }
    await expect(reprocessor.retryRescueHistoryItem(pending())).rejects.toThrow(OFFLINE_RETRY_MESSAGE)
    expect(hasRecording).toBe(true)
    samples = Int16Array.of(5)
    await expect(reprocessor.retryRescueHistoryItem(pending())).rejects.toThrow(SILENT_RESCUE_MESSAGE)
    expect(hasRecording).toBe(false)
  })
})
