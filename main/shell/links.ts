import type { Platform } from '../../platform'

const SCHEMES = ['http:', 'https:', 'mailto:']

/**
 * Opens an address in the user's browser or mail program. Any other scheme is refused: it could start whatever
 * program is registered for it.
 */
export function createLinkOpener({ app }: Pick<Platform, 'app'>) {
  return async function openLink(url: string): Promise<void> {
    if (!URL.canParse(url) || !SCHEMES.includes(new URL(url).protocol)) {
      throw new Error('Only web and mail addresses can be opened.')
    }
    await app.openExternal(url)
  }
}
export type OpenLink = ReturnType<typeof createLinkOpener>
