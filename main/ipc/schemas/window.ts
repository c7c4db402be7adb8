import * as z from 'zod'
import { command, noArgs, nothing } from './channel'

/** What keeps a hidden main window from being taken down. */
const MAIN_WINDOW_CLOSE_HOLDS = ['tour', 'pending-write', 'dialog', 'editing'] as const
const mainWindowCloseHoldSchema = z.enum(MAIN_WINDOW_CLOSE_HOLDS)
export type MainWindowCloseHold = z.output<typeof mainWindowCloseHoldSchema>

const windowInitSchema = z.object({
  width: z.number(),
  height: z.number(),
  minimizable: z.boolean(),
  maximizable: z.boolean(),
  /** As the runtime names it: "darwin", "win32", "linux". */
  platform: z.string(),
})
export type WindowInit = z.output<typeof windowInitSchema>

export const windowIpcSchema = {
  'window-init': { args: noArgs, return: windowInitSchema },
  'window-is-minimizable': { args: noArgs, return: z.boolean() },
  'window-is-maximizable': { args: noArgs, return: z.boolean() },
  'window-minimize': command,
  'window-maximize': command,
  'window-close': command,
  'window-show-and-focus': command,
  'window-set-onboarding-training-mode': { args: z.tuple([z.boolean()]), return: nothing },
  'window-set-text-input-focused': { args: z.tuple([z.boolean()]), return: nothing },
  'window-maximize-toggle': command,
  'window-set-close-holds': {
    args: z.tuple([z.array(mainWindowCloseHoldSchema).max(MAIN_WINDOW_CLOSE_HOLDS.length)]),
    return: nothing,
  },
  'web-undo': command,
  'web-redo': command,
  'web-cut': command,
  'web-copy': command,
  'web-paste': command,
  'web-delete': command,
  'web-select-all': command,
  'web-reload': command,
  'web-force-reload': command,
  'web-toggle-devtools': command,
  'web-actual-size': command,
  'web-zoom-in': command,
  'web-zoom-out': command,
  'web-toggle-fullscreen': command,
  'web-open-url': { args: z.tuple([z.string()]), return: nothing },
  'widget-toggle-recording': command,
  'widget-set-tone': { args: z.tuple([z.string()]), return: nothing },
}
