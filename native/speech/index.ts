// Speech recognition as a program of its own: commands come in and events go out as JSON lines.

import GLib from 'gi://GLib'
import { readLines } from '../../gjs/program/lines'
import { canRecognize } from './decoder'
import { createRecognizer, type Recognizer, type RecognizerEvents } from './recognizer'
import { startLibrary } from './voice-memory'

interface Command {
  type?: string
  audioBase64?: string
}

const readLog = startLibrary()
const loop = new GLib.MainLoop(null, false)
let recognizer: Recognizer | undefined

const send = (event: Record<string, string>): void => print(JSON.stringify(event))
const combine = (...parts: string[]): string => parts.filter(Boolean).join(' ')

function startStream(): void {
  recognizer?.close()
  const events: RecognizerEvents = {
    onText: (final, interim) => send({ type: 'update', final, interim, combined: combine(final, interim) }),
    onEnd(text) {
      recognizer = undefined
      send(text ? { type: 'stopped', text } : { type: 'error', message: 'No speech detected' })
    },
    onError(message) {
      recognizer = undefined
      send({ type: 'error', message: `Apple Speech failed: ${message}` })
    },
  }
  recognizer = createRecognizer(events, readLog)
  // The sound that arrives while the models load waits in the recogniser, so no first word is lost.
  send({ type: 'ready' })
}

const commands: Record<string, (command: Command) => void> = {
  // Nobody on this desktop has to be asked: speech recognition is there or it isn't.
  'check-permission': () =>
    send({ type: 'permission-status', message: canRecognize() ? 'granted' : 'restricted' }),
  'request-permission': (command) => commands['check-permission']?.(command),
  'start-stream': startStream,
  'append-audio'({ audioBase64 }) {
    // The library can't hold an empty piece, and would end this program.
    if (audioBase64) recognizer?.push(GLib.base64_decode(audioBase64))
  },
  'stop-stream': () => recognizer?.finish(),
  'cancel-stream'() {
    recognizer?.close()
    recognizer = undefined
    send({ type: 'cancelled' })
  },
}

function receive(line: string): void {
  try {
    const command = JSON.parse(line) as Command
    commands[command?.type ?? '']?.(command)
  } catch (error) {
    send({ type: 'error', message: `Apple Speech failed: ${error}` })
  }
}

// The end of the input means that the core is gone.
readLines(receive, () => loop.quit())
loop.run()
