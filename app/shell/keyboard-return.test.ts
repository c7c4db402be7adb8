// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { useKeyboardReturn } from './keyboard-return'

/** The hook's wait begins within this turn, and so ends before one that begins later, however busy the machine is. */
const settled = () => new Promise((later) => setImmediate(() => setTimeout(later, 100)))

/**
 * The hook listens on the document and watches the body itself, so markup put in after it started
 * is still noticed. The focus must come after the hook, which learns of the button and its form
 * from that event.
 */
function setUp() {
  renderHook(useKeyboardReturn)
  document.body.innerHTML = '<form><button>Send</button></form><button>Close</button>'
  const [send, close] = document.querySelectorAll('button') as unknown as [
    HTMLButtonElement,
    HTMLButtonElement,
  ]
  send.focus()
  return { send, close, form: send.parentElement! }
}

it('keeps the keyboard beside a control at work, and gives it back unless somebody has gone on', async () => {
  const { send, close, form } = setUp()
  async function work(meanwhile = () => {}): Promise<void> {
    send.disabled = true
    // The web engine takes the keyboard from it, this one only from what is moved.
    form.append(send)
    await settled()
    // A form takes no focus by itself; the hook gave it a tabindex for the time being.
    expect(document.activeElement).toBe(form)
    meanwhile()
    // Enabling the button changes a watched attribute, which starts another look. The button
    // stands before the form in the hook's list, so it wins.
    send.disabled = false
    await settled()
  }
  await work()
  expect(document.activeElement).toBe(send)
  await work(() => close.focus())
  expect(document.activeElement).toBe(close)
})

it('goes back to what had opened a dialog that has gone', async () => {
  const { close } = setUp()
  close.focus()
  document.body.insertAdjacentHTML('beforeend', '<dialog open><button>Delete</button></dialog>')
  const dialog = document.querySelector('dialog')!
  dialog.querySelector('button')!.focus()
  // The dialog's own places are dropped as no longer connected, which leaves the close button
  // focused before it.
  dialog.remove()
  await settled()
  expect(document.activeElement).toBe(close)
})

it('takes the place around a control that has gone, but not of one that was left', async () => {
  const { send, close, form } = setUp()
  send.remove()
  await settled()
  expect(document.activeElement).toBe(form)

  close.focus()
  close.blur()
  // The blur made the hook forget its places, and this change merely makes it look again.
  document.body.append('Later')
  await settled()
  expect(document.activeElement).toBe(document.body)
})
