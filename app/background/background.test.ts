// @vitest-environment happy-dom
import { onlineManager } from '@tanstack/react-query'
import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { Conveyor } from '../../bridge'
import type { HistoryRecord, ToneUsageRecord } from '../../main/ipc/schemas'
import { createStandAloneConveyor } from '../api/stand-alone'
import { markOnboardingTranscriptionUid, readStoredUids } from '../api/takes/demo-takes'
import { type AccountTake, mapApiItemToHistory } from '../history/sync/account-takes'
import { hydrateTranscriptionHistoryFromBackend } from './history-hydrate'
import { resolveSyncUidPreferAccount, useOncePerUser } from './once-per-user'
import { syncAppPackagesToBackend } from './style-usage/send'
import { hydrateUserAppPackagesFromBackend } from './style-usage/take-over'

const user = `user_${'a'.repeat(24)}`
const signedIn: { token: string | null; account?: { user: { id: string } } } = { token: null }
vi.mock('../api/session/auth', () => ({ useAuth: () => ({ token: signedIn.token }) }))
vi.mock('../api/account/hooks', () => ({
  useAccountInfo: () => ({ data: signedIn.account, isFetched: Boolean(signedIn.account) }),
}))
const stored: HistoryRecord[] = []
let usage: ToneUsageRecord[] = []
const replaced = vi.fn()

beforeEach(() => {
  localStorage.clear()
  stored.length = 0
  usage = []
  const db = {
    upsertHistoryServerRecords: async (records: HistoryRecord[]) => void stored.push(...records),
    getDirtyToneUsageRecordsForSync: async () => usage,
    countToneUsageRows: async () => usage.length,
    markToneUsageRecordsSynced: async (keys: string[]) => {
      usage = usage.filter(({ key }) => !keys.includes(key))
    },
    replaceToneUsageForUserWithServerRecords: replaced,
  }
  window.conveyor = { ...createStandAloneConveyor(), db: db as unknown as Conveyor['db'] }
})

const take = (uid: string, more: Partial<AccountTake> = {}): AccountTake => ({
  uid,
  userUid: user,
  appName: 'Notes',
  processesTexts: [{ toneName: 'Email', processText: 'Hello.', createdAt: '2026-01-01T10:00:00Z' }],
  createdAt: '2026-01-01T10:00:00Z',
  ...more,
})

/** A backend with so many takes; `answers` overrules single pages. */
function backend(takes: AccountTake[], total: number | undefined, answers: Record<number, Response> = {}) {
  const asked: number[] = []
  const apiFetch = async (url: string | URL) => {
    const skip = Number(new URL(url).searchParams.get('skip'))
    asked.push(skip)
    return answers[skip] ?? Response.json({ data: { items: takes.slice(skip, skip + 50), total } })
  }
  return { asked, apiFetch }
}
const many = (count: number) => Array.from({ length: count }, (_, index) => take(`t${index}`))

describe('the history of an account', () => {
  it.each([
    ['is read page by page', 120, 120, [0, 50, 100]],
    ['needs a last, empty page when nobody tells its length', 100, undefined, [0, 50, 100]],
    ['ends where it says', 100, 100, [0, 50]],
  ])('%s', async (_, count, total, pages) => {
    const { asked, apiFetch } = backend(many(count), total)
    expect(await hydrateTranscriptionHistoryFromBackend({ apiFetch, userUid: user })).toEqual({
      ok: true,
      count,
    })
    expect(asked).toEqual(pages)
    expect(stored).toHaveLength(count)
  })

  it('is read once from a backend that always gives the same page', async () => {
    const again = Response.json({ data: { items: many(50) } })
    const { asked, apiFetch } = backend(many(50), undefined, { 50: again })
    await hydrateTranscriptionHistoryFromBackend({ apiFetch, userUid: user })
    expect(asked).toEqual([0, 50])
    expect(stored).toHaveLength(50)
  })

  it.each([
    ['fails', new Response('busy', { status: 500 }), 'http_500:busy'],
    ['can not be understood', Response.json({ data: { items: [{ uid: 7 }] } }), 'invalid_response'],
    ['is a maintenance page', new Response('<p>Back soon</p>'), 'invalid_response'],
  ])('is not stored by half when a page %s', async (_, answer, error) => {
    const { apiFetch } = backend(many(120), 120, { 50: answer })
    const result = await hydrateTranscriptionHistoryFromBackend({ apiFetch, userUid: user })
    expect(result).toEqual({ ok: false, count: 0, error })
    expect(stored).toEqual([])
  })

  it('leaves out practice, the takes of others, and what came too late for its user', async () => {
    markOnboardingTranscriptionUid(' practice ')
    const { apiFetch } = backend([take('practice'), take('own'), take('other', { userUid: 'user_b' })], 3)
    await hydrateTranscriptionHistoryFromBackend({ apiFetch, userUid: user })
    expect(stored.map(({ uid }) => uid)).toEqual(['own'])
    await hydrateTranscriptionHistoryFromBackend({ apiFetch, userUid: user, isCurrent: () => false })
    expect(stored).toHaveLength(1)
    expect(readStoredUids()).toEqual(['practice'])
  })

  it('gives a take its oldest text as what was said, and the command that changed it', () => {
    const text = (processText: string, at: string, more = {}) => ({
      toneName: ' ',
      processText,
      createdAt: `2026-01-01T10:${at}:00Z`,
      ...more,
    })
    const processesTexts = [text('the later one', '05', { voiceCommand: 'shorter' }), text('First', '00')]
    expect(mapApiItemToHistory(take('a', { type: 'polish', processesTexts }), user)).toMatchObject({
      sourceType: 'selected_text',
      rawTranscript: 'First',
      processedWordCount: 3,
      processedTexts: [{ toneName: 'Unknown', processedText: 'First' }, { processedText: 'the later one' }],
      voiceCommandName: 'shorter',
      synced: true,
    })
  })
})

