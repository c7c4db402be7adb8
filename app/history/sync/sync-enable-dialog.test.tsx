// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { HistoryRecord, HistoryUidRemap } from '../../../main/ipc/schemas'
import { playCore } from '../../page.fixture'
import { storedTake } from '../take.fixture'
import type { AccountTake } from './account-takes'
import { previewText } from './preview'
import { HistorySyncEnableDialog } from './sync-enable-dialog'

const take = (number: number, more: Partial<HistoryRecord> = {}) =>
  storedTake({
    uid: `t${number}`,
    rawTranscript: 'hello',
    appName: `App ${number}`,
    processedTexts: [{ toneName: '', processedText: 'Hello.', appLabel: '', createdAt: '' }],
    ...more,
  })

let takes: HistoryRecord[] = []
let readTakes = async () => takes
/** The applications of the takes in each request. */
let sent: string[][] = []
let answer = (apps: string[]) => Response.json({ data: { historyUids: apps.map((app) => `server ${app}`) } })
/** The takes that the account lists. */
let kept: AccountTake[] = []
/** Those of them that are here. */
let arrived: HistoryRecord[] = []
const remapped: HistoryUidRemap[] = []
const enable = vi.fn(async () => ({ ok: true }))
const change = vi.fn()

function open(userBackendUid = 'user_a') {
  const apiFetch = async (path: string, { method, body }: { method?: string; body?: string }) => {
    if (method === 'DELETE') kept = kept.filter(({ uid }) => !path.endsWith(`/${uid}`))
    if (!body) return Response.json({ data: { items: kept } })
    const apps = JSON.parse(body).items.map(({ appName }: { appName: string }) => appName)
    sent.push(apps)
    return answer(apps)
  }
  render(
    <QueryClientProvider client={new QueryClient()}>
      <HistorySyncEnableDialog
        open
        onOpenChange={change}
        userBackendUid={userBackendUid}
        apiFetch={apiFetch as never}
        onEnableCloudHistory={enable}
      />
    </QueryClientProvider>,
  )
}
const press = async (name: RegExp | string) => fireEvent.click(await screen.findByRole('button', { name }))

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      disconnect() {}
    },
  )
  takes = Array.from({ length: 120 }, (_, number) => take(number))
  readTakes = async () => takes
  localStorage.clear()
  sent = []
  kept = []
  arrived = [take(1, { uid: 'said elsewhere' })]
  remapped.length = 0
  enable.mockClear()
  change.mockClear()
  playCore({
    db: {
      listUnsyncedHistory: () => readTakes(),
      upsertHistoryServerRecords: async (records: HistoryRecord[]) => void arrived.push(...records),
      getHistory: async (wanted: string) => arrived.find(({ uid }) => uid === wanted) ?? null,
      async applyHistoryBulkSyncRemap(pairs: HistoryUidRemap[]) {
        remapped.push(...pairs)
        takes = takes.filter(({ uid }) => !pairs.some(({ oldUid }) => oldUid === uid))
      },
    },
  })
})
afterEach(cleanup)

