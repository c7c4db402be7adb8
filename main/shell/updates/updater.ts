/*
 * Turns timers, wake-ups and the user's requests into calls on the platform's update service, and
 * turns that service's events into one current status. Every change of that status goes through
 * broadcastUpdateStatus, which also sends it to the main window. The service reports failed
 * checks, downloads and installations by the same error event, so two flags tell which it was.
 * initAutoUpdater has to run first, as it subscribes to the events and sets the timers.
 */
import { join } from 'node:path'
import type { Platform } from '../../../platform'
import { ReleaseRefused } from '../../../platform/updates'
import { errorText } from '../../../shared/error-text'
import type { UpdateStatus } from '../../ipc/notifications'
import type { UpdateSnapshot } from '../../ipc/schemas'
import type { ShellState } from '../state'
import type { MainWindow } from '../window/main-window'
import { createLastCheck } from './last-check'

const SECOND = 1000
const MINUTE = 60 * SECOND
const STARTUP_CHECK_DELAY_MS = 20 * SECOND
const UPDATE_CHECK_INTERVAL_MS = 60 * MINUTE
/**
 * Waits after the first, second and third failure in a row. A fourth failure finds no entry and
 * leaves the matter to the next hourly check, wake-up or request.
 */
const CHECK_RETRY_DELAYS_MS = [30 * SECOND, 2 * MINUTE, 5 * MINUTE]
const WAKE_CHECK_MIN_INTERVAL_MS = 15 * MINUTE
const ERROR_AUTO_CLEAR_MS = 5 * MINUTE
const UPDATE_METADATA_FILE = 'update-metadata.json'

function getSnapshotFromStatus({ state, info, progress, message, isRefused }: UpdateStatus) {
  return {
    status: state,
    version: info?.version ?? null,
    percent: state === 'downloading' ? (progress?.percent ?? 0) : null,
    message: state === 'error' ? message || 'Update failed' : null,
    isRefused,
  }
}

/**
 * isRefused is present only for a refused release; broadcastUpdateStatus looks at it to let that
 * error stand.
 */
const failed = (error: unknown): UpdateStatus => ({
  state: 'error',
  message: errorText(error),
  ...(error instanceof ReleaseRefused && { isRefused: true }),
})

interface UpdaterDeps {
  platform: Pick<Platform, 'updates' | 'power' | 'network' | 'windows'>
  state: Pick<ShellState, 'setQuittingFlag' | 'clearQuittingFlag'>
  mainWindow: Pick<MainWindow, 'send' | 'showAndFocusMainWindow'>
  ensureUserDataPath(): string
}

