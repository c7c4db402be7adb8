import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

/** Gives back what the core no longer uses. Left to itself it waits for more work, and none may come for hours. */
export function freeMemory(): void {
  setFlagsFromString('--expose-gc')
  runInNewContext('gc')()
}
