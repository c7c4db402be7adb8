/*
 * Checks which links count as a shared style and what becomes of a valid one: it goes to a ready
 * page, or is kept until a page collects it. Links arrive through the memory platform, as start
 * arguments, an opened link or a second launch.
 */
import { expect, test, vi } from 'vitest'
import { createMemoryPlatform } from '../../platform/memory'
import { createDeepLinks, parseStyleShareDeepLink } from './deep-links'

const link = (path: string) => `ai.wembrix.voice://style/${path}`

// An id has 6 to 64 characters, so 64 pass while 65 and the five of "AbC12" fail. "AbC120" fails
// because 0 is not in the alphabet, a trailing slash stays part of the id, and a lone % cannot be
// decoded. Scheme and host ignore case; the id keeps its own.
test.each([
  [link('AbC123?from=mail#top'), 'AbC123'],
  ['AI.Wembrix.Voice://STYLE/AbC123', 'AbC123'],
  [link('%20AbC123'), 'AbC123'],
  [link('a'.repeat(64)), 'a'.repeat(64)],
  [link('a'.repeat(65)), undefined],
  [link('AbC12'), undefined],
  [link('AbC120'), undefined],
  [link('AbC123/'), undefined],
  [link('AbC123%'), undefined],
  ['ai.wembrix.voice://auth/callback', undefined],
  [7, undefined],
])('%s shares the style %s', (value, shareId) => {
  expect(parseStyleShareDeepLink(value)?.shareId).toBe(shareId)
})

function setUp({ argv = [] as string[], loading = false } = {}) {
  const platform = createMemoryPlatform({ argv })
  const mainWindow = {
    get: () => ({ page: { isLoading: () => loading } }) as never,
    showAndFocusMainWindow: vi.fn(),
    send: vi.fn(() => true),
  }
  const links = createDeepLinks({ app: platform.app, mainWindow })
  links.initDeepLinks()
  return { ...links, ...platform.user, mainWindow }
}

test('a link brings the window forward and reaches its page', () => {
  const { startsSecondCopy, consumePendingStyleShare, mainWindow } = setUp()
  startsSecondCopy(['--flag', link('AbC123')])
  expect(mainWindow.showAndFocusMainWindow).toHaveBeenCalledOnce()
  expect(mainWindow.send).toHaveBeenCalledExactlyOnceWith('deep-link:style-share', { shareId: 'AbC123' })
  expect(consumePendingStyleShare()).toBeNull()
})

// The cases are functions so that each set-up runs inside its own test.
test.each([
  ['the start itself', () => setUp({ argv: [link('AbC123')] })],
  [
    'a page that is still loading',
    () => {
      const core = setUp({ loading: true })
      core.opensLink(link('AbC123'))
      return core
    },
  ],
])('a link from %s waits for the page, once', (_, arrange) => {
  const { consumePendingStyleShare, mainWindow } = arrange()
  expect(mainWindow.send).not.toHaveBeenCalled()
  expect(consumePendingStyleShare()).toBe('AbC123')
  expect(consumePendingStyleShare()).toBeNull()
})

test('starting the application again shows its window', () => {
  const { startsSecondCopy, mainWindow } = setUp()
  startsSecondCopy([])
  expect(mainWindow.showAndFocusMainWindow).toHaveBeenCalledOnce()
})
