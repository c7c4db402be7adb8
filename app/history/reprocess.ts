// What can still be done to a take in the history: write it in another style, or turn its recording into text.

import { type QueryClient, useMutation, useMutationState, useQueryClient } from '@tanstack/react-query'
import type { HistoryRecord } from '../../main/ipc/schemas'
import { toBackendUserUid } from '../../shared/account/uid'
import type { ApiFetch } from '../../shared/backend/request'
import { settings } from '../../shared/build-settings'
import { countWords } from '../../shared/credits/balance'
import { errorText } from '../../shared/error-text'
import { normalizeHistoryText, wordsPerMinute } from '../../shared/history/entry'
import { sanitizeTranscriptText } from '../../shared/speech/transcript-text'
import type { ToneListItem } from '../../shared/tones/catalogue'
import { CREDITS_ERROR_MESSAGE, isLikelyOfflineError, UserFacingError } from '../api/errors'
import {
  deleteSonioxRescueRecordingByTranscriptionUid,
  getSonioxRescueRecordingByTranscriptionUid,
  listSonioxRescueRecordingSummaries,
} from '../api/rescue/client'
import { isSonioxRescueRecordingSilent, type SonioxRescueRecording } from '../api/rescue/recording'
import {
  transcribeAndProcessEverydayRescueRecording,
  transcribeAndProcessStoredSonioxRescueRecording,
} from '../api/rescue/recovery'
import { useAuth } from '../api/session/auth'
import {
  appendToneVariant,
  getHistory,
  saveHistoryEntry,
  saveNewTranscription,
  upsertHistoryRecordsFromServer,
} from '../api/takes/client'
import { useToneList } from '../api/tones/hooks'
import { isBackendUnreachable } from '../api/transport'
import { showInfoToast } from '../components/ui/toasts'
import { applySidebarUsageDeduction } from '../dictation/credit-balance'
import { isRescueInFlight } from '../dictation/rescue-in-flight'
import { type SpeechHistoryItem, takeUidOf } from './item'
import { processHistoryTranscript, type TranscriptProcessResult } from './restyle'
import { findCopyOf } from './sync/arrived'

const RESCUE_IN_FLIGHT_MESSAGE =
  'This transcription is still being processed. Wait for it to finish before retrying.'
export const OFFLINE_RETRY_MESSAGE =
  'No internet connection. Reconnect to recover this transcription from the saved audio.'
export const SILENT_RESCUE_MESSAGE =
  'No speech detected in the saved audio - the recording appears to be silent, so there is nothing to transcribe.'
const NO_RECORDING_MESSAGE = 'Saved audio for this transcription was not found.'
const LATE_MESSAGE = 'This is taking longer than usual. Wembrix is still working on it.'
const NOT_STORED_MESSAGE = "Your history can't be written to. Is the disk full?"
/** The message of an error for which the pages show a dialog in place of a toast. */
export const OFFLINE_REPROCESS_MESSAGE =
  'Your internet connection is disconnected. You can reprocess this audio later from History.'

const getOriginalHistoryText = ({
  sourceType,
  rawTranscript,
}: Pick<SpeechHistoryItem, 'sourceType' | 'rawTranscript'>): string =>
  normalizeHistoryText(rawTranscript, sourceType)

/** The stored take, with the recovered text in place of every text that it had. */
function buildRecoveredHistoryEntry(
  existing: HistoryRecord,
  { originalText, processedText: text, toneLabel }: TranscriptProcessResult,
  now = new Date(),
): HistoryRecord {
  const rawTranscript = sanitizeTranscriptText(originalText)
  const processedText = sanitizeTranscriptText(text)
  const rawWordCount = countWords(rawTranscript)
  const processedWordCount = countWords(processedText)
  const { appName, durationSeconds } = existing
  return {
    ...existing,
    rawTranscript,
    rawWordCount,
    rawWPM: wordsPerMinute(rawWordCount, durationSeconds),
    processedWordCount,
    processedWPM: wordsPerMinute(processedWordCount, durationSeconds),
    processedTexts: [{ toneName: toneLabel, processedText, appLabel: appName, createdAt: now.toISOString() }],
    synced: false,
  }
}

async function persistRecoveredHistoryItem(item: SpeechHistoryItem, result: TranscriptProcessResult) {
  const existing = await getHistory(item.uid)
  if (existing) return saveHistoryEntry(buildRecoveredHistoryEntry(existing, result))
  const appName = item.appName.trim() || 'Unknown'
  await saveNewTranscription(
    {
      uid: item.uid,
      cleanedTranscript: result.processedText,
      originalTranscript: result.originalText,
      tone: result.toneLabel,
      appLabel: appName,
      sourceType: item.sourceType,
    },
    {
      userId: 'local',
      appName,
      packageId: item.packageId.trim(),
      platform: item.platform.trim(),
      durationSeconds: item.rescueDurationSeconds ?? item.durationSeconds,
    },
    item.createdAt,
  )
}

