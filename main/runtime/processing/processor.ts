import { resolveUserSttPreference } from '../../../shared/account/access'
import { isNetworkFailureError } from '../../../shared/backend/network-failure'
import { buildHeaders } from '../../../shared/backend/request'
import { raceTimeout, steadyNow } from '../../../shared/clock'
import { billingMode, type CreditCharge, countWords } from '../../../shared/credits/balance'
import type { DictationControllerContext } from '../controller/context'
import type { CreditsCare } from '../controller/credits-care'
import { readTranscriptionReply } from './reply'
import { buildTranscriptionRequest, type StylingJob } from './request'

const TRANSCRIPTION_REQUEST_TIMEOUT_MS = 30_000
const SCREEN_CONTEXT_WAIT_MS = 400

/** "refused": the credits are spent; "rejected": the backend can't use this text; "error": anything else. */
type StylingFailure = 'offline' | 'timeout' | 'refused' | 'rejected' | 'error'

export interface StyledText {
  /**
   * The styled text, empty when a command removes all; after a failure the text as it was given, or nothing when it
   * must not be used either.
   */
  text: string
  failure: StylingFailure | null
  /** The history row that the account has for it, or may have after a failure; empty when nobody named one. */
  uid: string
  /** The style that the backend chose; empty when it named none. */
  tone: string
}

class RequestTimeoutError extends Error {
  override name = 'RequestTimeoutError'
  constructor() {
    super('request timed out')
  }
}

export const chargeFor = ({ kind, text, mode }: StylingJob): CreditCharge => ({
  rawTranscript: text,
  mode,
  ...((kind === 'restyle' || kind === 'polish') && { billing: 'post_processing' }),
  ...(kind === 'voice_command' && { billing: 'voice_command' }),
})

/**
 * The text that an answer stands for; null when it is none. Only a command may leave nothing of a text: a dictation
 * then stays as it was spoken.
 */
function resultOf({ kind, text }: StylingJob, answer: string | null): string | null {
  if (answer || answer === null) return answer
  if (kind === 'voice_command') return ''
  return kind === 'dictate' ? text : null
}

export type TranscriptProcessor = ReturnType<typeof createTranscriptProcessor>

/** Has the backend put text into a style. Keeps nothing of a take: the answer is all there is. */
export function createTranscriptProcessor(ctx: DictationControllerContext, creditsCare: CreditsCare) {
  const { accountData, analytics, backend, clock, credits, log, system } = ctx.deps

  async function send(job: StylingJob, baseUrl: string) {
    const { app } = job
    void ctx.focusedApp.refresh()
    const screenContext =
      job.screenContext && !job.tour.active
        ? await raceTimeout(clock, job.screenContext, SCREEN_CONTEXT_WAIT_MS, '').catch(() => '')
        : ''

    const os = app?.platform ?? (system.platform === 'macos' ? 'macos' : null)
    const query = os ? `?os=${encodeURIComponent(os)}` : ''
    const body = JSON.stringify(buildTranscriptionRequest(job, screenContext))
    const headers = buildHeaders({ json: true })
    const startedAt = steadyNow()
    const exchange = backend
      .apiFetch(`${baseUrl}/transcription${query}`, { method: 'POST', headers, body })
      // An answer that stalls or breaks off in the middle is none.
      .then(async (reply) => ({ ok: reply.ok, status: reply.status, text: await reply.text() }))
    const reply = await raceTimeout(clock, exchange, TRANSCRIPTION_REQUEST_TIMEOUT_MS, null)
    if (!reply) throw new RequestTimeoutError()
    const elapsedMs = steadyNow() - startedAt
    log('log', '[widget] POST /transcription round-trip', { elapsedMs, status: reply.status })
    return reply
  }

  async function ask(job: StylingJob, baseUrl: string): Promise<StyledText> {
    const { s } = ctx
    const { ok, status, text } = await send(job, baseUrl)
    // Its user has signed out: the credits and the mode are those of whoever has signed in since.
    if (ctx.s !== s) return { text: '', failure: 'error', uid: '', tone: '' }
    const answer = readTranscriptionReply(text)
    const { balance } = answer
    const result = resultOf(job, answer.text)
    // The wallet has just run empty, or it holds talk time for Pro of which nothing was known.
    const isNews = balance !== null && (balance <= 0 || !accountData.get().usage.canUseCloud)
    if (isNews) void accountData.refresh(['usage'])

    if (status === 402 || answer.exhausted) {
      credits.forceExhausted(balance)
      creditsCare.armCreditsNudge(job.mode)
      const dropped = creditsCare.dropToEverydayMode()
      // Without credits an empty text is no result either: it must not delete what a command was for.
      if (status === 402 || !answer.text) {
        await dropped
        analytics.capture('credit_limit_hit', {
          limit_type: answer.weeklyLimitReached ? 'weekly' : 'wallet',
          action_taken: 'blocked',
          is_weekly_limit: answer.weeklyLimitReached,
          http_status: status,
          transcription_mode: job.mode,
        })
        return { text: '', failure: 'refused', uid: '', tone: '' }
      }
    }
    if (status === 400) {
      analytics.capture('dictation_failed', {
        failure_stage: 'process',
        error_type: 'backend_400',
        http_status: status,
        transcription_mode: job.mode,
        is_command_mode: job.kind === 'voice_command',
      })
      return { text: '', failure: 'rejected', uid: '', tone: '' }
    }
    if (!ok) throw new Error(`transcription failed (${status})`)
    if (result === null) throw new Error('the answer holds no text')
    return { text: result, failure: null, uid: answer.uid || (job.uid ?? ''), tone: answer.tone }
  }

  /** Never rejects. */
  async function processTranscriptCloud(job: StylingJob): Promise<StyledText> {
    const failed = (failure: StylingFailure) => ({
      text: job.text,
      failure,
      uid: job.uid ?? '',
      tone: '',
    })
    if (!backend.baseUrl) return failed('error')
    if (!system.isOnline()) return failed('offline')
    try {
      return await ask(job, backend.baseUrl)
    } catch (error) {
      analytics.captureException(error, {
        source: 'widget.process_transcript',
        has_tone_override: job.toneId !== null,
      })
      if (error instanceof RequestTimeoutError) return failed('timeout')
      return failed(!system.isOnline() || isNetworkFailureError(error) ? 'offline' : 'error')
    }
  }

  function settle(job: StylingJob, { failure }: StyledText, latencyMs: number): void {
    const charge = chargeFor(job)
    if (!failure) creditsCare.charge(charge)
    const answered = !failure || failure === 'refused' || failure === 'rejected'
    if (!answered) return
    const preferred = resolveUserSttPreference(accountData.get().account?.sttModel)?.mode ?? 'soniox'
    analytics.capture('output_produced', {
      mode_requested: billingMode(preferred),
      mode_used: billingMode(job.mode),
      fallback_occurred: billingMode(preferred) !== billingMode(job.mode),
      credits_charged: credits.estimateCharge(charge),
      job_type: charge.billing === 'post_processing' ? 'polish' : job.kind,
      transcription_mode: job.mode,
      latency_ms: latencyMs,
      ...ctx.about.app(job.app),
      raw_word_count: countWords(job.text),
      succeeded: !failure,
    })
  }

  /** The same with its charge and its event, which wait until the text is on its way. */
  async function processTranscript(job: StylingJob): Promise<StyledText> {
    const startedAt = steadyNow()
    const styled = await processTranscriptCloud(job)
    const latencyMs = steadyNow() - startedAt
    clock.setTimeout(() => settle(job, styled, latencyMs), 0)
    return styled
  }

  return { processTranscript, processTranscriptCloud }
}
