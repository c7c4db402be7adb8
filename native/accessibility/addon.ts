import { MessageChannel, receiveMessageOnPort, Worker } from 'node:worker_threads'
import type { AccessibilityAddon } from '../../main/desktop/text/addon-types'
import type { ScreenContext } from '../../main/ipc/schemas'
import type { LinkData, LinkRequest } from './link'
import type { Answer, AnswerOf, OperationName, Operations } from './protocol'

/** The core's event loop stands still for a synchronous read: it gives up before anybody notices. */
const READ_NOW_MS = 60
/** How long a program that kept it waiting is left alone. */
const READ_AGAIN_AFTER_MS = 5000
const KEYS_NOW_MS = 500
const CONTEXT_NOW_MS = 250
const TEXT_MS = 15_000
const CONTEXT_MS = 5000

const NO_CONTEXT: ScreenContext = {
  success: false,
  source: 'macos-accessibility',
  error: { code: 'FAILED', message: 'The window could not be read.' },
}

type Settle = (answer: unknown) => void

export function createAddon({ file, host }: { file: string; host: string }): AccessibilityAddon {
  const { port1: port, port2 } = new MessageChannel()
  const answers = new Int32Array(new SharedArrayBuffer(4))
  const waiting = new Map<number, Settle>()
  let requests = 0
  let readAgainAt = 0
  let isGone = false

  const link: LinkData = { host, port: port2, answers }
  const worker = new Worker(file, { workerData: { accessibilityLink: link }, transferList: [port2] })
  // An error of the thread must not become one of the core; its exit follows.
  worker.on('error', () => {})
  worker.on('exit', () => {
    isGone = true
    for (const id of [...waiting.keys()]) settle({ id })
  })
  worker.unref()
  port.on('message', settle)
  port.unref()

  function settle({ id, answer }: Answer): void {
    const done = waiting.get(id)
    waiting.delete(id)
    if (waiting.size === 0) port.unref()
    done?.(answer)
  }

  function send(operation: OperationName, argument: unknown, limitMs: number, until?: number): number {
    const id = ++requests
    const request: LinkRequest = { id, operation, argument, limitMs, until }
    port.postMessage(request)
    return id
  }

  function ask<Name extends OperationName>(
    operation: Name,
    argument: Parameters<Operations[Name]>[0],
    limitMs: number,
  ): Promise<AnswerOf<Name> | undefined> {
    if (isGone) return Promise.resolve(undefined)
    return new Promise((resolve) => {
      // A command that only inserts must not end before its answer is there.
      port.ref()
      waiting.set(send(operation, argument, limitMs), resolve as Settle)
    })
  }

  function askNow<Name extends OperationName>(
    operation: Name,
    argument: Parameters<Operations[Name]>[0],
    limitMs: number,
  ): AnswerOf<Name> | undefined {
    const id = send(operation, argument, TEXT_MS, Date.now() + limitMs)
    const end = performance.now() + limitMs
    for (;;) {
      const seen = Atomics.load(answers, 0)
      for (let next = receiveMessageOnPort(port); next; next = receiveMessageOnPort(port)) {
        const message = next.message as Answer
        if (message.id === id) return message.answer as AnswerOf<Name> | undefined
        settle(message)
      }
      const left = end - performance.now()
      if (left <= 0) return undefined
      Atomics.wait(answers, 0, seen, left)
    }
  }

  return {
    insertText: async (text, undoFirst, resetFormatting) =>
      (await ask('insert', { text, undoFirst, resetFormatting }, TEXT_MS)) ?? {
        success: false,
        error: 'FAILED',
      },
    replaceTextInRange: async (request) =>
      (await ask('replace', request, TEXT_MS)) ?? { success: false, error: 'FAILED' },
    copySelectedText: async () =>
      (await ask('copySelection', undefined, TEXT_MS)) ?? { success: false, error: 'FAILED' },
    readMarkedText: async () => (await ask('markedText', undefined, TEXT_MS)) ?? { text: '', mark: 0 },
    readTextAroundRange(request) {
      const started = performance.now()
      const answer = started < readAgainAt ? undefined : askNow('read', request, READ_NOW_MS)
      if (performance.now() - started >= READ_NOW_MS) readAgainAt = started + READ_AGAIN_AFTER_MS
      return answer ?? { success: false, error: 'FAILED' }
    },
    postCopyShortcut() {
      if (!askNow('postCopy', undefined, KEYS_NOW_MS)) throw new Error('The copy shortcut was not sent')
    },
    getScreenContext: (options) => askNow('screenContext', options, CONTEXT_NOW_MS) ?? NO_CONTEXT,
    getScreenContextAsync: async (options) => (await ask('screenContext', options, CONTEXT_MS)) ?? NO_CONTEXT,
  }
}
