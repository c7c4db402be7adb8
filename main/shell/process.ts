import type { Platform } from '../../platform'
import { errorText } from '../../shared/error-text'
import type { ShellState } from './state'

/** An error's type and where it happened. Its message may quote what the user said, and stays out. */
export function describeError(error: unknown): string {
  if (!(error instanceof Error)) return typeof error
  const frames = error.stack?.split('\n').filter((line) => /^\s+at /.test(line)) ?? []
  return [error.name, ...frames].join('\n')
}

/** A fault somewhere must not end a dictation elsewhere; it leaves a line on the error output. */
export function surviveStrayErrors(): void {
  process.on('uncaughtException', (error) => console.error('Uncaught error:', describeError(error)))
  process.on('unhandledRejection', (error) => console.error('Unhandled rejection:', describeError(error)))
}

const FAULTS_OF_DISKS: Record<string, string> = {
  EROFS: 'its disk can only be read',
  EACCES: 'you have no right to do so',
  EPERM: 'you have no right to do so',
  ENOSPC: 'its disk is full',
  EDQUOT: 'your part of its disk is full',
}

function reasonOf(error: unknown): string {
  const { code = '', path = 'your home folder' } = error as NodeJS.ErrnoException
  const fault = FAULTS_OF_DISKS[code]
  return fault ? `Nothing can be written to ${path}: ${fault}.` : errorText(error)
}

/** Says why the application could not start, and leaves nothing of it behind. */
export async function giveUp({ app }: Pick<Platform, 'app'>, error: unknown): Promise<never> {
  const reason = reasonOf(error)
  console.error(`Wembrix cannot start: ${reason}`)
  // Where no desktop can be reached, nobody is there to read it.
  await app.explain('Wembrix cannot start', reason).catch(() => {})
  process.exit(1)
}

/** Leaves only errors on the console. */
export function muteConsole(): void {
  const silence = () => {}
  Object.assign(console, { log: silence, warn: silence, info: silence, debug: silence })
}

/** The first signal ends the application in its order; the same one again ends it at once. */
export function quitOnSignals({ app }: Pick<Platform, 'app'>, state: ShellState): void {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.once(signal, () => {
      state.setQuittingFlag()
      if (!app.isReady()) app.exit(0)
      state.requestQuit()
    })
  }
}

/** A step of the start that fails is reported, and the next ones still run. */
export async function attempt(what: string, step: () => unknown): Promise<void> {
  try {
    await step()
  } catch (error) {
    console.error(`Could not ${what}:`, describeError(error))
  }
}
