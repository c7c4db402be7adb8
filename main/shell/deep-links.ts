import type { Platform } from '../../platform'
import type { MainWindow } from './window/main-window'

export const DEEP_LINK_SCHEME = 'ai.wembrix.voice'

const STYLE_PREFIX = `${DEEP_LINK_SCHEME}://style/`
/** Base58: without the characters that are easily confused. */
const SHARE_ID_PATTERN = /^[1-9A-HJ-NP-Za-km-z]{6,64}$/

export function parseStyleShareDeepLink(value: unknown): { shareId: string } | undefined {
  if (typeof value !== 'string') return undefined
  if (value.slice(0, STYLE_PREFIX.length).toLowerCase() !== STYLE_PREFIX) return undefined
  const [encoded = ''] = value.slice(STYLE_PREFIX.length).split(/[?#]/, 1)
  try {
    const shareId = decodeURIComponent(encoded).trim()
    return SHARE_ID_PATTERN.test(shareId) ? { shareId } : undefined
  } catch {
    return undefined
  }
}

const findDeepLinkArg = (args: readonly string[]) => args.find((arg) => parseStyleShareDeepLink(arg))

interface DeepLinkDeps {
  app: Platform['app']
  mainWindow: Pick<MainWindow, 'get' | 'showAndFocusMainWindow' | 'send'>
}

/** Links to shared styles, from wherever the system hands them over, to the page that imports them. */
export function createDeepLinks({ app, mainWindow }: DeepLinkDeps) {
  /** The id of a shared style, until a page collects it. */
  let pendingShareId: string | null = null

  function deliverStyleShare(shareId: string): void {
    mainWindow.showAndFocusMainWindow()
    const window = mainWindow.get()
    if (!window || window.page.isLoading() || !mainWindow.send('deep-link:style-share', { shareId })) {
      pendingShareId = shareId
    }
  }

  function handleDeepLink(value: unknown): void {
    const link = parseStyleShareDeepLink(value)
    if (link) deliverStyleShare(link.shareId)
  }

  return {
    /** Once there is a window; the system keeps links that come earlier. */
    initDeepLinks() {
      pendingShareId = parseStyleShareDeepLink(findDeepLinkArg(app.argv))?.shareId ?? null
      app.onOpenUrl(handleDeepLink)
      app.onSecondLaunch(({ argv }) => {
        const link = findDeepLinkArg(argv)
        if (link) handleDeepLink(link)
        // Whoever starts the application again wants to see it.
        else mainWindow.showAndFocusMainWindow()
      })
    },
    /** The share id that no page was there to hear; reading it empties the place. */
    consumePendingStyleShare(): string | null {
      const shareId = pendingShareId
      pendingShareId = null
      return shareId
    },
  }
}
