import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRehearsal } from './rehearsal.fixture'
import { later } from './rehearsed-engine.fixture'

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-03-02T08:00:00Z') }))
afterEach(() => void vi.useRealTimers())

const SPENT = { canUseCloud: false, canUseEveryday: false, effectiveSttMode: 'macos-speech' } as const

it.each([
  [
    'refuses whoever has spent the talk time of the day, and asks what there is now',
    '2026-03-03T00:00:00Z',
    0,
  ],
  ['lets them speak on the next day, though nobody has read the account since', '2026-03-02T00:00:00Z', 1],
])('%s', async (_, dailyResetAt, starts) => {
  const take = createRehearsal({ mode: 'macos-speech', usage: SPENT, wallet: 0 })
  const { credits, accountData } = take.deps
  const balance = credits.getState()
  credits.getState = () => ({ ...balance, dailyRemaining: 0, dailyResetAt })
  const refresh = vi.spyOn(accountData, 'refresh')
  take.press()
  await take.wait(0)
  expect(take.calls.filter((call) => call === 'engine.start')).toHaveLength(starts)
  expect(refresh).toHaveBeenCalledTimes(starts ? 0 : 1)
})

it.each([
  ['hears at the first press whoever has bought talk time elsewhere', false, ['engine.start']],
  ['does not begin for a key that was let go before that was known', true, []],
])('%s', async (_, isLetGo, begun) => {
  const take = createRehearsal({ mode: 'macos-speech', usage: SPENT, wallet: 0 })
  const { accountData } = take.deps
  const known = accountData.get()
  accountData.refresh = async () => {
    accountData.get = () => ({ ...known, usage: { ...known.usage, canUseEveryday: true } })
  }
  take.press()
  if (isLetGo) take.release()
  await take.wait(0)
  expect(take.calls.filter((call) => call === 'engine.start')).toEqual(begun)
})

it('reads the account when the answer to a take in Basic tells of talk time that was bought elsewhere', async () => {
  const take = createRehearsal({ mode: 'macos-speech', usage: { canUseCloud: false }, wallet: 0 })
  const refresh = vi.spyOn(take.deps.accountData, 'refresh')
  take.now.backend = { data: { cleanedTranscript: 'Hello.', credits: { balance: 12_000 } } }
  await take.dictate(1000)
  expect(refresh).toHaveBeenCalledExactlyOnceWith(['usage'])
})

it('reports for which take Basic took over', async () => {
  const take = createRehearsal({ backend: { status: 402, data: {} } })
  await take.dictate(1000)
  const [uid] = take.recordings.keys()
  expect(take.event('credit_limit_hit')).toMatchObject({ switched_to: 'everyday', session_id: uid })
})

it.each([
  ['tells why to whoever let go of the key before that was known', false],
  ['tells nothing when the key belonged to a shortcut', true],
])('%s', async (_, isShortcut) => {
  const take = createRehearsal({ mode: 'macos-speech', usage: SPENT, wallet: 0 })
  take.deps.accountData.refresh = () => later(200)
  take.press()
  await take.wait(100)
  if (isShortcut) take.command('cancel-recording', { isShortcut })
  else take.release()
  await take.wait(1000)
  expect(take.told() === '').toBe(isShortcut)
})

it('ends a take that began only once that was known when its key belonged to a shortcut', async () => {
  const take = createRehearsal({ mode: 'macos-speech', usage: SPENT, wallet: 0 })
  const { accountData } = take.deps
  const known = accountData.get()
  accountData.refresh = async () => {
    await later(100)
    accountData.get = () => ({ ...known, usage: { ...known.usage, canUseEveryday: true } })
  }
  take.press()
  await take.wait(200)
  expect(take.deps.engine.getState().status).toBe('recording')
  take.command('cancel-recording', { isShortcut: true })
  await take.wait(0)
  expect(take.deps.engine.getState().status).not.toBe('recording')
})