/** Keeps the application current: finds releases, has them downloaded, and installs one when it ends or when asked. */
export function createUpdater({ platform, state, mainWindow, ensureUserDataPath }: UpdaterDeps) {
  const { updates, power, network, windows } = platform
  const lastCheck = createLastCheck(() => join(ensureUserDataPath(), UPDATE_METADATA_FILE))

  let currentUpdateStatus: UpdateStatus = { state: 'idle' }
  /** What holds again after a check that could not be made. */
  let lastResolvedStatus: UpdateStatus = currentUpdateStatus
  // Set while an error event belongs to a download or an installation. With both false it is taken
  // for a failed check and not shown as a new error.
  let downloadActive = false
  let installActive = false
  let retryAttempt = 0
  let startupCheckTimer: NodeJS.Timeout | undefined
  let updateCheckTimer: NodeJS.Timeout | undefined
  let retryCheckTimer: NodeJS.Timeout | undefined
  let errorClearTimer: NodeJS.Timeout | undefined
  let stopListening: (() => void)[] = []

  function broadcastUpdateStatus(status: UpdateStatus): void {
    currentUpdateStatus = status
    // A download that has failed is no longer under way. A release that waits for its installation still does.
    const isUnfinished = ['available', 'downloading', 'error'].includes(lastResolvedStatus.state)
    // A check in progress is never a status to return to. An error becomes one only if it ended
    // something unfinished: after "downloading" it is kept and later clears to "idle", while after
    // "downloaded" the release stays the status to return to.
    if (status.state === 'error' ? isUnfinished : status.state !== 'checking') lastResolvedStatus = status
    // Any newer status cancels the pending clearing, which would otherwise overwrite it.
    clearTimeout(errorClearTimer)
    // An error goes by itself, but not one that says what this computer lacks.
    if (status.state === 'error' && !status.isRefused) {
      errorClearTimer = setTimeout(() => {
        broadcastUpdateStatus(lastResolvedStatus.state === 'error' ? { state: 'idle' } : lastResolvedStatus)
      }, ERROR_AUTO_CLEAR_MS)
    }
    mainWindow.send('update-status', { ...status, lastCheckedAt: lastCheck.get() })
  }

  function followService(): void {
    updates.on('checking', () => {
      // Stamped before the broadcast, so that the message already carries the new time.
      lastCheck.stamp()
      broadcastUpdateStatus({ state: 'checking' })
    })
    updates.on('available', (info) => {
      // Downloads start by themselves, so from here on an error counts as a failed download.
      downloadActive = true
      broadcastUpdateStatus({ state: 'available', info })
    })
    updates.on('notAvailable', (info) => {
      downloadActive = false
      broadcastUpdateStatus({ state: 'not-available', info })
    })
    updates.on('progress', (progress) => {
      downloadActive = true
      broadcastUpdateStatus({ state: 'downloading', progress })
    })
    updates.on('downloaded', (info) => {
      downloadActive = false
      broadcastUpdateStatus({ state: 'downloaded', info })
    })
    updates.on('error', (error) => {
      // A check that failed is tried again, and nobody needs to know.
      if (!downloadActive && !installActive) {
        const { state } = currentUpdateStatus
        // Only "checking" and a shown error are replaced. A status such as "downloaded" stays
        // untouched by a failed check.
        if (state === 'checking' || state === 'error') broadcastUpdateStatus(lastResolvedStatus)
        return
      }
      downloadActive = false
      const installFailed = installActive
      if (installFailed) {
        installActive = false
        // The application goes on running, so its windows must again be able to close without
        // ending it.
        state.clearQuittingFlag()
        mainWindow.showAndFocusMainWindow()
      }
      broadcastUpdateStatus(failed(error))
    })
  }

  // Resolves even when the check fails. The timers call it without options, so a retry respects
  // the offline state even if the user forced the first attempt.
  async function checkWithRetry({ force = false } = {}): Promise<void> {
    try {
      // Being offline takes the same path as a failed check and uses up one of the retries.
      if (!force && !network.isOnline()) throw new Error('offline')
      await updates.check()
      retryAttempt = 0
    } catch {
      const delay = CHECK_RETRY_DELAYS_MS[retryAttempt]
      if (delay === undefined) return
      retryAttempt += 1
      clearTimeout(retryCheckTimer)
      retryCheckTimer = setTimeout(checkWithRetry, delay)
    }
  }

  // Begins a new series, so that an exhausted one does not leave this check without retries.
  function checkAfresh(options?: { force: boolean }): Promise<void> {
    retryAttempt = 0
    return checkWithRetry(options)
  }

  function checkAfterWake(): void {
    const checkedAt = Date.parse(lastCheck.get() ?? '')
    // With no known time the difference is NaN, the comparison is false, and the check is made.
    if (Date.now() - checkedAt < WAKE_CHECK_MIN_INTERVAL_MS) return
    void checkAfresh()
  }

  return {
    initAutoUpdater() {
      updates.configure({ autoDownload: true, installOnQuit: true })
      followService()
      startupCheckTimer = setTimeout(checkWithRetry, STARTUP_CHECK_DELAY_MS)
      updateCheckTimer = setInterval(checkAfresh, UPDATE_CHECK_INTERVAL_MS)
      stopListening = [power.onResume(checkAfterWake), power.onUnlock(checkAfterWake)]
    },
    cleanupAutoUpdater() {
      clearInterval(updateCheckTimer)
      for (const timer of [startupCheckTimer, retryCheckTimer, errorClearTimer]) clearTimeout(timer)
      // splice empties the list, so a second cleanup does not call the same functions again.
      for (const stop of stopListening.splice(0)) stop()
    },

    getUpdateSnapshot: (): UpdateSnapshot => ({
      ...getSnapshotFromStatus(currentUpdateStatus),
      lastCheckedAt: lastCheck.get(),
    }),

    /** Also asks when the machine says that it is offline. Resolves whatever comes of it. */
    checkForUpdates(): Promise<void> {
      // A retry left from an earlier series would otherwise run beside this one.
      clearTimeout(retryCheckTimer)
      return checkAfresh({ force: true })
    },

    async downloadUpdate(): Promise<void> {
      if (currentUpdateStatus.state === 'downloading' || currentUpdateStatus.state === 'downloaded') return
      // Set before the call, so that an error event raised during the download is shown and not
      // taken for a failed check.
      downloadActive = true
      try {
        await updates.download()
      } catch (error) {
        downloadActive = false
        broadcastUpdateStatus(failed(error))
        // The status tells the window, and the rejection tells whoever asked for the download.
        throw error
      }
    },

    quitAndInstall(): void {
      if (currentUpdateStatus.state !== 'downloaded') return
      // Both flags come before the windows go: an error event from here on then finds
      // installActive and calls the end off.
      installActive = true
      state.setQuittingFlag()
      for (const window of windows.all()) window.destroy()
      updates.quitAndInstall()
    },
  }
}
