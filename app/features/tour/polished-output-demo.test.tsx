// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { playCore } from '../../page.fixture'
import { PolishedOutputDemo } from './polished-output-demo'

afterEach(() => {
  // The first test swaps in fake timers; this undoes it even when that test fails.
  vi.useRealTimers()
})

it('leaves whoever types in the field in peace until they pause', () => {
  vi.useFakeTimers()
  playCore({})
  const onOutputText = vi.fn()
  render(<PolishedOutputDemo text="See you" onOutputText={onOutputText} selectionHint="" />)
  const field = screen.getByRole<HTMLTextAreaElement>('textbox')
  // The changes come 600 ms apart, less than the 1000 ms after which typed text is reported.
  // Together they take 1800 ms, past the 1500 ms at which the field would otherwise select its
  // text.
  for (const text of ['See you o', 'See you on', 'See you on M']) {
    fireEvent.change(field, { target: { value: text } })
    act(() => vi.advanceTimersByTime(600))
  }
  expect(field.selectionEnd - field.selectionStart).toBe(0)
  expect(onOutputText.mock.calls).toEqual([['See you']])
  act(() => vi.advanceTimersByTime(1000))
  expect(onOutputText).toHaveBeenLastCalledWith('See you on M')
})

it('gives the keyboard back to whoever returns from another program, wherever in the page it was', () => {
  playCore({})
  const isInFront = vi.spyOn(document, 'hasFocus')
  const turn = (type: 'focus' | 'blur') => {
    // Set before the event goes out, so that a listener which asks `hasFocus` gets the new answer.
    isInFront.mockReturnValue(type === 'focus')
    act(() => void window.dispatchEvent(new Event(type)))
  }
  turn('focus')
  const { container } = render(
    <>
      <PolishedOutputDemo text="See you" onOutputText={() => {}} selectionHint="" />
      <button type="button">End</button>
    </>,
  )
  // Coming back must focus the textarea again if it had the keyboard, but must not take the
  // keyboard from the button.
  for (const control of container.querySelectorAll<HTMLElement>('textarea, button')) {
    control.focus()
    turn('blur')
    turn('focus')
    expect(document.activeElement).toBe(control)
  }
  isInFront.mockRestore()
})
