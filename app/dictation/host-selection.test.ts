// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { offerSelections, pushHostTextSelection } from './host-selection'

const rect = (left: number, top: number, right: number, bottom: number) =>
  ({ left, top, right, bottom, height: bottom - top }) as DOMRect

it('points the widget at the end of the text as far as it can be seen, in pixels of the screen', () => {
  const sendMessage = vi.fn()
  // An outer width of 1000 over an inner width of 500 makes a zoom of 2.
  Object.assign(window, { widgetBridgeIpc: { sendMessage }, screenX: 100, screenY: 50, outerWidth: 1000 })
  Object.assign(window, { innerWidth: 500 })
  // Stands for every element without a measure of its own. The frame and the field get theirs
  // below, as does the span that marks the end of the text.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(rect(0, 0, 500, 400))
  const frame = document.createElement('div')
  frame.style.overflow = 'hidden'
  frame.innerHTML = '<div><textarea style="line-height: 20px">one\ntwo</textarea></div>'
  document.body.append(frame)
  const field = frame.querySelector('textarea')!
  frame.getBoundingClientRect = () => rect(0, 0, 300, 80)
  field.getBoundingClientRect = () => rect(20, 10, 400, 200)
  // The end of the text lies right of the frame and below it.
  vi.spyOn(HTMLSpanElement.prototype, 'getBoundingClientRect').mockReturnValue(rect(350, 90, 354, 110))

  const bounds = pushHostTextSelection(field, 'Say what you want changed')
  // Of the field, the frame leaves 20 to 300 across and 10 to 80 down. The marker's x of 350 is
  // cut to 300, and its y of 90 to 80 less the line height of 20, which is 60. Position and height
  // are then doubled.
  expect(bounds).toEqual({ x: 100 + 300 * 2, y: 50 + 60 * 2, width: 1, height: 40 })
  expect(sendMessage).toHaveBeenCalledExactlyOnceWith({
    channel: 'widget-bridge:host-selection-changed',
    payload: { text: 'one\ntwo', bounds, hint: 'Say what you want changed' },
  })
  // The copy of the field that was measured is gone.
  expect(document.body.children).toHaveLength(1)
})

it('lets a press go on to the button that had the keyboard before the text selected itself', () => {
  Object.assign(window, { widgetBridgeIpc: { sendMessage() {} } })
  document.body.innerHTML = '<button>Next</button><textarea>one</textarea>'
  const button = document.querySelector('button')!
  const field = document.querySelector('textarea')!
  const onClick = vi.fn()
  button.addEventListener('click', onClick)
  // selectAll remembers the element that has the focus before it moves the focus to the field, so
  // the button must have it first.
  button.focus()
  const selections = offerSelections(field, '')
  selections.selectAll()
  // dispatchEvent returns false when a listener has prevented the default, which here means that
  // the press went to the button.
  const press = () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', cancelable: true }))
  expect(press()).toBe(false)
  // Somebody has put the caret into the text.
  field.setSelectionRange(1, 1)
  // The selection is now 0 of 3 characters long, so the press is left to the field and the button
  // keeps its single click.
  expect(press()).toBe(true)
  expect(onClick).toHaveBeenCalledTimes(1)
  // Stops the interval and removes the listener on the document, which would outlast this test.
  selections.end()
})
