// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { POLISH_SAMPLE } from './phases'
import { PolishDocument, type SelectedText } from './polish-document'

afterEach(() => {
  // Runs after a failure too, so fake time does not leak into a later test.
  vi.useRealTimers()
})

it('offers each new text to the next command, and what is marked in it alone', () => {
  vi.useFakeTimers()
  const onSelected = vi.fn<(selected: SelectedText) => void>()
  const show = (output: string, isBusy = false) => <PolishDocument {...{ output, isBusy, onSelected }} />
  const { rerender } = render(show(''))
  act(() => vi.advanceTimersByTime(2000))
  expect(onSelected).toHaveBeenLastCalledWith({ before: '', text: POLISH_SAMPLE, after: '' })

  // The new text arrives in the same render in which isBusy falls to false, and that fall selects
  // it at once, without a second sweep.
  rerender(show('', true))
  rerender(show('The page is done'))
  expect(onSelected).toHaveBeenLastCalledWith({ before: '', text: 'The page is done', after: '' })

  const field = screen.getByRole<HTMLTextAreaElement>('textbox')
  // Positions 3 to 9 cover " page " with both spaces; trimming leaves "page" and gives the spaces
  // to before and after.
  field.setSelectionRange(3, 9)
  fireEvent.select(field)
  expect(onSelected).toHaveBeenLastCalledWith({ before: 'The ', text: 'page', after: ' is done' })
})
