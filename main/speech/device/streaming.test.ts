/*
 * Checks with played programs that the service ends the processes it gives up, by force if one
 * stays.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { playPrograms } from './program.fixture'
import { MacosSpeechService } from './streaming'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  return () => vi.useRealTimers()
})

it('leaves no program running: neither the first of two streams that start at once, nor one that hangs', async () => {
  const { programs, spawn } = playPrograms()
  const service = new MacosSpeechService({ available: true, spawn })
  const first = expect(service.startStream(() => {})).rejects.toThrow('Apple Speech stream cancelled.')
  const second = service.startStream(() => {})
  await first
  await programs[1]?.say({ type: 'ready' })
  await second
  // The second start ended the first program, which never reports an exit.
  expect(programs.map(({ signals }) => signals)).toEqual([['SIGTERM'], []])

  await service.cancelStream()
  programs[1]?.emit('exit', null, 'SIGTERM')
  // One second is the force-kill delay; the exit of the second program has cleared its timer, so
  // only the first gets SIGKILL.
  vi.advanceTimersByTime(1000)
  expect(programs.map(({ signals }) => signals)).toEqual([['SIGTERM', 'SIGKILL'], ['SIGTERM']])
})
