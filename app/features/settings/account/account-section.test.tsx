// @vitest-environment happy-dom
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { createSurroundings, playCore } from '../../../page.fixture'
import { AccountSection } from './account-section'

// Opens, closes and reopens the persona panel, watching Save follow it, and then saves the
// suggestion untouched.
it('saves the suggested persona as it stands, but neither asks for that nor saves it unseen', async () => {
  // Plays the stored persona: `getUser` reads it and the mocked update writes it, so a fetch after
  // saving sees the new text.
  let persona = ''
  window.getUser = async () => ({ id: 'ada', email: 'ada@example.com', firstName: 'Ada', persona })
  const authUpdateUser = vi.fn(async (patch: { persona: string }) => {
    persona = patch.persona
    return { ok: true }
  })
  playCore({ auth: { authUpdateUser }, app: { broadcastQueryInvalidation: async () => {} } })
  const session = { token: 'ada', isAuthenticated: true }
  render(<AccountSection />, { wrapper: createSurroundings(session) })
  const panel = await screen.findByRole('button', { name: /^Your persona/ })
  await waitFor(() => expect(panel.hasAttribute('disabled')).toBe(false))
  const save = screen.getByRole('button', { name: 'Save' })
  // Reads `aria-disabled` because the button is never natively disabled, and waits because the
  // state changes in a later render.
  const canSave = (can: boolean) =>
    waitFor(() => expect(save.getAttribute('aria-disabled')).toBe(String(!can)))

  fireEvent.click(panel)
  await canSave(true)
  // The suggestion can be saved, yet does not count as an unsaved change of the user's.
  expect(save.dataset.unsaved).toBe('false')
  // With the panel closed the suggestion is out of sight, so Save must switch off again.
  fireEvent.click(panel)
  await canSave(false)
  fireEvent.click(panel)
  await canSave(true)
  fireEvent.click(save)
  await waitFor(() => expect(persona).toContain("I'm **Ada**"))
  await canSave(false)
})
