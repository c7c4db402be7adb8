/*
 * Puts the core together on the in-memory platform, registers its handlers for real and compares
 * the channels they claimed with the fixture's list. No request is sent through a handler, so this
 * proves the registration and not what a handler answers.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { createMemoryPlatform } from '../platform/memory'
import { createCore } from './core'
import { registerHandlers } from './handlers'
import { createPages } from './ipc/pages'
import type { ChannelName } from './ipc/registry'
import { createRequests } from './ipc/requests'
import { SERVED_CHANNELS } from './ipc/served.fixture'
import { createShellState } from './shell/state'

test('the whole core can be put together, and each channel has its one handler', async () => {
  const path = mkdtempSync(join(tmpdir(), 'wembrix-'))
  mkdirSync(join(path, 'out/bridge'), { recursive: true })
  writeFileSync(join(path, 'out/bridge/index.js'), '')
  const platform = createMemoryPlatform({ path })
  const state = createShellState(platform)
  const requests = createRequests()
  const pages = await createPages(requests)
  const core = createCore({ platform, state, pages, ensureUserDataPath: () => path })

  const served: ChannelName[] = []
  // Notes the channel before passing it on. The names go into an array and not a set, so a channel
  // registered twice shows up as an extra entry in the comparison.
  const handle: typeof requests.handle = (channel, handler) => {
    served.push(channel)
    requests.handle(channel, handler)
  }
  registerHandlers({ ...requests, handle }, { platform, state, core })
  pages.close()
  rmSync(path, { recursive: true })

  expect(served.toSorted()).toEqual(SERVED_CHANNELS)
})
