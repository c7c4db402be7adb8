import { expect, it, vi } from 'vitest'
import { createListeners } from './listeners'

it('tells all listeners, also when one of them fails, whose fault is not hidden', () => {
  const queue = vi.spyOn(globalThis, 'queueMicrotask').mockImplementation(() => {})
  const listeners = createListeners<[string]>()
  const heard: string[] = []
  listeners.add(() => {
    throw new Error('a faulty listener')
  })
  const remove = listeners.add((text) => heard.push(text))
  listeners.emit('first')
  remove()
  listeners.emit('second')
  expect(heard).toEqual(['first'])
  expect(queue.mock.calls[0]![0]).toThrow('a faulty listener')
})
