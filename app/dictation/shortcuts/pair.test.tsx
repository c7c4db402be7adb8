// @vitest-environment happy-dom

import { act, renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { UserHotkeys } from '../../../shared/hotkeys/vocabulary'
import { createSurroundings, playCore } from '../../page.fixture'
import { withKey, withOneKey, withTwoKeys } from './pair'
import { useHotkeyPair } from './use-hotkey-pair'

const pair = (primaryHotKey: string, pushToTalkHotKey: string): UserHotkeys => ({
  primaryHotKey,
  pushToTalkHotKey,
})

describe('one key for both', () => {
  // The move to one key keeps the tap mode, Single, and replaces RightCommand with Fn. The way
  // back needs the earlier hotkey passed in, as the pair itself no longer holds it.
  it('goes back to the hands-free shortcut from before', () => {
    const two = pair('Single+RightCommand', 'Fn')
    const one = withOneKey(two)
    expect(one).toEqual(pair('Single+Fn', 'Fn'))
    expect(withTwoKeys(one, two.primaryHotKey)).toEqual(two)
  })

  // With LeftShift held, the usual Double+LeftShift is taken, so the choice falls to the default,
  // Double+Fn. A remembered hotkey on the held key is passed over too, even when its tap mode
  // differs.
  it.each([
    ['Fn', 'Double+LeftShift'],
    ['LeftShift', 'Double+Fn'],
  ])('ends with another key than %s, whatever was there before', (held, handsFree) => {
    expect(withTwoKeys(pair(`Double+${held}`, held), null).primaryHotKey).toBe(handsFree)
    expect(withTwoKeys(pair(`Double+${held}`, held), `Single+${held}`).primaryHotKey).toBe(handsFree)
  })

  // In the first two rows one key serves for both, so a change to either shortcut moves both. In
  // the third the keys differ and just the held one changes; the mode given is ignored for `hold`.
  // In the last, picking the held key for tapping turns two keys into one.
  it.each([
    [
      pair('Single+RightOption', 'RightOption'),
      'hold',
      'LeftCommand',
      'single',
      pair('Single+LeftCommand', 'LeftCommand'),
    ],
    [pair('Double+Fn', 'Fn'), 'toggle', 'LeftShift', 'single', pair('Single+LeftShift', 'LeftShift')],
    [pair('Double+LeftShift', 'Fn'), 'hold', 'RightShift', 'double', pair('Double+LeftShift', 'RightShift')],
    [pair('Double+LeftShift', 'Fn'), 'toggle', 'Fn', 'single', pair('Single+Fn', 'Fn')],
  ] as const)('%j with another key to %s', (before, target, token, mode, after) => {
    expect(withKey(before, target, token, mode)).toEqual(after)
  })
})

describe('saving', () => {
  const setHotkeys = vi.fn(async (patch: Partial<UserHotkeys>) => ({ ...pair('Double+Fn', 'Fn'), ...patch }))
  const authUpdateUser = vi.fn(async () => ({ ok: true }) as { ok: boolean; message?: string })

  beforeEach(() => {
    // Forgets the recorded calls but keeps the implementations given above.
    vi.clearAllMocks()
    const getHotkeys = async () => pair('Double+Fn', 'Fn')
    playCore({ app: { getHotkeys, setHotkeys }, auth: { authUpdateUser } })
  })

  async function open({ isAuthenticated = true } = {}) {
    const { result } = renderHook(() => useHotkeyPair('settings'), {
      wrapper: createSurroundings({ isAuthenticated }),
    })
    // Lets the promise of `getHotkeys` settle, so that a test starts from the loaded pair.
    await act(async () => {})
    return result
  }

  it('does not repeat by itself what the account refused, and sends it along with the next change', async () => {
    const shown = await open()
    authUpdateUser.mockResolvedValueOnce({ ok: false, message: 'Not now.' })
    // The account's refusal does not undo the choice: LeftOption stays in the pair beside the
    // error, and a single call shows that nothing was retried.
    await act(() => shown.current.save(pair('Double+Fn', 'LeftOption')))
    expect(shown.current).toMatchObject({ error: 'Not now.', isSaving: false })
    expect(shown.current.pair.pushToTalkHotKey).toBe('LeftOption')
    expect(authUpdateUser).toHaveBeenCalledOnce()

    await act(() => shown.current.save(pair('Single+Fn', 'LeftOption')))
    expect(shown.current.error).toBeNull()
    // Only the tapped hotkey differs from the previous save, yet both fields are written, because
    // the account has not accepted LeftOption yet.
    expect(setHotkeys).toHaveBeenLastCalledWith(pair('Single+Fn', 'LeftOption'))
  })

  it('brings the old shortcut back when the new one has reached only this device', async () => {
    const shown = await open()
    authUpdateUser.mockResolvedValueOnce({ ok: false })
    await act(() => shown.current.save(pair('Double+Fn', 'LeftOption')))
    // This is the pair that was loaded at the start. Compared with that alone, nothing would seem
    // to have changed, and the device would keep LeftOption.
    await act(() => shown.current.save(pair('Double+Fn', 'Fn')))
    expect(setHotkeys).toHaveBeenLastCalledWith(pair('Double+Fn', 'Fn'))
    expect(shown.current).toMatchObject({ pair: pair('Double+Fn', 'Fn'), error: null })
  })

  it('follows what another device has chosen', async () => {
    const shown = await open()
    playCore({ app: { getHotkeys: async () => pair('Double+RightOption', 'RightOption') } })
    // The event carries no detail, so the new pair has to come from the replaced `getHotkeys`.
    // Both shortcuts use RightOption, hence `isOneKey`.
    await act(async () => void window.dispatchEvent(new Event('wembrix:hotkeys-updated')))
    expect(shown.current).toMatchObject({ pair: pair('Double+RightOption', 'RightOption'), isOneKey: true })
  })

  it('stays on this device while nobody is signed in, and writes nothing that has not changed', async () => {
    const shown = await open({ isAuthenticated: false })
    await act(() => shown.current.save(pair('Double+Fn', 'Fn')))
    expect(setHotkeys).not.toHaveBeenCalled()
    await act(() => shown.current.save(pair('Single+Fn', 'Fn')))
    // Here the patch holds one field, as the held key is the same as before. Compare the refused
    // save above, where both fields go out.
    expect(setHotkeys).toHaveBeenCalledWith({ primaryHotKey: 'Single+Fn' })
    expect(authUpdateUser).not.toHaveBeenCalled()
  })
})
