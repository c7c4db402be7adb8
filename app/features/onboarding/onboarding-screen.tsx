import { useEffect, useEffectEvent, useState } from 'react'
import { DEFAULT_SONIOX_STT_MODEL } from '../../../shared/account/access'
import { updateUser } from '../../api/account/settings'
import { resource } from '../../components/resource'
import { SplashScreen } from '../../components/splash-screen'
import { Button } from '../../components/ui/button'

/** A new account has no steps to take yet: it is set up and goes straight on. */
export function OnboardingScreen({ onComplete }: { onComplete(): void }) {
  const [hasFailed, setFailed] = useState(false)
  const setUp = useEffectEvent(async () => {
    const { ok } = await updateUser({ has_onboarded: true, sttModel: DEFAULT_SONIOX_STT_MODEL })
    if (ok) onComplete()
    else setFailed(true)
  })
  useEffect(() => {
    if (!hasFailed) void setUp()
  }, [hasFailed])

  if (!hasFailed)
    return <SplashScreen message="Setting up your account" icon={resource('icons/avatar-svg.svg')} />
  return (
    <div className="flex h-full flex-col items-center justify-center gap-5" role="alert">
      <p className="text-lead">We couldn't set up your account.</p>
      <Button onClick={() => setFailed(false)}>Try again</Button>
    </div>
  )
}
