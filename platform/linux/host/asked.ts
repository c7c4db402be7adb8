/**
 * Asks one of the desktop's libraries for what it can only tell later: `start` hands it the callback, `finish` reads
 * the answer.
 */
export function asked<T>(
  start: (done: (source: unknown, result: unknown) => void) => void,
  finish: (result: unknown) => T,
): Promise<T> {
  return new Promise((resolve, reject) =>
    start((_, result) => {
      try {
        resolve(finish(result))
      } catch (error) {
        reject(error)
      }
    }),
  )
}
