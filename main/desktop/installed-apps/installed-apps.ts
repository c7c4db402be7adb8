// The applications that the user can give a style to, and the plain set of all that are installed.

import type { InstalledApps as AppSource, InstalledApp } from '../../../platform'
import type { DesktopPlatform, DeviceInstalledApp } from '../../ipc/schemas'

const CACHE_TTL = 300_000

/** Nobody dictates into these. */
const EXCLUDED_CATEGORY_TOKENS = [
  'utilities',
  'books',
  'games',
  'reference',
  'entertainment',
  'music',
  'board-games',
]
/**
 * The same in the words of freedesktop entries. "Utility" itself is not among them: there it is also the shelf for
 * text editors and notes.
 */
const EXCLUDED_ENTRY_CATEGORIES = [
  'archiving',
  'calculator',
  'clock',
  'dictionary',
  'game',
  'literature',
  'music',
  'player',
  'settings',
]

const WEMBRIX_PACKAGE_IDS = [
  'ai.wembrix.voice.preview',
  'ai.wembrix.voice',
  'ai.wembrix.notes',
  'ai.wembrix.notes.preview',
]

const DEFAULT_EXCLUDED_APP_LABELS = [
  'Calendar',
  'Tips',
  'Calculator',
  'Clock',
  'Contacts',
  'FindMy',
  'Home',
  'iPhone Mirroring',
  'iTunes',
  'iTunes Store',
  'Facetime',
  'Phone',
  'Jumpcloud',
  'JumpCloud Remote Assist',
  'Preview',
  'Podcasts',
  'QuickTime Player',
  'TV',
  'Freeform',
  'Weather',
]
const EXCLUDED_CATEGORIES = new Set([...EXCLUDED_CATEGORY_TOKENS, ...EXCLUDED_ENTRY_CATEGORIES])
const EXCLUDED_LABELS = new Set(DEFAULT_EXCLUDED_APP_LABELS.map((label) => label.toLowerCase()))

const isOwn = ({ id }: InstalledApp) => WEMBRIX_PACKAGE_IDS.includes(id)

function curate(apps: InstalledApp[]): InstalledApp[] {
  return apps
    .filter(
      (app) =>
        isOwn(app) ||
        (!app.categories.some((category) => EXCLUDED_CATEGORIES.has(category)) &&
          !EXCLUDED_LABELS.has(app.label.trim().toLowerCase())),
    )
    .sort((a, b) => a.label.localeCompare(b.label, undefined, { sensitivity: 'base' }))
}

interface InstalledAppsDeps {
  /** Null on a desktop that can't tell. */
  source: AppSource | null
  platform: DesktopPlatform
  now?(): number
}

export function createInstalledApps({ source, platform, now = Date.now }: InstalledAppsDeps) {
  let cache: { apps: Promise<InstalledApp[]>; builtAt: number } | null = null

  /** Reading them all takes a moment, so callers share one list for five minutes. */
  function all(): Promise<InstalledApp[]> {
    if (!source) return Promise.resolve([])
    if (!cache || now() - cache.builtAt >= CACHE_TTL) {
      const apps = source.list().catch((): InstalledApp[] => {
        cache = null
        return []
      })
      cache = { apps, builtAt: now() }
    }
    return cache.apps
  }

  async function getInstalledApps(): Promise<DeviceInstalledApp[]> {
    return curate(await all()).map(({ id, label, icon }) => ({
      packageId: id,
      appLabel: label,
      platform,
      iconDataUrl: icon,
    }))
  }

  const getInstalledPackageIds = async () => (await all()).map(({ id }) => id)

  return {
    getInstalledApps,
    getInstalledPackageIds,
    async getInstalledAppIcon(packageId: string): Promise<string | null> {
      const apps = await getInstalledApps()
      return apps.find((app) => app.packageId === packageId)?.iconDataUrl ?? null
    },
    async openInstalledApp(packageId: string): Promise<boolean> {
      const id = packageId.trim()
      if (!source || !id || !(await getInstalledPackageIds()).includes(id)) return false
      return source.open(id).catch(() => false)
    },
  }
}
