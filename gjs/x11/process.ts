// Which process a window belongs to, as the X server knows it. The window itself tells a number that means another
// process where its program runs in a container with numbers of its own, as all of Flatpak's do.

import { connectToXServer } from './server'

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