function asRecoveryError(error: unknown): unknown {
  const text = errorText(error)
  if (/rawTranscript is required/i.test(text)) return new UserFacingError(SILENT_RESCUE_MESSAGE)
  if (/: HTTP 402\b/.test(text)) return new UserFacingError(CREDITS_ERROR_MESSAGE)
  return isLikelyOfflineError(error) ? new UserFacingError(OFFLINE_RETRY_MESSAGE) : error
}

/** Waits for a change of the history, and tells the user when it was not kept. */
const stored = (change: Promise<unknown>): Promise<unknown> =>
  change.catch(() => {
    throw new UserFacingError(NOT_STORED_MESSAGE)
  })

interface ReprocessorDeps {
  apiFetch: ApiFetch
  cache: QueryClient
  tones(): ToneListItem[]
  /** The account's copy of a take whose answer was lost. */
  findInAccount(uid: string): Promise<HistoryRecord | null>
}

interface Recovered extends TranscriptProcessResult {
  /** The id that the take has from now on. */
  uid: string
}

export function createReprocessor({ apiFetch, cache, tones, findInAccount }: ReprocessorDeps) {
  const isUnreachable = () => isBackendUnreachable(apiFetch, settings.backendUrl)
  const findTone = (toneId: string) => tones().find(({ id }) => id === toneId)

  /** Sends what is paid for: its answer counts however late it comes, and whoever waits is told that it is late. */
  const payingFetch: ApiFetch = (url, init) =>
    apiFetch(url, { ...init, onLate: () => showInfoToast(LATE_MESSAGE) })

  /** What was paid for waits here until it is stored: on a full disk, trying again costs nothing. */
  async function payOnce(
    work: unknown[],
    pay: () => Promise<TranscriptProcessResult>,
    store: (result: TranscriptProcessResult) => Promise<unknown>,
  ): Promise<TranscriptProcessResult> {
    const queryKey = ['unstored-text', ...work]
    const result = cache.getQueryData<TranscriptProcessResult>(queryKey) ?? (await pay())
    // `setQueryData` would forget it after five minutes.
    await cache.prefetchQuery({ queryKey, queryFn: () => result, gcTime: Number.POSITIVE_INFINITY })
    await store(result)
    cache.removeQueries({ queryKey })
    return result
  }

  /** Turns the recording of a take into text. The recording is deleted only when its text is stored. */
  async function recover(item: SpeechHistoryItem): Promise<Recovered> {
    let { uid } = item
    if (isRescueInFlight(uid)) throw new UserFacingError(RESCUE_IN_FLIGHT_MESSAGE)
    if (!settings.backendUrl.trim()) throw new Error('Backend server is not configured.')
    if (await isUnreachable()) throw new UserFacingError(OFFLINE_RETRY_MESSAGE)
    const record = await getSonioxRescueRecordingByTranscriptionUid(uid)
    if (!record) throw new UserFacingError(NO_RECORDING_MESSAGE)
    if (await isSonioxRescueRecordingSilent(record)) {
      await deleteSonioxRescueRecordingByTranscriptionUid(uid).catch(() => {})
      throw new UserFacingError(SILENT_RESCUE_MESSAGE)
    }

    // When the account can't be asked, the take may be paid for twice, which is better than a loss.
    const copy = await findInAccount(uid).catch(() => null)
    if (copy) {
      await stored(upsertHistoryRecordsFromServer([copy]))
      const known = await getHistory(uid)
      // Its user has deleted it meanwhile.
      if (!known) throw new UserFacingError(NO_RECORDING_MESSAGE)
      const { processedText, toneName } = known.processedTexts.at(-1)!
      return { uid, originalText: known.rawTranscript, processedText, toneLabel: toneName }
    }

    const result = await payOnce(
      [record.id],
      () => transcribe(item, record),
      async (text) => {
        const kept = (await listSonioxRescueRecordingSummaries()).find(({ id }) => id === record.id)
        // An upload may have given the take another id meanwhile.
        if (kept) uid = takeUidOf(kept)
        // If the take was deleted meanwhile, its user does not want it back.
        else if (!(await getHistory(uid))) throw new UserFacingError(NO_RECORDING_MESSAGE)
        await stored(persistRecoveredHistoryItem({ ...item, uid }, text))
      },
    )
    await deleteSonioxRescueRecordingByTranscriptionUid(uid)
    return { ...result, uid }
  }

  async function transcribe(
    item: SpeechHistoryItem,
    record: SonioxRescueRecording,
  ): Promise<TranscriptProcessResult> {
    const appName = item.appName.trim() || 'Unknown'
    const { packageId, platform } = item
    const { backendUrl: backendBaseUrl } = settings
    const take = { record, appName, appLabel: appName, packageId, platform, transcriptionUid: item.uid }
    const args = { apiFetch: payingFetch, backendBaseUrl, ...take }
    const request =
      record.sttSource === 'local'
        ? transcribeAndProcessEverydayRescueRecording({
            ...args,
            transcribeAudioLocally: window.conveyor.localTranscription.transcribe,
          })
        : transcribeAndProcessStoredSonioxRescueRecording(args)
    const result = await request.catch((error) => {
      throw asRecoveryError(error)
    })
    if (!result.originalText.trim()) throw new UserFacingError(SILENT_RESCUE_MESSAGE)
    return result
  }

  async function restyle(item: SpeechHistoryItem, text: string, tone: ToneListItem) {
    if (await isUnreachable()) throw new UserFacingError(OFFLINE_REPROCESS_MESSAGE)
    const originalText = sanitizeTranscriptText(text)
    if (!originalText || !settings.backendUrl.trim()) {
      return { originalText, processedText: originalText, toneLabel: 'Original' }
    }
    const resolveToneLabel = (id: string) => findTone(id)?.label
    const options = { item, originalText, toneId: tone.id, resolveToneLabel }
    const result = await processHistoryTranscript(payingFetch, options).catch((error) => {
      throw isLikelyOfflineError(error) ? new UserFacingError(OFFLINE_REPROCESS_MESSAGE) : error
    })
    applySidebarUsageDeduction({ rawTranscript: originalText, billing: 'post_processing' })
    return result
  }

  return {
    async retryRescueHistoryItem(item: SpeechHistoryItem): Promise<TranscriptProcessResult> {
      if (!item.rescuePending) throw new UserFacingError('This transcription is complete already.')
      return recover(item)
    },

    async reprocessHistoryItem(item: SpeechHistoryItem, toneId: string): Promise<TranscriptProcessResult> {
      const tone = findTone(toneId)
      if (!tone) throw new UserFacingError('This style no longer exists. Please choose another one.')
      const recovered = item.rescuePending ? await recover(item) : null
      const sameStyle = recovered?.toneLabel.trim().toLowerCase() === tone.label.trim().toLowerCase()
      if (recovered && sameStyle) return recovered
      const uid = recovered?.uid ?? item.uid
      const text = recovered?.originalText ?? getOriginalHistoryText(item)
      const appName = item.appName.trim() || 'Unknown'
      return payOnce(
        [uid, text, tone],
        () => restyle({ ...item, uid }, text, tone),
        ({ processedText }) => stored(appendToneVariant(uid, tone.label, processedText, appName)),
      )
    },
  }
}

