import { expect, it } from 'vitest'
import { traitsOf } from '../restyle/traits'
import { startingStyles, templates } from './catalogue'
import { refinePrompt } from './prompts'

it('says more clearly how a style writes, and still means the same', () => {
  for (const { promptDescription } of [...startingStyles, ...templates]) {
    const refined = refinePrompt(promptDescription, true)
    expect(refined).not.toBe(promptDescription)
    expect(traitsOf(refined)).toEqual(traitsOf(promptDescription))
    expect(refinePrompt(refined, true)).toBe(refined)
  }
  expect(refinePrompt('## Me\n\n- um make it short\n_I am Ada._', false)).toBe(
    '## Me\n\n- Make it short.\n_I am Ada._',
  )
})
