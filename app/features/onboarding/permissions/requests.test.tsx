// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import type { PermissionStatus } from '../../../../main/ipc/schemas'
import { playCore } from '../../../page.fixture'
import { usePermissionRequests } from './requests'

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
    expect(result.current.isSatisfied).toBe(false)
    await expect.poll(() => result.current.permissions).toEqual(permissions)
    expect(result.current.isSatisfied).toBe(goesOn)
  },
)
