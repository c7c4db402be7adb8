import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRehearsal } from './rehearsal.fixture'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const selected = { success: true, text: 'A long text.' }

it.each([
  ['notes what it is about to send', {}, { appName: 'Text Editor', selection: '' }],
  ['notes what a command is for', { selected }, { appName: 'Text Editor', selection: 'A long text.' }],
  ['notes nothing of words that may be cut', { engineStop: 'incomplete' }, undefined],
] as const)('%s', async (_, script, sent) => {
  const take = createRehearsal(script)
  const send = take.deps.backend.apiFetch
  const noted: unknown[] = []
  take.deps.backend.apiFetch = (url, init) => {
    if (init?.method === 'POST') noted.push([...take.recordings.values()].map((recording) => recording.sent))
    return send(url, init)
  }
  await take.dictate()
  expect(noted).toEqual([[sent]])
})
