export interface InstalledApp {
  /** The id under which the window in front is known when it belongs to this application. */
  id: string
  label: string
  /** PNG data URL. */
  icon: string | null
  /** Categories as the system words them, lower-case. */
  categories: string[]
}

export interface InstalledApps {
  /** Applications that the user can start from the desktop, each id once. Reads the disk on every call. */
  list(): Promise<InstalledApp[]>
  /** Starts the application, or brings it forward; false when it cannot be started. */
  open(id: string): Promise<boolean>
}
