// @vitest-environment happy-dom

import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createConveyor } from '../../../../bridge/conveyor'
import { createSurroundings, playCore } from '../../../page.fixture'
import { type BubbleFlag, isBubbleAllowed } from './bubble-eligibility'
import { WidgetSection } from './widget-section'

/**
 * The domains are gathered as rest arguments, so flag(true) carries an empty list, meaning a flag
 * without a domain limit.
 */
const flag = (enabled: boolean, ...domains: string[]) => ({ enabled, domains }) as BubbleFlag

it.each([
  [null, 'a@b.c', null],
  [flag(false), undefined, false],
  [flag(true), '', true],
  [flag(true, ' Example.COM ', ''), 'ada@example.com', true],
  [flag(true, 'example.com'), 'ada@other.org', false],
  [flag(true, 'example.com'), '', false],
  [flag(true, 'example.com'), undefined, null],
])('%j tells of %j whether the bubble is allowed', (given, email, allowed) => {
  expect(isBubbleAllowed(given, email)).toBe(allowed)
})

describe('selection interaction', () => {
  const setWidgetInteractionMode = vi.fn(async (mode: string) => mode)
  // A test must set this before it calls open(). The arrow function given as authFetch looks it up
  // at the time of the request, so setting it after beforeEach is early enough.
  let flagAnswer: () => Promise<unknown>

  beforeEach(() => {
    vi.clearAllMocks()
    const { app } = createConveyor({
      invoke: async (channel, value) => {
        if (channel === 'widget-interaction-mode-get') return 'only_bubble'
        if (channel === 'widget-interaction-mode-set') return setWidgetInteractionMode(value as string)
      },
      post() {},
      on() {},
      off() {},
    })
    playCore({ app, auth: { authFetch: () => flagAnswer() } })
  })
  afterEach(cleanup)

  async function open() {
    render(<WidgetSection />, { wrapper: createSurroundings({ token: null }) })
    // The stored mode and the flag arrive asynchronously. Waiting inside act lets both answers,
    // and any write they lead to, settle before the switch is read.
    await act(() => new Promise((done) => setTimeout(done, 20)))
    return screen.getByRole('switch', { name: 'Selection interaction' })
  }
  const isOn = (control: HTMLElement) => control.getAttribute('aria-checked') === 'true'

  it('stays as it is while nobody can say whether it is allowed', async () => {
    flagAnswer = async () => Promise.reject(new Error('Failed to fetch'))
    const control = await open()
    expect(isOn(control)).toBe(true)
    expect(setWidgetInteractionMode).not.toHaveBeenCalled()
  })

  it('is switched off, once, when it is not allowed', async () => {
    flagAnswer = async () => ({ status: 200, body: JSON.stringify({ data: { enabled: false } }) })
    // The write fails, so the stored mode is still on, and the switch must show that. A single
    // entry in the calls also proves that the failed write is not tried again.
    setWidgetInteractionMode.mockRejectedValueOnce(new Error('The disk is full'))
    const control = await open()
    expect(setWidgetInteractionMode.mock.calls).toEqual([['off']])
    expect(isOn(control)).toBe(true)
    expect(screen.getByText("Couldn't save that change. Please try again.")).toBeTruthy()
  })

  it('shows what the core has stored', async () => {
    flagAnswer = async () => ({ status: 200, body: JSON.stringify({ data: { enabled: true } }) })
    const control = await open()
    await act(async () => fireEvent.click(control))
    expect(isOn(control)).toBe(false)
    await act(async () => fireEvent.click(control))
    expect(setWidgetInteractionMode).toHaveBeenLastCalledWith('only_bubble_everywhere')
    // The third click would switch it off, but the write is refused, so the switch stays on.
    setWidgetInteractionMode.mockRejectedValueOnce(new Error('The disk is full'))
    await act(async () => fireEvent.click(control))
    expect(isOn(control)).toBe(true)
  })
})
