/*
 * Shows the first step of setting up, in which people agree to the terms and are sent to the
 * browser. The click only starts the sign-in: its result comes later, either as a session from
 * outside or as an error pushed to the window. Messages from the click and from pushed errors
 * share one state, which goes before the reason that the session itself gives. A question about
 * another person's data is laid over the screen as a dialog.
 */
import { ArrowUpRight } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { webSiteUrl } from '../../../shared/build-settings'
import { useAnalytics } from '../../analytics/use-analytics'
import { useConveyor } from '../../api/conveyor'
import { useAuth } from '../../api/session/auth'
import { readAuthPushError } from '../../api/session/auth-errors'
import { AuthFlowHeader, type AuthFlowStep } from '../../components/auth-flow-header'
import { Button } from '../../components/ui/button'
import { Checkbox } from '../../components/ui/checkbox'
import { Spinner } from '../../components/ui/spinner'
import { Tooltip } from '../../components/ui/tooltip'
import { UpdateNudgeButton } from '../updates/nudges'
import { formatAuthErrorMessage } from './auth-error-message'
import type { NewcomerQuestion } from './newcomer'
import { NewcomerDialog } from './newcomer-dialog'
import { SpokenNote } from './spoken-note'

/**
 * The first of four steps is active, which matches the 25 percent given to the header.
 */
const AUTH_FLOW_STEPS: AuthFlowStep[] = [
  { key: 'sign-in', label: 'Sign In', status: 'active' },
  { key: 'permissions', label: 'Permissions', status: 'upcoming' },
  { key: 'setup', label: 'Set Up', status: 'upcoming' },
  { key: 'learn', label: 'Learn', status: 'upcoming' },
]

/**
 * Serves returning users, new users and errors alike, so each way out of the browser flow ends on
 * the same page.
 */
const SIGN_IN_CALLBACK_URL = webSiteUrl('/sign-in')

/**
 * The sentence as a screen reader says it. It would miss a blank if it were put together from the lines on the screen.
 */
const CONSENT = 'By signing in, you agree to our Terms of Service and Privacy Policy.'

/** For so long a second click opens no second page: it belongs to a double click. */
const DOUBLE_CLICK_MS = 1000
/** The route by which the core turns the browser's code into a session. */
const EXCHANGE_PATH = '/electron/token'
const EXCHANGE_FAILED = 'Signing in could not be finished. Check your connection and try again.'
const EXCHANGE_REFUSED = 'This sign-in is no longer valid. Please sign in again.'

/**
 * Outside the application window.requestAuth is absent. The error thrown then ends in the catch of
 * signIn and is shown like any other.
 */
async function requestBrowserSignIn(): Promise<void> {
  if (!window.requestAuth) throw new Error('Signing in needs the Wembrix application.')
  await window.requestAuth({
    callbackURL: SIGN_IN_CALLBACK_URL,
    newUserCallbackURL: SIGN_IN_CALLBACK_URL,
    errorCallbackURL: SIGN_IN_CALLBACK_URL,
  })
}

/**
 * The kind also sets how a screen reader is told: an error is an alert, a notice only a status.
 */
interface Feedback {
  kind: 'error' | 'notice'
  text: string
}

