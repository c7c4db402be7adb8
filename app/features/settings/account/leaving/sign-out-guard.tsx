/*
 * Signs the user out, but stops at a warning when takes or recordings would be lost or could not
 * be counted. Guard starts in a checking phase that draws nothing, and goes on to the sign-out or
 * to the warning. From there the user can leave, upload the takes, or turn on saving, which leads
 * back to a new count. Every way out of the session runs through signOutNow, which acts once.
 * After saving is turned on or an upload falls short, the loss is counted again, because some
 * takes may have reached the account.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { AuthResult } from '../../../../../main/ipc/schemas'
import { toBackendUserUid } from '../../../../../shared/account/uid'
import { useAnalytics } from '../../../../analytics/use-analytics'
import { useAccountInfo } from '../../../../api/account/hooks'
import { useUpdateSaveTranscriptionHistory } from '../../../../api/account/settings'
import { withRequestTimeout } from '../../../../api/connectivity'
import { useAuth } from '../../../../api/session/auth'
import { useLogout } from '../../../../api/session/sign-out'
import { getUnsyncedHistoryForUser } from '../../../../api/takes/client'
import { REACHABILITY_TIMEOUT_MS } from '../../../../api/transport'
import { Button } from '../../../../components/ui/button'
import { Dialog } from '../../../../components/ui/dialog'
import { Spinner } from '../../../../components/ui/spinner'
import { showSuccessToast } from '../../../../components/ui/toasts'
import { findMissing } from '../../../../history/sync/arrived'
import { HistorySyncEnableDialog } from '../../../../history/sync/sync-enable-dialog'
import { historyToTranscriptionBulkItem, uploadHistory } from '../../../../history/sync/upload'
import { countLoss, describeLoss, type Loss, losesNothing } from './loss'

const NOT_UPLOADED = "They couldn't be saved. Nothing is lost: check your connection and try again."

/**
 * An unknown loss is reported as absent counts, not as zeros.
 */
const countsOf = (loss: Loss | null) => ({ at_risk_count: loss?.atRisk, total_count: loss?.total })

interface SignOutHistoryGuardDialogProps {
  open: boolean
  onOpenChange(open: boolean): void
}

/** Signs out, but asks first when that deletes something that exists only on this device. */
export function SignOutHistoryGuardDialog({ open, onOpenChange }: SignOutHistoryGuardDialogProps) {
  // Closing unmounts Guard, so each opening starts with a fresh check and fresh refs.
  return open ? <Guard onClose={() => onOpenChange(false)} /> : null
}

function Guard({ onClose }: { onClose(): void }) {
  const { apiFetch, token } = useAuth()
  const { data: account, isLoading } = useAccountInfo()
  const { mutateAsync: saveHistory } = useUpdateSaveTranscriptionHistory()
  const signOut = useLogout()
  const { capture } = useAnalytics()
  const [phase, setPhase] = useState<'checking' | 'warn' | 'enable'>('checking')
  const [loss, setLoss] = useState<Loss | null>(null)
  // A ref changes at once, while state would wait for the next render and let a second call
  // through.
  const hasSignedOut = useRef(false)
  const hasEnabled = useRef(false)
  // Falls back on the token when the account could not be read or has an empty id.
  const userUid = account?.user.id || toBackendUserUid(token)
  // Undefined means not known, which Warning treats differently from false.
  const keepsHistory = account?.data.saveTranscriptionHistory

  function signOutNow(): void {
    if (hasSignedOut.current) return
    hasSignedOut.current = true
    onClose()
    signOut()
  }

  function warn(found: Loss | null): void {
    setLoss(found)
    setPhase('warn')
    capture('prompt_shown', {
      prompt_type: 'history_sign_out_warning',
      surface: 'main_window',
      ...countsOf(found),
    })
  }

  /**
   * Asks the account which takes it has. It has had most of them since they were spoken, but this device learns that
   * only when it asks.
   */
  async function askAccount(): Promise<void> {
    const records = await getUnsyncedHistoryForUser(userUid)
    await findMissing(records, { apiFetch, userUid })
  }

  // As an effect event this sees the latest uid and setting without making the effect run again
  // when they change.
  const check = useEffectEvent(async (isCurrent: () => boolean) => {
    // An error is dropped on purpose: the count may then still include takes the account has,
    // which costs a needless warning but no data.
    if (keepsHistory) await withRequestTimeout(askAccount(), REACHABILITY_TIMEOUT_MS).catch(() => {})
    const found = await countLoss(userUid)
    // The guard may have been closed during the waits above, and a dismissed dialog must not sign
    // anybody out.
    if (!isCurrent()) return
    if (losesNothing(found)) signOutNow()
    else warn(found)
  })
  useEffect(() => {
    // Until loading ends, the setting is unknown, and the check would skip asking the account.
    if (isLoading) return
    let isCurrent = true
    void check(() => isCurrent)
    return () => {
      isCurrent = false
    }
  }, [isLoading])

  async function enable(): Promise<AuthResult> {
    const result = await saveHistory(true)
    // A refusal goes back to the dialog unchanged, and hasEnabled stays false, so closing it leads
    // back to the warning.
    if (!result.ok) return result
    hasEnabled.current = true
    showSuccessToast('History sync turned on')
    capture('setting_changed', {
      setting_key: 'save_transcription_history',
      control_type: 'toggle',
      sync_scope: 'account',
      surface: 'main_window',
      source: 'sign_out_guard',
      value: true,
      previous_value: false,
    })
    return result
  }

  /**
   * Called when the dialog that turns the saving on is closed. Signs out only if fewer takes are at risk now: the user
   * may have chosen to save just those to come.
   */
  async function afterEnabling(): Promise<void> {
    if (!hasEnabled.current) return setPhase('warn')
    // Reset so that a later visit to the dialog that changes nothing isn't taken for another
    // success.
    hasEnabled.current = false
    setPhase('checking')
    const found = await countLoss(userUid)
    // With 3 at risk before, 1 now signs out, while 3 now warns again. A count that failed before
    // stands as 0, which nothing can be below, so that case warns as well.
    if (found && found.atRisk < (loss?.atRisk ?? 0)) signOutNow()
    else warn(found)
  }

  // Drawing nothing here keeps a dialog from flashing up when there is nothing to lose.
  if (phase === 'checking') return null
  if (phase === 'enable') {
    return (
      <HistorySyncEnableDialog
        open
        onOpenChange={() => void afterEnabling()}
        userBackendUid={userUid}
        apiFetch={apiFetch}
        onEnableCloudHistory={enable}
      />
    )
  }
  return (
    <Warning
      loss={loss}
      userUid={userUid}
      keepsHistory={keepsHistory}
      onEnable={() => setPhase('enable')}
      onNotSaved={async () => setLoss(await countLoss(userUid))}
      onSignOut={signOutNow}
      onClose={onClose}
    />
  )
}

