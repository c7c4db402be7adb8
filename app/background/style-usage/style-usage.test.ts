// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { ToneUsageRecord } from '../../../main/ipc/schemas'
import { playCore } from '../../page.fixture'
import { syncAppPackagesToBackend } from './send'
import { hydrateUserAppPackagesFromBackend } from './take-over'

const user = `user_${'a'.repeat(24)}`
/**
 * Plays the rows not yet sent. The mocked database reads and shrinks this list, so what is left in
 * it is what would be sent next.
 */
let usage: ToneUsageRecord[] = []
const replaced = vi.fn()

beforeEach(() => {
  playCore({
    db: {
      getDirtyToneUsageRecordsForSync: async () => usage,
      countToneUsageRows: async () => usage.length,
      // Marking a row as sent removes it here, as a real one would no longer be among the changed
      // rows.
      markToneUsageRecordsSynced: async (keys: string[]) => {
        usage = usage.filter(({ key }) => !keys.includes(key))
      },
      replaceToneUsageForUserWithServerRecords: replaced,
    },
  })
})

describe('the use of styles', () => {
  // The app name is empty on purpose, so that the package id has to stand in for it.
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
    // The second row's tone is blank after trimming, which makes it invalid.
    usage = [row('email'), row(' ')]
    const sent: unknown[] = []
    // Read anew at each request, so the test can turn refusal into success between two calls.
    let status = 500
    const apiFetch = async (_: string | URL, init?: { body?: unknown }) => {
      sent.push(JSON.parse(String(init?.body)))
      return new Response('{}', { status })
    }
    expect(await syncAppPackagesToBackend({ apiFetch, userUid: user })).toMatchObject({ error: 'http_500' })
    // The refusal has marked nothing, so both rows are still there.
    expect(usage).toHaveLength(2)
    status = 200
    expect(await syncAppPackagesToBackend({ apiFetch, userUid: user })).toEqual({ ok: true, syncedCount: 1 })
    const item = { packageId: 'notes', appPackageName: 'notes', toneUid: 'email', rankCount: 3, updatedAt: 5 }
    // The second request repeats the valid row that the first one failed to deliver, without its
    // key.
    expect(sent[1]).toEqual({ items: [item] })
    // The invalid row was neither sent nor marked.
    expect(usage.map(({ key }) => key)).toEqual([' '])
  })

  it('is taken over from the account only when the whole answer can be understood', async () => {
    const answer = (items: unknown) => async () => Response.json({ data: { items } })
    // Each odd value has its own rule: the blank package becomes the placeholder id, -1 is raised
    // to 0, and the missing `updatedAt` is taken from `lastUsedAt`, 9.
    const server = { userUid: user, packageId: ' ', toneUid: 'email', rankCount: -1, lastUsedAt: 9 }
    await hydrateUserAppPackagesFromBackend({ apiFetch: answer([server]), userUid: user })
    expect(replaced).toHaveBeenCalledWith(user, [
      expect.objectContaining({ packageId: '__unknown__', rankCount: 0, updatedAt: 9, lastSyncedAt: 9 }),
    ])
    // The first takeover did call the mock, which would spoil the last check.
    replaced.mockClear()
    // A count may be absent but not null, and one such item refuses the whole list.
    const wrong = answer([{ ...server, rankCount: null }])
    const result = await hydrateUserAppPackagesFromBackend({ apiFetch: wrong, userUid: user })
    expect(result).toMatchObject({ ok: false, error: 'invalid_response' })
    expect(replaced).not.toHaveBeenCalled()
  })
})
