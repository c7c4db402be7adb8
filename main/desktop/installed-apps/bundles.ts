// The `installedApps` of a macOS platform, of which there is none yet: bundles in folders, each described by a
// property list.

import { randomUUID } from 'node:crypto'
import { existsSync, readdirSync } from 'node:fs'
import { readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import type { Images, InstalledApp, InstalledApps } from '../../../platform'
import type { RunTool } from '../tools'

const TIMEOUT_MS = 5000
/**
 * The most output accepted from one `plutil` run: 256 KiB.
 */
const PLIST_LIMIT = 262_144
const ICON_CONCURRENCY = 8

type PropertyList = Record<string, unknown>

interface Bundle {
  path: string
  info: PropertyList
}

interface BundleDeps {
  runTool: RunTool
  images: Images
  folders: string[]
}

/**
 * Turns a missing value or one of another type into the empty string, so that the `||` chains
 * below move on to their next choice.
 */
const text = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

/**
 * The prefix `data:image/png;base64,` alone has 22 characters, so the length test turns away a URL
 * with little or no picture behind it.
 */
const isValidIconDataUrl = (url: string | null): url is string =>
  url?.startsWith('data:image/') === true && url.length > 64

/** The folders that applications are installed in. */
export function applicationFolders(env: NodeJS.ProcessEnv): string[] {
  // An empty `HOME` counts as unset. With neither variable the personal folder is left out.
  const home = env.HOME || env.USERPROFILE
  return ['/Applications', '/System/Applications', ...(home ? [join(home, 'Applications')] : [])]
}

export function createBundles({ runTool, images, folders }: BundleDeps): InstalledApps {
  function collectAppPaths(): string[] {
    // A folder that is missing or can't be read adds nothing and doesn't stop the others. The
    // order of the folders matters, because `list` keeps the first of two bundles with the same
    // id.
    return folders.flatMap((folder) => {
      try {
        return readdirSync(folder)
          .filter((name) => name.endsWith('.app'))
          .map((name) => join(folder, name))
          .filter((app) => existsSync(join(app, 'Contents/Info.plist')))
      } catch {
        return []
      }
    })
  }

  async function readPlistJson(file: string): Promise<PropertyList | null> {
    const limits = { timeout: TIMEOUT_MS, maxBuffer: PLIST_LIMIT }
    // The `-` after `-o` sends the JSON to standard output and leaves the application's own file
    // untouched.
    const { ok, output } = await runTool('plutil', ['-convert', 'json', '-o', '-', file], limits)
    try {
      return ok ? JSON.parse(output) : null
    } catch {
      return null
    }
  }

  async function readBundles(): Promise<Bundle[]> {
    const bundles = await Promise.all(
      collectAppPaths().map(async (path) => ({
        path,
        info: await readPlistJson(join(path, 'Contents/Info.plist')),
      })),
    )
    return bundles.filter((bundle): bundle is Bundle => bundle.info !== null)
  }

  // `sips` writes to a file, so each run gets a random name and parallel runs don't collide. Its
  // result isn't looked at: if it wrote nothing, `readFile` throws and the answer is null. The
  // file is removed in either case, and `force` accepts that it may not exist.
  async function convertIcon(file: string): Promise<string | null> {
    const png = join(tmpdir(), `wembrix-icon-${randomUUID()}.png`)
    try {
      const size = ['-z', '64', '64']
      await runTool('sips', ['-s', 'format', 'png', ...size, file, '--out', png], { timeout: TIMEOUT_MS })
      const url = `data:image/png;base64,${await readFile(png, 'base64')}`
      return isValidIconDataUrl(url) ? url : null
    } catch {
      return null
    } finally {
      await rm(png, { force: true }).catch(() => {})
    }
  }

  async function resolveIcon({ path, info }: Bundle): Promise<string | null> {
    const file = text(info.CFBundleIconFile)
    // `Icon` becomes `Icon.icns`, while `Icon.png` stays as it is. `CFBundleIconName` is used when
    // there is no icon file, and an empty result is filtered out below.
    const named = file
      ? /\.[a-z0-9]+$/i.test(file)
        ? file
        : `${file}.icns`
      : text(info.CFBundleIconName) && `${text(info.CFBundleIconName)}.icns`
    // The set keeps a bundle that names `AppIcon.icns` itself from having it tried twice.
    const candidates = [...new Set([named, 'AppIcon.icns', 'app.icns'])]
      .filter(Boolean)
      .map((name) => join(path, 'Contents/Resources', name))
      .filter(existsSync)

    // Converting comes first for `.icns` files. If none works, each candidate and then the bundle
    // path is read as a picture, and the last resort is the icon the platform gives for the
    // bundle.
    for (const candidate of candidates.filter((each) => each.toLowerCase().endsWith('.icns'))) {
      const icon = await convertIcon(candidate)
      if (icon) return icon
    }
    for (const candidate of [...candidates, path]) {
      const icon = await images.fromFile(candidate, 32).catch(() => null)
      if (isValidIconDataUrl(icon)) return icon
    }
    const icon = await images.ofFile(path, 32).catch(() => null)
    return isValidIconDataUrl(icon) ? icon : null
  }

  return {
    async list(): Promise<InstalledApp[]> {
      const bundles = await readBundles()
      const apps: InstalledApp[] = []
      // In small groups: each icon is a program run of its own.
      for (let at = 0; at < bundles.length; at += ICON_CONCURRENCY) {
        // Twenty bundles run as groups of 8, 8 and 4. Awaiting each group before the next one
        // starts is what holds the limit.
        const group = bundles.slice(at, at + ICON_CONCURRENCY).map(async (bundle) => {
          const { info, path } = bundle
          const category = text(info.LSApplicationCategoryType) || text(info.CFBundleCategory)
          return {
            id: text(info.CFBundleIdentifier),
            label: text(info.CFBundleDisplayName) || text(info.CFBundleName) || basename(path, '.app'),
            icon: await resolveIcon(bundle),
            categories: category ? [category.toLowerCase().split('.').at(-1) ?? ''] : [],
          }
        })
        apps.push(...(await Promise.all(group)))
      }
      // `add` returns the set, which is truthy, so the filter marks an id and keeps its first
      // bundle in one step. Bundles without an id are dropped, since `open` finds an application
      // by it.
      const known = new Set<string>()
      return apps.filter(({ id }) => id && !known.has(id) && known.add(id))
    },
    open: async (id: string) => (await runTool('open', ['-b', id])).ok,
  }
}
