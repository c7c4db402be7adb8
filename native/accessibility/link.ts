// Runs in a thread: passes requests on to the host process and its answers back. A host that doesn't answer in
// time is replaced.

import { type ChildProcess, spawn } from 'node:child_process'
import type { MessagePort } from 'node:worker_threads'
import { readMessages } from '../../shared/lines'
import type { Answer, Request } from './protocol'

export interface LinkData {
  host: string
  port: MessagePort
  /** Grows with every answer, to wake a thread that waits for one. */
  answers: Int32Array
}

export interface LinkRequest extends Request {
  /** How long the host may take before it counts as stuck. */
  limitMs: number
}

export function runLink({ host, port, answers }: LinkData): void {
  const waiting = new Map<number, NodeJS.Timeout>()
  let child: ChildProcess | null = null

  function answer(message: Answer): void {
    const late = waiting.get(message.id)
    if (!late) return
    clearTimeout(late)
    waiting.delete(message.id)
    port.postMessage(message)
    Atomics.add(answers, 0, 1)
    Atomics.notify(answers, 0)
  }

  function start(): ChildProcess {
    const started = spawn('gjs', ['-m', host], { stdio: ['pipe', 'pipe', 'ignore'] })
    started.on('error', () => ended(started))
    started.on('exit', () => ended(started))
    started.stdin.on('error', () => {})
    readMessages(started.stdout, answer)
    return started
  }

  function ended(one: ChildProcess): void {
    if (one !== child) return
    child = null
    for (const id of [...waiting.keys()]) answer({ id })
  }

  port.on('message', ({ limitMs, ...request }: LinkRequest) => {
    child ??= start()
    waiting.set(
      request.id,
      setTimeout(() => child?.kill('SIGKILL'), limitMs),
    )
    child.stdin?.write(`${JSON.stringify(request)}\n`)
  })
  // It learns of the focus from now on, and the first text doesn't wait for it to start.
  child = start()
}
