// A release brings a program that tells whether it runs here. Of one that doesn't, this program is kept with its answer:
// while that stays the same, the release is not downloaded again. The program names missing packages by itself. Where it
// names none, it has tried the release: then all of that is kept, to try again.

import { execFile } from 'node:child_process'
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { ReleaseRefused } from '../updates'
import type { Release } from './release'

const run = promisify(execFile)

/** Each release brings this program: it names the packages that are missing, and fails when the release can't run. */
const QUESTION = 'runs-here'
const ANSWER = 'refused'

/** Null when the release runs here. */
async function askFor(folder: string): Promise<string | null> {
  try {
    await run(join(folder, QUESTION))
    return null
  } catch (error) {
    const { code, stdout } = error as { code?: unknown; stdout?: string }
    // It was not answered, but could not be asked.
    if (typeof code !== 'number') throw error
    return stdout?.trim() ?? ''
  }
}

function refusal(version: string, missing: string): ReleaseRefused {
  return new ReleaseRefused(
    missing
      ? `Wembrix ${version} can't be installed before this computer has ${missing.replaceAll(' ', ', ')}.`
      : `Wembrix ${version} does not run on this computer.`,
  )
}

/** Earlier versions wrote no word for what has no name, and kept too little to ask again: that answer counts no more. */
const toAnswer = ({ sha512 }: Release, missing: string): string => `${sha512}\n${missing || 'unnamed'}`

/** Throws unless the release that was unpacked there runs on this computer. */
export async function checkNeeds(folder: string, release: Release): Promise<void> {
  const missing = await askFor(folder)
  if (missing === null) return
  if (missing) {
    const question = await readFile(join(folder, QUESTION))
    await rm(folder, { recursive: true })
    await mkdir(folder)
    await writeFile(join(folder, QUESTION), question, { mode: 0o755 })
  }
  await writeFile(join(folder, ANSWER), toAnswer(release, missing))
  throw refusal(release.version, missing)
}

/** Throws if the release was refused before, and nothing has changed since. */
export async function checkRefused(folder: string, release: Release): Promise<void> {
  const answer = await readFile(join(folder, ANSWER), 'utf8').catch(() => null)
  if (answer === null) return
  const missing = await askFor(folder)
  if (missing !== null && answer === toAnswer(release, missing)) throw refusal(release.version, missing)
}
