/*
 * Leads through deleting an account as a small state machine: 'confirm', then 'forfeit', 'blocked'
 * or 'done' as the answer demands. `submit` sends the request, lets `phaseAfter` pick the next
 * phase, shows an error when there is none, and has `report` record the outcome. Each phase
 * renders through `Frame`, which lays out the dialog and moves the focus when the question
 * changes. Once the phase is 'done', every way out goes through `leave`, which signs the user out.
 */
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useAnalytics } from '../../../../analytics/use-analytics'
import type { DeleteAccountResult } from '../../../../api/billing/deletion'
import { useDeleteAccount, useDeletionCycleInfo } from '../../../../api/billing/hooks'
import { useLogout } from '../../../../api/session/sign-out'
import { Banner } from '../../../../components/ui/banner'
import { Button } from '../../../../components/ui/button'
import { Checkbox } from '../../../../components/ui/checkbox'
import { Dialog } from '../../../../components/ui/dialog'
import { Spinner } from '../../../../components/ui/spinner'
import { useIsWindowVisible } from '../../../../dictation/window-visibility'
import { describeBalance, describeDone, describeEnd, type Phase, phaseAfter, REFUSALS } from './deletion'
import { useHeldNavigation } from './held-navigation'

/**
 * Shown when a failed answer brings no message of its own.
 */
const NOT_DELETED = "Couldn't delete your account. Please try again."
/**
 * Stands in when the cycle info doesn't say how many deletions there may be.
 */
const MAX_CYCLES = 3

interface DeleteAccountDialogProps {
  open: boolean
  onOpenChange(open: boolean): void
}

/** The dialog begins anew each time that it is opened, and still knows of a request that got no answer. */
export function DeleteAccountDialog({ open, onOpenChange }: DeleteAccountDialogProps) {
  // The mutation's hook is called out here because `Deletion` unmounts on closing, which resets
  // its phase, error and checkbox.
  const { mutateAsync } = useDeleteAccount()
  return open ? <Deletion requestDeletion={mutateAsync} onClose={() => onOpenChange(false)} /> : null
}

interface DeletionProps {
  requestDeletion: ReturnType<typeof useDeleteAccount>['mutateAsync']
  onClose(): void
}

