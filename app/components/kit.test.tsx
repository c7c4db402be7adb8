// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { Loaded } from './loaded'
import { TextDialog } from './text-dialog'
import { Combobox } from './ui/combobox'
import { Dialog } from './ui/dialog'
import { MODAL_DIALOG_SELECTOR } from './ui/modal-dialogs'
import { Select } from './ui/select'
import { Switch } from './ui/switch'
import { showErrorToast } from './ui/toasts'
import { Tooltip } from './ui/tooltip'

// Some tests look into a dialog right after render, without waiting, so what it loads must be
// there before the first of them.
beforeAll(Dialog.load)
afterEach(cleanup)
// A dialog colours the window's edge from within the page's head, where its library wonders about the element.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}))
/**
 * Lets 20 ms pass inside act, so that timers and promises started by the last event have run and
 * React has drawn their results.
 */
const turn = () => act(() => new Promise((done) => setTimeout(done, 20)))
/**
 * Sends the pointerdown before the click, as a mouse does, because code that watches for presses
 * outside a layer may listen to either. The turn afterwards gives late answers their time.
 */
const clickOn = async (element: Element) => {
  fireEvent.pointerDown(element)
  fireEvent.click(element)
  await turn()
}
/**
 * A real key goes to whatever has the keyboard, so the event starts there and bubbles up through
 * the layers around it. It does not wait: a test that needs later effects calls turn itself.
 */
const pressEscape = () => fireEvent.keyDown(document.activeElement ?? document.body, { key: 'Escape' })

/**
 * Closing takes the dialog out of the tree instead of hiding it, so what happens to the keyboard
 * on unmounting is tested as well.
 */
function Page() {
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      {isOpen && <Dialog title="Question" onClose={() => setOpen(false)} />}
    </>
  )
}

/**
 * Keeps the value in state, so that a typed or chosen text comes back to the Combobox. The dialog
 * around it is a second layer, which the same Escape or click could close by mistake.
 */
function Form({ onClose }: { onClose(): void }) {
  const [value, setValue] = useState('')
  return (
    <Dialog title="Profile" onClose={onClose}>
      <Combobox
        label="Role"
        value={value}
        onChange={setValue}
        options={['Designer', 'Developer', 'Writer']}
      />
    </Dialog>
  )
}

