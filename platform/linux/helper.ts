import { type ChildProcess, spawn as spawnChild } from 'node:child_process'
import { readLines } from '../../shared/lines'
import { type Calls, createLink, type Handlers, type Link } from '../hosted/link'

/** A program that lived this long has not failed to start. */
const STABLE_RUN_MS = 5000
const MAX_FAILED_STARTS = 4
const RESTART_DELAY_MS = 250

interface HelperOptions<Ours extends Calls> {
  /** Bundled script for gjs. */
  script: string
  env?: Record<string, string>
  handlers(): Handlers<Ours>
  /** The program has gone: what was asked of it fails, what it held is lost. */
  onGone?(): void
  /** A new one runs and knows nothing yet. */
  onRestarted?(): void
  /** It ends every time as soon as it is started. */
  onGivenUp?(): void
  spawn?: typeof spawnHelper
}

function spawnHelper(script: string, env: Record<string, string> = {}): ChildProcess {
  return spawnChild('gjs', ['-m', script], {
    stdio: ['pipe', 'pipe', 'inherit'],
    env: { ...process.env, ...env },
  })
}

interface Helper<Theirs extends Calls> extends Link<Theirs> {
  /** Ends the program until something is told or asked again. */
  rest(): void
}

/** A helper program that the core speaks to line by line, started again whenever it dies. It ends with the core. */
export function startHelper<Ours extends Calls, Theirs extends Calls>(
  options: HelperOptions<Ours>,
): Helper<Theirs> {
  const { script, handlers, spawn = spawnHelper } = options
  /** Null while it rests. */
  let child: ChildProcess | null = null
  let link: ReturnType<typeof createLink<Ours, Theirs>>
  let failedStarts = 0

  function start(): void {
    const startedAt = Date.now()
    const program = spawn(script, options.env)
    child = program
    link = createLink<Ours, Theirs>({
      write: (line) => void program.stdin?.write(`${line}\n`),
      handlers,
      onError: (error) => console.error(error),
    })
    const { receive, breakOff } = link
    program.stdin?.on('error', () => {})
    // Libraries may print a line of their own.
    readLines(program.stdout!, (line) => line.startsWith('{') && receive(line))

    let gone = false
    const ended = () => {
      if (gone) return
      gone = true
      breakOff('The desktop does not answer')
      if (program !== child) return
      options.onGone?.()
      failedStarts = Date.now() - startedAt < STABLE_RUN_MS ? failedStarts + 1 : 0
      if (failedStarts >= MAX_FAILED_STARTS) return options.onGivenUp?.()
      setTimeout(() => {
        start()
        options.onRestarted?.()
      }, RESTART_DELAY_MS * failedStarts)
    }
    program.on('error', ended)
    program.on('exit', ended)
  }
  start()

  function isThere(): boolean {
    if (!child) {
      start()
      options.onRestarted?.()
    }
    return child !== null && child.exitCode === null && child.signalCode === null
  }

  return {
    tell(name, ...args) {
      if (isThere()) link.tell(name, ...args)
    },
    ask: (name, ...args) =>
      isThere() ? link.ask(name, ...args) : Promise.reject(new Error('The desktop does not answer')),
    rest() {
      child?.stdin?.end()
      child = null
    },
  }
}