const noTones: ToneListItem[] = []

/** The key of all work on takes, whichever page has begun it: the work goes on when that page is left. */
const WORK_ON_TAKES = ['history', 'reprocess']
const uidOf = ({ variables }: { variables: unknown }): string =>
  (variables as { item: SpeechHistoryItem }).item.uid

/** Whether somebody has work done on this take, or has just had it done. */
export const isInHand = (cache: QueryClient, uid: string): boolean =>
  cache
    .getMutationCache()
    .findAll({ mutationKey: WORK_ON_TAKES })
    .some(({ state }) => uidOf(state) === uid)

export function useHistoryToneReprocessor() {
  const { apiFetch, token } = useAuth()
  const { data: toneOptions = noTones } = useToneList()
  const reprocessor = createReprocessor({
    apiFetch,
    cache: useQueryClient(),
    tones: () => toneOptions,
    findInAccount: async (uid) =>
      token ? findCopyOf(uid, { apiFetch, userUid: toBackendUserUid(token) }) : null,
  })
  const restyling = useMutation({
    mutationKey: WORK_ON_TAKES,
    mutationFn: ({ item, toneId }: { item: SpeechHistoryItem; toneId: string }) =>
      reprocessor.reprocessHistoryItem(item, toneId),
  })
  const recovering = useMutation({
    mutationKey: WORK_ON_TAKES,
    mutationFn: ({ item }: { item: SpeechHistoryItem }) => reprocessor.retryRescueHistoryItem(item),
  })
  return {
    reprocessHistoryItem: (item: SpeechHistoryItem, toneId: string) =>
      restyling.mutateAsync({ item, toneId }),
    retryRescueHistoryItem: (item: SpeechHistoryItem) => recovering.mutateAsync({ item }),
    /** The takes that are being worked on. */
    reprocessingUids: useMutationState({
      filters: { mutationKey: WORK_ON_TAKES, status: 'pending' },
      select: ({ state }) => uidOf(state),
    }),
    toneOptions,
  }
}
