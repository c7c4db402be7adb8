// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { useKeyboardReturn } from './keyboard-return'

it('gives the keyboard back after the work, unless somebody has gone on', async () => {
  renderHook(useKeyboardReturn)
  document.body.innerHTML = '<button>Send</button><button>Close</button>'
  const [send, close] = document.querySelectorAll('button')
  const beginWork = () => {
    send!.focus()
    send!.disabled = true
    // As the web engine does.
    send!.blur()
  }

  beginWork()
  send!.disabled = false
  await waitFor(() => expect(document.activeElement).toBe(send))

  beginWork()
  close!.focus()
  send!.disabled = false
  await new Promise((later) => setTimeout(later))
  expect(document.activeElement).toBe(close)
})
