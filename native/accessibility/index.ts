// The accessibility module, loaded into the core. It does nothing itself: a thread of its own talks to the host
// process, so that the core can wait for an answer without depending on anybody to give it.

import { join } from 'node:path'
import { workerData } from 'node:worker_threads'
import type { AccessibilityAddon } from '../../main/desktop/text/addon-types'
import { createAddon } from './addon'
import { type LinkData, runLink } from './link'

// This file is also what the thread runs.
const link = (workerData as { accessibilityLink?: LinkData } | null)?.accessibilityLink
if (link) runLink(link)

const addon: Partial<AccessibilityAddon> = link
  ? {}
  : createAddon({ file: __filename, host: join(__dirname, 'host.js') })

export const {
  insertText,
  replaceTextInRange,
  copySelectedText,
  readMarkedText,
  readTextAroundRange,
  postCopyShortcut,
  getScreenContext,
  getScreenContextAsync,
} = addon
