// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, it } from 'vitest'
import { useWritten } from './storage'

const saved = { name: 'Email', prompt: 'Short' }
/**
 * Name and form travel as props, so that a rerender can swap either of them under a mounted hook.
 */
const open = (name = 'style 1', form = saved) =>
  renderHook((props) => useWritten(props.name, props.form), { initialProps: { name, form } })

// Written text outlives a hook on purpose, so it would leak from one test into the next.
beforeEach(() => localStorage.clear())

it('has what was written whenever the same form is opened, until it is saved', () => {
  const first = open()
  act(() => first.result.current.write({ prompt: 'Short and warm' }))
  expect(first.result.current).toMatchObject({ isUnsaved: true, isEarlier: false })
  // The dialog goes on with another style, and comes back.
  first.rerender({ name: 'style 2', form: saved })
  expect(first.result.current).toMatchObject({ form: saved, isUnsaved: false })
  first.unmount()

  const again = open()
  // The name was never written to, so it comes from the saved form; only the prompt comes from the
  // storage.
  expect(again.result.current.form).toEqual({ name: 'Email', prompt: 'Short and warm' })
  expect(again.result.current).toMatchObject({ isEarlier: true, isOutdated: false })
  act(() => again.result.current.forget())
  expect(again.result.current).toMatchObject({ form: saved, isUnsaved: false })
  expect(localStorage).toHaveLength(0)
})

it('is forgotten also where the same form was opened meanwhile, and in no other', () => {
  const first = open()
  act(() => first.result.current.write({ prompt: 'Short and warm' }))
  first.unmount()
  const [again, other] = [open(), open('style 2')]
  act(() => other.result.current.write({ prompt: 'Long' }))
  // The hook that forgets is unmounted by now. It still removes the stored text and tells the open
  // forms, of which just those with the same key react.
  act(() => first.result.current.forget())
  expect(again.result.current).toMatchObject({ form: saved, isUnsaved: false })
  expect(other.result.current.form.prompt).toBe('Long')
})

it('tells of what has been saved since in its place, and of nothing else', () => {
  const { result, rerender } = open()
  act(() => result.current.write({ prompt: 'Short and warm' }))
  // Only the prompt was written, over "Short". A new name shows through and outdates nothing; a
  // new prompt does, but what was written stays on show.
  rerender({ name: 'style 1', form: { ...saved, name: 'Letters' } })
  expect(result.current).toMatchObject({ form: { name: 'Letters' }, isOutdated: false })
  rerender({ name: 'style 1', form: { ...saved, prompt: 'Long' } })
  expect(result.current).toMatchObject({ form: { prompt: 'Short and warm' }, isOutdated: true })
})

it('stays as it was written until the saved form shows it, and is new when somebody writes on', () => {
  const { result, rerender } = open()
  act(() => result.current.write({ prompt: 'Short and warm' }))
  // Another device saves something else later.
  for (const prompt of ['Short and warm', 'Long']) {
    // The first round saves exactly what was written, which drops it as unsaved. Hence "Long"
    // shows in the second round instead of being covered by the older text.
    rerender({ name: 'style 1', form: { ...saved, prompt } })
    expect(result.current).toMatchObject({ form: { prompt }, isUnsaved: false })
  }
  act(() => result.current.write({ prompt: 'Long and warm' }))
  expect(result.current).toMatchObject({ isUnsaved: true, isOutdated: false })
})

it('keeps nothing of a text that was taken back, or that comes when its form is gone', () => {
  const { result, unmount } = open()
  act(() => result.current.write({ prompt: 'Shorter' }))
  // Equal to the saved prompt again, so the field is dropped and its entry removed.
  act(() => result.current.write({ prompt: 'Short' }))
  expect(localStorage).toHaveLength(0)
  const { write } = result.current
  unmount()
  // An unmounted hook ignores the change, and the effect that stores it no longer runs.
  act(() => write({ prompt: 'Refined' }))
  expect(localStorage).toHaveLength(0)
})
