// @vitest-environment happy-dom

import { QueryClient } from '@tanstack/react-query'
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import type { ComponentType } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { normalizeAccountInfo } from '../../../shared/account/info'
import { userKeys } from '../../api/account/keys'
import { readSetting } from '../../history/auto-delete'
import { createSurroundings, playCore } from '../../page.fixture'
import { HistorySyncSection } from './history-sync-section'
import { PermissionsSection } from './permissions/permissions-section'
import { PrivacySection } from './privacy-section'

/**
 * The cast widens the answer's type, so that a single test can queue a refusal with or without a
 * message. Where nothing is queued, a save succeeds.
 */
const authUpdateUser = vi.fn(async () => ({ ok: true }) as { ok: boolean; message?: string })
const app = {
  refreshPermissions: vi.fn(),
  requestPermission: vi.fn(),
  openPermissionSettings: vi.fn(async () => true),
  broadcastQueryInvalidation: async () => {},
}

beforeEach(() => {
  // This forgets the recorded calls but keeps the default answers, so the call counts below start
  // at zero in every test.
  vi.clearAllMocks()
  localStorage.clear()
  playCore({ app, auth: { authUpdateUser } })
})
afterEach(cleanup)

/**
 * Leaving out saveAudio means signed out: no token and no account in the cache. With true or
 * false, ada is signed in and the cache already holds that value, so the section need not wait for
 * it on the first drawing.
 */
async function open(Section: ComponentType, { saveAudio }: { saveAudio?: boolean } = {}) {
  const cache = new QueryClient()
  const account = { id: 'ada', email: 'ada@example.com', saveAudio }
  if (saveAudio !== undefined) cache.setQueryData(userKeys.accountInfo(), normalizeAccountInfo(account))
  window.getUser = async () => account
  const isAuthenticated = saveAudio !== undefined
  const session = { isAuthenticated, token: isAuthenticated ? 'ada' : null }
  render(<Section />, { wrapper: createSurroundings(session, cache) })
  // The empty act lets effects and promises that are already resolved finish, so a test looks at
  // the section after its first reads.
  await act(async () => {})
}
const isOn = (name: string) => screen.getByRole('switch', { name }).getAttribute('aria-checked') === 'true'
/**
 * The async act also waits for what the click's handler sets off, as far as the mocks answer at
 * once.
 */
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole('switch', { name })))

// The account outranks this device: the stored 'true' meets an account with false, and merely
// opening the section has to turn the stored value into 'false'.
it('shares no recordings that the account has not agreed to', async () => {
  const share = 'Share recordings to improve accuracy'
  const stored = () => localStorage.getItem('wembrix:share-audio-analytics')
  localStorage.setItem('wembrix:share-audio-analytics', 'true')
  await open(PrivacySection, { saveAudio: false })
  expect([isOn(share), stored()]).toEqual([false, 'false'])

  // A refused save must leave both the switch and the stored value off, and show the refusal's own
  // text.
  authUpdateUser.mockResolvedValueOnce({ ok: false, message: 'Not now.' })
  await press(share)
  expect([isOn(share), stored()]).toEqual([false, 'false'])
  expect(screen.getByRole('alert').textContent).toBe('Not now.')

  // The first section has to go before the second is drawn, or two switches of the same name would
  // be found.
  cleanup()
  await open(PrivacySection)
  await press(share)
  // The one call is the refused save from above, so the press while signed out added none.
  expect(authUpdateUser).toHaveBeenCalledOnce()
  expect(screen.getByText('Sign in to change this setting.')).toBeTruthy()
})

it('shows what the account has agreed to, also when its answer was lost', async () => {
  const share = 'Share recordings to improve accuracy'
  await open(PrivacySection, { saveAudio: false })
  // The answer changes only after the section has opened: the cache still says false, and true can
  // come only from reading the account again after the failed save.
  window.getUser = async () => ({ id: 'ada', email: 'ada@example.com', saveAudio: true })
  authUpdateUser.mockResolvedValueOnce({ ok: false })
  await press(share)
  await waitFor(() => expect(isOn(share)).toBe(true))
  // The save reported a failure, but the account has the wanted value all the same, so no failure
  // may be shown.
  expect(screen.queryByRole('alert')).toBeNull()
})

const item = (status: string) => ({ status, canRequest: false })
/**
 * Only the microphone varies. The other two permissions stay granted, so their switches can't
 * disturb what is tested.
 */
const snapshot = (platform: string, microphone: string) => ({
  platform,
  microphone: item(microphone),
  accessibility: item('granted'),
  speech: item('granted'),
})

it('asks for a permission, and leads to the system where asking is not enough', async () => {
  app.refreshPermissions.mockResolvedValue(snapshot('macos', 'denied'))
  app.requestPermission.mockResolvedValue(snapshot('macos', 'denied'))
  await open(PermissionsSection)
  await press('Microphone access')
  // The request came back still denied, so the system's settings are opened, once and for this
  // permission alone.
  expect(app.openPermissionSettings.mock.calls).toEqual([['microphone']])
  expect(isOn('Microphone access')).toBe(false)

  // Both answers change together, for a later refresh would otherwise contradict what the request
  // has just granted.
  app.requestPermission.mockResolvedValue(snapshot('macos', 'granted'))
  app.refreshPermissions.mockResolvedValue(snapshot('macos', 'granted'))
  await press('Microphone access')
  // The count still includes the first press, so one call in all proves that a granted request
  // opens nothing.
  expect(app.openPermissionSettings).toHaveBeenCalledOnce()
  expect(isOn('Microphone access')).toBe(true)
})

it('shows no switch where the desktop has none', async () => {
  app.refreshPermissions.mockResolvedValue(snapshot('linux', 'granted'))
  await open(PermissionsSection)
  expect(screen.queryAllByRole('switch')).toHaveLength(0)
  // One text for each of the three permissions in the snapshot.
  expect(screen.getAllByText('Allowed')).toHaveLength(3)
})

it('says how many takes a choice would delete at once, and asks before it does', async () => {
  const listHistoryUidsCreatedBefore = vi.fn(async () => ['old', 'older'])
  const rescueStore = { list: async () => [] }
  // The core is set up again, now with a history. The rescue store is empty, so the 2 in the
  // question comes from the two uids 'old' and 'older'.
  playCore({ app, auth: { authUpdateUser }, db: { listHistoryUidsCreatedBefore }, rescueStore })
  await open(HistorySyncSection, { saveAudio: false })
  // The options can be found only once the list is open, hence the wait between the two clicks.
  const choose = async (label: string) => {
    await act(async () => fireEvent.click(screen.getByRole('combobox', { name: 'Auto-delete history' })))
    await waitFor(() => screen.getByRole('option', { name: label }))
    await act(async () => fireEvent.click(screen.getByRole('option', { name: label })))
  }
  await choose('After 1 day')
  await waitFor(() => screen.getByText('Delete 2 transcriptions now?'))
  await act(async () => fireEvent.click(screen.getByText('Cancel')))
  // Cancelling must leave the setting itself untouched, not just the takes. The same choice is
  // then made again and confirmed.
  expect(readSetting()).toBe('off')
  await choose('After 1 day')
  await waitFor(() => screen.getByText('Delete 2 transcriptions now?'))
  await act(async () => fireEvent.click(screen.getByText('Delete')))
  expect(readSetting()).toBe('daily')

  // With nothing to delete there is nothing to ask: the choice is saved without another click,
  // from 'daily' to 'weekly'.
  listHistoryUidsCreatedBefore.mockResolvedValue([])
  await choose('After 7 days')
  await waitFor(() => expect(readSetting()).toBe('weekly'))
})
