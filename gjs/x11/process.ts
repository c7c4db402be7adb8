// Which process a window belongs to, as the X server knows it. The window itself tells a number that means another
// process where its program runs in a container with numbers of its own, as all of Flatpak's do.

import GdkX11 from 'gi://GdkX11?version=3.0'
import GLib from 'gi://GLib'
import type { SelectionName } from './selection'
import { connectToXServer } from './server'
import { connectionOf, isNative, readWindowManager } from './window'

const GET_SELECTION_OWNER = 23
const QUERY_CLIENT_IDS = 4
const PROCESS_NUMBER = 2

let resources: { server: ReturnType<typeof connectToXServer>; extension: number } | null = null

function connect() {
  const server = connectToXServer()
  return { server, extension: server.findExtension('X-Resource') }
}

/** Throws when the window has gone, or its program runs on another computer. */
export function processOf(window: number): number {
  resources ??= connect()
  const { server, extension } = resources
  server.request(extension, QUERY_CLIENT_IDS, 1, window, PROCESS_NUMBER)
  return server.readAnswer().getUint32(44, true)
}

/** What runs in that process; undefined where that can't be told, as on another computer. */
function fileOf(window: number): string | undefined {
  try {
    // What native programs copy and paste goes through the shell, which manages the windows of X11, too.
    const pid = processOf(isNative(window) ? readWindowManager() : window)
    return GLib.file_read_link(`/proc/${pid}/exe`)
  } catch {
    return undefined
  }
}

/**
 * Most programs have one connection to the X server, and a few another one for what is copied. All programs for Windows
 * leave that to one process, which runs in the same file as they do. Two that can't be told apart count as one.
 */
export const areOfOneProgram = (window: number, other: number): boolean =>
  connectionOf(window) === connectionOf(other) || fileOf(window) === fileOf(other)

/** Whether what is marked or copied now comes from the program of this window. */
export function isOfferedBy(window: number, name: SelectionName): boolean {
  resources ??= connect()
  const { server } = resources
  server.request(GET_SELECTION_OWNER, 0, GdkX11.x11_get_xatom_by_name(name))
  const owner = server.readAnswer().getUint32(8, true)
  return owner !== 0 && areOfOneProgram(owner, window)
}
