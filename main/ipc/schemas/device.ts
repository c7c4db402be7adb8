import * as z from 'zod'

const desktopPlatformSchema = z.enum(['macos', 'windows', 'linux'])
export type DesktopPlatform = z.output<typeof desktopPlatformSchema>

export const deviceInstalledAppSchema = z.object({
  packageId: z.string(),
  appLabel: z.string(),
  platform: desktopPlatformSchema,
  iconDataUrl: z.string().nullish(),
})
export type DeviceInstalledApp = z.output<typeof deviceInstalledAppSchema>

export const userHotkeysSchema = z.object({
  primaryHotKey: z.string(),
  pushToTalkHotKey: z.string(),
})
export type UserHotkeys = z.output<typeof userHotkeysSchema>

export const focusedAppSchema = z.object({
  name: z.string(),
  packageId: z.string().nullable(),
  windowTitle: z.string().nullable(),
  /** The page's address when the app is a browser. */
  url: z.string().nullable(),
  platform: desktopPlatformSchema,
  // Filled only when the widget program told the focused app.
  isBrowser: z.boolean().optional(),
  browserName: z.string().nullish(),
  tabTitle: z.string().nullish(),
  hostname: z.string().nullish(),
  timestamp: z.string().nullish(),
})
export type FocusedApp = z.output<typeof focusedAppSchema>

const permissionStatusSchema = z.enum([
  'granted',
  'denied',
  'not-determined',
  'restricted',
  'unsupported',
  'unknown',
])
export type PermissionStatus = z.output<typeof permissionStatusSchema>

const permissionItemSchema = z.object({
  status: permissionStatusSchema,
  /** The app can still ask the system for it. */
  canRequest: z.boolean(),
})
export type PermissionItem = z.output<typeof permissionItemSchema>

const talkKeyReachSchema = z.enum([
  'everywhere',
  'allowable',
  'next-sign-in',
  'extensions-off',
  'kde-setting',
  'some-programs',
])
export type TalkKeyReach = z.output<typeof talkKeyReachSchema>

export const permissionsSnapshotSchema = z.object({
  platform: desktopPlatformSchema,
  microphone: permissionItemSchema,
  accessibility: permissionItemSchema,
  speech: permissionItemSchema,
  /** Where the talk key is heard, and what is left to do until that is everywhere. */
  talkKey: talkKeyReachSchema,
})
export type PermissionsSnapshot = z.output<typeof permissionsSnapshotSchema>

export const permissionKindSchema = z.enum(['microphone', 'accessibility', 'speech'])
export type PermissionKind = z.output<typeof permissionKindSchema>

const updateStateSchema = z.enum([
  'idle',
  'checking',
  'available',
  'not-available',
  'downloading',
  'downloaded',
  'error',
])
export type UpdateState = z.output<typeof updateStateSchema>

export const updateSnapshotSchema = z.object({
  status: updateStateSchema,
  /** The release that is on offer or downloaded. */
  version: z.string().nullable(),
  percent: z.number().nullable(),
  message: z.string().nullable(),
  /** The message tells people what this computer needs first. */
  isRefused: z.boolean().optional(),
  /** When the last check began (ISO 8601). */
  lastCheckedAt: z.string().nullable(),
})
export type UpdateSnapshot = z.output<typeof updateSnapshotSchema>

export const deviceInfoSchema = z.object({
  platform: z.string(),
  arch: z.string(),
  osName: z.string(),
  /** The kernel's release. */
  osVersion: z.string(),
  cpuModel: z.string().nullable(),
  memoryGb: z.number().nullable(),
})
export type DeviceInfo = z.output<typeof deviceInfoSchema>
