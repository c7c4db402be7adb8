// Core and desktop host speak in JSON, one message a line, and both ends use this same code. Either may tell
// the other something, or ask and get an answer.

import { errorText } from '../../shared/error-text'

type Message = { tell: string; args: unknown[] } | { ask: number; about: string; args: unknown[] } | Answer
type Answer = { answer: number; value?: unknown; error?: string }

/** What one end can be told and asked: a function type for each name. */
export type Calls = Record<string, (...args: never[]) => unknown>

export type Handlers<C extends Calls> = {
  [N in keyof C]: (...args: Parameters<C[N]>) => ReturnType<C[N]> | Promise<Awaited<ReturnType<C[N]>>>
}

export interface Link<Theirs extends Calls> {
  tell<N extends keyof Theirs & string>(name: N, ...args: Parameters<Theirs[N]>): void
  ask<N extends keyof Theirs & string>(
    name: N,
    ...args: Parameters<Theirs[N]>
  ): Promise<Awaited<ReturnType<Theirs[N]>>>
}

export function createLink<Ours extends Calls, Theirs extends Calls>(options: {
  write(line: string): void
  /** Asked for once, with the first message: by then everything that takes part exists. */
  handlers(): Handlers<Ours>
  onError(error: unknown): void
}) {
  const { write, onError } = options
  let handlers: Handlers<Ours> | null = null
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
  let lastQuestion = 0

  const run = (name: string, args: unknown[]) => {
    handlers ??= options.handlers()
    const handler = handlers[name] as ((...args: unknown[]) => unknown) | undefined
    if (!handler) throw new Error(`Nothing here is called "${name}"`)
    return handler(...args)
  }

  async function answer(question: number, name: string, args: unknown[]): Promise<void> {
    let reply: Answer
    try {
      reply = { answer: question, value: await run(name, args) }
    } catch (error) {
      reply = { answer: question, error: errorText(error) }
    }
    write(JSON.stringify(reply))
  }

  const link: Link<Theirs> = {
    tell(name, ...args) {
      write(JSON.stringify({ tell: name, args }))
    },
    ask(name, ...args) {
      const question = ++lastQuestion
      return new Promise((resolve, reject) => {
        waiting.set(question, { resolve: resolve as (value: unknown) => void, reject })
        write(JSON.stringify({ ask: question, about: name, args }))
      })
    },
  }

  return {
    ...link,
    /** Takes one line from the other end. One that can't be read costs nothing but itself. */
    receive(line: string): void {
      let message: Message
      try {
        message = JSON.parse(line)
      } catch {
        return onError(new Error('A line that is no message came in'))
      }
      if ('ask' in message) return void answer(message.ask, message.about, message.args)
      if ('answer' in message) {
        const asker = waiting.get(message.answer)
        waiting.delete(message.answer)
        if (message.error === undefined) asker?.resolve(message.value)
        else asker?.reject(new Error(message.error))
        return
      }
      try {
        const result = run(message.tell, message.args)
        if (result instanceof Promise) result.catch(onError)
      } catch (error) {
        onError(error)
      }
    },
    /** The other end is gone: whoever waits for it hears so. */
    breakOff(reason: string): void {
      for (const { reject } of waiting.values()) reject(new Error(reason))
      waiting.clear()
    },
  }
}
