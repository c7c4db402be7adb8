// The accessibility module, loaded into the core. It does nothing itself: a host process of its own talks to other
// programs.

import { join } from 'node:path'
import { createAddon } from './addon'

export const {
  insertText,
  replaceTextInRange,
  copySelectedText,
  readMarkedText,
  readTextAroundRange,
  postCopyShortcut,
  getScreenContext,
  getScreenContextAsync,
  setHotkeys,
  notePlace,
  hasMovedOn,
} = createAddon(join(__dirname, 'host.js'))
