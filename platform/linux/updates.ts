import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { accessSync, constants, createWriteStream, existsSync, renameSync, rmSync } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { createUpdateListeners } from '../listeners'
import type { Updates } from '../updates'
import { isNewer, type Release, readRelease } from './release'

const run = promisify(execFile)
const FEED_TIMEOUT_MS = 30_000

interface UpdatesOptions {
  /** Empty: nothing is ever announced. */
  feedUrl: string
  publicKey: string
  version: string
  /** The folder that a release replaces; null where the application runs from a checkout. */
  installed: string | null
  downloadFolder: () => string
  fetch: typeof fetch
  quit(): void
}

export function createUpdates(options: UpdatesOptions) {
  const { feedUrl, publicKey, version, installed, downloadFolder, fetch, quit } = options
  const listeners = createUpdateListeners()
  let autoDownload = false
  let installOnQuit = false
  let restart = false
  let found: Release | null = null
  let downloading: Promise<void> | null = null
  let ready: Release | null = null

  const staging = installed && join(dirname(installed), '.next-release')

  /** Says what went wrong before the caller hears of it. */
  async function reported<T>(work: Promise<T>): Promise<T> {
    try {
      return await work
    } catch (error) {
      listeners.error.emit(error as Error)
      throw error
    }
  }

  async function askFeed(): Promise<Release | null> {
    if (!feedUrl) return null
    const answer = await fetch(feedUrl, { signal: AbortSignal.timeout(FEED_TIMEOUT_MS) })
    if (!answer.ok) throw new Error(`The release feed answered ${answer.status}`)
    const release = readRelease(await answer.json(), publicKey)
    return isNewer(release.version, version) ? release : null
  }

  async function check(): Promise<void> {
    listeners.checking.emit()
    found = await reported(askFeed())
    if (!found) return listeners.notAvailable.emit({ version })
    listeners.available.emit({ version: found.version })
    if (autoDownload) void download().catch(() => {})
  }

  function download(): Promise<void> {
    downloading ??= reported(fetchRelease()).finally(() => {
      downloading = null
    })
    return downloading
  }

  async function fetchRelease(): Promise<void> {
    const release = found
    if (!release) throw new Error('There is no release to download')
    if (ready?.sha512 !== release.sha512) {
      ready = null
      const file = join(downloadFolder(), 'release.tar.gz')
      try {
        await save(release, file)
        if (staging) await unpack(file, staging)
      } finally {
        await rm(file, { force: true })
      }
      ready = release
    }
    listeners.downloaded.emit({ version: release.version })
  }

  async function save(release: Release, file: string): Promise<void> {
    const answer = await fetch(new URL(release.url, feedUrl))
    if (!answer.ok || !answer.body) throw new Error(`The release could not be downloaded (${answer.status})`)
    const size = Number(answer.headers.get('content-length'))
    const digest = createHash('sha512')
    let received = 0
    let told = -1

    async function* watched(chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        digest.update(chunk)
        received += chunk.length
        const percent = size > 0 ? Math.min(100, Math.floor((received / size) * 100)) : 0
        if (percent > told) listeners.progress.emit({ percent })
        told = Math.max(told, percent)
        yield chunk
      }
    }
    await pipeline(Readable.fromWeb(answer.body as never), watched, createWriteStream(file))
    if (digest.digest('hex') !== release.sha512)
      throw new Error('The download is not the release that was announced')
  }

  const updates: Updates = {
    configure(next) {
      autoDownload = next.autoDownload
      installOnQuit = next.installOnQuit
    },
    on: (event, listener) => listeners[event].add(listener as never),
    check,
    download,
    quitAndInstall() {
      if (!ready) return
      try {
        if (!installed) throw new Error('A checkout is not replaced by a release')
        accessSync(dirname(installed), constants.W_OK)
      } catch (error) {
        return listeners.error.emit(error as Error)
      }
      restart = true
      quit()
    },
  }

  return {
    updates,
    /** The last act of a quit. Tells whether the application shall start again. */
    finish(): boolean {
      if (ready && installed && staging && (installOnQuit || restart)) swap(installed, staging)
      return restart
    },
  }
}

async function unpack(file: string, folder: string): Promise<void> {
  await rm(folder, { recursive: true, force: true })
  await mkdir(folder, { recursive: true })
  await run('tar', ['-xzf', file, '-C', folder])
}

/** At every moment one whole release stands in its place, or the way back is still open. */
function swap(installed: string, next: string): void {
  const last = `${installed}.last`
  rmSync(last, { recursive: true, force: true })
  renameSync(installed, last)
  try {
    renameSync(next, installed)
  } catch (error) {
    if (!existsSync(installed)) renameSync(last, installed)
    console.error(error)
    return
  }
  rmSync(last, { recursive: true, force: true })
}