function Deletion({ requestDeletion, onClose }: DeletionProps) {
  const { data: cycle, isFetching: isAsking } = useDeletionCycleInfo(true)
  const signOut = useLogout()
  const { capture } = useAnalytics()
  const [phase, setPhase] = useState<Phase>({ name: 'confirm' })
  const [error, setError] = useState<string | null>(null)
  const [agrees, setAgrees] = useState(false)
  const [isDeleting, setDeleting] = useState(false)
  useHeldNavigation(isDeleting)

  // `acknowledge` says whether the user agreed to lose paid talk time: false from the first
  // question, true from the 'forfeit' one. An answer without a next phase leaves the current
  // question open with an error, so it can be tried again.
  async function submit(acknowledge: boolean): Promise<void> {
    setError(null)
    setDeleting(true)
    const result = await requestDeletion(acknowledge)
    setDeleting(false)
    const next = phaseAfter(result)
    if (next) setPhase(next)
    else setError(result.message || NOT_DELETED)
    report(result, acknowledge)
  }

  // Only an explicit false makes a deletion count as not restorable, and a missing or zero cycle
  // is recorded as 1.
  function report({ ok, code, data }: DeleteAccountResult, acknowledge: boolean): void {
    if (ok) {
      return capture('account_deletion_requested', {
        restorable: data?.restorable !== false,
        deletion_cycle: data?.deletionCycle || 1,
        forfeited_credits: acknowledge,
      })
    }
    // Codes without an entry in `REFUSALS`, and failures without a code, go unrecorded; the user
    // still sees what `submit` makes of them.
    const reason = code && REFUSALS[code]
    if (!reason) return
    // For other codes this is false, and spreading false adds nothing. With the forfeiture code
    // and a balance of 12, the event also carries `credit_balance: 12`.
    const balance = code === 'FORFEITURE_ACK_REQUIRED' && { credit_balance: data?.creditBalance || 0 }
    capture('account_deletion_blocked', { reason, ...balance })
  }

  // `aria-disabled` leaves the button focusable and clickable, so the handler has to check
  // `isDeleting` itself.
  const back = (label: string) => (
    <Button look="secondary" aria-disabled={isDeleting} onClick={() => isDeleting || onClose()}>
      {label}
    </Button>
  )
  // `isReady` is the condition of the phase itself, and the lock during a request is added here,
  // so a second click can't send another one.
  const remove = (label: string, isReady: boolean, acknowledge: boolean) => (
    <Button
      look="destructive"
      aria-disabled={isDeleting || !isReady}
      onClick={() => isReady && !isDeleting && void submit(acknowledge)}
    >
      {isDeleting && <Spinner />}
      {isDeleting ? 'Deleting…' : label}
    </Button>
  )
  const frame = { onClose, error, busy: isDeleting }
  /** Signs out of this device, whichever way the dialog is left: the account is gone already. */
  function leave(): void {
    // Closing takes `Deletion` off the screen, but the calls after it still run, since this
    // function already holds them.
    onClose()
    capture('auth_signed_out', { reason: 'account_deleted' })
    signOut()
  }
  // Closing the window is such a way, also while the answer is awaited: the widget would go on in the name of the
  // deleted account.
  const isLeft = !useIsWindowVisible() && phase.name === 'done'
  // `leave` is a new function on every render. The effect event calls the latest one without
  // making it a dependency, so the effect runs only when `isLeft` changes.
  const leaveWithWindow = useEffectEvent(leave)
  useEffect(() => {
    if (isLeft) leaveWithWindow()
  }, [isLeft])

  switch (phase.name) {
    case 'confirm':
      // Deleting is possible once the cycle is known, even while it is fetched again, or once the
      // fetch has ended without one, so a failed lookup doesn't block it. For the warning, a count
      // of 2 without a given maximum reads "deletion 3 of 3".
      return (
        <Frame
          {...frame}
          title="Delete your Wembrix account?"
          description={`This will delete all your data, memory, and dictionary, locally and on our servers.${describeEnd(cycle)}`}
          buttons={
            <>
              {back('Back to account')}
              {/* The button waits until it is known whether the account could be restored. */}
              {remove('Delete account', Boolean(cycle) || !isAsking, false)}
            </>
          }
        >
          {cycle?.nextDeletionFinal === true && (
            <Banner look="warning" className="mt-4">
              {`This is deletion ${(cycle.deletionCycleCount ?? 0) + 1} of ${cycle.maxCycles ?? MAX_CYCLES} - your last one. There is no restore after this.`}
            </Banner>
          )}
        </Frame>
      )
    case 'forfeit':
      // Here the checkbox makes the button ready, and the request is sent with `acknowledge` set
      // to true.
      return (
        <Frame
          {...frame}
          title="You still have paid talk time"
          description={`${describeBalance(phase.creditBalance)} Deleting your account forfeits it for good: it is non-refundable and will not carry over to a new account.`}
          buttons={
            <>
              {back('Keep my account')}
              {remove('Forfeit talk time and delete', agrees, true)}
            </>
          }
        >
          <label htmlFor="forfeit" className="mt-4 flex items-start gap-2.5">
            <Checkbox id="forfeit" checked={agrees} onChange={setAgrees} disabled={isDeleting} />I understand
            my remaining talk time will be forfeited for good and is non-refundable.
          </label>
        </Frame>
      )
    case 'blocked':
      // There is no button to delete in this phase; closing the dialog and opening it again leads
      // back to 'confirm'.
      return (
        <Frame
          {...frame}
          title="Account can't be deleted yet"
          description={phase.message}
          buttons={back('Back to account')}
        />
      )
    case 'done':
      // `onClose` has to follow the spread of `frame`, or the plain closing in there would win and
      // the dialog could be dismissed without signing out.
      return (
        <Frame
          {...frame}
          onClose={leave}
          title="Account scheduled for deletion"
          description={describeDone(phase)}
          buttons={<Button onClick={leave}>Sign out</Button>}
        />
      )
  }
}

interface FrameProps {
  title: string
  description: string
  error: string | null
  busy: boolean
  onClose(): void
  buttons: ReactNode
  children?: ReactNode
}

/**
 * `description`, `busy` and `onClose` pass straight on to `Dialog` through the rest.
 */
function Frame({ title, error, buttons, children, ...dialog }: FrameProps) {
  const content = useRef<HTMLDivElement>(null)
  // Starts as the current title, so the effect leaves the focus alone on the first mount and acts
  // only when a later phase brings another title.
  const lastTitle = useRef(title)
  // The dialog itself takes the keyboard for each new question: the question is read out, and a second press of the
  // same key does not answer it.
  useEffect(() => {
    if (lastTitle.current !== title) content.current?.closest<HTMLElement>('[role=dialog]')?.focus()
    lastTitle.current = title
  }, [title])
  return (
    <Dialog title={title} {...dialog}>
      <div ref={content}>
        {children}
        {error && (
          <p role="alert" className="mt-4 text-danger wrap-anywhere">
            {error}
          </p>
        )}
        <footer className="mt-6 flex justify-end gap-2">{buttons}</footer>
      </div>
    </Dialog>
  )
}
