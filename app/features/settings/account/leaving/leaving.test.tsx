// @vitest-environment happy-dom

import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createQueryClient } from '../../../../api/query'
import type { AuthContextValue } from '../../../../api/session/auth'
import { storedTake } from '../../../../history/take.fixture'
import { createSurroundings, playCore } from '../../../../page.fixture'
import { DeleteAccountDialog } from './delete-account-dialog'
import { describeLoss } from './loss'
import { SignOutHistoryGuardDialog } from './sign-out-guard'

/**
 * Both dialogs get this signOut through the session that open() builds, so a test can tell a
 * sign-out from a mere closing, which shows up in change.
 */
const signOut = vi.fn(async () => {})
const change = vi.fn()
/** What the backend says to a request, by its path. */
const answers: Record<string, () => Response | Promise<Response>> = {}
/**
 * Finds the answer by the path alone, so the base is only there to let relative addresses parse. A
 * path without an entry in answers gets a 503: a test that sets nothing sees a backend that is
 * down.
 */
const apiFetch = vi.fn(async (url: string, _init?: { body?: string }) => {
  const path = new URL(url, 'http://x').pathname
  return answers[path]?.() ?? new Response('', { status: 503 })
})
/**
 * Tests reassign these two halfway through; the stubs in beforeEach read them at each call, so a
 * new value counts at once.
 */
let account = { id: 'user_a', email: 'ada@example.com', saveTranscriptionHistory: false }
let countTakes = async () => ({ total: 10, unsynced: 3 })

function open(Dialog: typeof DeleteAccountDialog): void {
  // The cast is needed because only the session members these dialogs need are given here. Every
  // call also makes a new query client, so nothing cached by an earlier dialog is carried over.
  const session = { token: 'a', isAuthenticated: true, apiFetch, signOut } as unknown as AuthContextValue
  render(<Dialog open onOpenChange={change} />, { wrapper: createSurroundings(session, createQueryClient()) })
}
const button = (name: string) => screen.findByRole('button', { name })
const press = async (name: string) => fireEvent.click(await button(name))
/**
 * The key goes to whatever has the focus and bubbles up from there, as a real key press would.
 */
const pressEscape = () => fireEvent.keyDown(document.activeElement ?? document.body, { key: 'Escape' })

beforeEach(() => {
  account = { ...account, saveTranscriptionHistory: false }
  countTakes = async () => ({ total: 10, unsynced: 3 })
  window.getUser = async () => account
  playCore({
    db: { countHistory: () => countTakes(), reset: async () => {} },
    auth: { authFetch: async () => ({ status: 503 }) },
  })
})
// The dialog is unmounted first, while its answers and mocks are still in place. The answers
// object is shared by all tests, so it is emptied key by key.
afterEach(() => {
  cleanup()
  vi.clearAllMocks()
  for (const path of Object.keys(answers)) delete answers[path]
})

