// @vitest-environment happy-dom
import { render, renderHook, screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import type { PermissionStatus } from '../../../../main/ipc/schemas'
import { playCore } from '../../../page.fixture'
import { PermissionsStep } from './permissions-step'
import { usePermissionRequests } from './requests'

// The second and third rows differ in the platform alone, so findMissingService decides between
// them. The fourth shows that a missing service excuses accessibility, but not the microphone.
it.each<[PermissionStatus, PermissionStatus, string, boolean]>([
  ['granted', 'granted', 'macos', true],
  ['granted', 'denied', 'macos', false],
  // This desktop lacks the service, which nobody can grant. Onboarding goes on, for texts can still go by the
  // clipboard.
  ['granted', 'denied', 'linux', true],
  ['denied', 'denied', 'linux', false],
])(
  'microphone %s and accessibility %s on %s: goes on %s',
  async (microphone, accessibility, platform, goesOn) => {
    const item = (status: PermissionStatus) => ({ status, canRequest: false })
    const permissions = { platform, microphone: item(microphone), accessibility: item(accessibility) }
    playCore({ app: { refreshPermissions: async () => permissions } })
    const { result } = renderHook(() => usePermissionRequests(true))
    // Until the first snapshot arrives permissions is null, which permissionState reads as
    // 'missing', so even the rows that go on later start out unsatisfied.
    expect(result.current.isSatisfied).toBe(false)
    await expect.poll(() => result.current.permissions).toEqual(permissions)
    expect(result.current.isSatisfied).toBe(goesOn)
  },
)

const Step = () => <PermissionsStep {...usePermissionRequests(true)} />

it('says what is left to do once the key was allowed in every program', async () => {
  const granted = { status: 'granted', canRequest: false }
  // Each refresh reads this variable anew, so the change made in openPermissionSettings reaches
  // the card with the next snapshot.
  let talkKey = 'allowable'
  const refreshPermissions = async () => ({
    platform: 'linux',
    microphone: granted,
    accessibility: granted,
    talkKey,
  })
  const openPermissionSettings = async () => {
    talkKey = 'next-sign-in'
    return true
  }
  playCore({ app: { refreshPermissions, openPermissionSettings } })
  render(<Step />)
  // Both statuses are 'granted', so it is the key limit that makes this card offer a button.
  const allow = await screen.findByRole('button', { name: 'Allow for Accessibility permission' })
  allow.click()
  await screen.findByText(/^Sign out of your computer and in again/)
  // The microphone card has no button either, as its permission was granted from the start.
  expect(screen.queryByRole('button')).toBeNull()
})
