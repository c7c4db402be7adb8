import { spawn } from 'node:child_process'
import { Socket } from 'node:net'
import { basename } from 'node:path'
import { readLines } from '../../shared/lines'
import { type Calls, createLink, type Handlers, type Link } from '../hosted/link'

/** A program that lived this long has not failed to start. */
const STABLE_RUN_MS = 5000
const MAX_FAILED_STARTS = 4
const RESTART_DELAY_MS = 250

interface HelperOptions<Ours extends Calls> {
  /** Bundled script for gjs. */
  script: string
  handlers(): Handlers<Ours>
  /** A terminal ends what was started in it, but neither this program nor what it opens. */
  apart?: boolean
  /** The program has gone: what was asked of it fails, what it held is lost. */
  onGone?(): void
  /** A new one runs and knows nothing yet. */
  onRestarted?(): void
  /** It ends every time as soon as it is started. */
  onGivenUp?(): void
  start?: typeof startProgram
}

/** The line to a new program, which is on its third descriptor. */
function startProgram(script: string, apart: boolean): Socket {
  const program = spawn('gjs', ['-m', script], {
    stdio: ['ignore', 'ignore', 'inherit', 'pipe'],
    detached: apart,
  })
  program.on('error', (error) => console.error(error))
  return program.stdio[3] as Socket
}

/** The line to the program that was started before the core was, by the one in `head-start.c`. */
function takeStarted(script: string): Socket | null {
  const variable = `WEMBRIX_LINE_TO_${basename(script, '.js').toUpperCase()}`
  const descriptor = Number(process.env[variable])
  delete process.env[variable]
  return descriptor ? new Socket({ fd: descriptor, readable: true, writable: true }) : null
}

interface Helper<Theirs extends Calls> extends Link<Theirs> {
  /** Ends the program until something is told or asked again. */
  rest(): void
}

/** A helper program that the core speaks to line by line, started again whenever it dies. It ends with the core. */
export function startHelper<Ours extends Calls, Theirs extends Calls>(
  options: HelperOptions<Ours>,
): Helper<Theirs> {
  const { script, handlers, apart = false, start = startProgram } = options
  /** Null while the program rests. */
  let line: Socket | null = null
  let link: ReturnType<typeof createLink<Ours, Theirs>>
  let failedStarts = 0

  function open(): void {
    const startedAt = Date.now()
    const opened = takeStarted(script) ?? start(script, apart)
    line = opened
    link = createLink<Ours, Theirs>({
      write: (text) => void opened.write(`${text}\n`),
      handlers,
      onError: (error) => console.error(error),
    })
    const { receive, breakOff } = link
    readLines(opened, receive)
    // An error is followed by the end of the line, which is dealt with below.
    opened.on('error', () => {})
    opened.on('close', () => {
      breakOff('The desktop does not answer')
      if (opened !== line) return
      options.onGone?.()
      failedStarts = Date.now() - startedAt < STABLE_RUN_MS ? failedStarts + 1 : 0
      if (failedStarts >= MAX_FAILED_STARTS) return options.onGivenUp?.()
      setTimeout(() => {
        open()
        options.onRestarted?.()
      }, RESTART_DELAY_MS * failedStarts)
    })
  }
  open()

  function isThere(): boolean {
    if (!line) {
      open()
      options.onRestarted?.()
    }
    return line?.destroyed === false
  }

  return {
    tell(name, ...args) {
      if (isThere()) link.tell(name, ...args)
    },
    ask: (name, ...args) =>
      isThere() ? link.ask(name, ...args) : Promise.reject(new Error('The desktop does not answer')),
    rest() {
      line?.end()
      line = null
    },
  }
}
