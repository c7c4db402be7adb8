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

/** Says why the application could not start, and leaves nothing of it behind. */
export function giveUp(error: unknown): never {
  console.error(`Wembrix cannot start: ${errorText(error)}`)
  process.exit(1)
}

/** Errors still show. */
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