/** Sends people to the browser, where they sign in. The session that this brings replaces this screen. */
export function AuthScreen({ question }: { question: NewcomerQuestion | null }) {
  const { capture } = useAnalytics()
  const [hasConsent, setConsent] = useState(false)
  const [isBusy, setBusy] = useState(false)
  const { error: reason } = useAuth()
  const [answer, setFeedback] = useState<Feedback | null>(null)
  // Once this screen has something to say, that hides the session's reason. When the answer is
  // cleared, the reason shows again if there still is one.
  const feedback = answer ?? (reason ? { kind: 'notice', text: reason } : null)

  // Whatever the subscription returns is handed to React as the cleanup. The empty list subscribes
  // once for each time the screen is mounted.
  useEffect(
    () =>
      window.onAuthError?.((context) => {
        // A missing status becomes 0, which lies outside 400 to 499. An error without a status or
        // with 503 therefore reads as a failure to connect, while 401 or the code INVALID_TOKEN
        // reads as refused.
        const { path, code, status = 0 } = readAuthPushError(context)
        // Errors of other routes are pushed here too and say nothing about this sign-in.
        if (path !== EXCHANGE_PATH) return
        // A refusal means that the code is spent: it holds for a few minutes, and once.
        const isRefused = code === 'INVALID_TOKEN' || (status >= 400 && status < 500)
        setFeedback({ kind: 'error', text: isRefused ? EXCHANGE_REFUSED : EXCHANGE_FAILED })
      }),
    [],
  )

  // The sign-in has arrived: the notice that waits for it must not show again when the user goes back.
  useEffect(() => {
    if (question) setFeedback(null)
  }, [question])

  async function signIn(): Promise<void> {
    setBusy(true)
    setFeedback(null)
    capture('auth_started', { method: 'browser' })
    // The clock starts before the request, so the two waits overlap. A request of 300 ms keeps the
    // button off for a full second, while one of 4 seconds is not made any longer.
    const doubleClick = new Promise((over) => setTimeout(over, DOUBLE_CLICK_MS))
    try {
      await requestBrowserSignIn()
      // The request has only been handed over at this point. Nobody is signed in yet, so this is a
      // notice and not a success.
      setFeedback({
        kind: 'notice',
        text: 'Complete sign-in in your browser. Returning here should finish sign-in automatically.',
      })
    } catch (error) {
      setFeedback({ kind: 'error', text: formatAuthErrorMessage(error) })
    }
    // Reached after a failure as well, because the catch throws nothing on. The button comes back
    // in both cases.
    await doubleClick
    setBusy(false)
  }

  // The visible label ends before the links, so that a click on a link does not also tick the box.
  // The space for feedback has a minimum height, which keeps the layout steady when a short
  // message appears.
  return (
    // In large type the picture makes room, so that the button is in sight.
    <div className="@container flex h-full flex-col">
      {question && <NewcomerDialog question={question} />}
      <AuthFlowHeader steps={AUTH_FLOW_STEPS} progressPercent={25} trailing={<UpdateNudgeButton />} />
      <main className="mx-auto grid min-h-0 w-full max-w-[1240px] flex-1 grid-cols-[1.15fr_1fr] items-center gap-16 overflow-y-auto px-16 py-8 @max-4xl:grid-cols-1 @max-4xl:px-10 @max-4xl:py-4">
        <div className="animate-appear [--appear-duration:320ms]">
          <p className="inline-flex gap-1.5 rounded-pill border border-line-strong bg-card px-3 py-1 text-caption font-medium text-ink-soft">
            <span className="text-ink-strong">Step 01</span>
            <span>:</span>
            <span>Your Account</span>
          </p>
          <h1 className="mt-6 text-[40px] @max-4xl:mt-3 leading-[1.12] font-semibold tracking-[-0.03em] text-ink-strong">
            Sign in once.
            <br />
            <em className="text-accent-strong not-italic">Stay synced everywhere.</em>
          </h1>
          <p className="mt-4 text-lead text-ink-soft">Not writing. Clear thinking.</p>

          <div className="mt-12 flex items-center gap-3 @max-4xl:mt-5">
            <Checkbox id="consent" label={CONSENT} checked={hasConsent} onChange={setConsent} />
            <p className="text-ink-soft">
              <label htmlFor="consent">By signing in, you agree to our </label>
              <LegalLink type="terms">Terms of Service</LegalLink> and{' '}
              <LegalLink type="privacy">Privacy Policy</LegalLink>.
            </p>
          </div>
          <Tooltip text={!hasConsent && 'Accept the terms and privacy policy to continue'} delay={200}>
            <span className="mt-5 inline-block rounded-control">
              <Button size="large" className="min-w-60" disabled={!hasConsent || isBusy} onClick={signIn}>
                {isBusy ? (
                  <>
                    <Spinner />
                    Loading…
                  </>
                ) : (
                  <>
                    Continue with browser
                    <ArrowUpRight className="size-4" aria-hidden />
                  </>
                )}
              </Button>
            </span>
          </Tooltip>
          <div className="mt-4 min-h-10 max-w-[460px]">
            {feedback && (
              <p
                role={feedback.kind === 'error' ? 'alert' : 'status'}
                className={`animate-appear text-balance select-text ${feedback.kind === 'error' ? 'text-danger' : 'text-ink-soft'}`}
              >
                {feedback.text}
              </p>
            )}
          </div>
        </div>
        <SpokenNote />
      </main>
    </div>
  )
}

function LegalLink({ type, children }: { type: 'terms' | 'privacy'; children: ReactNode }) {
  const { capture } = useAnalytics()
  const commands = useConveyor('window')
  // The type is also the path, so a new kind of link needs a page of the same name on the website.
  const destination = webSiteUrl(`/${type}`)
  return (
    <a
      href={destination}
      className="rounded-[4px] font-medium text-ink underline decoration-ink-faint underline-offset-3 hover:decoration-ink"
      onClick={(event) => {
        // Keeps the window from leaving the application for the website. The address goes to
        // webOpenUrl instead.
        event.preventDefault()
        capture('link_opened', { source: 'auth_screen', link_type: type, destination_url: destination })
        void commands?.webOpenUrl(destination)
      }}
    >
      {children}
    </a>
  )
}
