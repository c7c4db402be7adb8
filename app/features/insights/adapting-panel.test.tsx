// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, it } from 'vitest'
import { AdaptingPanel } from './adapting-panel'

// Undefined words show as a dash, while 0 styles is a known count and must stay a number.
it('counts nothing that could not be read', () => {
  const { container } = render(<AdaptingPanel words={undefined} styles={0} language={null} apps={1} />)
  expect(container.textContent).toContain('Dictionary—Styles0 styles')
})
