import { expect, it } from 'vitest'
import { packages } from '../package-lock.json'

it("can be installed from by Debian's npm, which reads no override: see .npmrc", () => {
  expect(packages['node_modules/@moonshine-ai/moonshine-js']).not.toHaveProperty('dependencies')
  expect(packages['node_modules/@ricky0123/vad-web']).not.toHaveProperty('dependencies')
})
