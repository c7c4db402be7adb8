import { type ChildProcess, spawn } from 'node:child_process'
import { Socket } from 'node:net'
import { afterEach, expect, it, vi } from 'vitest'
import { startHelper } from './helper'

/** Answers "double", asks the core for a name, and dies when told to "die". */
const program = `
  const { createInterface } = require('node:readline')
  const core = new (require('node:net').Socket)({ fd: 3, readable: true, writable: true })
  const say = (message) => core.write(JSON.stringify(message) + '\\n')
  core.on('end', () => process.exit())
  createInterface({ input: core }).on('line', (line) => {
    const message = JSON.parse(line)
    if (message.tell === 'die') process.exit(1)
    if (message.answer) say({ tell: 'heard', args: [message.value ?? message.error] })
    if (message.about === 'double') say({ answer: message.ask, value: message.args[0] * 2 })
    if (message.about === 'meet') say({ ask: 1, about: message.args[0], args: [] })
  })`

type Ours = { name(): string; heard(text: string): void }
type Theirs = { double(value: number): number; die(): void; meet(question: string): void; wait(): void }

const children: ChildProcess[] = []
const start = () => {
  const child = spawn(process.execPath, ['-e', program], { stdio: ['ignore', 'ignore', 'inherit', 'pipe'] })
  children.push(child)
  return child.stdio[3] as Socket
}
afterEach(() => {
  vi.useRealTimers()
  for (const child of children.splice(0)) child.removeAllListeners().kill()
})

it('asks and answers both ways, and starts a program again that died or rested', async () => {
  const heard = vi.fn()
  const onGone = vi.fn()
  const onRestarted = vi.fn()
  const helper = startHelper<Ours, Theirs>({
    script: '',
    start,
    handlers: () => ({ name: async () => 'core', heard }),
    onGone,
    onRestarted,
  })
  expect(await helper.ask('double', 21)).toBe(42)

  void helper.ask('meet', 'name').catch(() => {})
  void helper.ask('meet', 'nobody').catch(() => {})
  await expect.poll(() => heard).toHaveBeenCalledTimes(2)
  expect(heard.mock.calls.flat()).toEqual(expect.arrayContaining(['core', expect.stringContaining('nobody')]))

  const unanswered = helper.ask('wait')
  helper.tell('die')
  await expect(unanswered).rejects.toThrow('does not answer')
  expect(onGone).toHaveBeenCalledOnce()
  await expect.poll(() => onRestarted).toHaveBeenCalledOnce()
  expect(await helper.ask('double', 4)).toBe(8)

  helper.rest()
  await expect.poll(() => children.every(({ exitCode }) => exitCode !== null)).toBe(true)
  expect(onRestarted).toHaveBeenCalledOnce()
  expect(await helper.ask('double', 5)).toBe(10)
  expect(onRestarted).toHaveBeenCalledTimes(2)
})

it('answers at once that a program is gone, however it ended', async () => {
  const onGone = vi.fn()
  const helper = startHelper<Ours, Theirs>({
    script: '',
    start,
    handlers: () => ({ name: () => '', heard: () => {} }),
    onGone,
  })
  const answer = new Promise((resolve) => {
    onGone.mockImplementationOnce(() => resolve(helper.ask('double', 1)))
  })
  await helper.ask('double', 1)
  children[0]?.kill('SIGKILL')
  await expect(answer).rejects.toThrow('does not answer')
})

it('gives up on a program that never runs', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const onGivenUp = vi.fn()
  startHelper({
    script: '',
    start: () => new Socket().destroy(),
    handlers: () => ({}),
    onGivenUp,
  })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(onGivenUp).toHaveBeenCalledOnce()
})
