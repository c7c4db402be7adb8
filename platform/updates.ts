import type { Unsubscribe } from './unsubscribe'

export interface ReleaseInfo {
  version: string
}

export interface DownloadProgress {
  /** 0 to 100. */
  percent: number
}

/** This computer can't take a release. The message is a sentence for people: it says what is missing. */
export class ReleaseRefused extends Error {}

export interface UpdateEvents {
  /** A check has begun; one of the next two follows, or `error`. */
  checking: []
  available: [release: ReleaseInfo]
  notAvailable: [release: ReleaseInfo]
  progress: [progress: DownloadProgress]
  /** The release lies ready, and is known to come from the maker. */
  downloaded: [release: ReleaseInfo]
  error: [error: Error]
}

/** Finds, fetches and installs releases. No option skips the check of where a release comes from. */
export interface Updates {
  configure(options: { autoDownload: boolean; installOnQuit: boolean }): void
  on<E extends keyof UpdateEvents>(event: E, listener: (...values: UpdateEvents[E]) => void): Unsubscribe
  /** Resolves when the feed has answered; rejects, after `error`, when it did not. */
  check(): Promise<void>
  /** Downloads what the last check found. Resolves after `downloaded`; rejects, after `error`, on failure. */
  download(): Promise<void>
  /** Does nothing unless a release has been downloaded; raises `error` and does not quit when it cannot be installed. */
  quitAndInstall(): void
}