describe('signing out', () => {
  it('asks first when takes exist only here, and keeps everything when it is dismissed', async () => {
    open(SignOutHistoryGuardDialog)
    await screen.findByText(/3 of your 10 transcriptions here are not saved/)
    pressEscape()
    expect(change).toHaveBeenCalledWith(false)
    expect(signOut).not.toHaveBeenCalled()
  })

  it('asks nothing when the account has them all', async () => {
    countTakes = async () => ({ total: 10, unsynced: 0 })
    open(SignOutHistoryGuardDialog)
    await waitFor(() => expect(signOut).toHaveBeenCalledTimes(1))
    expect(screen.queryByRole('dialog')).toBeNull()
  })

  it('asks nothing when the account has them, though only its own list says so', async () => {
    account = { ...account, saveTranscriptionHistory: true }
    const take = storedTake({ uid: 'spoken today' })
    // The local count drops from 3 to 0 only when the records from the account are stored. A
    // sign-out without a dialog therefore proves that the account was asked before the takes were
    // counted; in the other order 3 would be at risk and the warning would show.
    const upsertHistoryServerRecords = async () => {
      countTakes = async () => ({ total: 10, unsynced: 0 })
      return [{ oldUid: take.uid, newUid: take.uid }]
    }
    const listUnsyncedHistory = async () => [take]
    playCore({ db: { countHistory: () => countTakes(), listUnsyncedHistory, upsertHistoryServerRecords } })
    const texts = [{ toneName: 'Email', processText: 'Hello.', createdAt: '' }]
    answers['/transcription/history'] = () =>
      Response.json({ data: { items: [{ uid: take.uid, processesTexts: texts }] } })
    open(SignOutHistoryGuardDialog)
    await waitFor(() => expect(signOut).toHaveBeenCalledTimes(1))
    expect(screen.queryByRole('dialog')).toBeNull()
  })

  it('never takes an unread history for an empty one', async () => {
    // A failed count makes countLoss return null, which losesNothing does not accept as zero, so
    // the general warning appears.
    countTakes = () => Promise.reject(new Error('locked'))
    open(SignOutHistoryGuardDialog)
    await screen.findByText('What is not saved to your account will be deleted for good.')
    expect(signOut).not.toHaveBeenCalled()
  })

  // The wording turns on total minus atRisk: 1 - 1 = 0 gives "your only transcription", 10 - 3 = 7
  // gives the plural, and 2 - 1 = 1 gives "the other one". With atRisk 0 the takes are left out,
  // and with them the remark about sync.
  it.each([
    [
      { atRisk: 1, total: 1 },
      'History sync is off, so your only transcription is not saved to your account - signing out deletes it for good. Save your history to keep it.',
    ],
    [
      { atRisk: 3, total: 10 },
      'History sync is off, so 3 of your 10 transcriptions here are not saved to your account yet - signing out deletes them for good. The other 7 are in your account and come back when you sign in again. Save your history to keep the ones you want.',
    ],
    [
      { atRisk: 1, total: 2 },
      'History sync is off, so 1 of your 2 transcriptions here is not saved to your account yet - signing out deletes it for good. The other one is in your account and comes back when you sign in again. Save your history to keep it.',
    ],
    [
      { atRisk: 0, total: 3, recordings: 1 },
      '1 recording has not become text yet - signing out deletes it for good. You can still recover it in your history.',
    ],
  ])('says what %j means', (loss, text) => {
    expect(describeLoss({ recordings: 0, ...loss }, true)).toBe(text)
  })
})

