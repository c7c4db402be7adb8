/** Does one piece of work after the other, whether or not the one before it worked. */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve()

  return {
    /** Settles as the work does. */
    run<T>(work: () => Promise<T>): Promise<T> {
      const outcome = last.then(work)
      last = outcome.catch(() => {})
      return outcome
    },
    /** Resolves once all that is waiting now is over. */
    whenIdle: () => last,
  }
}
