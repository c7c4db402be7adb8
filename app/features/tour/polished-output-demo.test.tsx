// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { playCore } from '../../page.fixture'
import { PolishedOutputDemo } from './polished-output-demo'

afterEach(() => {
  vi.useRealTimers()
})

it('leaves whoever types in the field in peace until they pause', () => {
  vi.useFakeTimers()
  playCore({})
  const onOutputText = vi.fn()
  render(<PolishedOutputDemo text="See you" onOutputText={onOutputText} selectionHint="" />)
  const field = screen.getByRole<HTMLTextAreaElement>('textbox')
  for (const text of ['See you o', 'See you on', 'See you on M']) {
    fireEvent.change(field, { target: { value: text } })
    act(() => vi.advanceTimersByTime(600))
  }
  expect(field.selectionEnd - field.selectionStart).toBe(0)
  expect(onOutputText.mock.calls).toEqual([['See you']])
  act(() => vi.advanceTimersByTime(1000))
  expect(onOutputText).toHaveBeenLastCalledWith('See you on M')
})

it.each(['main', 'nav'])('takes the keyboard, unless somebody writes in the page: %s', (place) => {
  vi.useFakeTimers()
  playCore({})
  vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  const other = document.createElement(place).appendChild(document.createElement('input'))
  document.body.append(other.parentElement!)
  other.focus()
  render(<PolishedOutputDemo text="See you" onOutputText={() => {}} selectionHint="" />)
  act(() => vi.advanceTimersByTime(2000))
  expect(document.activeElement === other).toBe(place === 'main')
  other.parentElement!.remove()
  vi.restoreAllMocks()
})
