// The core's way to text in other programs, with nothing else of the core.

import { join } from 'node:path'
import { createAccessibilityText } from '../main/desktop/text/accessibility'
import type { VirtualDesktop } from './desktop'

export function createTextAccess(desktop: VirtualDesktop) {
  // The module's host process finds the desktop by them.
  Object.assign(process.env, desktop.env)
  const app = { isPackaged: false, packageResourcesPath: '', path: join(import.meta.dirname, '..') }
  return createAccessibilityText({ platform: { can: { accessibility: true }, app } })
}
