import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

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
  giveBackFreed(library)
}
