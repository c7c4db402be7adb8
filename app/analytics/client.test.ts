// @vitest-environment happy-dom

import type { CaptureResult, PostHogConfig } from 'posthog-js'
import { expect, it, vi } from 'vitest'
import { captureAnalyticsEvent, setAgreement } from './client'

// Both values must be non-blank, or the client would drop every event instead of holding it.
vi.mock('../../shared/build-settings', () => ({
  settings: { analyticsKey: 'key', analyticsHost: 'https://events.example' },
}))
/**
 * Holds what the hook returned for each captured event; null would mark one that it suppressed.
 */
const sent: (CaptureResult | null)[] = []
const init = vi.fn((_key: string, _config: PostHogConfig) => {})
/**
 * Takes the hook from the configuration of the first `init` call, so it works only after the
 * client has started.
 */
const beforeSend = (event: Partial<CaptureResult>) =>
  (init.mock.calls[0]![1].before_send as (event: object) => CaptureResult | null)(event)
vi.mock('posthog-js/dist/module.no-external.js', () => ({
  default: {
    init,
    register: () => {},
    // The hook runs synchronously inside `capture`, while the client still holds the time of the
    // event that it is replaying.
    capture: (event: string) => void sent.push(beforeSend({ event, timestamp: new Date() })),
  },
}))

it('sends nothing before somebody has agreed, and of clicks only what the application has written', async () => {
  const opened = new Date()
  // Only `Date` is faked; `vi.waitFor` below needs timers that run.
  vi.useFakeTimers({ now: opened, toFake: ['Date'] })
  captureAnalyticsEvent('app_opened')
  // A minute passes before the agreement, so a timestamp taken at sending would differ from
  // `opened`.
  vi.setSystemTime(opened.getTime() + 60_000)
  // Awaiting the same module gives a premature start the time to reach `init`.
  await import('posthog-js/dist/module.no-external.js')
  expect(init).not.toHaveBeenCalled()
  setAgreement(true)
  await vi.waitFor(() => expect(sent).toEqual([{ event: 'app_opened', timestamp: opened }]))
  vi.useRealTimers()

  const textOf = (selector: string) => {
    document.querySelector<HTMLElement>(selector)!.click()
    return beforeSend({ event: '$autocapture', properties: { $event_type: 'click' } })?.properties.$el_text
  }
  // The span climbs to its marked button and yields "Save"; the second button lacks the mark, and
  // the link has no button around it.
  document.body.innerHTML =
    '<button data-own-text><span>Save</span></button><button class="word">wembrik</button><a>ada@example.com</a>'
  expect(['span', '.word', 'a'].map(textOf)).toEqual(['Save', undefined, undefined])

  // Withdrawing the agreement silences a library that is already running.
  setAgreement(false)
  expect(beforeSend({ event: '$autocapture', properties: {} })).toBeNull()
})
