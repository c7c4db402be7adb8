import type { AccessibilityAddon } from '../../main/desktop/text/addon-types'
import type { ScreenContext } from '../../main/ipc/schemas'
import type { UserHotkeys } from '../../shared/hotkeys/vocabulary'
import { createLink } from './link'

const KEYS_NOW_MS = 500
const CONTEXT_NOW_MS = 250
const CONTEXT_MS = 5000

const FAILED = { success: false, error: 'FAILED' } as const
const NO_CONTEXT: ScreenContext = {
  success: false,
  source: 'macos-accessibility',
  error: { code: 'FAILED', message: 'The window could not be read.' },
}

export function createAddon(host: string): AccessibilityAddon {
  let hotkeys: UserHotkeys | null = null
  const { ask, askNow } = createLink(
    ['gjs', '-m', host],
    () => hotkeys && { operation: 'setHotkeys', argument: hotkeys },
  )

  return {
    insertText: async (text, undoFirst, resetFormatting, destination) =>
      (await ask('insert', { text, undoFirst, resetFormatting, destination })) ?? FAILED,
    replaceTextInRange: async (request) => (await ask('replace', request)) ?? FAILED,
    copySelectedText: async (mayCopy = false) => (await ask('copySelection', mayCopy)) ?? FAILED,
    readMarkedText: async () => (await ask('markedText', undefined)) ?? { text: '', mark: 0 },
    setHotkeys(current) {
      hotkeys = current
      void ask('setHotkeys', current)
    },
    notePlace: async () => (await ask('notePlace', undefined)) ?? null,
    // Words must not go to a place that nobody has looked at.
    hasMovedOn: async (place, selected) => (await ask('hasMovedOn', { place, selected })) ?? true,
    readTextAroundRange: async (request) => (await ask('read', request)) ?? FAILED,
    postCopyShortcut() {
      if (!askNow('postCopy', undefined, KEYS_NOW_MS)) throw new Error('The copy shortcut was not sent')
    },
    getScreenContext: (options) => askNow('screenContext', options, CONTEXT_NOW_MS) ?? NO_CONTEXT,
    getScreenContextAsync: async (options) => (await ask('screenContext', options, CONTEXT_MS)) ?? NO_CONTEXT,
  }
}
