import { useEffect, useState } from 'react'
import { useAnalytics } from '../analytics/use-analytics'
import { useAccountInfo, useUsage } from '../api/account/hooks'
import { useAuth } from '../api/session/auth'
import { useUserSwitch } from '../api/session/user-switch'
import { useSyncUserAppVersion } from '../background/app-version'
import { usePrefetchOnStartup } from '../background/prefetch'
import { deferred } from '../components/deferred'
import { DictationRuntimeBridge } from '../dictation/runtime-bridge'
import { useStyleShareDeepLink } from '../features/styles/sharing/use-style-share-deep-link'
import { useWindowCloseHolds } from './close-holds'
import { useKeyboardReturn } from './keyboard-return'
import { LoadingScreen } from './loading-screen'
import { MainWindow } from './main-window/main-window'
import { loadAllPages } from './main-window/pages'
import { OfflineBanner } from './offline-banner'
import { type RootScreen, useRootScreen } from './root-screen'
import { useSessionEnd } from './session-end'
import { type NewcomerQuestion, useNewcomer } from './sign-in/newcomer'
import { useTextInputFocusReports } from './text-input-focus'

const AuthScreen = deferred(async () => (await import('./sign-in/auth-screen')).AuthScreen)

/** Onboarding is shown once in the life of an account, so its script is loaded only then. */
const OnboardingScreen = deferred(async () => {
  const { OnboardingScreen } = await import('../features/onboarding/onboarding-screen')
  // The main screen follows, and will find its pages loaded.
  void loadAllPages()
  return OnboardingScreen
})

const Synchronisation = deferred(async () => (await import('../background/synchronisation')).Synchronisation)

const DictionaryCorrectionSuggestions = deferred(
  async () => (await import('../background/corrections/suggestions')).DictionaryCorrectionSuggestions,
)

const INITIAL_LOAD_DONE_KEY = 'wembrix.initialLoadDone'

/** The window's root: it chooses what is shown, and mounts what works whatever is shown. */
export function App() {
  const session = useAuth()
  const isDeviceReady = useUserSwitch(session.token)
  const question = useNewcomer()
  // While it is open whether a newcomer takes over, nothing of the user who is signed in is shown.
  const token = question ? null : session.token
  const { screen, endOnboarding } = useRootScreen({ ...session, token, isDeviceReady })

  usePrefetchOnStartup()
  // A query is refreshed only while something uses it, and these two are always needed.
  useAccountInfo()
  useUsage()
  useSyncUserAppVersion()
  useWindowCloseHolds()
  useTextInputFocusReports()
  useKeyboardReturn()
  useSessionEnd()
  // No takes are made while the device still holds another person's: the clearing would delete them, too.
  const isDeviceOthers = question !== null || (Boolean(token) && !isDeviceReady)
  useRuntimeHold(screen === 'onboarding' || isDeviceOthers)
  useStyleShareDeepLink({ enabled: screen === 'main' })
  useScreenViews(screen)
  const wasLoadedBefore = useInitialLoad(screen)

  return (
    <>
      <Screen
        screen={screen}
        wasLoadedBefore={wasLoadedBefore}
        trouble={session.error}
        question={question}
        onOnboarded={() => {
          session.markOnboarded()
          endOnboarding()
        }}
      />
      {isDeviceReady && <Synchronisation />}
    </>
  )
}

interface ScreenProps {
  screen: RootScreen
  wasLoadedBefore: boolean
  /** Why loading takes so long, in words for the user. */
  trouble: string | null
  question: NewcomerQuestion | null
  onOnboarded(): void
}

function Screen({ screen, wasLoadedBefore, trouble, question, onOnboarded }: ScreenProps) {
  const loading = (
    <LoadingScreen message={trouble ?? (wasLoadedBefore ? 'Just a moment' : 'Setting up Wembrix')}>
      <OfflineBanner />
    </LoadingScreen>
  )
  switch (screen) {
    case 'loading':
      return loading
    case 'auth':
      return <AuthScreen meanwhile={loading} question={question} />
    case 'onboarding':
      return <OnboardingScreen onComplete={onOnboarded} />
    case 'main':
      return (
        <>
          <DictationRuntimeBridge />
          <MainWindow />
          <DictionaryCorrectionSuggestions />
        </>
      )
  }
}

/** Keeps the dictation runtime at rest: during the set-up, and while the device holds another person's takes. */
function useRuntimeHold(hold: boolean): void {
  useEffect(() => {
    void window.conveyor.dictationRuntime.setOnboardingHold(hold).catch(() => {})
  }, [hold])
}

function useScreenViews(screen: RootScreen): void {
  const { capture } = useAnalytics()
  useEffect(() => {
    // The mark shows in the timeline of the web inspector, and the benchmark reads it.
    performance.mark(`screen ${screen}`)
    if (screen !== 'auth' && screen !== 'onboarding') return
    const surface = screen === 'auth' ? 'auth' : 'main_window'
    capture('screen_viewed', { screen, screen_type: 'page', surface })
  }, [screen, capture])
}

/** Whether this window has shown more than its loading screen before, in this page's life or an earlier one. */
function useInitialLoad(screen: RootScreen): boolean {
  const [isDone, setDone] = useState(() => sessionStorage.getItem(INITIAL_LOAD_DONE_KEY) === '1')
  useEffect(() => {
    if (isDone || screen === 'loading') return
    sessionStorage.setItem(INITIAL_LOAD_DONE_KEY, '1')
    setDone(true)
  }, [isDone, screen])
  return isDone
}
