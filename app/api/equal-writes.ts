// A write that equals the one under way, as after a second press of the button, is not sent again: both get the same
// answer.

import type { apiFetch } from './transport'

type Send = typeof apiFetch

/** How long after an answer people see what it has changed. */
const SHOWN_AFTER_MS = 1000

interface Write {
  request: unknown
  answer: Promise<Response>
  isAnswered: boolean
}

const isRead = (method = 'GET'): boolean => /^(GET|HEAD)$/i.test(method)

export function shareEqualWrites(send: Send): Send {
  /** The last write to each address. One that is repeated after a different one is meant. */
  const writes = new Map<string, Write>()
  const reads = new Set<Promise<unknown>>()

  function read(...request: Parameters<Send>): Promise<Response> {
    const answer = send(...request)
    const end = answer.catch(() => {}).then(() => void reads.delete(end))
    reads.add(end)
    return answer
  }

  async function untilShown(): Promise<void> {
    await new Promise((shown) => setTimeout(shown, SHOWN_AFTER_MS))
    // The data that has changed is being read again.
    await Promise.all(reads)
  }

  return async (target, init = {}) => {
    const { method, body, isEachMeant } = init
    if (isRead(method)) return read(target, init)
    const address = String(target)
    const request = isEachMeant || body instanceof FormData ? Symbol() : `${method} ${body}`
    const before = writes.get(address)
    if (before?.request === request) return (await before.answer).clone()

    for (const [other, { isAnswered }] of writes) if (isAnswered) writes.delete(other)
    const write: Write = { request, answer: send(target, init), isAnswered: false }
    writes.set(address, write)
    const forget = () => void (writes.get(address) === write && writes.delete(address))
    write.answer.then(({ ok }) => {
      write.isAnswered = true
      // A write that was refused, or got no answer, has not been done: whoever tries again must reach the backend.
      return ok ? untilShown().then(forget) : forget()
    }, forget)
    return (await write.answer).clone()
  }
}
