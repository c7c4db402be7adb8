/** Runs in every page, in a world of its own: the parts of a window's frame that only the page can see. */
export const frameScript = `(() => {
  const tell = (message) => webkit.messageHandlers.frame.postMessage(message)

  const movesWindow = ({ button, target }) =>
    button === 0 &&
    target instanceof Element &&
    !target.closest('a, button, input, select, textarea') &&
    getComputedStyle(target).getPropertyValue('--app-region').trim() === 'drag'

  // The edge of the window follows the page where that goes dark, as below a dialog. The last colour is the topmost.
  let color = ''
  const tellColor = () => {
    const wanted = [...document.querySelectorAll('meta[name="theme-color"]')].at(-1)?.content ?? ''
    if (wanted !== color) tell('color ' + wanted)
    color = wanted
  }
  addEventListener('DOMContentLoaded', () => {
    tellColor()
    new MutationObserver(tellColor).observe(document.head, { childList: true })
  })

  // The window manager takes the mouse over, so it must not be asked before the mouse moves: a click stays a click.
  let pressed = null
  addEventListener('mousedown', (event) => { pressed = movesWindow(event) ? event : null })
  addEventListener('mouseup', () => { pressed = null })
  addEventListener('mousemove', (event) => {
    if (!pressed || Math.hypot(event.screenX - pressed.screenX, event.screenY - pressed.screenY) < 4) return
    pressed = null
    tell('drag')
  })
  addEventListener('dblclick', (event) => { if (movesWindow(event)) tell('toggle') })
})()`

/** Gives a page whose server sends no content policy one by its markup. */
export const policyScript = (policy: string | null) => `{
  const meta = document.createElement('meta')
  meta.httpEquiv = 'Content-Security-Policy'
  meta.content = ${JSON.stringify(policy ?? '')}
  const head = document.createElement('head')
  head.append(meta)
  document.documentElement.prepend(head)
}`
