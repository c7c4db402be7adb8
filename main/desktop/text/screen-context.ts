import type { Platform } from '../../../platform'
import { withoutKeys } from '../../../shared/address'
import { errorText } from '../../../shared/error-text'
import type { ScreenContext, ScreenContextOptions } from '../../ipc/schemas'
import type { AccessibilityText } from './accessibility'
import { formatScreenContextForPrompt } from './screen-context-prompt'

/** What a take may cost the program in front. */
const SCREEN_CONTEXT_READ_OPTIONS = {
  ancestorClimb: 8,
  maxDepth: 25,
  maxNodes: 1500,
  maxTextLength: 5000,
  maxTotalChars: 20_000,
  contentScanDepth: 8,
  contentScanNodes: 600,
  maxContentItems: 40,
  budgetMs: 1000,
} satisfies ScreenContextOptions

interface ScreenContextDeps {
  can: Pick<Platform['can'], 'accessibility'>
  accessibility: Pick<AccessibilityText, 'loadMacAxAddon'>
}

export function createScreenContext({ can, accessibility }: ScreenContextDeps) {
  async function getScreenContext(options?: ScreenContextOptions): Promise<ScreenContext> {
    if (!can.accessibility)
      return unavailable('UNSUPPORTED_PLATFORM', 'Screen context is only available on macOS.')
    const addon = accessibility.loadMacAxAddon()
    if (!addon?.getScreenContext)
      return unavailable('ADDON_UNAVAILABLE', 'The native accessibility addon is not loaded.')
    try {
      return await (addon.getScreenContextAsync ?? addon.getScreenContext)(options)
    } catch (error) {
      return unavailable('FAILED', errorText(error))
    }
  }

  return {
    getScreenContext,
    /** What stands around the caret, as prompt text; empty when it can't be read. */
    captureScreenContext: async (): Promise<string> => {
      try {
        return withoutKeys(formatScreenContextForPrompt(await getScreenContext(SCREEN_CONTEXT_READ_OPTIONS)))
      } catch {
        return ''
      }
    },
  }
}

function unavailable(code: string, message: string): ScreenContext {
  return { success: false, source: 'macos-accessibility', error: { code, message } }
}
