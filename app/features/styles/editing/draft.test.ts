// @vitest-environment happy-dom

import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { useDraft } from './draft'
import { findProblem, isToneDirty } from './tone-edit'

const style = (uid: string) =>
  ({ uid, label: 'Email', description: 'As it was', apps: [] }) as never as ToneWithApps

it('takes a refined prompt for the style that the dialog shows by then, and for no other', () => {
  const { result, rerender, unmount } = renderHook(useDraft, { initialProps: style('default') })
  // This function comes from the render for 'default' and stays bound to that style. After the
  // rerender the hook shows 'copy', so the late answer is refused.
  const { changeIfShown } = result.current
  rerender(style('copy'))
  expect(changeIfShown({ prompt: 'Too late' })).toBe(false)

  act(() => void result.current.changeIfShown({ prompt: 'Refined' }))
  expect(result.current.edit.prompt).toBe('Refined')
  unmount()
  // Unmounting clears the shown style, so even the function of the last render takes nothing more.
  expect(result.current.changeIfShown({ prompt: 'Too late' })).toBe(false)
})

it('finds nothing changed about a name that is longer than can be typed, and nothing against a new prompt', () => {
  // The label goes beyond what the name field accepts. It must not count as a change, nor keep a
  // new prompt from being saved, as long as the name itself is untouched.
  const tone = { ...style('shared'), label: 'A name that came by a link, and is longer than any typed here' }
  const { result } = renderHook(() => useDraft(tone))
  expect(isToneDirty(tone, result.current.edit)).toBe(false)
  act(() => result.current.change({ prompt: 'Changed' }))
  expect(isToneDirty(tone, result.current.edit)).toBe(true)
  expect(findProblem(tone, result.current.edit, [tone])).toBeNull()
})
