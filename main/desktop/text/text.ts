// Text in other programs: put there, replaced, copied and read.

import type { AppWindow, Platform } from '../../../platform'
import type { GlobalHotkeys } from '../hotkeys/hotkeys'
import { runTool } from '../tools'
import { createAccessibilityText } from './accessibility'
import { createPaste, type PasteCorrections } from './paste'
import { createReplaceablePaste } from './replaceable-paste'
import { createScreenContext } from './screen-context'
import { createSelection } from './selection'

interface TextInProgramsDeps {
  platform: Pick<Platform, 'name' | 'can' | 'app' | 'clipboard' | 'permissions' | 'power'>
  hotkeys?: GlobalHotkeys
  getFrontmostContext(timeoutMs: number): Promise<{ name?: string } | null>
  /** Reads the permissions anew and tells the windows. */
  refreshPermissions(): void
  isOnboardingTrainingMode(): boolean
  getMainWindow(): AppWindow | null
  corrections: PasteCorrections
  /** A text could not be inserted, for a reason that nobody foresaw. */
  onFailure(error: unknown): void
}

export type TextInPrograms = ReturnType<typeof createTextInPrograms>

export function createTextInPrograms(deps: TextInProgramsDeps) {
  const { platform } = deps
  const accessibility = createAccessibilityText(deps)
  const selection = createSelection({ ...deps, accessibility, runTool })
  const paste = createPaste({
    ...deps,
    accessibility,
    runTool,
    lastPaste: createReplaceablePaste(),
    waitForCopySelectionIdle: selection.waitForCopySelectionIdle,
  })
  const screen = createScreenContext({ can: platform.can, accessibility })

  return {
    /** Gets ready what takes a moment, so that the first take needn't wait for it. */
    prepare: () => void accessibility.loadMacAxAddon(),
    insertText: accessibility.insertText,
    copySelectedText: accessibility.copySelectedText,
    readTextAroundRange: accessibility.readTextAroundRange,
    systemCopySelection: selection.systemCopySelection,
    systemPasteText: paste.systemPasteText,
    systemPasteReplaceText: paste.systemPasteReplaceText,
    systemRemoveSelection: paste.systemRemoveSelection,
    getScreenContext: screen.getScreenContext,
    captureScreenContext: screen.captureScreenContext,
    notePlace: accessibility.notePlace,
    hasMovedOn: accessibility.hasMovedOn,
  }
}
