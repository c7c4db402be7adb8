// Turns the recording of a failed take into text after all.

import { withoutEndSlash } from '../../../shared/address'
import { asRecord, type Fields } from '../../../shared/backend/read'
import { type ApiFetch, type ApiResponse, buildHeaders } from '../../../shared/backend/request'
import { parseJson } from '../../../shared/json'
import { sanitizeTranscriptText } from '../../../shared/speech/transcript-text'
import { decodeRescueRecordingToFloat32, type SonioxRescueRecording } from './recording'

interface RecoveryArgs {
  apiFetch: ApiFetch
  backendBaseUrl: string
  record: SonioxRescueRecording
  appName: string
  appLabel?: string
  packageId?: string
  platform?: string
  transcriptionUid?: string
}

interface RecoveryResult {
  originalText: string
  processedText: string
  toneLabel: string
}

const UNNAMED_STYLE = 'Processed'
const nothing = (toneLabel: string): RecoveryResult => ({ originalText: '', processedText: '', toneLabel })

const firstPresent = (...values: unknown[]): unknown =>
  values.find((value) => value !== undefined && value !== null)
const cleaned = (value: unknown): string => (typeof value === 'string' ? sanitizeTranscriptText(value) : '')

/** An answer has its fields in `data` or beside it: both records are given, and what stands in `data` comes first. */
function fieldsOf(answer: unknown): [Fields, Fields] {
  const top = asRecord(answer) ?? {}
  return [asRecord(top.data) ?? {}, top]
}

const TEXT_FIELDS = ['text', 'transcript', 'cleanedTranscript']

export function pickTranscribedText(answer: unknown): string {
  const values = fieldsOf(answer).flatMap((fields) => TEXT_FIELDS.map((name) => fields[name]))
  return cleaned(firstPresent(...values))
}

export const pickProcessedText = (answer: unknown): string =>
  cleaned(firstPresent(...fieldsOf(answer).map(({ cleanedTranscript }) => cleanedTranscript)))

export function pickToneLabel(answer: unknown): string {
  const tone = firstPresent(...fieldsOf(answer).map((fields) => fields.tone))
  return (typeof tone === 'string' && tone.trim()) || UNNAMED_STYLE
}

/** What the backend is told of a take besides its words or sound. */
function describe({ appName, appLabel, packageId, platform, transcriptionUid }: RecoveryArgs) {
  const more = Object.entries({ appLabel, packageId, platform, transcriptionUid })
    .map(([name, value]) => [name, value?.trim()])
    .filter(([, value]) => value)
  return { appName: appName.trim() || 'Unknown', ...Object.fromEntries(more) } as Record<string, string>
}

async function readAnswer(response: ApiResponse, failed: string): Promise<unknown> {
  const body = await response.text().catch(() => '')
  if (!response.ok) {
    throw new Error(`${failed}: HTTP ${response.status}${body && ` (${body.slice(0, 280)})`}`)
  }
  return parseJson(body)
}

/** A Pro take: the sound goes to the backend, which understands and styles it in one go. */
export async function transcribeAndProcessStoredSonioxRescueRecording(
  args: RecoveryArgs,
): Promise<RecoveryResult> {
  const { apiFetch, backendBaseUrl, record } = args
  if (!backendBaseUrl.trim()) return nothing(UNNAMED_STYLE)
  const form = new FormData()
  const name = record.transcriptionUid?.trim() || record.id
  form.append('audio', new File([record.audioBlob], `${name}.wav`, { type: record.mimeType }))
  form.append('sttSource', 'soniox')
  for (const [field, value] of Object.entries(describe(args))) form.append(field, value)

  const response = await apiFetch(`${withoutEndSlash(backendBaseUrl)}/soniox/transcribe-and-process`, {
    method: 'POST',
    headers: buildHeaders(),
    body: form,
  })
  const answer = await readAnswer(response, 'Recovery transcription failed')
  // A page of somebody else's, such as a hotel's sign-in, must not pass for a recording without words: that one would
  // be deleted.
  const isAnswer = fieldsOf(answer).some((fields) => TEXT_FIELDS.some((name) => name in fields))
  if (!isAnswer) throw new Error('Recovery transcription failed: unreadable answer')
  const originalText = pickTranscribedText(answer)
  return {
    originalText,
    processedText: pickProcessedText(answer) || originalText,
    toneLabel: pickToneLabel(answer),
  }
}

/** A Basic take is understood on this device; only its words are sent. */
export async function transcribeAndProcessEverydayRescueRecording(
  args: RecoveryArgs & {
    transcribeAudioLocally(samples: Float32Array): Promise<{ text: string } | null | undefined>
  },
): Promise<RecoveryResult> {
  const { apiFetch, backendBaseUrl, record, transcribeAudioLocally } = args
  if (!backendBaseUrl.trim()) return nothing(UNNAMED_STYLE)
  const heard = await transcribeAudioLocally(await decodeRescueRecordingToFloat32(record))
  const originalText = sanitizeTranscriptText(heard?.text)
  if (!originalText) return nothing('Original')

  const response = await apiFetch(`${withoutEndSlash(backendBaseUrl)}/transcription/process-everyday`, {
    method: 'POST',
    headers: buildHeaders({ json: true }),
    body: JSON.stringify({ rawTranscript: originalText, ...describe(args) }),
  })
  const answer = await readAnswer(response, 'Recovery processing failed')
  return {
    originalText,
    processedText: pickProcessedText(answer) || originalText,
    toneLabel: pickToneLabel(answer),
  }
}
