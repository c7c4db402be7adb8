/*
 * Checks that a browser answer loses login details, query and fragment before a caller of
 * `getFocusedApp` sees it, while a tab title without an address stays whole.
 */
import { expect, it } from 'vitest'
import { createFrontmost } from './frontmost'
import type { MessageToWidget } from './messages'

it.each([
  ['https://ada:pw@mail.example:8443/reset/@ada?token=abc#key', 'https://mail.example:8443/reset/@ada'],
  ['https://docs.example/#access_token=abc', 'https://docs.example/'],
  ['about:reader?url=https://mail.example/?token=abc', 'about:reader'],
  [null, null],
])('tells nobody more of %s than %s', async (url, told) => {
  const sent: MessageToWidget[] = []
  const frontmost = createFrontmost({
    isRunning: () => true,
    platform: 'linux',
    send: (message) => sent.push(message),
  })
  const app = frontmost.getFocusedApp()
  // The request is sent synchronously inside the call, so its id is readable here; an answer under
  // another id would be ignored.
  const { requestId } = sent[0]!.payload as { requestId: string }
  frontmost.receive({
    requestId,
    success: true,
    name: 'Web',
    url,
    isBrowser: true,
    windowTitle: 'mail.example/reset?token=abc - Web',
    tabTitle: 'Why? #1',
  })
  expect(await app).toMatchObject({
    url: told,
    windowTitle: 'mail.example/reset - Web',
    tabTitle: 'Why? #1',
  })
})
