import GLib from 'gi://GLib'

/** Milliseconds that go on evenly when the computer's clock is set: what durations are told by. */
export const steadyNow = (): number => GLib.get_monotonic_time() / 1000

export function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms))
}

/** Asks again and again; false when it didn't become so in this time. */
export async function soon(ms: number, isSo: () => boolean | Promise<boolean>): Promise<boolean> {
  for (let waited = 0; waited < ms; waited += 15) {
    if (await isSo()) return true
    await pause(15)
  }
  return false
}
