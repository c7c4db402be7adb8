// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { HistoryRecord, HistoryUidRemap } from '../../../main/ipc/schemas'
import { shareEqualWrites } from '../../api/equal-writes'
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
/** The takes that the core knows among them. */
let recognised: HistoryUidRemap[] = []
/** The takes that were noted as sent. */
let noted: string[] = []
const remapped: HistoryUidRemap[] = []
const enable = vi.fn(async () => ({ ok: true }))
const change = vi.fn()

const inAccount = (uid: string): AccountTake => ({
  uid,
  processesTexts: [{ toneName: 'Email', processText: 'Hello.', createdAt: '' }],
})
function forget(pairs: HistoryUidRemap[]): void {
  takes = takes.filter(({ uid }) => !pairs.some(({ oldUid }) => oldUid === uid))
}

function open(userBackendUid = 'user_a') {
  const backend = async (path: string, { method, body }: { method?: string; body?: string }) => {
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
        apiFetch={shareEqualWrites(backend as never)}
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
  recognised = []
  noted = []
  remapped.length = 0
  enable.mockClear()
  change.mockClear()
  playCore({
    db: {
      listUnsyncedHistory: () => readTakes(),
      async upsertHistoryServerRecords(records: HistoryRecord[]) {
        const pairs = recognised.filter(({ newUid }) => records.some(({ uid }) => uid === newUid))
        forget(pairs)
        return pairs
      },
      noteHistorySent: async (uids: string[]) => void noted.push(...uids),
      async applyHistoryBulkSyncRemap(pairs: HistoryUidRemap[]) {
        remapped.push(...pairs)
        forget(pairs)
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

  it('sends every take, also when a hundred of them read alike', async () => {
    takes = Array.from({ length: 100 }, (_, number) => take(number, { appName: 'Editor' }))
    const works = answer
    answer = (apps) => Response.json({ data: { historyUids: apps.map((_, at) => `${sent.length} ${at}`) } })
    open()
    await press(/^Sync existing/)
    await press('Sync selected & turn on')
    await waitFor(() => expect(change).toHaveBeenCalledWith(false))
    expect(new Set(remapped.map(({ newUid }) => newUid)).size).toBe(100)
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
    takes = [take(0), take(1), take(2)]
    kept = [inAccount('t0'), inAccount('said elsewhere')]
    recognised = [
      { oldUid: 't0', newUid: 't0' },
      { oldUid: 't1', newUid: 'lost' },
    ]
    answer = () => {
      kept.push(inAccount('lost'))
      throw new Error('Failed to fetch')
    }
    open()
    await press(/^Sync existing/)
    await press('Sync selected & turn on')
    expect((await screen.findByRole('alert')).textContent).toMatch(/^Wembrix can't be reached right now/)
    expect(sent).toEqual([['App 1', 'App 2']])
    expect(noted).toEqual(['t1', 't2'])

    answer = works
    await press('Sync selected & turn on')
    await waitFor(() => expect(change).toHaveBeenCalledWith(false))
    expect(sent.slice(1)).toEqual([['App 2']])
    expect(remapped).toEqual([{ oldUid: 't2', newUid: 'server App 2' }])
  })

  it.each([
    ['and then that part goes', 'new', ['said elsewhere']],
    ['and keeps the entry that has become the whole', 't0', ['t0', 'said elsewhere']],
  ])('sends a take whole of which the account has only a part, %s', async (_, uid, left) => {
    takes = [take(0)]
    kept = [inAccount('t0'), inAccount('said elsewhere')]
    const works = answer
    answer = () => Response.json({ data: { historyUids: [uid] } })
    open()
    await press(/^Sync existing/)
    await press('Sync selected & turn on')
    await waitFor(() => expect(change).toHaveBeenCalledWith(false))
    expect(remapped).toEqual([{ oldUid: 't0', newUid: uid }])
    expect(kept.map((each) => each.uid)).toEqual(left)
    answer = works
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
