export type TimerHandle = ReturnType<typeof setTimeout>

export interface RuntimeClock {
  now(): number
  setTimeout(run: () => void, ms: number): TimerHandle
  clearTimeout(timer: TimerHandle | undefined): void
  setInterval(run: () => void, ms: number): TimerHandle
  clearInterval(timer: TimerHandle | undefined): void
}

/** The time of day, but it goes on evenly when the computer's clock is set meanwhile: what durations are told by. */
export const steadyNow = (): number => Math.round(performance.timeOrigin + performance.now())

/** The process's own timers, looked up at each call so that a test can replace them. */
export const createRuntimeClock = (): RuntimeClock => ({
  now: () => Date.now(),
  setTimeout: (run, ms) => setTimeout(run, ms),
  clearTimeout: (timer) => clearTimeout(timer),
  setInterval: (run, ms) => setInterval(run, ms),
  clearInterval: (timer) => clearInterval(timer),
})

export const sleep = (clock: RuntimeClock, ms: number): Promise<void> =>
  new Promise((resolve) => void clock.setTimeout(resolve, ms))

/** The promise's own outcome, or the fallback when it takes longer than this. */
export async function raceTimeout<T, F>(
  clock: RuntimeClock,
  promise: Promise<T>,
  ms: number,
  fallback: F,
): Promise<T | F> {
  let timer: TimerHandle | undefined
  const limit = new Promise<F>((resolve) => {
    timer = clock.setTimeout(() => resolve(fallback), ms)
  })
  return Promise.race([promise, limit]).finally(() => clock.clearTimeout(timer))
}
