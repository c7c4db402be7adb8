import type { AccessibilityAddon } from '../../main/desktop/text/addon-types'
import type { ScreenContext } from '../../main/ipc/schemas'
import { createLink } from './link'

/** The core's event loop stands still for a synchronous read: it gives up before anybody notices. */
const READ_NOW_MS = 60
/** How long a program that kept it waiting is left alone. */
const READ_AGAIN_AFTER_MS = 5000
const KEYS_NOW_MS = 500
const CONTEXT_NOW_MS = 250
const CONTEXT_MS = 5000

const NO_CONTEXT: ScreenContext = {
  success: false,
  source: 'macos-accessibility',
  error: { code: 'FAILED', message: 'The window could not be read.' },
}

export function createAddon(host: string): AccessibilityAddon {
  const { ask, askNow } = createLink(['gjs', '-m', host])
  let readAgainAt = 0

  return {
    insertText: async (text, undoFirst, resetFormatting) =>
      (await ask('insert', { text, undoFirst, resetFormatting })) ?? {
        success: false,
        error: 'FAILED',
      },
    replaceTextInRange: async (request) =>
      (await ask('replace', request)) ?? { success: false, error: 'FAILED' },
    copySelectedText: async () =>
      (await ask('copySelection', undefined)) ?? { success: false, error: 'FAILED' },
    readMarkedText: async () => (await ask('markedText', undefined)) ?? { text: '', mark: 0 },
    readTextAroundRange(request) {
      const started = performance.now()
      const answer = started < readAgainAt ? undefined : askNow('read', request, READ_NOW_MS)
      if (performance.now() - started >= READ_NOW_MS) readAgainAt = started + READ_AGAIN_AFTER_MS
      return answer ?? { success: false, error: 'FAILED' }
    },
    postCopyShortcut() {
      if (!askNow('postCopy', undefined, KEYS_NOW_MS)) throw new Error('The copy shortcut was not sent')
    },
    getScreenContext: (options) => askNow('screenContext', options, CONTEXT_NOW_MS) ?? NO_CONTEXT,
    getScreenContextAsync: async (options) => (await ask('screenContext', options, CONTEXT_MS)) ?? NO_CONTEXT,
  }
}
