/*
 * Checks the queue's order and that a failure reaches only its own caller.
 */
import { expect, it } from 'vitest'
import { createQueue } from './queue'

it('does one thing after the other, and goes on after a failure', async () => {
  const queue = createQueue()
  const order: string[] = []
  const first = queue.run(async () => {
    // Without a queue, this pause would let the second piece overtake.
    await Promise.resolve()
    order.push('first')
    throw new Error('failed')
  })
  const second = queue.run(async () => order.push('second'))
  await queue.whenIdle()
  expect(order).toEqual(['first', 'second'])
  await expect(first).rejects.toThrow('failed')
  expect(await second).toBe(2)
})
