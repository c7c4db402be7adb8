// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import type { HistoryRecord } from '../../../main/ipc/schemas'
import { APP_DB_HISTORY_CHANGED_EVENT } from '../../api/takes/changes'
import { publishTourRecordingOutput } from '../../dictation/tour-recording'
import { storedTake } from '../../history/take.fixture'
import { playCore } from '../../page.fixture'
import { useWidgetTakes } from './widget-takes'

/**
 * The text doubles as uid, which keeps the records apart. They are created now, and so not before
 * the take that was begun.
 */
const row = (text: string, more: Partial<HistoryRecord> = {}): HistoryRecord => {
  const createdAt = new Date().toISOString()
  const processedTexts = [{ toneName: 'Neutral', processedText: text, appLabel: '', createdAt }]
  return storedTake({ uid: text, processedTexts, createdAt, ...more })
}

it('finds the text of a take in the history when its report is lost, and no other text', async () => {
  // Without the focus a take isn't for the tour, and the hook would ignore the history.
  vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  const history: HistoryRecord[] = []
  // Gives the newest record alone, like a reading with a limit of 1.
  const listHistory = vi.fn(async () => history.slice(0, 1))
  playCore({ db: { listHistory } })
  const { result } = renderHook(() => useWidgetTakes(() => {}))
  const begin = () => {
    const detail = { action: 'start-recording', nativeTrigger: 'fn_key' }
    act(() => void window.dispatchEvent(new CustomEvent('wembrix:widget-hotkey', { detail })))
  }
  // Waits for a new reading and then one more timer turn, so that the result has reached the hook.
  // Otherwise a check for an empty output could pass too early.
  const add = async (record: HistoryRecord) => {
    history.unshift(record)
    const readings = listHistory.mock.calls.length
    act(() => void window.dispatchEvent(new Event(APP_DB_HISTORY_CHANGED_EVENT)))
    await waitFor(() => expect(listHistory.mock.calls.length).toBeGreaterThan(readings))
    await act(() => new Promise((done) => setTimeout(done)))
  }

  begin()
  await add(row('Polished in another program.', { sourceType: 'selected_text', type: 'polish' }))
  await add(row('From another device.', { synced: true }))
  expect(result.current.output).toBe('')
  await add(row('Said for the tour.'))
  expect(result.current.output).toBe('Said for the tour.')

  // The report ends the search in the history, so the record added after it changes nothing.
  begin()
  act(() => publishTourRecordingOutput('Said next.'))
  await add(row('Recovered in the history.'))
  expect(result.current.output).toBe('Said next.')
})
