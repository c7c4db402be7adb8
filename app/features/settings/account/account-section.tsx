import { useUserProfile } from '../../../api/account/hooks'
import { SignOutButton } from './sign-out-button'

export function AccountSection() {
  const { data: profile } = useUserProfile()
  return (
    <div className="mt-6 flex items-center justify-between gap-6 rounded-card border border-line p-4">
      <p className="min-w-0">
        <span className="block truncate font-medium text-ink-strong">
          {profile?.firstName} {profile?.lastName}
        </span>
        <span className="block truncate text-ink-soft">{profile?.email}</span>
      </p>
      <SignOutButton />
    </div>
  )
}
