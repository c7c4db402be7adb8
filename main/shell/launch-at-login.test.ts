import { expect, test } from 'vitest'
import { createMemoryPlatform } from '../../platform/memory'
import { temporaryFolder } from '../persistence/testing'
import { createLaunchAtLogin } from './launch-at-login'

// Each launch() builds a new object over the same platform and folder, as a restart would. Only
// the marker file in that folder keeps the second default from undoing the user's choice.
test('starting with the computer is switched on once, and never by a checkout', () => {
  const home = temporaryFolder()
  const platform = createMemoryPlatform({ isPackaged: true })
  const launch = () => createLaunchAtLogin(platform, () => home)
  launch().applyLaunchAtLoginDefault()
  expect(launch().getLaunchAtLogin()).toBe(true)
  expect(launch().setLaunchAtLogin(false)).toBe(false)
  launch().applyLaunchAtLoginDefault()
  expect(launch().getLaunchAtLogin()).toBe(false)

  const checkout = createMemoryPlatform()
  expect(createLaunchAtLogin(checkout, () => home).setLaunchAtLogin(true)).toBe(false)
  // The platform's state is read directly, because an unsupported launcher answers false whatever
  // the system holds.
  expect(checkout.state.loginItem.openAtLogin).toBe(false)
})
