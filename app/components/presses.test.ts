// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it } from 'vitest'
import { countEachPressOnce } from './presses'

/**
 * Holds what got past the window's listeners to the document, in order, as "click A".
 */
let heard: string[]
const find = (name: string) => document.querySelector(name) as HTMLElement
/**
 * The events must bubble, since the document listens in the bubbling phase.
 */
const press = (name: string, key: string, repeat: boolean) =>
  find(name).dispatchEvent(new KeyboardEvent('keydown', { key, repeat, bubbles: true }))
/** `detail` is the number of presses at one spot, as the system counts them. */
function click(name: string, detail: number): void {
  // The order is that of a browser: the pointerdown decides whether the press counts, and the rest
  // follow its decision.
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click']) {
    find(name).dispatchEvent(new MouseEvent(type, { detail, bubbles: true }))
  }
}

// Runs once, as a second call would add every listener again.
beforeAll(() => {
  countEachPressOnce(window)
  for (const type of ['keydown', 'pointerdown', 'click']) {
    document.addEventListener(type, ({ target }) => heard.push(`${type} ${(target as Element).tagName}`))
  }
})
// The elements are new, but the listeners remember the last aim and key place across tests, so
// each test starts with a first press.
beforeEach(() => {
  heard = []
  document.body.innerHTML = '<button>More</button><input><textarea></textarea><a>Delete</a>'
})

it.each([
  ['button', 'Enter', 1],
  ['button', ' ', 1],
  ['button', 'ArrowDown', 2],
  ['textarea', 'Enter', 2],
  ['input', ' ', 2],
  ['input', 'Enter', 1],
])('a key held on a %s: "%s"', (name, key, times) => {
  press(name, key, false)
  press(name, key, true)
  expect(heard).toHaveLength(times)
})

it('writes nothing into a text that a held key has opened', () => {
  press('button', 'Enter', false)
  // A textarea would take a held Enter, but the key went down on the button.
  press('textarea', 'Enter', true)
  expect(heard).toEqual(['keydown BUTTON'])
})

it('counts the second press at one spot only for the same control', () => {
  click('button', 1)
  click('button', 2)
  expect(heard).toHaveLength(4)
  // The aim is still the button, so both presses on the link are dropped.
  click('a', 3)
  click('a', 4)
  expect(heard).toHaveLength(4)
  // A click from a script has a detail of 0 and passes, even after a dropped press.
  find('a').click()
  click('a', 1)
  expect(heard).toEqual([
    ...Array(2).fill(['pointerdown BUTTON', 'click BUTTON']).flat(),
    'click A',
    'pointerdown A',
    'click A',
  ])
})

it.each([
  ['opened its list', () => find('button').setAttribute('aria-expanded', 'true')],
  ['come to say something else', () => (find('button').textContent = 'Delete all')],
])('takes a button for another one that has %s', (_, change) => {
  click('button', 1)
  change()
  click('button', 2)
  expect(heard).toEqual(['pointerdown BUTTON', 'click BUTTON'])
})