describe('a dialog', () => {
  it('above another is closed alone, and not while something is being saved', async () => {
    const [lower, upper] = [vi.fn(), vi.fn()]
    const draw = (busy: boolean) => (
      <Dialog title="Settings" onClose={lower}>
        <Dialog title="Warning" onClose={upper} busy={busy} />
      </Dialog>
    )
    const { rerender } = render(draw(true))
    await turn()
    const dialogs = [...document.querySelectorAll(MODAL_DIALOG_SELECTOR)]
    // The lower text does not contain "Warning": the upper dialog is a child in React, but stands
    // elsewhere in the document. The order also makes dialogs[0] the lower one, which is clicked
    // below.
    expect(dialogs.map(({ textContent }) => textContent)).toEqual(['Settings', 'Warning'])
    pressEscape()
    await clickOn(document.body)
    expect(upper).not.toHaveBeenCalled()
    rerender(draw(false))
    pressEscape()
    await clickOn(dialogs[0]!)
    // One call is for Escape and one for the click on the lower dialog. The mock takes nothing
    // away, so the upper dialog is still there for the second.
    expect(upper).toHaveBeenCalledTimes(2)
    expect(lower).not.toHaveBeenCalled()
  })

  it('closes at the first Escape, also below a tooltip', async () => {
    const close = vi.fn()
    render(
      <Dialog title="Lower" onClose={close}>
        <Tooltip text="What it does" startOpen>
          <button type="button">Do it</button>
        </Tooltip>
      </Dialog>,
    )
    // The tooltip must really be open before the key is pressed, or its absence at the end would
    // prove nothing.
    await screen.findByRole('tooltip')
    pressEscape()
    expect(close).toHaveBeenCalledOnce()
    expect(screen.queryByRole('tooltip')).toBeNull()
  })

  it('stays for a click beside it while something in it is not saved', async () => {
    const onClose = vi.fn()
    const draw = (isUnsaved: boolean) => (
      <Dialog title="Style" onClose={onClose}>
        <form data-unsaved={isUnsaved} />
      </Dialog>
    )
    const { rerender } = render(draw(true))
    await turn()
    // The overlay has no selector of its own here: it is found as the element just before the
    // dialog, so this depends on their order.
    const overlay = document.querySelector(MODAL_DIALOG_SELECTOR)!.previousElementSibling!
    for (const place of [overlay, document.body]) await clickOn(place)
    expect(onClose).not.toHaveBeenCalled()
    // Whoever goes on writing still has the keyboard.
    expect(fireEvent.mouseDown(overlay)).toBe(false)
    pressEscape()
    // Unsaved work holds back only the clicks; Escape still closes.
    expect(onClose).toHaveBeenCalledOnce()
    rerender(draw(false))
    await clickOn(overlay)
    // The Escape from above is counted too: 1 + 1.
    expect(onClose).toHaveBeenCalledTimes(2)
  })

  it('stays for a click on a toast', async () => {
    const onClose = vi.fn()
    render(
      <>
        <ol data-sonner-toaster="">Saved</ol>
        <Dialog title="Question" onClose={onClose} />
      </>,
    )
    await turn()
    await clickOn(screen.getByText('Saved'))
    expect(onClose).not.toHaveBeenCalled()
  })

  it('gives the keyboard back to what opened it, or to the next row where that one leaves', async () => {
    render(
      <ul>
        <li>
          <Page />
        </li>
        <li>
          <button type="button">Next</button>
        </li>
      </ul>,
    )
    const opener = screen.getByText('Open')
    const openAndClose = async () => {
      // fireEvent.click does not move the focus as a real press does, so the opener gets it by
      // hand.
      opener.focus()
      fireEvent.click(opener)
      // Without this check the test would pass even if the dialog had never taken the keyboard.
      expect(document.activeElement).not.toBe(opener)
      pressEscape()
      await turn()
    }
    await openAndClose()
    expect(document.activeElement).toBe(opener)

    // An inert li is how giveKeyboard knows a row that is leaving; it then takes the last button
    // of the next row.
    opener.closest('li')!.inert = true
    await openAndClose()
    expect(document.activeElement).toBe(screen.getByText('Next'))
  })

  it('leaves the keyboard on the page when what opened it is gone', async () => {
    // The tabIndex of -1 lets main take the focus from a script, though the Tab key passes it by.
    const draw = (opener: boolean, dialog: boolean) => (
      <main tabIndex={-1}>
        {opener && <button type="button">Create</button>}
        {dialog && <Dialog title="Question" onClose={vi.fn()} />}
      </main>
    )
    const { rerender } = render(draw(true, false))
    screen.getByText('Create').focus()
    // The opener goes in the same draw that brings the dialog, so there is no element left to
    // return to.
    rerender(draw(false, true))
    await turn()
    rerender(draw(false, false))
    await turn()
    expect(document.activeElement).toBe(screen.getByRole('main'))
  })

  it('tells an empty answer from none', () => {
    const onAnswer = vi.fn()
    render(<TextDialog title="Name" onAnswer={onAnswer} />)
    fireEvent.submit(screen.getByRole('textbox').closest('form')!)
    pressEscape()
    // Submitting the untouched field answers with an empty text, and Escape with null, so callers
    // must not test the answer for mere truthiness.
    expect(onAnswer.mock.calls).toEqual([[''], [null]])
  })
})

