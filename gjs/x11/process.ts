// Which process a window belongs to, as the X server knows it. The window itself tells a number that means another
// process where its program runs in a container with numbers of its own, as all of Flatpak's do.

import GLib from 'gi://GLib'
import { connectToXServer } from './server'
import { connectionOf } from './window'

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
    return GLib.file_read_link(`/proc/${processOf(window)}/exe`)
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
