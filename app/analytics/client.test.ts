// @vitest-environment happy-dom

import type { CaptureResult, PostHogConfig } from 'posthog-js'
import { expect, it, vi } from 'vitest'
import { captureAnalyticsEvent, setAgreement } from './client'

vi.mock('../../shared/build-settings', () => ({
  settings: { analyticsKey: 'key', analyticsHost: 'https://events.example' },
}))
const sent: string[] = []
const init = vi.fn((_key: string, _config: PostHogConfig) => {})
vi.mock('posthog-js/dist/module.no-external.js', () => ({
  default: { init, register: () => {}, capture: (event: string) => void sent.push(event) },
}))

it('sends nothing before somebody has agreed, and of clicks only what the application has written', async () => {
  captureAnalyticsEvent('app_opened')
  await import('posthog-js/dist/module.no-external.js')
  expect(init).not.toHaveBeenCalled()
  setAgreement(true)
  await vi.waitFor(() => expect(sent).toEqual(['app_opened']))

  const beforeSend = init.mock.calls[0]![1].before_send as (event: CaptureResult) => CaptureResult | null
  const textOf = (selector: string) => {
    document.querySelector<HTMLElement>(selector)!.click()
    const event = { event: '$autocapture', properties: { $event_type: 'click' } }
    return beforeSend(event as unknown as CaptureResult)?.properties.$el_text
  }
  document.body.innerHTML =
    '<button data-own-text><span>Save</span></button><button class="word">wembrik</button><a>ada@example.com</a>'
  expect(['span', '.word', 'a'].map(textOf)).toEqual(['Save', undefined, undefined])

  setAgreement(false)
  expect(beforeSend({ event: '$autocapture', properties: {} } as unknown as CaptureResult)).toBeNull()
})
