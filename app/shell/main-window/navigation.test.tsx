// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { ACTIVE_NAV_STORAGE_KEY, NAVIGATE_EVENT, navigationEventFor } from '../../navigation/navigation'
import { TOUR_STEP_INDEX } from '../../tour/steps'
import { useTourStore } from '../../tour/store'
import { useActivePage } from './active-page'
import { buildSurveyUrl } from './sidebar/survey'

// The hook reads the stored page as it mounts, so one left by an earlier test would change where
// the next one starts.
beforeEach(() => localStorage.clear())

/**
 * Wrapped in act, so that state and effects have settled before the next line reads them.
 */
const request = (name: string, detail?: unknown) =>
  act(() => void window.dispatchEvent(new CustomEvent(name, { detail })))

// Settings have no page beneath them after a start, so the dashboard takes that place. The account
// is a page but no main navigation key, and is treated like an unknown word.
it.each([
  ['history', { active: 'history', content: 'history' }],
  ['settings', { active: 'settings', content: 'dashboard' }],
  ['account', { active: 'dashboard', content: 'dashboard' }],
  ['nonsense', { active: 'dashboard', content: 'dashboard' }],
])('starts on what "%s" in the store stands for', (stored, expected) => {
  localStorage.setItem(ACTIVE_NAV_STORAGE_KEY, stored)
  expect(renderHook(useActivePage).result.current).toMatchObject(expected)
})

it('goes where it is asked to, and no further', () => {
  const { result } = renderHook(useActivePage)
  request(NAVIGATE_EVENT, 'report-issue')
  // None of these is a main navigation key, so the page stays as it was. The account can only be
  // reached by the event of its own, as below.
  for (const unknown of ['account', 'Settings', 7, undefined]) request(NAVIGATE_EVENT, unknown)
  expect(result.current.active).toBe('report-issue')

  request(navigationEventFor('settings'))
  expect(result.current).toMatchObject({ active: 'settings', content: 'report-issue' })
  request(navigationEventFor('account'))
  expect(result.current).toMatchObject({ active: 'account', content: 'account' })
  expect(localStorage.getItem(ACTIVE_NAV_STORAGE_KEY)).toBe('account')
})

// The widget step has no page of its own, so the tour can stay beside any other. The styles step
// does have one, and choosing the history sets the tour aside; the settings are exempt, since they
// open over the page.
it.each([
  ['widget', 'history', true],
  ['styles', 'history', false],
  ['styles', 'settings', true],
] as const)('with the tour in its step "%s" makes room for "%s": it goes on, %s', (step, page, goesOn) => {
  useTourStore.openTourPicker()
  useTourStore.goToStep(TOUR_STEP_INDEX[step])
  const { result } = renderHook(useActivePage)
  request(navigationEventFor(page))
  expect(result.current.active).toBe(page)
  expect(useTourStore.get().isActive).toBe(goesOn)
})

it('goes on in the new page by keyboard, when the button that led there went with the last one', () => {
  document.body.innerHTML = '<nav><button>Styles</button></nav><main tabindex="-1"></main>'
  const row = document.querySelector('button')!
  renderHook(useActivePage)
  expect(document.activeElement).toBe(document.body)
  row.focus()
  request(NAVIGATE_EVENT, 'styles')
  // The focused button still exists, so the hook leaves the keyboard there. It steps in only when
  // the focus has fallen to the body.
  expect(document.activeElement).toBe(row)
  row.blur()
  request(navigationEventFor('dictionary'))
  expect(document.activeElement).toBe(document.querySelector('main'))
  document.body.innerHTML = ''
})

it.each([
  ['', 'history'],
  ['The widget hides', 'settings'],
])('closes the settings after a closed window, unless they hold a text: "%s"', (text, expected) => {
  vi.useFakeTimers()
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  const turn = (state: DocumentVisibilityState) => {
    visibility.mockReturnValue(state)
    act(() => void document.dispatchEvent(new Event('visibilitychange')))
  }
  document.body.innerHTML = `<div data-modal-dialog><textarea>${text}</textarea></div>`
  const { result } = renderHook(useActivePage)
  // Gives the settings a page other than the dashboard to lie over, which shows that closing them
  // returns to it.
  request(navigationEventFor('history'))
  request(navigationEventFor('settings'))

  turn('hidden')
  // One minute of the five that it takes. Becoming visible clears the timer, so the hour that
  // follows in view closes nothing.
  act(() => void vi.advanceTimersByTime(60_000))
  turn('visible')
  act(() => void vi.advanceTimersByTime(3_600_000))
  expect(result.current.active).toBe('settings')

  turn('hidden')
  // Hidden again, the count starts anew and runs out after five minutes. Empty settings give way
  // to the history, while text in the dialog keeps them open.
  act(() => void vi.advanceTimersByTime(3_600_000))
  expect(result.current.active).toBe(expected)
  vi.restoreAllMocks()
  vi.useRealTimers()
  document.body.innerHTML = ''
})

it.each([
  [null, ''],
  [{ firstName: '', lastName: '', email: '' }, ''],
  [{ firstName: 'Ada', lastName: '', email: '' }, '?name=Ada'],
  [{ firstName: 'Ada', lastName: 'Moss', email: 'a@b.c' }, '?name=Ada+Moss&email=a%40b.c'],
])('tells the survey who %j is', (profile, query) => {
  // The question mark and plus signs are escaped to be matched literally, and the end anchor makes
  // sure that empty fields add no parameter. A missing last name must leave no space behind, which
  // would show as a plus after "Ada".
  expect(buildSurveyUrl(profile)).toMatch(
    new RegExp(`/survey/wembrix_micro_survey_A${query.replace(/[?+]/g, '\\$&')}$`),
  )
})