describe('the use of styles', () => {
  const row = (toneUid: string): ToneUsageRecord => ({
    key: toneUid,
    userUid: user,
    packageId: 'notes',
    toneUid,
    rankCount: 3,
    updatedAt: 5,
    lastSyncedAt: null,
    appPackageName: '',
  })

  it('is sent as one list, and stays to be sent when the backend refuses it', async () => {
    usage = [row('email'), row(' ')]
    const sent: unknown[] = []
    let status = 500
    const apiFetch = async (_: string | URL, init?: { body?: unknown }) => {
      sent.push(JSON.parse(String(init?.body)))
      return new Response('{}', { status })
    }
    expect(await syncAppPackagesToBackend({ apiFetch, userUid: user })).toMatchObject({ error: 'http_500' })
    expect(usage).toHaveLength(2)
    status = 200
    expect(await syncAppPackagesToBackend({ apiFetch, userUid: user })).toEqual({ ok: true, syncedCount: 1 })
    const item = { packageId: 'notes', appPackageName: 'notes', toneUid: 'email', rankCount: 3, updatedAt: 5 }
    expect(sent[1]).toEqual({ items: [item] })
    expect(usage.map(({ key }) => key)).toEqual([' '])
  })

  it('is taken over from the account only when the whole answer can be understood', async () => {
    const answer = (items: unknown) => async () => Response.json({ data: { items } })
    const server = { userUid: user, packageId: ' ', toneUid: 'email', rankCount: -1, lastUsedAt: 9 }
    await hydrateUserAppPackagesFromBackend({ apiFetch: answer([server]), userUid: user })
    expect(replaced).toHaveBeenCalledWith(user, [
      expect.objectContaining({ packageId: '__unknown__', rankCount: 0, updatedAt: 9, lastSyncedAt: 9 }),
    ])
    replaced.mockClear()
    const wrong = answer([{ ...server, rankCount: null }])
    const result = await hydrateUserAppPackagesFromBackend({ apiFetch: wrong, userUid: user })
    expect(result).toMatchObject({ ok: false, error: 'invalid_response' })
    expect(replaced).not.toHaveBeenCalled()
  })
})

it('synchronises for who is signed in, whoever the last account record belongs to', async () => {
  window.getUser = async () => ({ id: 'b'.repeat(24), email: 'b@example.com' })
  expect(await resolveSyncUidPreferAccount(user, 'b'.repeat(24))).toBe(`user_${'b'.repeat(24)}`)
  expect(await resolveSyncUidPreferAccount(user, 'a'.repeat(24))).toBe(user)
  expect(await resolveSyncUidPreferAccount(user, null)).toBe('')
})

it('synchronises once for each sign-in, also when the account is known only later, and again after a failure', async () => {
  const attempts: ((success: boolean) => void)[] = []
  const work = vi.fn(() => new Promise<boolean>((finish) => attempts.push(finish)))
  window.getUser = async () => ({ id: user, email: 'a@example.com' })
  Object.assign(signedIn, { token: user, account: undefined })
  const { rerender } = renderHook(() => useOncePerUser(work))
  await expect.poll(() => work).toHaveBeenCalledOnce()
  signedIn.account = { user: { id: user } }
  rerender()
  await new Promise((done) => setTimeout(done, 10))
  expect(work).toHaveBeenCalledOnce()

  attempts[0]?.(false)
  await expect.poll(() => work).toHaveBeenCalledTimes(2)
  attempts[1]?.(true)
  signedIn.token = null
  rerender()
  signedIn.token = user
  rerender()
  await expect.poll(() => work).toHaveBeenCalledTimes(3)
})

it('synchronises once an outage is over, in which it failed', async () => {
  let success = false
  const work = vi.fn(async () => success)
  Object.assign(signedIn, { token: user, account: { user: { id: user } } })
  renderHook(() => useOncePerUser(work))
  await expect.poll(() => work).toHaveBeenCalledOnce()
  const pass = async () => {
    act(() => onlineManager.setOnline(false))
    act(() => onlineManager.setOnline(true))
    await new Promise((done) => setTimeout(done, 10))
  }
  success = true
  await pass()
  expect(work).toHaveBeenCalledTimes(2)
  await pass()
  expect(work).toHaveBeenCalledTimes(2)
})
