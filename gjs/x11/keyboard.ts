// Presses keys for the program in front.

import { connectToXServer } from './server'

const FAKE_INPUT = 2
const PRESS = 2
const RELEASE = 3

let keyboard: { server: ReturnType<typeof connectToXServer>; extension: number } | null = null

function connect() {
  const server = connectToXServer()
  return { server, extension: server.findExtension('XTEST') }
}

/**
 * Presses these keys, each while the ones before it are held, and lets go of them. The X server gets all of it in one
 * piece: a letter that somebody types at that moment would be a shortcut if it came in between.
 */
export function pressTogether(codes: number[]): void {
  keyboard ??= connect()
  const { server, extension } = keyboard
  const strokes = [
    ...codes.map((code) => PRESS | (code << 8)),
    ...[...codes].reverse().map((code) => RELEASE | (code << 8)),
  ]
  server.requestAll(strokes.map((stroke) => [extension, FAKE_INPUT, stroke, 0, 0, 0, 0, 0, 0, 0]))
}
