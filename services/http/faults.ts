import { setTimeout as sleep } from 'node:timers/promises'
import { type Answer, html, json } from './routes'

/** What a route does instead of its real work, before it, or after it. */
export interface Fault {
  /** The exact path, or a beginning of it followed by "*". */
  path: string
  method?: string
  /** How often; without it, until the faults are cleared. */
  times?: number
  /** The route works first, and only its answer is late, lost or replaced. */
  afterWork?: boolean
  delayMs?: number
  /** Holds the answer back until this resolves; it is called when the request has come. */
  hold?(): Promise<unknown>
  /** Closes the connection without an answer. */
  drop?: boolean
  redirect?: string
  status?: number
  /** A text is a page, anything else JSON. */
  body?: unknown
}

export function createFaults() {
  let faults: Fault[] = []

  const matches = (fault: Fault, method: string, path: string): boolean => {
    if (fault.method && fault.method.toUpperCase() !== method) return false
    return fault.path.endsWith('*') ? path.startsWith(fault.path.slice(0, -1)) : fault.path === path
  }

  return {
    add(fault: Fault): void {
      faults.push({ ...fault })
    },
    clear(): void {
      faults = []
    },
    /** What is answered in the end, or "drop". */
    async apply(method: string, path: string, work: () => Promise<Answer>): Promise<Answer | 'drop'> {
      const fault = faults.find((each) => matches(each, method, path))
      if (!fault) return work()
      if (fault.times !== undefined) {
        fault.times -= 1
        if (fault.times <= 0) faults = faults.filter((each) => each !== fault)
      }
      const done = fault.afterWork ? await work() : null
      if (fault.delayMs) await sleep(fault.delayMs)
      await fault.hold?.()
      if (fault.drop) return 'drop'
      if (fault.redirect)
        return { status: fault.status ?? 307, headers: { location: fault.redirect }, body: '' }
      if (fault.status && typeof fault.body === 'string') return html(fault.body, fault.status)
      if (fault.status) {
        const { body = { message: 'Broken on request.' } } = fault
        return json(body, fault.status)
      }
      return done ?? work()
    },
  }
}

export type Faults = ReturnType<typeof createFaults>
