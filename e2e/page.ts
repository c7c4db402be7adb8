import type { ChildProcess } from 'node:child_process'
import type { Duplex } from 'node:stream'
import { readMessages } from '../shared/lines'

interface Answer {
  id: number
  value?: unknown
  error?: string
}

/** Saves a take in the history; its uid is an expression of the page. */
export const savingTake = (uid: string, words: string) => `conveyor.db.saveHistory({
  uid: ${uid}, userId: 'local', sourceType: 'transcript', rawTranscript: '${words}', rawWordCount: 1, rawWPM: 100,
  processedWordCount: 1, processedWPM: 100, appName: 'Editor', packageId: 'editor', platform: 'linux',
  durationSeconds: 1, processedTexts: [], createdAt: new Date().toISOString(), synced: false,
})`

/** Runs expressions in the window's own page, as its scripts could. The core must have been started by `core.mjs`. */
export function createPageAccess(core: ChildProcess) {
  const door = core.stdio[3] as Duplex
  const waiting = new Map<number, (answer: Answer) => void>()
  let lastId = 0
  // A core that is killed breaks off; who waits for it hears of its end.
  door.on('error', () => {})
  readMessages<Answer>(door, (answer) => {
    waiting.get(answer.id)?.(answer)
    waiting.delete(answer.id)
  })
  core.once('exit', () => {
    for (const [id, resolve] of waiting) resolve({ id, error: 'The application has ended' })
  })

  return async function inPage<T>(script: string): Promise<T> {
    const id = ++lastId
    if (core.exitCode !== null || core.signalCode) throw new Error('The application has ended')
    const { value, error } = await new Promise<Answer>((resolve) => {
      waiting.set(id, resolve)
      door.write(`${JSON.stringify({ id, script })}\n`)
    })
    if (error !== undefined) throw new Error(error)
    return value as T
  }
}
