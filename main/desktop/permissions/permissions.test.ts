/*
 * Runs the permissions against a fake platform whose answers come from `microphone` and `trusted`,
 * which a test changes to play the user. Before each test both are reset, the dependencies are
 * built anew and fake timers take over, so that cache ages and the periodic refresh follow the
 * test's clock. Tests that need another platform call `setUp` themselves and still share the two
 * variables.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { PermissionState } from '../../../platform'
import { createPermissions, type PermissionsDeps } from './permissions'

let microphone: PermissionState
let trusted: boolean
let deps: ReturnType<typeof setUp>

function setUp({ supported = true, speechConsent = true } = {}) {
  return {
    platform: {
      name: 'linux',
      can: { permissions: supported, speechConsent },
      permissions: {
        // Read at each call, so the permissions see what a test has changed since `setUp`.
        microphone: () => microphone,
        isTrustedForAccessibility: () => trusted,
        askForMicrophone: vi.fn(async () => {
          // The grant shows in the next reading too, as it would after a real prompt.
          microphone = 'granted'
          return true
        }),
        talkKeyReach: () => 'everywhere',
        openSettings: async () => true,
      },
      app: { onActivate: vi.fn(), onWindowFocused: vi.fn() },
    } as unknown as PermissionsDeps['platform'],
    checkSpeechAuthorization: vi.fn(async () => 'granted' as const),
    isSessionValid: vi.fn(async () => true),
    broadcast: vi.fn(),
    showGrantHelper: vi.fn(async () => {}),
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  microphone = 'not-determined'
  trusted = false
  deps = setUp()
})
afterEach(() => void vi.useRealTimers())

it('reads all three, and nothing where the desktop has none', async () => {
  expect(await createPermissions(deps).getPermissionsSnapshot()).toEqual({
    platform: 'linux',
    microphone: { status: 'not-determined', canRequest: true },
    accessibility: { status: 'denied', canRequest: true },
    speech: { status: 'granted', canRequest: false },
    talkKey: 'everywhere',
  })
  const none = createPermissions(setUp({ supported: false }))
  expect((await none.getPermissionsSnapshot()).speech).toEqual({ status: 'unsupported', canRequest: false })
  expect(await none.openPermissionSettings('speech')).toBe(false)
})

it('tells the windows of changes only', async () => {
  const permissions = createPermissions(deps)
  // The first refresh is pushed because nothing was pushed before; the second yields the same text
  // and is dropped, even with `broadcast: true`.
  await permissions.refreshPermissionsSnapshot({ force: true, broadcast: true })
  await permissions.refreshPermissionsSnapshot({ force: true, broadcast: true })
  expect(deps.broadcast).toHaveBeenCalledTimes(1)
  trusted = true
  permissions.startPermissionMonitoring()
  // Monitoring refreshes at its start and again after 10 seconds. The first of these finds
  // `trusted` changed and is pushed, the second finds nothing new, so the count ends at 2.
  await vi.advanceTimersByTimeAsync(10_000)
  permissions.stopPermissionMonitoring()
  expect(deps.broadcast).toHaveBeenCalledTimes(2)
})

it('asks the speech program at most once a minute', async () => {
  const permissions = createPermissions(deps)
  const read = () => permissions.refreshPermissionsSnapshot({ force: true })
  await read()
  // One millisecond short of the 60,000 for which a speech answer is kept.
  vi.advanceTimersByTime(59_999)
  await read()
  expect(deps.checkSpeechAuthorization).toHaveBeenCalledTimes(1)
  // Forgets the speech answer and asks again at once, then once more a second later: 1 + 2 = 3
  // calls.
  permissions.openPermissionSettings('speech')
  await vi.advanceTimersByTimeAsync(1000)
  expect(deps.checkSpeechAuthorization).toHaveBeenCalledTimes(3)
})

it('asks the speech program once where nobody can forbid speech', async () => {
  const free = setUp({ speechConsent: false })
  const permissions = createPermissions(free)
  await permissions.refreshPermissionsSnapshot({ force: true })
  // An hour is far beyond the usual minute, yet a granted answer holds where speech needs no
  // consent.
  vi.advanceTimersByTime(3_600_000)
  await permissions.refreshPermissionsSnapshot({ force: true })
  expect(free.checkSpeechAuthorization).toHaveBeenCalledOnce()
})

describe('asking for the microphone', () => {
  it('shows the prompt to somebody who has signed in', async () => {
    const permissions = createPermissions(deps)
    expect((await permissions.requestPermission('microphone')).microphone.status).toBe('granted')
    // The microphone is granted by now, so this call returns after its refresh, before it gets to
    // the prompt.
    await permissions.requestPermission('microphone')
    expect(deps.platform.permissions.askForMicrophone).toHaveBeenCalledOnce()
  })
  it('does not before that, and never for accessibility', async () => {
    deps.isSessionValid.mockResolvedValue(false)
    const permissions = createPermissions(deps)
    // This one stops at the session check; the request for accessibility returns even before that.
    await permissions.requestPermission('microphone')
    await permissions.requestPermission('accessibility')
    expect(deps.platform.permissions.askForMicrophone).not.toHaveBeenCalled()
  })
})

it('answers a paste at once, while the speech program is still thinking', async () => {
  // This promise never settles, so the call below could not finish if it waited for a whole
  // snapshot.
  deps.checkSpeechAuthorization.mockReturnValue(new Promise(() => {}))
  trusted = true
  expect(await createPermissions(deps).hasAccessibilityPermission()).toBe(true)
})
