/*
 * Runs the updater on the in-memory platform, with a clock that stands at 05:00 UTC until a test
 * moves it and a new folder for each test. The tests push from two sides: they decide how a check
 * or download ends through platform.state, and they raise the update service's events through
 * updateEvent. They then read which calls reached the service, which statuses went to the window,
 * and what the snapshot says.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryPlatform } from '../../../platform/memory'
import { createUpdater } from './updater'

const MINUTE = 60_000
let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'wembrix-'))
  vi.useFakeTimers({ now: new Date('2025-03-04T05:00:00Z') })
})
afterEach(async () => {
  vi.useRealTimers()
  // The time of the last check may still be on its way into it.
  await rm(folder, { recursive: true, maxRetries: 5 })
})

function setUp() {
  const platform = createMemoryPlatform()
  const state = { setQuittingFlag: vi.fn(), clearQuittingFlag: vi.fn() }
  const send = vi.fn((_channel: string, _status: { state: string }) => true)
  const mainWindow = { send: send as never, showAndFocusMainWindow: vi.fn() }
  const updater = createUpdater({ platform, state, mainWindow, ensureUserDataPath: () => folder })
  updater.initAutoUpdater()
  // Emptied after the start, so that the tests compare only the calls that come later.
  platform.state.updates = []
  const pushed = () => send.mock.calls.map(([, status]) => status.state)
  return { platform, state, mainWindow, updater, pushed, service: platform.updateEvent }
}

test('a check that cannot be made is tried again three times, and then with the next hour', async () => {
  const { platform, pushed } = setUp()
  platform.state.onUpdateCheck = async () => {
    platform.updateEvent('checking')
    platform.updateEvent('error', new Error('no feed'))
    throw new Error('no feed')
  }
  const checks = () => platform.state.updates.length
  // The first check comes at 0:20, the retries at 0:50, 2:50 and 7:50. At 57:50 there are still
  // four, and at 60:01 the hourly check has made the fifth.
  for (const [elapsed, expected] of [
    [20_000, 1],
    [30_000, 2],
    [2 * MINUTE, 3],
    [5 * MINUTE, 4],
    [50 * MINUTE, 4],
    [2 * MINUTE + 11_000, 5],
  ] as const) {
    // The async variant lets the rejected check settle, so that its catch block can set the next
    // timer before the clock moves on.
    await vi.advanceTimersByTimeAsync(elapsed)
    expect(checks()).toBe(expected)
  }
  // The window gets "checking" and then the status from before the check, which is "idle" here.
  expect(pushed()).not.toContain('error')
})

test('offline, only the user has the service asked', async () => {
  const { platform, updater } = setUp()
  platform.state.online = false
  // Within this minute the startup check and its first retry both stop at the online test.
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(platform.state.updates).toEqual([])
  await updater.checkForUpdates()
  expect(platform.state.updates).toEqual(['check'])
})

// A wake-up checks unless the last check is less than 15 minutes old: 04:50 is 10 minutes ago,
// while 04:45 is exactly 15 and so counts as old enough. A blank or unreadable time parses to NaN,
// which is never less than the limit.
test.each([
  ['2025-03-04T04:50:00.000Z', 0],
  ['2025-03-04T04:45:00.000Z', 1],
  ['  ', 1],
  ['yesterday', 1],
])('waking up after a check at "%s" makes %i', (lastCheckedAt, checks) => {
  // Written before the wake-up, because the time is read from disk once and then remembered.
  writeFileSync(join(folder, 'update-metadata.json'), JSON.stringify({ lastCheckedAt }))
  const { platform } = setUp()
  platform.user.wakesMachine()
  expect(platform.state.updates).toHaveLength(checks)
})

test('the snapshot follows a release from the check to the download', () => {
  const { updater, service } = setUp()
  service('checking')
  expect(updater.getUpdateSnapshot()).toMatchObject({
    status: 'checking',
    lastCheckedAt: '2025-03-04T05:00:00.000Z',
  })
  service('available', { version: '2.0.0' })
  // Progress without a number counts as 0 percent, and a downloading status carries no release
  // info, hence no version.
  service('progress', {} as never)
  expect(updater.getUpdateSnapshot()).toMatchObject({ status: 'downloading', percent: 0, version: null })
  service('downloaded', { version: '2.0.0' })
  expect(updater.getUpdateSnapshot()).toMatchObject({ status: 'downloaded', version: '2.0.0' })
})

test('a failed download shows, and clears by itself', async () => {
  const { platform, updater, service } = setUp()
  service('available', { version: '2.0.0' })
  platform.state.onUpdateDownload = async () => {
    throw new Error('the file is not the one that was announced')
  }
  await expect(updater.downloadUpdate()).rejects.toThrow('announced')
  expect(updater.getUpdateSnapshot()).toMatchObject({
    status: 'error',
    message: expect.stringContaining('announced'),
  })
  // The failed download replaced "available" as the status to return to, so there is nothing left
  // but "idle".
  vi.advanceTimersByTime(5 * MINUTE)
  expect(updater.getUpdateSnapshot().status).toBe('idle')
})

test('a retry without a connection leaves it at the failed download, which can be tried again', async () => {
  const { platform, updater, service } = setUp()
  service('available', { version: '2.0.0' })
  service('progress', { percent: 40 })
  service('error', new Error('the connection was lost'))
  platform.state.onUpdateCheck = async () => {
    service('checking')
    service('error', new Error('no feed'))
    throw new Error('no feed')
  }
  // Twice, since the first failed check must not use up the status that the second one returns to.
  for (const _ of [1, 2]) {
    await updater.checkForUpdates()
    expect(updater.getUpdateSnapshot()).toMatchObject({ status: 'error', message: 'the connection was lost' })
  }
  // Offline, the pending retries stop before they reach the service. Its "checking" and "error"
  // would otherwise restart the five minutes.
  platform.state.online = false
  await vi.advanceTimersByTimeAsync(5 * MINUTE)
  expect(updater.getUpdateSnapshot().status).toBe('idle')
})

test('only a downloaded release ends the application, and one that cannot be installed brings it back', () => {
  const { platform, state, mainWindow, updater, service } = setUp()
  updater.quitAndInstall()
  expect(state.setQuittingFlag).not.toHaveBeenCalled()

  service('downloaded', { version: '2.0.0' })
  updater.quitAndInstall()
  expect(state.setQuittingFlag).toHaveBeenCalledOnce()
  expect(platform.state.updates).toEqual(['quitAndInstall'])

  service('error', new Error('the disk is full'))
  expect(state.clearQuittingFlag).toHaveBeenCalledOnce()
  expect(mainWindow.showAndFocusMainWindow).toHaveBeenCalledOnce()
  expect(updater.getUpdateSnapshot()).toMatchObject({ status: 'error', message: 'the disk is full' })
  // The release is still on disk as far as the updater knows, so the error gives way to
  // "downloaded" and quitAndInstall works again.
  vi.advanceTimersByTime(5 * MINUTE)
  expect(updater.getUpdateSnapshot().status).toBe('downloaded')
})
