// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { Component, type ReactNode } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { deferred } from './deferred'

afterEach(cleanup)
const Page = ({ name }: { name: string }) => <p>{name}</p>

it('appears with its script, which is loaded once, and at once when that is there', async () => {
  const load = vi.fn(async () => Page)
  const Later = deferred(load)
  const { container } = render(<Later name="first" />)
  expect(container.textContent).toBe('')
  // An empty async act lets the settled promise of load run its handlers, and React draw what they
  // set.
  await act(async () => {})
  expect(container.textContent).toBe('first')
  // There is no waiting after this one: its first state must already find the component in the
  // script that both share.
  render(<Later name="second" />)
  expect(screen.getByText('second')).toBeTruthy()
  expect(load).toHaveBeenCalledOnce()
})

/**
 * Catches what its children throw while React draws them, and shows a word in their place that the
 * test can look for.
 */
class Boundary extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false }
  static getDerivedStateFromError = () => ({ failed: true })
  override render = () => (this.state.failed ? 'failed' : this.props.children)
}

it('fails as a page does when its script is gone', async () => {
  // React also writes a caught error to the console, which would fill the test's output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const Broken = deferred(async () => Promise.reject(new Error('Not found')))
  const { container } = render(
    <Boundary>
      <Broken />
    </Boundary>,
  )
  await act(async () => {})
  expect(container.textContent).toBe('failed')
})
