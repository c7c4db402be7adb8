import { useUserProfile } from '../../../api/account/hooks'
import { useLogout } from '../../../api/session/sign-out'
import { Button } from '../../../components/ui/button'

export function AccountSection() {
  const { data: profile } = useUserProfile()
  const signOut = useLogout()
  return (
    <div className="mt-6 flex items-center justify-between gap-6 rounded-card border border-line p-4">
      <p className="min-w-0">
        <span className="block truncate font-medium text-ink-strong">
          {profile?.firstName} {profile?.lastName}
        </span>
        <span className="block truncate text-ink-soft">{profile?.email}</span>
      </p>
      <Button look="secondary" onClick={signOut}>
        Sign out
      </Button>
    </div>
  )
}
