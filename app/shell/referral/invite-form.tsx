/*
 * Sends a referral invite to one typed address. Mistakes in the address are shown at the field
 * before anything is sent; failures of sending appear as toasts.
 */
import { type FormEvent, useState } from 'react'
import { useSendReferralInvite, useUserProfile } from '../../api/account/hooks'
import { isSameEmail, isValidEmail } from '../../api/email'
import { toUserMessage } from '../../api/errors'
import { Button } from '../../components/ui/button'
import { TextField } from '../../components/ui/field'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'

const INVALID = 'Enter a valid email address.'

export function InviteForm() {
  const { data: profile } = useUserProfile()
  const { mutateAsync: send, isPending } = useSendReferralInvite()
  const [inviteEmail, setInviteEmail] = useState('')
  const [inviteEmailError, setInviteEmailError] = useState<string | null>(null)
  // The field keeps what was typed, spaces included, while every check and the request use this
  // trimmed form.
  const email = inviteEmail.trim()

  async function handleSendInvite(event: FormEvent): Promise<void> {
    // Keeps the browser from submitting the form itself, which would load the page anew.
    event.preventDefault()
    if (!email) return
    if (!isValidEmail(email)) return setInviteEmailError(INVALID)
    // This check is skipped while the profile is not loaded.
    if (profile?.email && isSameEmail(profile.email, email)) {
      return setInviteEmailError("That's your own email - invite a friend instead.")
    }
    setInviteEmailError(null)
    try {
      // Sending can fail in two ways: an answer with `ok` false, which brings its own message, or
      // a thrown error. Both leave the address in the field for another try; only success empties
      // it.
      const result = await send(email)
      if (!result.ok) return showErrorToast(result.message)
      setInviteEmail('')
      showSuccessToast(`Invite sent to ${result.email}.`)
    } catch (error) {
      showErrorToast(toUserMessage(error, "Couldn't send that invite. Please try again."))
    }
  }

  return (
    <form noValidate onSubmit={handleSendInvite} className="mt-4">
      <label htmlFor="referral-invite-email" className="font-medium text-ink-strong">
        Send invites
      </label>
      <div className="mt-1.5 flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <TextField
            id="referral-invite-email"
            type="email"
            placeholder="friend@example.com"
            maxLength={254}
            value={inviteEmail}
            error={inviteEmailError}
            disabled={isPending}
            onChange={(event) => {
              setInviteEmail(event.target.value)
              // An old complaint goes at the first change; the address is judged again on leaving
              // the field or on sending.
              setInviteEmailError(null)
            }}
            onBlur={() => email && !isValidEmail(email) && setInviteEmailError(INVALID)}
          />
        </div>
        <Button type="submit" disabled={isPending || !email}>
          {isPending ? 'Sending…' : 'Send'}
        </Button>
      </div>
    </form>
  )
}
