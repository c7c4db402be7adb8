import type { RuntimeClock, TimerHandle } from '../ports'

/** How long a job may take before the user gets the widget back. */
export const PROCESSING_WATCHDOG_MS = 45_000

/** "stop" turns a recording into text in the app; the other two give existing text another style. */
export type JobKind = 'stop' | 'restyle' | 'polish'

/** Thrown inside a job after it was taken away: nothing below that line may touch the next take. */
export class JobTakenAway extends Error {}

export interface Job {
  readonly kind: JobKind
  /** The widget keeps its idle look while this job runs. */
  readonly hidden: boolean
  /** The only way a job waits: it throws as soon as the job is taken away, whatever the work still does. */
  wait<T>(work: Promise<T>): Promise<T>
  /** Runs first of all when the job is taken away. */
  whenTakenAway(run: () => void): void
  /** The widget stops showing it. Ending twice does nothing. */
  end(): void
}

export type Jobs = ReturnType<typeof createJobs>

/**
 * The work that goes on after the speaking. The watchdog or a deactivation may take a job away from whoever runs
 * it; its waits then throw, so that no step can forget to look whether it is still wanted.
 */
export function createJobs(deps: { clock: RuntimeClock; onChange(): void; onOverdue(kind: JobKind): void }) {
  const { clock, onChange, onOverdue } = deps
  const running = new Map<Job, { takeAway(): void; watchdog: TimerHandle }>()

  function settle(job: Job): void {
    const entry = running.get(job)
    if (!entry) return
    clock.clearTimeout(entry.watchdog)
    running.delete(job)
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

    const job: Job = {
      kind,
      hidden,
      async wait(work) {
        const result = await Promise.race([work, gone])
        // Both can have happened in the same turn.
        if (takenAway) throw new JobTakenAway()
        return result
      },
      whenTakenAway: (run) => {
        beforeLeaving = run
      },
      end: () => settle(job),
    }
    const takeAway = () => {
      takenAway = true
      beforeLeaving()
      leave(new JobTakenAway())
      settle(job)
    }
    const overdue = () => {
      takeAway()
      onOverdue(kind)
    }
    running.set(job, { takeAway, watchdog: clock.setTimeout(overdue, PROCESSING_WATCHDOG_MS) })
    onChange()
    return job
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
    isStopping: () => [...running.keys()].some(({ kind }) => kind === 'stop'),
    isPolishing: () => [...running.keys()].some(({ kind }) => kind === 'polish'),
    isRunning: () => running.size > 0,
    isHidden: () => [...running.keys()].some(({ hidden }) => hidden),
    /** A take begins: what is still running goes on without the widget. */
    yieldToTake: () => {
      for (const job of [...running.keys()]) job.end()
    },
    takeAllAway: () => {
      for (const { takeAway } of [...running.values()]) takeAway()
    },
  }
}
