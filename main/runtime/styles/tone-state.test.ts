import { expect, it } from 'vitest'
import { createRuntimeClock } from '../../../shared/clock'
import type { AccountDataSnapshot } from '../../backend/account/snapshot'
import type { FocusedApp } from '../../ipc/schemas'
import { createToneState, resolveDefaultTone } from './tone-state'

const tone = (id: string, label = id) => ({ id, label, description: '', promptKeywords: [] })
const app = (packageId: string) => ({ packageId, name: packageId }) as FocusedApp
const settle = () => new Promise((resolve) => setTimeout(resolve))

function setUp() {
  const snapshot = {
    account: { defaultToneId: 'chat' },
    tones: [tone('mail', 'Mail'), tone('chat', 'Chat'), tone('note', 'Note')],
    hasAppToneMappings: true,
  } as unknown as AccountDataSnapshot
  const selections = new Map<string | null, string>()
  const used = new Map<string | null, Record<string, number>>()
  const mapped: Record<string, string> = {}
  let front: FocusedApp | null = null
  const state = createToneState({
    deps: {
      accountData: {
        get: () => snapshot,
        resolveToneForApp: (packageId: string) => ({ toneId: mapped[packageId] ?? null }),
      } as never,
      analytics: { capture: () => {}, captureException: () => {} },
      clock: createRuntimeClock(),
      db: {
        getWidgetToneSelection: async (_user: string, packageId: string) => {
          const selectedToneUid = selections.get(packageId)
          return { record: selectedToneUid ? { selectedToneUid } : null, error: null }
        },
        setWidgetToneSelection: async (_user: string, packageId: string, id: string) =>
          void selections.set(packageId, id),
        getToneUsage: async (_user: string, packageId: string) => ({
          records: Object.entries(used.get(packageId) ?? {}).map(([toneUid, rankCount]) => ({
            toneUid,
            rankCount,
            updatedAt: Date.now(),
          })),
          error: null,
        }),
        recordToneUsage: async (_user: string, packageId: string, id: string) => {
          const counts = used.get(packageId) ?? {}
          used.set(packageId, { ...counts, [id]: (counts[id] ?? 0) + 1 })
        },
      } as never,
    },
    userUid: () => 'ada',
    focusedApp: () => front,
    invalidate: () => {},
  })
  const focus = (packageId: string) => {
    front = app(packageId)
    state.setOrderingPackageId(packageId)
  }
  return {
    state,
    snapshot,
    selections,
    used,
    mapped,
    focus,
    order: () => state.options().map(({ id }) => id),
  }
}

it('offers general styles until the account has its own', () => {
  const { state, snapshot, order } = setUp()
  expect([state.toneId(), order().length]).toEqual(['neutral', 5])
  state.applyAccountData(snapshot)
  expect([state.toneId(), order()]).toEqual(['chat', ['chat', 'mail', 'note']])
  state.setToneId('note')
  state.applyAccountData({ ...snapshot, tones: [...snapshot.tones] })
  expect(state.toneId()).toBe('note')
  state.applyAccountData({ ...snapshot, tones: [] })
  expect(order()).toHaveLength(3)
})

it('falls back to a neutral default', () => {
  const options = [tone('a', 'A'), tone('n', 'NEUTRAL')]
  expect(resolveDefaultTone(options, 'gone')).toBe('n')
  expect(resolveDefaultTone([tone('a', 'A')], null)).toBe('a')
})

it('orders by the app in front: its own style, then the most used', async () => {
  const { state, snapshot, used, mapped, focus, order } = setUp()
  state.applyAccountData(snapshot)
  used.set('editor', { note: 3, chat: 1 })
  focus('editor')
  await settle()
  expect(order()).toEqual(['note', 'chat', 'mail'])
  mapped.mail = 'mail'
  focus('mail')
  await settle()
  expect(order()[0]).toBe('mail')
})

it('applies only what was read for the app now in front', async () => {
  const { state, snapshot, selections, focus } = setUp()
  state.applyAccountData(snapshot)
  await settle()
  selections.set('a', 'mail').set('b', 'note').set('c', 'gone')
  focus('a')
  focus('b')
  await settle()
  expect(state.toneId()).toBe('note')
  focus('c')
  await settle()
  expect(state.toneId()).toBe('note')
})

it('shows over a selected text what its app was given, else the last choice there, else the default', async () => {
  const { state, snapshot, selections, mapped } = setUp()
  state.applyAccountData(snapshot)
  const shownOver = async (packageId: string) => {
    state.selectFromPackage(packageId)
    await settle()
    return state.toneId()
  }
  selections.set('editor', 'note')
  expect([await shownOver('editor'), await shownOver('new')]).toEqual(['note', 'chat'])
  mapped.editor = 'mail'
  expect([await shownOver('editor'), selections.get('editor')]).toEqual(['mail', 'note'])
})

it('knows the style that the backend names', () => {
  const { state, snapshot } = setUp()
  state.applyAccountData(snapshot)
  for (const name of ['MAIL', 'unknown']) state.applyBackendTone(name)
  expect(state.toneId()).toBe('mail')
})

it('counts a use for the app in front', async () => {
  const { state, snapshot, used, selections, focus, order } = setUp()
  state.applyAccountData(snapshot)
  focus('editor')
  await settle()
  await state.bumpToneUsage('note')
  expect([used.get('editor'), selections.get('editor'), order()[0]]).toEqual([{ note: 1 }, 'note', 'note'])
})