describe('deleting the account', () => {
  const refuse = (code: string, data = {}) => Response.json({ code, data }, { status: 409 })
  // Keeps only the bodies sent to the delete endpoint, since the request for the deletion info
  // goes through the same mock.
  const requests = () =>
    apiFetch.mock.calls.flatMap(([url, init]) => (url.endsWith('/delete') ? [JSON.parse(init!.body!)] : []))
  const info = (data: object) => {
    answers['/account/deletion-info'] = () => Response.json({ data })
  }
  // The button can be found before it may be pressed, so the click waits until aria-disabled reads
  // false.
  async function pressDelete(): Promise<void> {
    const remove = await button('Delete account')
    await waitFor(() => expect(remove.getAttribute('aria-disabled')).toBe('false'))
    fireEvent.click(remove)
  }

  it('promises a way back only when there is one', async () => {
    // Two cycles are behind this account, so the coming deletion is number 2 + 1 = 3 of 3.
    info({ nextDeletionFinal: true, deletionCycleCount: 2, maxCycles: 3 })
    open(DeleteAccountDialog)
    await screen.findByText('This is deletion 3 of 3 - your last one. There is no restore after this.')
    cleanup()
    // Without this entry the info request gets the 503. The pattern below ends right after "30
    // days.", so a promise to restore would not match.
    delete answers['/account/deletion-info']
    open(DeleteAccountDialog)
    await screen.findByText(/permanently deleted after 30 days\.$/)
  })

  it('lets nobody out while it is at work, and takes paid time only when told so', async () => {
    info({})
    // Holds the resolver of the latest delete request, which stays open until the test answers it.
    // The second request replaces it with its own.
    let answer = (_: Response) => {}
    answers['/account/delete'] = () =>
      new Promise((resolve) => {
        answer = resolve
      })
    open(DeleteAccountDialog)
    await pressDelete()
    await button('Deleting…')
    pressEscape()
    await press('Back to account')
    expect(change).not.toHaveBeenCalled()
    await act(async () => answer(refuse('FORFEITURE_ACK_REQUIRED', { creditBalance: 570 })))
    await screen.findByText(/^Your account holds 2 min of talk time\./)
    await press('Forfeit talk time and delete')
    // Still one request: pressing the button with the box unticked sent nothing.
    expect(requests()).toEqual([{ acknowledgeForfeiture: false }])

    fireEvent.click(screen.getByRole('checkbox'))
    await press('Forfeit talk time and delete')
    await button('Deleting…')
    await act(async () => answer(Response.json({ data: { restorable: false } })))
    await screen.findByText(/This deletion is final/)
    expect(requests().at(-1)).toEqual({ acknowledgeForfeiture: true })
    // The deletion is done but the person is still signed in, so that the final text can be read;
    // closing is what signs out.
    expect(signOut).not.toHaveBeenCalled()
    // The cross and Escape do the same as the dialog's button: the account is gone already.
    pressEscape()
    expect(signOut).toHaveBeenCalledTimes(1)
    expect(change).toHaveBeenCalledWith(false)
  })

  it.each([
    { closed: 'after the deletion', reply: () => Response.json({ data: {} }), signsOut: 1 },
    { closed: 'before the answer', reply: () => Response.json({ data: {} }), signsOut: 1 },
    { closed: 'before the answer', reply: () => refuse('FORFEITURE_ACK_REQUIRED'), signsOut: 0 },
  ])('signs out $signsOut times when the window is closed $closed', async ({ closed, reply, signsOut }) => {
    // The getter is replaced because visibilityState can't be assigned; the event alone would
    // leave it at its old value.
    const visibility = vi.spyOn(document, 'visibilityState', 'get')
    const close = () => {
      visibility.mockReturnValue('hidden')
      fireEvent(document, new Event('visibilitychange'))
    }
    info({})
    answers['/account/delete'] = () => {
      // Closing inside the reply puts it after the request has left and before its answer arrives.
      // Only a deletion that went through may then sign out, hence 1 for the success and 0 for the
      // refusal.
      if (closed === 'before the answer') close()
      return reply()
    }
    open(DeleteAccountDialog)
    await pressDelete()
    await screen.findByText(signsOut ? 'Account scheduled for deletion' : 'You still have paid talk time')
    if (closed === 'after the deletion') close()
    expect(signOut).toHaveBeenCalledTimes(signsOut)
    // Clearing the mocks in afterEach forgets calls but doesn't put the real getter back, so later
    // tests would find a hidden page.
    visibility.mockRestore()
  })

  it('knows its own deletion again whose answer was lost in an outage', async () => {
    info({})
    answers['/account/delete'] = () => Promise.reject(new Error('Failed to fetch'))
    open(DeleteAccountDialog)
    await pressDelete()
    await screen.findByText(/^Couldn't reach Wembrix/)
    // The second attempt is refused because the first one did arrive. The status read through
    // authFetch says pending, so the dialog shows the deletion as done. In the table below the
    // same refusal, with no lost attempt before it, is a plain block.
    answers['/account/delete'] = () => refuse('ALREADY_PENDING')
    const body = JSON.stringify({ data: { pending: true, restorable: true } })
    playCore({ auth: { authFetch: async () => ({ status: 200, body }) } })
    await press('Delete account')
    await screen.findByText('Account scheduled for deletion')
  })

  // The debt comes without an amount here, so its message leaves out the talk time. The last two
  // cases carry no refusal code and end in a general error.
  it.each([
    [
      () => refuse('OUTSTANDING_DEBT'),
      'Your account has an outstanding negative balance. Settle it before deleting your account - contact support if you need help.',
    ],
    [() => refuse('ALREADY_PENDING'), 'This account is already scheduled for deletion.'],
    [() => Response.json({}, { status: 500 }), "Couldn't delete your account. Please try again."],
    [
      () => Promise.reject(new Error('Failed to fetch')),
      "Couldn't reach Wembrix. Check your connection and try again.",
    ],
  ])('tells why it was refused: %#', async (reply, text) => {
    info({})
    answers['/account/delete'] = reply
    open(DeleteAccountDialog)
    await pressDelete()
    await screen.findByText(text)
    // No refusal or failure may look like a deletion that was accepted.
    expect(screen.queryByText('Account scheduled for deletion')).toBeNull()
  })
})
