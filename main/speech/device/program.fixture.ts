/*
 * Plays the speech child process in tests: what the core writes to stdin is parsed into a list of
 * commands, and `say` writes event lines to stdout. Signals are only recorded, so a program exits
 * or fails just when a test emits that. `playPrograms` gives a spawn function and the list it
 * fills, in spawn order.
 */
import type { ChildProcess } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { PassThrough } from 'node:stream'
import type { SpeechCommand } from './program'

/** A speech program whose part the test plays. */
export class PlayedProgram extends EventEmitter {
  readonly stdin = new PassThrough()
  readonly stdout = new PassThrough()
  readonly stderr = new PassThrough()
  readonly commands: SpeechCommand[] = []
  readonly signals: unknown[] = []

  constructor() {
    super()
    this.stdin.on('data', (lines) => {
      for (const line of String(lines).trim().split('\n')) this.commands.push(JSON.parse(line))
    })
  }
  get killed(): boolean {
    return this.signals.length > 0
  }
  kill(signal: NodeJS.Signals): void {
    this.signals.push(signal)
  }
  /** Resolves once the core has read it. */
  async say(...events: object[]): Promise<void> {
    // The leading line is no JSON, so each call also makes the reader face output that is no
    // event.
    this.stdout.write(`noise\n${events.map((event) => `${JSON.stringify(event)}\n`).join('')}`)
    await new Promise((read) => setImmediate(read))
  }
  types = () => this.commands.map(({ type }) => type)
}

export function playPrograms() {
  const programs: PlayedProgram[] = []
  const spawn = (): ChildProcess => {
    const program = new PlayedProgram()
    programs.push(program)
    return program as unknown as ChildProcess
  }
  return { programs, spawn }
}
