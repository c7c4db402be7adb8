import { type RuntimeClock, sleep, type TimerHandle } from '../../../shared/clock'

/** How long a job may take before the user gets the widget back. */
const PROCESSING_WATCHDOG_MS = 45_000

/** "stop" turns a recording into text in the app; the other two give existing text another style. */
export type JobKind = 'stop' | 'restyle' | 'polish'

/** Thrown inside a job after it was taken away: nothing below that line may touch the next take. */
class JobTakenAway extends Error {}

export interface Job {
  /** The only way a job waits: it throws as soon as the job is taken away, whatever the work still does. */
  wait<T>(work: Promise<T>): Promise<T>
  /** The same for other jobs: they have limits of their own, and their time is not this one's. */
  waitForOthers(others: Promise<void>): Promise<void>
  /** Lets what was just asked for go out first: the user waits for that. Does nothing once the job is taken away. */
  soon(work: () => void): Promise<void>
  /** Runs first of all when the job is taken away, unless the user cancelled it. */
  whenTakenAway(run: () => void): void
  /** The widget stops showing it. Ending twice does nothing. */
  end(): void
  /** The user wants nothing more of it. */
  cancel(): void
}

interface Running {
  kind: JobKind
  /** The widget keeps its idle look while this job runs. */
  hidden: boolean
  watchdog: TimerHandle | undefined
  isShown: boolean
  takeAway(how?: { cancelled: true }): void
}

export type Jobs = ReturnType<typeof createJobs>

/**
 * The work that goes on after the speaking. The user, the watchdog or a deactivation may take a job away from
 * whoever runs it; its waits then throw, so that no step can forget to look whether it is still wanted.
 */
export function createJobs(deps: { clock: RuntimeClock; onChange(): void; onOverdue(kind: JobKind): void }) {
  const { clock, onChange, onOverdue } = deps
  const running = new Set<Running>()
  const shown = () => [...running].filter(({ isShown }) => isShown)

  function settle(entry: Running): void {
    if (!running.delete(entry)) return
    clock.clearTimeout(entry.watchdog)
    onChange()
  }

  function begin(kind: JobKind, hidden: boolean): Job {
    let takenAway = false
    let leave!: (reason: JobTakenAway) => void
    const gone = new Promise<never>((_, reject) => {
      leave = reject
    })
    gone.catch(() => {})
    let beforeLeaving = () => {}

    const watch = () =>
      clock.setTimeout(() => {
        entry.takeAway()
        onOverdue(kind)
      }, PROCESSING_WATCHDOG_MS)
    const entry: Running = {
      kind,
      hidden,
      watchdog: watch(),
      isShown: true,
      takeAway(how) {
        takenAway = true
        if (!how?.cancelled) beforeLeaving()
        leave(new JobTakenAway())
        settle(entry)
      },
    }
    running.add(entry)
    onChange()

    async function wait<T>(work: Promise<T>): Promise<T> {
      const result = await Promise.race([work, gone])
      // The work can have ended, and the job been taken away, in the same turn.
      if (takenAway) throw new JobTakenAway()
      return result
    }
    return {
      wait,
      async waitForOthers(others) {
        clock.clearTimeout(entry.watchdog)
        await wait(others)
        entry.watchdog = watch()
      },
      soon: (work) => wait(sleep(clock, 0)).then(work, () => {}),
      whenTakenAway: (run) => {
        beforeLeaving = run
      },
      end: () => settle(entry),
      cancel: () => entry.takeAway({ cancelled: true }),
    }
  }

  return {
    /** Resolves when the work is done or was taken away. */
    async run(kind: JobKind, work: (job: Job) => Promise<void>, { hidden = false } = {}): Promise<void> {
      const job = begin(kind, hidden)
      try {
        await work(job)
      } catch (error) {
        if (!(error instanceof JobTakenAway)) throw error
      } finally {
        job.end()
      }
    },
    isStopping: () => shown().some(({ kind }) => kind === 'stop'),
    isPolishing: () => shown().some(({ kind }) => kind === 'polish'),
    isRunning: () => shown().length > 0,
    isHidden: () => shown().length > 0 && shown().every(({ hidden }) => hidden),

    /** A take begins: a change of style that is still running goes on without the widget. */
    yieldToTake(): void {
      for (const entry of shown()) {
        if (entry.kind === 'stop') continue
        clock.clearTimeout(entry.watchdog)
        entry.isShown = false
      }
    },
    /** The user wants nothing more of it. */
    cancel(kind: JobKind): void {
      for (const entry of [...running]) if (entry.kind === kind) entry.takeAway({ cancelled: true })
    },
    takeAllAway(): void {
      for (const entry of [...running]) entry.takeAway()
    },
  }
}
