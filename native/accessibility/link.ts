// The core's way to the host process. A host that doesn't answer in time is replaced.

import { type ChildProcess, spawn } from 'node:child_process'
import { readSync } from 'node:fs'
import type { Socket } from 'node:net'
import { readMessages } from '../../shared/lines'
import type { Answer, AnswerOf, OperationName, Operations, Request } from './protocol'

/** How long the host may take before it counts as stuck. */
const STUCK_AFTER_MS = 15_000
/** Between two looks for an answer that the core stands still for. */
const PAUSE_MS = 0.2

interface Waiting {
  settle(answer: unknown): void
  late: NodeJS.Timeout
}
interface Host {
  process: ChildProcess
  input: Socket
  output: Socket
}

/** `greeting` is what each new host has to know first. */
export function createLink(
  [program, ...args]: [program: string, ...args: string[]],
  greeting: () => Omit<Request, 'id'> | null = () => null,
) {
  const waiting = new Map<number, Waiting>()
  const clock = new Int32Array(new SharedArrayBuffer(4))
  const chunk = Buffer.allocUnsafe(64 * 1024)
  let requests = 0
  let host: Host | null = null

  function settle({ id, answer }: Answer): void {
    const request = waiting.get(id)
    if (!request) return
    clearTimeout(request.late)
    waiting.delete(id)
    if (waiting.size === 0) host?.process.unref()
    request.settle(answer)
  }

  function start(): Host {
    const process = spawn(program, args, { stdio: ['pipe', 'pipe', 'ignore'] })
    const started = { process, input: process.stdin as Socket, output: process.stdout as Socket }
    process.on('error', () => ended(started))
    process.on('exit', () => ended(started))
    // Only an answer that is waited for keeps the core alive.
    process.unref()
    for (const pipe of [started.input, started.output]) pipe.on('error', () => {}).unref()
    readMessages(started.output, settle)
    const first = greeting()
    // Nobody waits for an answer to it.
    if (first) started.input.write(`${JSON.stringify({ id: 0, ...first })}\n`)
    return started
  }

  function ended(one: Host): void {
    if (one !== host) return
    host = null
    for (const id of [...waiting.keys()]) settle({ id })
  }

  function send(request: Omit<Request, 'id'>, limitMs: number, settle: Waiting['settle']): number {
    const id = ++requests
    host ??= start()
    const { process, input } = host
    waiting.set(id, { settle, late: setTimeout(() => process.kill('SIGKILL'), limitMs).unref() })
    input.write(`${JSON.stringify({ id, ...request })}\n`)
    return id
  }

  /** Reads what the host has said so far, just as the event loop would. False when there is nothing. */
  function readNow(from: Host): boolean {
    try {
      // Node has no other way to a pipe's descriptor.
      const { fd } = (from.output as unknown as { _handle: { fd: number } })._handle
      const size = readSync(fd, chunk)
      if (size > 0) from.output.push(chunk.subarray(0, size))
      else ended(from)
      return true
    } catch {
      return false
    }
  }

  // It learns of the focus from now on, and the first text doesn't wait for it to start.
  host = start()

  return {
    /** Without an answer the operation failed. */
    ask: <Name extends OperationName>(
      operation: Name,
      argument: Parameters<Operations[Name]>[0],
      limitMs = STUCK_AFTER_MS,
    ) =>
      new Promise<AnswerOf<Name> | undefined>((resolve) => {
        send({ operation, argument }, limitMs, resolve as Waiting['settle'])
        // A command that only inserts must not end before its answer is there.
        host?.process.ref()
      }),

    /** The core's event loop stands still until the answer is there, or the time is over. */
    askNow<Name extends OperationName>(
      operation: Name,
      argument: Parameters<Operations[Name]>[0],
      limitMs: number,
    ): AnswerOf<Name> | undefined {
      const end = performance.now() + limitMs
      let answer: unknown
      const id = send({ operation, argument, until: Date.now() + limitMs }, STUCK_AFTER_MS, (given) => {
        answer = given
      })
      while (host && waiting.has(id) && performance.now() < end)
        if (!readNow(host)) Atomics.wait(clock, 0, 0, PAUSE_MS)
      return answer as AnswerOf<Name> | undefined
    },
  }
}
