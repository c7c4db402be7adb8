// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { toSpeechHistoryItem } from '../../history/item'
import { storedTake } from '../../history/take.fixture'
import { ListedEntry } from './listed-entry'

vi.mock('../../history/entry/feedback-buttons', () => ({ FeedbackButtons: () => null }))
afterEach(cleanup)

it('has buttons only near what is in sight or while it is used, and shows the same text all the while', () => {
  const processedTexts = [{ toneName: 'Email', processedText: 'Dear all', appLabel: '', createdAt: '' }]
  const item = toSpeechHistoryItem(storedTake({ rawTranscript: 'hello', processedTexts }))
  const nothing = () => {}
  let tell: (isNear: boolean) => void = nothing
  const nearness = {
    beginsNear: () => true,
    watch(_: Element, listener: typeof tell) {
      tell = listener
      return nothing
    },
  }
  const actions = { onCopy: nothing, onDelete: nothing, onReprocess: nothing, onRetry: nothing }
  render(<ListedEntry item={item} nearness={nearness} toneOptions={[]} isReprocessing={false} {...actions} />)
  const move = (isNear: boolean) => act(() => tell(isNear))
  const original = () => screen.queryByRole('button', { name: 'Original' })

  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  fireEvent.click(original()!)
  move(false)
  expect(screen.queryAllByRole('button')).toEqual([])
  screen.getByText('hello')

  move(true)
  expect(original()?.getAttribute('aria-pressed')).toBe('true')
  original()!.focus()
  move(false)
  expect(document.activeElement).toBe(original())
})
