import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

const LOOK_EVERY_MS = 10_000
/** A single take needs three times as much of the processor, and a core that rests a third. */
const WORK_US = 30_000
/** What the engine has cleared up is freed on other threads, a moment later. */
const FREED_AFTER_MS = 1000

/** Loaded once more, the library gives back once more what has been freed. */
export function giveBackFreed(library: string): void {
  process.dlopen({ exports: {} }, library)
}

/** Gives back what the core no longer uses. Left to itself it waits for more work, and none may come for hours. */
export function freeMemory(library: string): void {
  setFlagsFromString('--expose-gc')
  // What is left moves together, so that whole pages become free.
  setFlagsFromString('--compact-on-every-full-gc')
  runInNewContext('gc')()
  setFlagsFromString('--no-compact-on-every-full-gc')
  setTimeout(() => giveBackFreed(library), FREED_AFTER_MS).unref()
}

/** Does so each time that the core comes to rest: after its start, and after somebody has dictated for a while. */
export function freeMemoryAtRest(library: string): void {
  let hasWorked = true
  let before = process.cpuUsage()
  setInterval(() => {
    const { user, system } = process.cpuUsage(before)
    const works = user + system > WORK_US
    if (hasWorked && !works) freeMemory(library)
    hasWorked = works
    before = process.cpuUsage()
  }, LOOK_EVERY_MS).unref()
}
