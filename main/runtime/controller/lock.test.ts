import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRehearsal } from './rehearsal.fixture'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('ends a take when the screen is locked, and offers its words to whoever unlocks it', async () => {
  const take = createRehearsal()
  take.command('toggle-recording')
  await take.wait(1000)
  take.lock(true)
  await take.wait(60_000)
  expect([take.pasted, take.told(), take.shown().phase]).toEqual([[], '', 'idle'])
  expect(take.rows).toHaveLength(1)

  take.lock(false)
  await take.wait(0)
  expect([take.pasted, take.told()]).toEqual([[], 'Hello, world.'])
  await take.dictate()
  expect(take.pasted).toEqual(['Hello, world.'])
})

it('hears nobody at a locked screen, however they want to begin', async () => {
  const take = createRehearsal()
  take.lock(true)
  take.press()
  for (const source of ['native_widget', 'tray', 'window_api', 'global_hotkey'] as const) {
    take.command('toggle-recording', { source })
    await take.wait(500)
  }
  take.lock(false)
  await take.wait(60_000)
  expect([take.event('dictation_started'), take.requests, take.told()]).toEqual([undefined, [], ''])
})