describe('turning cloud history on', () => {
  it('sends the chosen takes in portions, and after a failure only what is missing', async () => {
    const works = answer
    answer = (apps) => (sent.length === 2 ? new Response('', { status: 503 }) : works(apps))
    open()
    await press(/^Sync existing/)
    fireEvent.click(screen.getByRole('checkbox', { name: 'Sync App 3' }))
    await press('Sync selected & turn on')
    expect((await screen.findByRole('alert')).textContent).toBe('Sync failed (503)')
    expect(enable).not.toHaveBeenCalled()
    await screen.findByText('Select all (70 not synced)')

    await press('Sync selected & turn on')
    await waitFor(() => expect(change).toHaveBeenCalledWith(false))
    expect(sent.map((apps) => apps.length)).toEqual([50, 50, 50, 19])
    expect(sent[2]?.[0]).toBe('App 51')
    expect(takes.map(({ uid }) => uid)).toEqual(['t3'])
    expect(enable).toHaveBeenCalledTimes(1)
    answer = works
  })

  it.each([
    [
      'too few ids',
      () => Response.json({ data: { historyUids: ['a'] } }),
      'Server returned an unexpected number of history ids.',
    ],
    [
      'one id for two takes',
      () => Response.json({ data: { historyUids: ['a', 'a'] } }),
      'Server returned an unexpected number of history ids.',
    ],
    [
      'no ids',
      () => Response.json({ historyUids: ['a', 'b'] }),
      "Your account didn't take them. Please try again.",
    ],
    [
      'a refusal in words',
      () => Response.json({ message: 'Your history is being moved.' }, { status: 409 }),
      'Your history is being moved.',
    ],
  ])('knows nothing as sent when the answer has %s', async (_, reply, problem) => {
    takes = takes.slice(0, 2)
    const works = answer
    answer = reply
    open()
    await press(/^Sync existing/)
    await press('Sync selected & turn on')
    expect((await screen.findByRole('alert')).textContent).toBe(problem)
    expect(takes).toHaveLength(2)
    answer = works
  })

  it('sends nothing again that the account has, whether or not it could say so', async () => {
    const works = answer
    const copy = (uid: string, appName: string): AccountTake => ({
      uid,
      appName,
      processesTexts: [{ toneName: 'Unknown', processText: 'Hello.', createdAt: '' }],
    })
    takes = [take(0), take(1), take(2)]
    kept = [copy('t0', 'App 0'), copy('said elsewhere', 'App 1')]
    answer = () => {
      kept.push(copy('lost', 'App 1'))
      throw new Error('Failed to fetch')
    }
    open()
    await press(/^Sync existing/)
    await press('Sync selected & turn on')
    expect((await screen.findByRole('alert')).textContent).toMatch(/^Wembrix can't be reached right now/)
    expect(sent).toEqual([['App 1', 'App 2']])

    answer = works
    await press('Sync selected & turn on')
    await waitFor(() => expect(change).toHaveBeenCalledWith(false))
    expect(sent.slice(1)).toEqual([['App 2']])
    expect(remapped).toEqual([
      { oldUid: 't0', newUid: 't0' },
      { oldUid: 't1', newUid: 'lost' },
      { oldUid: 't2', newUid: 'server App 2' },
    ])
  })

  it('sends a take whole of which the account has only a part, which goes', async () => {
    takes = [take(0, { processedTexts: [{ ...take(0).processedTexts[0]!, processedText: 'Hello Ann.' }] })]
    kept = ['t0', 'said elsewhere'].map((uid) => ({
      uid,
      processesTexts: [{ toneName: 'Unknown', processText: 'Hello.', createdAt: '' }],
    }))
    open()
    await press(/^Sync existing/)
    await press('Sync selected & turn on')
    await waitFor(() => expect(change).toHaveBeenCalledWith(false))
    expect(sent).toEqual([['App 0']])
    expect(remapped).toEqual([{ oldUid: 't0', newUid: 'server App 0' }])
    expect(kept.map(({ uid }) => uid)).toEqual(['said elsewhere'])
  })

  it('sends no take whose own text the account has, although its answer was lost', async () => {
    takes = [take(0), take(1)]
    const createdAt = '2026-01-01T10:00:00Z'
    const processesTexts = [{ toneName: 'Email', processText: 'Hello!', createdAt }]
    kept = [{ uid: 'styled', appName: 'App 0', createdAt, processesTexts }]
    const recording = { id: 't0', transcriptionUid: 't0', updatedAt: createdAt, transcriptSnapshot: 'hello' }
    const remove = vi.fn()
    playCore({ ...window.conveyor, rescueStore: { list: async () => [recording], remove } })
    open()
    await press(/^Sync existing/)
    await press('Sync selected & turn on')
    await waitFor(() => expect(change).toHaveBeenCalledWith(false))
    expect(sent).toEqual([['App 1']])
    expect(remapped[0]).toEqual({ oldUid: 't0', newUid: 'styled' })
    expect(remove).toHaveBeenCalledTimes(1)
  })

  it('asks nothing where there is nothing to upload', async () => {
    takes = [take(0, { processedTexts: [] })]
    enable.mockResolvedValueOnce({ ok: false })
    open()
    await press('Turn on cloud history')
    expect((await screen.findByRole('alert')).textContent).toMatch(/^Couldn't turn on history sync/)
    await press('Turn on cloud history')
    await waitFor(() => expect(change).toHaveBeenCalledWith(false))
  })

  it('never takes an unread history for an empty one', async () => {
    readTakes = () => Promise.reject(new Error('locked'))
    open()
    await screen.findByText(/couldn't be read/)
    expect(screen.queryByRole('button', { name: 'Turn on cloud history' })).toBeNull()
    readTakes = async () => takes
    await press('Try again')
    await screen.findByRole('button', { name: /^Sync existing/ })
  })
})

it.each([
  ['a'.repeat(120), 'a'.repeat(120)],
  ['a'.repeat(121), `${'a'.repeat(117)}…`],
  [' two\n\n lines ', 'two lines'],
  ['  ', 'hello'],
])('previews %j', (processedText, preview) => {
  const processedTexts = [{ toneName: '', processedText, appLabel: '', createdAt: '' }]
  expect(previewText(take(0, { processedTexts }))).toBe(preview)
})
