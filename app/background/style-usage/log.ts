import type { ApiResponse } from '../../../shared/backend/request'

export function logAppPackagesSync(message: string, details?: unknown): void {
  void window.conveyor.app
    .logAppPackagesSync({ message, ...(details !== undefined && { details: toText(details) }) })
    .catch(() => {})
}

function toText(details: unknown): string {
  if (typeof details === 'string') return details
  try {
    return JSON.stringify(details)
  } catch {
    return '[unserializable]'
  }
}

/** The backend's reason for a refusal, as far as a log needs it. */
export const detailOf = async (response: ApiResponse): Promise<string> =>
  (await response.text().catch(() => '')).slice(0, 200)
