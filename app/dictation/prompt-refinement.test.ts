// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { PROMPT_REFINE_CREDITS_MESSAGE } from '../api/errors'
import { optimizePrompt } from './prompt-refinement'

/**
 * Stands in for the runtime's charging call on `window`. Its recorded calls are cleared before
 * each test, since the cases below assert exact calls or none at all.
 */
const applyCreditDeduction = vi.fn(async () => {})
beforeEach(() => {
  applyCreditDeduction.mockClear()
  Object.assign(window, { conveyor: { dictationRuntime: { applyCreditDeduction } } })
})

const refine = (status: number, body: unknown) =>
  optimizePrompt(async () => new Response(JSON.stringify(body), { status }), {
    prompt: 'be very nice',
    fallbackMessage: 'Not now.',
  })

it('charges for a refinement that arrives', async () => {
  expect(await refine(200, { data: { optimized: ' Be nice. ' } })).toBe('Be nice.')
  // The three words are those of the prompt "be very nice"; the refined text has two.
  expect(applyCreditDeduction.mock.calls).toEqual([
    [{ rawWordCount: 3, mode: null, billing: 'prompt_enhance' }],
  ])
})

// A 402 gives the credits message whatever its body says. Otherwise `message` wins over the
// fallback, `error` is ignored, and a blank refinement fails despite its 200.
it.each([
  [402, { message: 'No credits' }, PROMPT_REFINE_CREDITS_MESSAGE],
  [500, { message: 'Busy', error: 'x' }, 'Busy'],
  [500, { error: 'x' }, 'Not now.'],
  [200, { data: { optimized: ' ' } }, 'Not now.'],
])('charges nothing for an answer of %i with %j', async (status, body, message) => {
  await expect(refine(status, body)).rejects.toThrow(message)
  expect(applyCreditDeduction).not.toHaveBeenCalled()
})
