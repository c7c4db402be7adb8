/*
 * Tests the instance lock with real files, real sockets and the `flock` program, in a temporary
 * folder made anew for each test. Several calls in this one process can play several starts, since
 * each opens the lock file for itself and the lock belongs to the open file. Only a copy that gets
 * replaced has to be a process of its own, because it is ended by a signal.
 */
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { SecondLaunch } from '../app'
import { takeInstanceLock } from './instance-lock'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'wembrix-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * By default neither question is answered with yes, so a start that finds the lock taken can only
 * hand over its launch or wait.
 */
const take = (argument: string, heard: SecondLaunch[] = [], mayReplace = async (_: object) => false) =>
  takeInstanceLock({
    self: { version: '1.0.0', display: ':0' },
    folder,
    runtimeFolder: folder,
    launch: { argv: [argument] },
    onSecondLaunch: (launch) => heard.push(launch),
    mayReplace,
    mayEndOther: async () => false,
  })

it('lets one go on, and tells it why the others came', async () => {
  const heard: SecondLaunch[] = []
  const first = await take('first', heard)
  expect(first).not.toBeNull()
  expect(await Promise.all([take('second'), take('third')])).toEqual([null, null])
  // Sorted, since the two may arrive in either order.
  expect(heard.map(({ argv }) => argv[0]).sort()).toEqual(['second', 'third'])
  first?.release()
})

it('lets exactly one of many starts at the same moment go on', async () => {
  const locks = await Promise.all(Array.from({ length: 8 }, (_, index) => take(`start ${index}`)))
  const winners = locks.filter((lock) => lock !== null)
  expect(winners).toHaveLength(1)
  winners[0]?.release()
})

it('gives its place to a start that comes while it ends', async () => {
  const heard: SecondLaunch[] = []
  const first = await take('first', heard)
  first?.refuseLaunches()
  const next = take('next')
  // The delay lets `next` find the lock taken first, and try again until it is free.
  setTimeout(() => first?.release(), 200)
  const lock = await next
  expect(lock).not.toBeNull()
  expect(heard).toEqual([])
  lock?.release()
})

it.each([
  ['that may be replaced', { version: '0.9.0', display: ':1' }, { version: '0.9.0', display: ':1' }],
  ['from before copies told their version', {}, { version: '0.0.0', display: '' }],
])('takes the place of a copy %s, once that has ended', async (_, told, other) => {
  const file = join(folder, 'instance.lock')
  writeFileSync(file, '')
  // With `--no-fork`, `flock` turns into `sleep` itself, so `running.pid` is the process that
  // holds the lock.
  const running = spawn('flock', ['--no-fork', file, 'sleep', '60'])
  const ended = once(running, 'exit')
  // Status 1 means that the lock is taken. The file must not be claimed before that.
  await expect.poll(() => spawnSync('flock', ['--nonblock', file, 'true']).status).toBe(1)
  writeFileSync(file, JSON.stringify({ ...told, pid: running.pid, door: '' }))

  const mayReplace = vi.fn(async (_: object) => true)
  const lock = await take('next', [], mayReplace)
  expect(lock).not.toBeNull()
  expect(mayReplace).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(other))
  // Ended by the gentler signal, not by SIGKILL.
  expect(await ended).toEqual([null, 'SIGTERM'])
  lock?.release()
})

it('is not held up by what a killed process left', async () => {
  const first = await take('first')
  const { door } = JSON.parse(readFileSync(join(folder, 'instance.lock'), 'utf8'))
  first?.release()
  // The socket's path follows from the folder, so the next start meets this leftover and has to
  // remove it before it can listen.
  writeFileSync(door, '')
  const next = await take('next')
  expect(next).not.toBeNull()
  next?.release()
})
