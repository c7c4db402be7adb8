// @vitest-environment happy-dom

import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { createSurroundings, playCore } from '../../page.fixture'
import { AddWord } from './add-word'

it('takes the next word while one is being added, and gives back one that was refused', async () => {
  // Holds one resolver per request, so requests stay open until the test answers them, in whatever
  // order it likes.
  const answers: ((status: number) => void)[] = []
  const apiFetch = vi.fn(
    () =>
      new Promise<Response>((done) =>
        answers.push((status) => done(Response.json({ data: {} }, { status }))),
      ),
  )
  playCore({ app: { broadcastQueryInvalidation: async () => {} } })
  render(<AddWord />, { wrapper: createSurroundings({ isAuthenticated: true, apiFetch }) })
  const field = screen.getByRole<HTMLInputElement>('textbox')
  // The async act lets the state updates and promises that follow a submit settle before the next
  // step.
  const add = (word: string) =>
    act(async () => {
      fireEvent.change(field, { target: { value: word } })
      fireEvent.submit(field.form!)
    })
  await add('Zanzibar')
  await add('Quokka')
  // Both words were sent although the first has no answer yet, and the field is empty again.
  expect([answers.length, field.value]).toEqual([2, ''])
  // Only the second request is refused. Nothing was typed since, so its word returns to the field.
  await act(async () => answers[1]!(500))
  expect(field.value).toBe('Quokka')
})
