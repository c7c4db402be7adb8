import { readFileSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'

/** Linux counts processor time in hundredths of a second. */
const TICK_MS = 10

function ticksOf(pid: number): number {
  const fields = readFileSync(`/proc/${pid}/stat`, 'utf8').split(' ')
  return Number(fields[13]) + Number(fields[14])
}

/** Milliseconds of work that these processes do together in so many milliseconds from now. */
export async function processorTime(pids: number[], ms: number): Promise<number> {
  const ticks = () => pids.reduce((sum, pid) => sum + ticksOf(pid), 0)
  const before = ticks()
  await sleep(ms)
  return (ticks() - before) * TICK_MS
}
