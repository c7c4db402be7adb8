import { execFile, execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { accessSync, constants, createWriteStream, existsSync, renameSync, rmSync } from 'node:fs'
import { mkdir, readdir, realpath, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { json } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { type HttpStream, isSuccess } from '../http'
import { createUpdateListeners } from '../listeners'
import type { Updates } from '../updates'
import { checkNeeds, checkRefused } from './refusals'
import { isNewer, type Release, readRelease } from './release'

const run = promisify(execFile)
const FEED_TIMEOUT_MS = 30_000

interface UpdatesOptions {
  /** Empty: nothing is ever announced. */
  feedUrl: string
  publicKey: string
  version: string
  /** The folder of the release that runs; null where the application runs from a checkout. */
  running: string | null
  /** Where releases go: the user's own folder, since the installed one belongs to the system. It is started if newer. */
  updated: string
  downloadFolder: () => string
  /** The program by which two folders change places. */
  exchangeProgram: string
  /** More bytes than any release has. */
  largest: number
  /** Asks an address, wherever that sends us. */
  open(url: string | URL, signal?: AbortSignal): Promise<HttpStream>
  quit(): void
}

export function createUpdates(options: UpdatesOptions) {
  const { feedUrl, publicKey, version, running, updated, downloadFolder, exchangeProgram, open, quit } =
    options
  const listeners = createUpdateListeners()
  let autoDownload = false
  let installOnQuit = false
  let restart = false
  let found: Release | null = null
  let downloading: Promise<void> | null = null
  let ready: Release | null = null

  const staging = join(dirname(updated), '.next-release')
  const stagedFolder = (release: Release) => join(staging, release.version)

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
    const answer = await open(feedUrl, AbortSignal.timeout(FEED_TIMEOUT_MS))
    if (!isSuccess(answer.statusCode)) throw new Error(`The release feed answered ${answer.statusCode}`)
    const release = readRelease(await json(answer), publicKey)
    // Anybody can repeat an old announcement: it takes nothing back.
    return isNewer(release.version, ready?.version ?? version) ? release : ready
  }

  async function check(): Promise<void> {
    listeners.checking.emit()
    await clearOutdated().catch(() => {})
    found = await reported(askFeed())
    if (!found) return listeners.notAvailable.emit({ version })
    listeners.available.emit({ version: found.version })
    if (autoDownload) void download().catch(() => {})
  }

  /** The last update is never started again once a newer package has been installed. */
  async function clearOutdated(): Promise<void> {
    const place = await realpath(updated)
    if (running && place !== running) await rm(place, { recursive: true })
  }

  function download(): Promise<void> {
    downloading ??= reported(fetchRelease()).finally(() => {
      downloading = null
      // A newer release that breaks off leaves the one that was ready before.
      if (ready && ready !== found) listeners.downloaded.emit({ version: ready.version })
    })
    return downloading
  }

  async function fetchRelease(): Promise<void> {
    const release = found
    if (!release) throw new Error('There is no release to download')
    if (ready !== release) {
      await checkRefused(stagedFolder(release), release)
      const file = join(downloadFolder(), 'release.tar.gz')
      try {
        await save(release, file)
        if (running) {
          await clear(staging, ready?.version)
          await unpack(file, stagedFolder(release))
          await checkNeeds(stagedFolder(release), release)
          // It takes the place of the present release only once the disk has all of it.
          await run('sync', ['--file-system', staging])
        }
      } finally {
        await rm(file, { force: true })
      }
      ready = release
    }
    listeners.downloaded.emit({ version: release.version })
  }

  async function save(release: Release, file: string): Promise<void> {
    const answer = await open(new URL(release.url, feedUrl))
    if (!isSuccess(answer.statusCode))
      throw new Error(`The release could not be downloaded (${answer.statusCode})`)
    const size = Number(answer.headers['content-length'])
    const digest = createHash('sha512')
    let received = 0
    let told = -1

    async function* watched(chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        digest.update(chunk)
        received += chunk.length
        // The maker has signed what is in the file, and not where it comes from.
        if (received > options.largest) throw new Error('The download is larger than any release')
        const percent = size > 0 ? Math.min(100, Math.floor((received / size) * 100)) : 0
        if (percent > told) listeners.progress.emit({ percent })
        told = Math.max(told, percent)
        yield chunk
      }
    }
    await pipeline(answer, watched, createWriteStream(file))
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
        if (!running) throw new Error('A checkout is not replaced by a release')
        accessSync(dirname(updated), constants.W_OK)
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
      if (ready && running && (installOnQuit || restart)) {
        try {
          putInPlace(stagedFolder(ready), updated, exchangeProgram)
          rmSync(staging, { recursive: true, force: true })
        } catch (error) {
          console.error('The release could not be installed:', error)
        }
      }
      return restart
    },
  }
}

/** Takes away what earlier downloads left, except one release. */
async function clear(folder: string, kept: string | undefined): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 })
  for (const name of await readdir(folder)) {
    if (name !== kept) await rm(join(folder, name), { recursive: true, force: true })
  }
}

async function unpack(file: string, folder: string): Promise<void> {
  await mkdir(folder)
  await run('tar', ['-xzf', file, '-C', folder])
}

/** At every moment one whole release stands in its place. */
function putInPlace(next: string, place: string, exchangeProgram: string): void {
  if (!existsSync(place)) return renameSync(next, place)
  try {
    return void execFileSync(exchangeProgram, [place, next], { stdio: 'ignore' })
  } catch {
    // A few file systems can't do it in one step.
  }
  const last = `${next}.last`
  renameSync(place, last)
  try {
    renameSync(next, place)
  } catch (error) {
    if (!existsSync(place)) renameSync(last, place)
    throw error
  }
}