interface WarningProps {
  loss: Loss | null
  userUid: string
  /** Whether the account keeps the history; absent while that has not been read. */
  keepsHistory: boolean | undefined
  onEnable(): void
  /** Called when not all takes could be saved: some may have been. */
  onNotSaved(): void
  onSignOut(): void
  onClose(): void
}

/** Says what would be lost, and offers the way in which it can be kept. */
function Warning(props: WarningProps) {
  const { loss, userUid, keepsHistory, onEnable, onNotSaved, onSignOut, onClose } = props
  const { apiFetch } = useAuth()
  const { capture } = useAnalytics()
  const [isUploading, setUploading] = useState(false)
  const [error, setError] = useState<string | null>(null)
  // Uploading takes can't help when only recordings are at risk, as with atRisk 0 and recordings
  // 1, and an unread setting gives no ground for either offer; both leave staying. A null loss
  // goes by the setting alone.
  const keep = loss?.atRisk === 0 || keepsHistory === undefined ? 'stay' : keepsHistory ? 'upload' : 'enable'

  // The new count lets the warning show what is still missing after a partial upload.
  function fail(): void {
    setError(NOT_UPLOADED)
    onNotSaved()
  }

  async function upload(): Promise<void> {
    setError(null)
    setUploading(true)
    try {
      // Read again at the click, since the list may have changed since the warning was counted.
      const records = await getUnsyncedHistoryForUser(userUid)
      const sendable = records.filter(historyToTranscriptionBulkItem)
      const problem = await uploadHistory(sendable, { apiFetch, userUid })
      // Signs out only when every take was sent. With 5 unsaved and 4 that can be turned into an
      // upload item, the 4 are sent and the dialog still stays open with the error.
      if (problem || sendable.length < records.length) fail()
      else onSignOut()
    } catch {
      fail()
    }
    setUploading(false)
  }

  return (
    <Dialog
      title="Signing out will clear this device"
      description={describeLoss(loss, keepsHistory === false)}
      onClose={onClose}
      busy={isUploading}
      // The dialog itself takes the keyboard, so that a key which is still held answers nothing.
      focusSelf
    >
      {error && (
        <p role="alert" className="mt-4 text-danger">
          {error}
        </p>
      )}
      <footer className="mt-6 flex justify-end gap-2">
        <Button
          look="secondary"
          disabled={isUploading}
          onClick={() => {
            capture('prompt_dismissed', {
              prompt_type: 'history_sign_out_warning',
              answered: false,
              surface: 'main_window',
              ...countsOf(loss),
            })
            onSignOut()
          }}
        >
          Sign out
        </Button>
        {keep === 'enable' && (
          <Button
            onClick={() => {
              capture('button_clicked', {
                button_id: 'enable_save_history',
                feature: 'history',
                surface: 'main_window',
                control_type: 'button',
                action_type: 'submit',
                source: 'sign_out_guard',
                ...countsOf(loss),
              })
              onEnable()
            }}
          >
            Enable save history
          </Button>
        )}
        {keep === 'upload' && (
          <Button disabled={isUploading} onClick={() => void upload()}>
            {isUploading && <Spinner />}
            {isUploading ? 'Saving…' : 'Save them and sign out'}
          </Button>
        )}
        {keep === 'stay' && <Button onClick={onClose}>Stay signed in</Button>}
      </footer>
    </Dialog>
  )
}