it('lets a screen reader open a list that a mouse has used, and choose the item on which the mouse rests', async () => {
  const onChange = vi.fn()
  render(<Select label="Style" value={null} items={[{ value: 'a', label: 'Email' }]} onChange={onChange} />)
  // An open list may hide the rest of the page from screen readers; the hidden option finds the
  // button even then.
  const button = () => screen.getByRole('combobox', { hidden: true })
  // A click with no pointerdown before it is what a screen reader sends.
  fireEvent.click(button())
  await screen.findByRole('option')
  pressEscape()
  await turn()
  // Now the mouse opens it, and what the button remembers of that must not swallow the bare click
  // further down.
  fireEvent.pointerDown(button(), { pointerType: 'mouse' })
  pressEscape()
  await turn()
  fireEvent.click(button())
  const item = await screen.findByRole('option')
  // The mouse rests on the item, but the click comes without a press of it, and must choose all
  // the same.
  fireEvent.pointerMove(item, { pointerType: 'mouse' })
  fireEvent.click(item)
  expect(onChange).toHaveBeenCalledWith('a')
})

it('shows the placeholder for a value that no item has, and tells nobody of a change', () => {
  const onChange = vi.fn()
  const select = (value: string | null) => (
    <Select
      label="Style"
      value={value}
      placeholder="None"
      items={[{ value: 'a', label: 'Email' }]}
      onChange={onChange}
    />
  )
  const { rerender } = render(select('gone'))
  expect(screen.getByRole('combobox').textContent).toBe('None')
  rerender(select('a'))
  expect(screen.getByRole('combobox').textContent).toBe('Email')
  rerender(select(null))
  // The value went from "gone" to "a" to null, each time from outside, and onChange is for the
  // person's choices alone.
  expect(onChange).not.toHaveBeenCalled()
})

it.each<[string, (button: HTMLElement) => void]>([
  ['click', (button) => fireEvent.click(button)],
  ['key', (button) => fireEvent.keyDown(button, { key: 'ArrowDown' })],
])('opens a list with the first %s, which has the keyboard then', async (_, use) => {
  const items = ['Dutch', 'Hindi'].map((label) => ({ value: label, label }))
  const onChange = vi.fn()
  render(<Select label="Language" value="Dutch" items={items} onChange={onChange} />)
  use(screen.getByRole('combobox', { name: 'Language' }))
  const hindi = await screen.findByRole('option', { name: 'Hindi' })
  // The focus may be on the list itself or on an option in it; closest accepts both.
  expect(document.activeElement?.closest('[role=listbox]')).toBeTruthy()
  // Dutch is the value so far, so choosing Hindi is a real change.
  fireEvent.keyDown(hindi, { key: 'Enter' })
  expect(onChange).toHaveBeenCalledWith('Hindi')
})

it('changes a closed list by no letter', async () => {
  const items = ['Never', 'After 1 day'].map((label) => ({ value: label, label }))
  const onChange = vi.fn()
  render(<Select label="Auto-delete" value="Never" items={items} onChange={onChange} />)
  const button = () => screen.getByRole('combobox', { name: 'Auto-delete', hidden: true })
  // A native select would jump to "After 1 day" at this letter. It is tried before the list was
  // ever open and again after it has closed.
  fireEvent.keyDown(button(), { key: 'a' })
  fireEvent.click(button())
  await screen.findByRole('listbox')
  pressEscape()
  await turn()
  fireEvent.keyDown(button(), { key: 'a' })
  expect(onChange).not.toHaveBeenCalled()
})

it('explains what is pointed at until it is pressed', async () => {
  render(
    <Tooltip text="What it does" delay={0}>
      <button type="button">Do it</button>
    </Tooltip>,
  )
  const button = screen.getByRole('button')
  fireEvent.pointerEnter(button)
  fireEvent.pointerMove(button)
  const tooltip = await screen.findByRole('tooltip')
  expect(button.getAttribute('aria-describedby')).toBe(tooltip.id)
  fireEvent.pointerDown(button)
  expect(screen.queryByRole('tooltip')).toBeNull()
  // The pointer is still over the button after the press, and a small movement must not bring the
  // explanation back.
  fireEvent.pointerMove(button)
  await turn()
  expect(screen.queryByRole('tooltip')).toBeNull()
})

it('shows a toast that is asked for before there was any', async () => {
  // Nothing is rendered here, so the call itself has to bring the place where toasts appear.
  showErrorToast('It failed')
  expect(await screen.findByText('It failed')).toBeTruthy()
})

