// How often a style was used is kept for each user and app. Core and window build the same keys for these rows.

const UNKNOWN_PACKAGE_ID = '__unknown__'
/** Stands before the name of an app that has no package id. Such rows never leave this device. */
export const APP_NAME_FALLBACK_PREFIX = '__app__'

export const normalizeToneUsagePackageId = (packageId: string | null | undefined) =>
  packageId?.trim() || UNKNOWN_PACKAGE_ID

export const isLocalOnlyToneUsagePackageId = (packageId: string) =>
  packageId.startsWith(APP_NAME_FALLBACK_PREFIX)

export const buildToneUsageKey = (userUid: string, packageId: string, toneUid: string) =>
  [userUid, packageId, toneUid].map(encodeURIComponent).join('_')

export const buildWidgetSelectionKey = (userUid: string, packageId: string) =>
  [userUid, packageId].map(encodeURIComponent).join('_')

function slugifyAppNameForToneUsage(name: string): string {
  const slug = name
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
  return (slug || 'unnamed').slice(0, 80)
}

export function buildToneUsagePackageIdFromFocusedApp(
  app: { packageId?: string | null; name?: string | null; platform?: string | null } | null,
): string {
  const packageId = app?.packageId?.trim()
  if (packageId) return packageId
  if (!app?.name?.trim()) return UNKNOWN_PACKAGE_ID
  const platform = app.platform?.trim().toLowerCase() || 'unknown'
  return `${APP_NAME_FALLBACK_PREFIX}${platform}_${slugifyAppNameForToneUsage(app.name)}`
}
