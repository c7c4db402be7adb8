/*
 * Signs a person out at once when nothing would be lost, and puts a question in between otherwise.
 * A press counts the unsynced takes and what the rescue store lists, the count is turned into a
 * sentence, and that sentence in state is what opens the dialog. Confirming runs the same sign-out
 * as the direct path.
 */
import { useState } from 'react'
import { toBackendUserUid } from '../../../../shared/account/uid'
import { useAuth } from '../../../api/session/auth'
import { useLogout } from '../../../api/session/sign-out'
import { ConfirmDialog } from '../../../components/confirm-dialog'
import { Button } from '../../../components/ui/button'

/** Takes and recordings that exist nowhere else; null when that can't be told. */
async function countUnsaved(userUid: string): Promise<number | null> {
  const { db, rescueStore } = window.conveyor
  try {
    const [{ unsynced }, recordings] = await Promise.all([db.countHistory(userUid), rescueStore.list()])
    return unsynced + recordings.length
  } catch {
    // A failure of either read ends up here. Null is kept apart from 0, because 0 would sign out
    // without asking.
    return null
  }
}

function describe(unsaved: number | null): string {
  if (unsaved === null) return 'What is not saved to your account will be deleted for good.'
  if (unsaved === 1) return 'One take exists only here. Signing out deletes it for good.'
  return `${unsaved} takes exist only here. Signing out deletes them for good.`
}

/** Asks before anything is lost that exists only on this device. */
export function SignOutButton() {
  const { token } = useAuth()
  const signOut = useLogout()
  const [question, setQuestion] = useState<string | null>(null)

  async function askOrSignOut(): Promise<void> {
    const unsaved = await countUnsaved(toBackendUserUid(token))
    // Only an exact 0 skips the question: 2 unsynced takes and 1 recording make 3 and open the
    // dialog, and so does null.
    if (unsaved === 0) signOut()
    else setQuestion(describe(unsaved))
  }

  return (
    <>
      <Button look="secondary" onClick={askOrSignOut}>
        Sign out
      </Button>
      <ConfirmDialog
        open={question !== null}
        onOpenChange={() => setQuestion(null)}
        title="Signing out will clear this device"
        description={question ?? ''}
        confirmLabel="Sign out"
        onConfirm={signOut}
      />
    </>
  )
}