it('leaves a switch as it is until its owner says otherwise', () => {
  const onChange = vi.fn()
  const { rerender } = render(<Switch label="Sync" checked={false} onChange={onChange} />)
  fireEvent.click(screen.getByRole('switch'))
  expect(onChange).toHaveBeenCalledWith(true)
  // The click was reported, but checked is still false, and the switch shows only that.
  expect(screen.getByRole('switch').getAttribute('aria-checked')).toBe('false')
  rerender(<Switch label="Sync" checked={false} loading onChange={onChange} />)
  fireEvent.click(screen.getByRole('switch'))
  // The count stays at the one call from before: a loading switch reports nothing.
  expect(onChange).toHaveBeenCalledTimes(1)
})

it('offers what fits the typed text, takes any other text, and closes alone', async () => {
  const onClose = vi.fn()
  render(<Form onClose={onClose} />)
  const input = screen.getByRole('combobox') as HTMLInputElement
  const offers = () => screen.queryAllByRole('option').map(({ textContent }) => textContent)
  fireEvent.change(input, { target: { value: 'de ' } })
  // The typed text is compared without its space and without regard to case: "de" is in Designer
  // and Developer but not in Writer. The last offer takes the text itself, trimmed.
  expect(offers()).toEqual(['Designer', 'Developer', 'Use “de”'])
  // The first arrow reaches Designer and the second Developer, which Enter then takes.
  fireEvent.keyDown(input, { key: 'ArrowDown' })
  fireEvent.keyDown(input, { key: 'ArrowDown' })
  fireEvent.keyDown(input, { key: 'Enter' })
  expect(input.value).toBe('Developer')
  expect(offers()).toEqual([])
  fireEvent.keyDown(input, { key: 'ArrowDown' })
  // The field holds "Developer", yet the whole list is offered: a chosen text does not narrow it.
  expect(offers()).toEqual(['Designer', 'Developer', 'Writer'])
  fireEvent.change(input, { target: { value: 'Pilot ' } })
  fireEvent.click(screen.getByText('Use “Pilot”'))
  expect(input.value).toBe('Pilot')
  fireEvent.change(input, { target: { value: 'w' } })
  // This closes the offers only; that the dialog has not heard of it is checked further down.
  pressEscape()
  expect(offers()).toEqual([])
  const beside = document.querySelector(MODAL_DIALOG_SELECTOR)!.previousElementSibling!
  await turn()
  act(() => input.focus())
  await turn()
  // On return to the field all three are offered, though "w" is only in Writer.
  expect(offers()).toHaveLength(3)
  // With the offers open, the first click beside them is used up by closing them; only the next
  // one reaches the dialog.
  await clickOn(beside)
  expect(offers()).toEqual([])
  expect(onClose).not.toHaveBeenCalled()
  expect(input.value).toBe('w')
  await clickOn(beside)
  expect(onClose).toHaveBeenCalledTimes(1)
})

describe('what is loaded', () => {
  // Undefined data means no answer yet, while null is an answer without data. Each case below
  // changes only the fields it is about.
  const query = { data: undefined as string[] | null | undefined, isError: false, refetch: vi.fn() }
  const draw = (more: Partial<typeof query>) => (
    <Loaded
      query={{ ...query, ...more }}
      skeleton="…"
      empty="No words yet"
      isEmpty={(words) => words.length === 0}
    >
      {(words) => words.join()}
    </Loaded>
  )
  it.each([
    ['not there yet', {}, '…'],
    ['empty', { data: [] }, 'No words yet'],
    ['there', { data: ['one'] }, 'one'],
    ['there although a later reading failed', { data: ['one'], isError: true }, 'one'],
    ['not to be had', { isError: true }, 'Try again'],
    ['an answer without data', { data: null }, 'Try again'],
  ])('may be %s', (_, more, text) => {
    // The text is searched for, not compared, because "Try again" stands within a longer note.
    expect(render(draw(more)).container.textContent).toContain(text)
  })
})
