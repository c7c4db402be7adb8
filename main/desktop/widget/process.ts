// The floating widget runs as a program of its own. This owns it: start, lines in and out, the pipe that brings
// the microphone's sound, restarts after exits that nobody asked for, and the stop.

import { type ChildProcess, spawn } from 'node:child_process'
import { basename } from 'node:path'
import type { Readable } from 'node:stream'
import { readMessages } from '../../../shared/lines'
import type { WidgetBridgeMessage } from './channels'
import type { MessageToWidget } from './messages'

const WIDGET_AUDIO_PIPE_FD = 3
const WIDGET_BRIDGE_CONFIG = { MAX_RESTARTS: 3, RESTART_BASE_DELAY_MS: 2000 }
export const WIDGET_BINARY_NAME = 'WembrixWidget'
const STABLE_RUN_MS = 10_000
const FORCE_KILL_MS = 3000
const SHUTDOWN_SIGNALS: unknown[] = ['SIGINT', 'SIGTERM', 'SIGHUP']
/** The exit code of a program that SIGTERM has ended, but that cleared up first. */
const TERMINATED = 143

export interface WidgetProcessDeps {
  /** Whether this desktop can carry the widget; without it every call does nothing. */
  available: boolean
  resolveBinaryPath(): string
  env?: Record<string, string>
  hideFromScreenSharing: boolean
  isQuitting(): boolean
  onMessage(message: WidgetBridgeMessage): void
  /** Microphone sound, in chunks of any length. */
  onPcm(chunk: Buffer): void
  onExit(): void
  /** A fresh program is there and knows nothing yet. */
  onSpawned(): void
}

export type WidgetProcess = ReturnType<typeof createWidgetProcess>

export function createWidgetProcess(deps: WidgetProcessDeps) {
  let child: ChildProcess | null = null
  let restartCount = 0
  let restartTimer: NodeJS.Timeout | undefined
  let intentionallyStopped = false
  /** A start that came while the old program was still on its way out. */
  let startAfterExit = false

  const isRunning = (): boolean => child !== null && !child.killed

  function start(): void {
    if (!deps.available || isRunning()) return
    intentionallyStopped = false
    restartCount = 0
    clearTimeout(restartTimer)
    restartTimer = undefined
    if (child) startAfterExit = true
    else spawnProgram()
  }

  function spawnProgram(): void {
    const path = deps.resolveBinaryPath()
    if (basename(path) !== WIDGET_BINARY_NAME) return
    let program: ChildProcess
    try {
      program = spawn(path, [], {
        stdio: ['pipe', 'pipe', 'pipe', 'pipe'],
        env: {
          ...process.env,
          ...deps.env,
          WIDGET_HIDE_FROM_SCREEN_SHARING: String(deps.hideFromScreenSharing),
          WIDGET_AUDIO_PIPE_FD: String(WIDGET_AUDIO_PIPE_FD),
          // Each take's sound has threads of its own, and the C library would keep memory apart for dozens of them.
          MALLOC_ARENA_MAX: '1',
        },
      })
    } catch {
      return
    }
    program.on('error', () => {})
    // Without a process id nothing runs and no exit will ever be reported.
    if (!program.pid || !program.stdin || !program.stdout || !program.stderr) return
    child = program

    program.stdin.on('error', () => {})
    program.stderr.resume()
    readMessages(program.stdout, receive)
    const audio = program.stdio[WIDGET_AUDIO_PIPE_FD] as Readable | null
    audio?.on('data', deps.onPcm).on('error', () => {})
    program.on('exit', (code, signal) => exited(program, code === TERMINATED ? 'SIGTERM' : signal))

    setTimeout(() => {
      if (isRunning()) restartCount = 0
    }, STABLE_RUN_MS).unref?.()
    deps.onSpawned()
  }

  function receive(message: WidgetBridgeMessage): void {
    if (typeof message.channel === 'string' && message.channel) deps.onMessage(message)
  }

  function exited(program: ChildProcess, signal: NodeJS.Signals | null): void {
    if (child !== program) return
    child = null
    deps.onExit()
    if (startAfterExit) {
      startAfterExit = false
      spawnProgram()
      return
    }
    if (intentionallyStopped || deps.isQuitting() || SHUTDOWN_SIGNALS.includes(signal)) return
    if (restartCount >= WIDGET_BRIDGE_CONFIG.MAX_RESTARTS) return
    restartTimer = setTimeout(
      () => {
        restartTimer = undefined
        if (!intentionallyStopped && !deps.isQuitting()) spawnProgram()
      },
      WIDGET_BRIDGE_CONFIG.RESTART_BASE_DELAY_MS * 2 ** restartCount,
    )
    restartCount++
  }

  function stop(): void {
    intentionallyStopped = true
    startAfterExit = false
    clearTimeout(restartTimer)
    restartTimer = undefined
    const program = child
    if (!program || program.killed) return
    program.kill('SIGTERM')
    const force = setTimeout(() => program.kill('SIGKILL'), FORCE_KILL_MS)
    program.once('exit', () => clearTimeout(force))
  }

  /** Dropped when nobody is there to read it: state that must survive is kept and sent whole later. */
  function send(message: MessageToWidget): void {
    if (isRunning()) child?.stdin?.write(`${JSON.stringify(message)}\n`)
  }

  return { start, stop, send, isRunning }
}
