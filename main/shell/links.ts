import type { Platform } from '../../platform'

const SCHEMES = ['http:', 'https:', 'mailto:']

/** A browser needs its time to appear, and people press again. */
const SAME_PRESS_MS = 1000

/**
 * Opens an address in the user's browser or mail program, once for all who ask for it within a second. Any other scheme
 * is refused: it could start whatever program is registered for it.
 */
export function createLinkOpener({ app }: Pick<Platform, 'app'>) {
  let last = { url: '', at: 0, opening: Promise.resolve() }
  return async function openLink(url: string): Promise<void> {
    if (!URL.canParse(url) || !SCHEMES.includes(new URL(url).protocol)) {
      throw new Error('Only web and mail addresses can be opened.')
    }
    const at = performance.now()
    if (url !== last.url || at - last.at > SAME_PRESS_MS) last = { url, at, opening: app.openExternal(url) }
    await last.opening
  }
}
export type OpenLink = ReturnType<typeof createLinkOpener>
