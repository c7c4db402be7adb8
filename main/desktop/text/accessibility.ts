// The core's way to the text of other programs: the accessibility module, and in a checkout without one the
// command that does the same. Failures come back as results.

import { createRequire } from 'node:module'
import { join } from 'node:path'
import type { Platform } from '../../../platform'
import type { GlobalHotkeys } from '../hotkeys/hotkeys'
import type {
  AccessibilityAddon,
  Destination,
  MarkedText,
  Place,
  ReplaceTextContext,
  TextAroundRangeRequest,
  TextAroundRangeResult,
  TextInsertionResult,
} from './addon-types'
import { type AxinsertCommand, createAxinsert } from './axinsert'

const MAX_TEXT_LENGTH = 500_000
const REPLACE_PREVIEW_CHARS = 64

const FAILED = { success: false, error: 'FAILED' } as const

interface AccessibilityTextDeps {
  platform: {
    can: Pick<Platform['can'], 'accessibility'>
    app: Pick<Platform['app'], 'isPackaged' | 'packageResourcesPath' | 'path'>
  }
  hotkeys?: Pick<GlobalHotkeys, 'getCurrentHotkeys' | 'onHotkeysChanged'>
  /** Both are the real thing unless a test says otherwise. */
  loadModule?(path: string): AccessibilityAddon
  runAxinsert?(command: AxinsertCommand): Promise<TextInsertionResult>
}

interface InsertOptions {
  /** Takes the previous insert back first. */
  undoFirst?: boolean
  /** The text takes on none of the formatting of what it replaces. */
  resetFormatting?: boolean
  /** It goes in only while the user is there. */
  destination?: Destination
}

export type AccessibilityText = ReturnType<typeof createAccessibilityText>

export function createAccessibilityText({ platform, hotkeys, ...deps }: AccessibilityTextDeps) {
  const { app, can } = platform
  const loadModule = deps.loadModule ?? createRequire(import.meta.url)
  const runAxinsert = deps.runAxinsert ?? createAxinsert(app.path)
  const mayRunAxinsert = can.accessibility && !app.isPackaged
  let addon: AccessibilityAddon | null | undefined

  function findAddon(): AccessibilityAddon | null {
    if (!can.accessibility) return null
    const folder = app.isPackaged
      ? join(app.packageResourcesPath, 'native')
      : join(app.path, 'native/macos-ax-addon/build/Release')
    try {
      return loadModule(join(folder, 'wembrix_ax'))
    } catch {
      return null
    }
  }

  /** Looked for once: a module that didn't load is not tried again. */
  function loadMacAxAddon(): AccessibilityAddon | null {
    if (addon !== undefined) return addon
    addon = findAddon()
    const { setHotkeys } = addon ?? {}
    if (hotkeys && setHotkeys) {
      setHotkeys(hotkeys.getCurrentHotkeys())
      hotkeys.onHotkeysChanged(setHotkeys)
    }
    return addon
  }

  async function callOrRun(
    call: (addon: AccessibilityAddon) => TextInsertionResult | Promise<TextInsertionResult>,
    command: AxinsertCommand,
  ): Promise<TextInsertionResult> {
    const module = loadMacAxAddon()
    let answer: TextInsertionResult | Promise<TextInsertionResult> | undefined
    try {
      if (module) answer = call(module)
    } catch {
      // It did nothing: the command may still manage.
    }
    if (answer) return answer
    return mayRunAxinsert ? runAxinsert(command) : FAILED
  }

  return {
    loadMacAxAddon,

    async insertText(text: string, options: InsertOptions = {}): Promise<TextInsertionResult> {
      const insertable = toInsertable(text)
      if (!insertable) return FAILED
      const undoFirst = options.undoFirst === true
      const { resetFormatting = false, destination } = options
      return callOrRun((addon) => addon.insertText(insertable, undoFirst, resetFormatting, destination), {
        operation: 'insert',
        text: insertable,
        undoFirst,
      })
    },

    removeSelection: (destination?: Destination): Promise<TextInsertionResult> =>
      callOrRun((addon) => addon.insertText('', false, false, destination), {
        operation: 'insert',
        text: '',
        undoFirst: false,
      }),

    async replaceTextInRange(text: string, context: ReplaceTextContext): Promise<TextInsertionResult> {
      const insertable = toInsertable(text)
      if (!insertable) return FAILED
      const { range, appBundleId, expectedPrefix, expectedSuffix } = context
      const request = { text: insertable, range, appBundleId, expectedPrefix, expectedSuffix }
      return callOrRun((addon) => addon.replaceTextInRange(request), { operation: 'replace', ...request })
    },

    async readTextAroundRange(request: TextAroundRangeRequest): Promise<TextAroundRangeResult> {
      try {
        return (await loadMacAxAddon()?.readTextAroundRange?.(request)) ?? FAILED
      } catch {
        return FAILED
      }
    },

    copySelectedText: (mayCopy = false): Promise<TextInsertionResult> =>
      callOrRun((addon) => addon.copySelectedText(mayCopy), { operation: 'read-selection' }),

    /** Null where the desktop doesn't keep what was last selected. */
    readMarkedText: async (): Promise<MarkedText | null> =>
      (await loadMacAxAddon()?.readMarkedText?.()) ?? null,

    /** Where a text would go now; null when that can't be told. */
    notePlace: async (): Promise<Place | null> => (await loadMacAxAddon()?.notePlace?.()) ?? null,

    /**
     * Whether a text would go somewhere else by now, or take the place of another one than was selected there. A text
     * takes its time, and belongs where the cursor stood when it was spoken.
     */
    hasMovedOn: async (place: Place | null, selected?: string): Promise<boolean> =>
      (place && (await loadMacAxAddon()?.hasMovedOn?.(place, selected))) ?? false,

    /** Whether the keys were sent. */
    postCopyShortcut(): boolean {
      try {
        const module = loadMacAxAddon()
        if (!module?.postCopyShortcut) return false
        module.postCopyShortcut()
        return true
      } catch {
        return false
      }
    },
  }
}

/** What a later replace needs to find an inserted text again; null when the field didn't say where it went. */
export function buildReplaceTextContext(
  result: TextInsertionResult,
  insertedText: string,
): ReplaceTextContext | null {
  const { success, range, appBundleId } = result
  if (success !== true || !range || !appBundleId) return null
  return {
    appBundleId,
    range,
    expectedPrefix: withoutHalves(insertedText.slice(0, REPLACE_PREVIEW_CHARS)),
    expectedSuffix: withoutHalves(insertedText.slice(-REPLACE_PREVIEW_CHARS)),
  }
}

function toInsertable(text: unknown): string {
  return typeof text === 'string' ? withoutHalves(text.trim().slice(0, MAX_TEXT_LENGTH)) : ''
}

/** A cut can go through the middle of a character. */
export function withoutHalves(text: string): string {
  return text.replace(/^[\udc00-\udfff]|[\ud800-\udbff]$/g, '')
}
