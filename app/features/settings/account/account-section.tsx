/*
 * Shows the account settings to a signed-in user: profile, persona, and a footer to delete the
 * account, sign out or save. One `useProfile` result is shared by the card, the panel and the Save
 * button, so they all work on the same edits. Deleting and signing out only open dialogs here, and
 * those carry the action through.
 */
import { useEffect, useState } from 'react'
import { useAnalytics } from '../../../analytics/use-analytics'
import { useAuth } from '../../../api/session/auth'
import { Button } from '../../../components/ui/button'
import { DeleteAccountDialog } from './leaving/delete-account-dialog'
import { SignOutHistoryGuardDialog } from './leaving/sign-out-guard'
import { PersonaPanel } from './persona/persona-panel'
import { countWords, PERSONA_WORD_LIMIT } from './persona/persona-text'
import { ProfileCard } from './profile-card'
import { SettingsFooter } from './settings-footer'
import { useProfile } from './use-profile'

export function AccountSection() {
  const { isAuthenticated } = useAuth()
  const { captureOnce } = useAnalytics()
  useEffect(() => {
    captureOnce('settings:account:section:viewed', 'screen_viewed', {
      screen: 'settings',
      screen_type: 'section',
      section: 'account',
      surface: 'settings',
    })
  }, [captureOnce])
  // `Account` is a component of its own so that `useProfile` runs only while somebody is signed
  // in; a hook could not be called conditionally in here.
  return isAuthenticated ? <Account /> : <p>Sign in to see your account details.</p>
}

function Account() {
  const profile = useProfile()
  const { persona, error, isSaving, hasChanges, isUnsaved, save } = profile
  const { capture } = useAnalytics()
  // The dialogs stay mounted and are told through `open` whether to show. They also report their
  // own closing, which sets the flag back.
  const [isDeleting, setDeleting] = useState(false)
  const [isSigningOut, setSigningOut] = useState(false)
  // A persona of null never counts as too long, and one with exactly `PERSONA_WORD_LIMIT` words
  // still fits.
  const isOverLimit = persona !== null && countWords(persona) > PERSONA_WORD_LIMIT
  // The Save button is only marked with `aria-disabled`, which does not stop clicks, so its
  // handler has to test this value as well.
  const canSave = hasChanges && !isSaving && !isOverLimit

  // Adds the fields that the footer's clicks share, leaving the callers to give the id and the
  // kind of action.
  function reportClick(button_id: string, action_type: string): void {
    capture('button_clicked', {
      button_id,
      feature: 'account',
      screen: 'settings',
      surface: 'settings',
      control_type: 'button',
      action_type,
    })
  }

  return (
    <>
      <ProfileCard profile={profile} />
      <PersonaPanel profile={profile} isOverLimit={isOverLimit} />
      <SettingsFooter>
        <div className="flex min-w-0 items-center gap-3">
          <Button
            look="ghost"
            className="-ml-4 text-danger! hover:bg-danger-soft"
            onClick={() => {
              // Reports the click that opens the dialog, not a deletion; the dialog reports the
              // outcome itself.
              reportClick('delete_account', 'destructive')
              setDeleting(true)
            }}
          >
            Delete
          </Button>
          {error && (
            <p role="alert" title={error} className="truncate text-caption text-danger">
              {error}
            </p>
          )}
        </div>
        <div className="flex gap-2">
          <Button
            look="secondary"
            onClick={() => {
              reportClick('sign_out', 'submit')
              setSigningOut(true)
            }}
          >
            Sign out
          </Button>
          {/* The button keeps the keyboard while there is nothing to save. */}
          <Button data-unsaved={isUnsaved} aria-disabled={!canSave} onClick={() => canSave && void save()}>
            {isSaving ? 'Saving…' : 'Save'}
          </Button>
        </div>
      </SettingsFooter>
      <DeleteAccountDialog open={isDeleting} onOpenChange={setDeleting} />
      <SignOutHistoryGuardDialog open={isSigningOut} onOpenChange={setSigningOut} />
    </>
  )
}
