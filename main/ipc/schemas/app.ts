/*
 * Describes the app-level requests a page can make: device facts, installed apps, hotkeys,
 * permissions, updates, the widget tour and a few settings. The registry spreads this table into
 * its own, and the request layer parses the argument list before a handler runs and the result
 * after it. Bad arguments therefore reject the call before any work is done, while a bad result
 * rejects it after the handler's effects have happened. Small builders keep the entries for plain
 * reads and writes alike.
 */
import * as z from 'zod'
import { command, noArgs, nothing } from './channel'
import {
  deviceInfoSchema,
  deviceInstalledAppSchema,
  focusedAppSchema,
  permissionKindSchema,
  permissionsSnapshotSchema,
  updateSnapshotSchema,
  userHotkeysSchema,
} from './device'
import { screenContextOptionsSchema, screenContextSchema } from './screen-context'

/**
 * `selectionAction` may be missing or null, but `shortcut` and `coachSelectionConfirm` may only be
 * missing: a null there fails the argument check.
 */
const widgetTourHighlightSchema = z.object({
  active: z.boolean(),
  shortcut: z.string().optional(),
  coachSelectionConfirm: z.boolean().optional(),
  selectionAction: z.enum(['polish', 'voice']).nullish(),
})

/** The channels of a setting that is read and written whole; writing answers the stored value. */
const get = <T extends z.ZodType>(value: T) => ({ args: noArgs, return: value })
/**
 * The tuple fixes the argument count at one: for `launch-at-login-set`, `[true]` passes, while
 * `[]` and `[true, false]` are rejected.
 */
const set = <T extends z.ZodType>(value: T) => ({ args: z.tuple([value]), return: value })

/**
 * `hotkeys-set` takes a partial: `{ primaryHotKey: 'F5' }` passes, yet the answer must hold both
 * keys, so its handler has to return the full pair. Entries that answer `nothing` accept only
 * `undefined`, so a handler that returns a value there fails the call. Keep names unique across
 * the merged tables, because a later spread silently replaces an earlier entry.
 */
export const appIpcSchema = {
  version: get(z.string()),
  'device-info': get(deviceInfoSchema),
  'get-installed-apps': get(z.array(deviceInstalledAppSchema)),
  'get-installed-app-icon': { args: z.tuple([z.string()]), return: z.string().nullable() },
  'get-installed-package-ids': get(z.array(z.string())),
  'open-installed-app': { args: z.tuple([z.string()]), return: z.boolean() },
  'hotkeys-get': get(userHotkeysSchema),
  'hotkeys-set': { args: z.tuple([userHotkeysSchema.partial()]), return: userHotkeysSchema },
  'focused-app-get': get(focusedAppSchema.nullable()),
  'screen-context-get': {
    args: z.tuple([screenContextOptionsSchema.optional()]),
    return: screenContextSchema,
  },
  'permissions-get': get(permissionsSnapshotSchema),
  'permissions-get-force': get(permissionsSnapshotSchema),
  'widget-bridge-restart': command,
  'permission-request': { args: z.tuple([permissionKindSchema]), return: permissionsSnapshotSchema },
  'permission-open-settings': { args: z.tuple([permissionKindSchema]), return: z.boolean() },
  // Query keys are lists, but only by convention.
  'query-invalidate': { args: z.tuple([z.array(z.unknown())]), return: nothing },
  'history-changed': command,
  'update-state-get': get(updateSnapshotSchema),
  'update-check': command,
  'update-download': command,
  'update-install': command,
  'show-widget': command,
  'widget-tour-highlight-set': { args: z.tuple([widgetTourHighlightSchema]), return: nothing },
  'widget-feedback-banner-show': {
    args: z.tuple([z.object({ trigger: z.string().nullable() })]),
    return: z.boolean(),
  },
  'rating-prompt-check': get(z.string().nullable()),
  'rating-prompt-force-show': { args: z.tuple([z.string()]), return: nothing },
  'rating-prompt-seed': { args: z.tuple([z.string(), z.string()]), return: nothing },
  'hotkeys-pause': command,
  'hotkeys-resume': command,
  'app-packages-log': {
    args: z.tuple([z.object({ message: z.string(), details: z.string().optional() })]),
    return: nothing,
  },
  'widget-review-before-insert-get': get(z.boolean()),
  'widget-review-before-insert-set': set(z.boolean()),
  'launch-at-login-get': get(z.boolean()),
  'launch-at-login-set': set(z.boolean()),
  'clipboard-write-rich': {
    args: z.tuple([z.object({ text: z.string(), html: z.string() })]),
    return: z.boolean(),
  },
  'deep-link-consume-style-share': get(z.string().nullable()),
  'opik-track-transcript': {
    args: z.tuple([
      z.object({
        rawTranscript: z.string(),
        tone: z.string().nullable(),
        sttSource: z.unknown(),
        url: z.string(),
        requestBody: z.record(z.string(), z.unknown()),
        output: z.record(z.string(), z.unknown()),
        status: z.number(),
      }),
    ]),
    return: nothing,
  },
}
