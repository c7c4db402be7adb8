import { rename, writeFile } from 'node:fs/promises'

/** Writes by way of a second file, so that a crash leaves the old content or the new one. */
export async function replaceFile(path: string, content: string): Promise<void> {
  const unfinished = `${path}.tmp`
  await writeFile(unfinished, content, { mode: 0o600 })
  await rename(unfinished, path)
}
