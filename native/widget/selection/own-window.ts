import GLib from 'gi://GLib'

/**
 * Whether the process was started by the same program as this one. Then its window is the application's own,
 * which tells about its selections itself.
 */
export function isSibling(pid: number): boolean {
  const own = parentOf('self')
  return own !== null && parentOf(String(pid)) === own
}

function parentOf(process: string): string | null {
  try {
    const [, status] = GLib.file_get_contents(`/proc/${process}/status`)
    return new TextDecoder().decode(status).match(/^PPid:\s+(\d+)/m)?.[1] ?? null
  } catch {
    return null
  }
}
