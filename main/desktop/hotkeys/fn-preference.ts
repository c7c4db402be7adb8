// Some systems do something of their own when Fn is pressed, like opening the emoji picker. While Fn is the talk
// key that is switched off, and the user's own choice comes back when it no longer is.

import { readFileSync } from 'node:fs'
import type { Platform } from '../../../platform'
import { createQueue } from '../../../shared/queue'
import { replaceFile } from '../../persistence/replace-file'
import type { RunTool } from '../tools'

const PREFERENCE = ['com.apple.HIToolbox', 'AppleFnUsageType']
const TIMEOUT_MS = 5000
const TAKEN =
  'The Fn key is now your push-to-talk key and will no longer open the emoji picker. If it still does, log out and back in once to apply.'
const GIVEN_BACK = 'The Fn key emoji shortcut has been restored. Log out and back in once if needed.'

interface Override {
  overridden: boolean
  /** The user's own value; null when there was none. */
  previousValue: number | null
}

export interface FnPreferenceDeps {
  platform: Pick<Platform, 'can' | 'notifications'>
  statePath: string
  runTool: RunTool
}

export function createFnPreference({ platform, statePath, runTool }: FnPreferenceDeps) {
  const defaults = (verb: string, ...values: string[]) =>
    runTool('defaults', [verb, ...PREFERENCE, ...values], { timeout: TIMEOUT_MS })

  function readOverride(): Override {
    try {
      const { overridden, previousValue } = JSON.parse(readFileSync(statePath, 'utf8'))
      return {
        overridden: overridden === true,
        previousValue: typeof previousValue === 'number' ? previousValue : null,
      }
    } catch {
      return { overridden: false, previousValue: null }
    }
  }
  const record = (override: Override) => replaceFile(statePath, JSON.stringify(override)).catch(() => {})

  function notify(body: string): void {
    if (platform.notifications.isSupported()) {
      platform.notifications.show({ title: 'Function key updated', body })
    }
  }

  async function take(): Promise<void> {
    const read = await defaults('read')
    const value = read.ok ? Number.parseInt(read.output, 10) : Number.NaN
    const previousValue = Number.isNaN(value) ? null : value
    if (previousValue !== 0 && !(await defaults('write', '-int', '0')).ok) return
    await record({ overridden: true, previousValue })
    if (previousValue !== 0) notify(TAKEN)
  }

  async function giveBack(previousValue: number | null): Promise<void> {
    if (previousValue === null) await defaults('delete')
    else if (previousValue !== 0) await defaults('write', '-int', String(previousValue))
    await record({ overridden: false, previousValue: null })
    notify(GIVEN_BACK)
  }

  // One after the other: a second run must not take the zero of the first one for the user's own choice.
  const changes = createQueue()

  return function syncFnKeyBehaviorForPushToTalk(pushToTalkHotKey: string): Promise<void> {
    if (!platform.can.fnPreference) return Promise.resolve()
    const usesFn = pushToTalkHotKey.trim() === 'Fn'
    const change = changes.run(async () => {
      const { overridden, previousValue } = readOverride()
      if (usesFn === overridden) return
      await (usesFn ? take() : giveBack(previousValue))
    })
    return change.catch(() => {})
  }
}
