import { readFileSync } from 'node:fs'
import { createQueue } from '../../../shared/queue'
import { replaceFile } from '../replace-file'

export interface SettingStore<T> {
  get(): T
  /** Settles once the value is on disk. Values set in quick succession land in their order. */
  set(value: T): Promise<T>
}

/** The value under `key` of a JSON file; undefined when there is no such file or it can't be read. */
export function readJsonMember(path: string, key: string): unknown {
  try {
    return JSON.parse(readFileSync(path, 'utf8'))?.[key]
  } catch {
    return undefined
  }
}

/** One setting in a file of its own, read at most once. */
export function createSettingFile<T>(path: string, key: string, read: () => T): SettingStore<T> {
  let cached: { value: T } | null = null
  const writes = createQueue()

  return {
    get() {
      cached ??= { value: read() }
      return cached.value
    },
    set: (value) =>
      writes.run(async () => {
        await replaceFile(path, JSON.stringify({ [key]: value }))
        cached = { value }
        return value
      }),
  }
}
