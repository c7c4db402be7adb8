// What travels on the speech service's websocket.

import { asRecord, textOrEmpty } from '../../../shared/backend/read'
import { parseJson } from '../../../shared/json'
import type { Transcript } from '../recognizer'

export const SONIOX_DEFAULT_MODEL = 'stt-rt-v5'
const SONIOX_DEFAULT_LANGUAGE_HINTS = ['en', 'mr', 'hi']
export const FINALIZE_MESSAGE = '{"type":"finalize"}'
const FINALIZE_CONFIRMATION = '<fin>'
/**
 * Fits only when the whole token is one pair of brackets: '<end>' is dropped, 'a <b>' stays as
 * text.
 */
const CONTROL_TOKEN = /^<[^>]+>$/

export interface SonioxStartOptions {
  apiKey: string
  model: string
  language: string
}

interface SonioxMessage {
  tokens?: unknown
  finished?: boolean
  error_code?: number
  error_message?: unknown
  total_audio_proc_ms?: number
}

/**
 * The sound that follows has to be in this form: one channel of 16-bit samples, 16,000 a second,
 * which makes 32 bytes a millisecond.
 */
export function buildSonioxStartConfig({ apiKey, model, language }: SonioxStartOptions) {
  return {
    api_key: apiKey,
    model,
    audio_format: 's16le',
    num_channels: 1,
    sample_rate: 16_000,
    enable_speaker_diarization: false,
    enable_language_identification: false,
    enable_endpoint_detection: true,
    max_endpoint_delay_ms: 900,
    language_hints: languageHints(language.trim()),
  }
}

/**
 * Expects trimmed text. The user's language comes first and the Set drops its repeat, so 'hi-IN'
 * gives hi, en, mr.
 */
function languageHints(language: string): string[] {
  const isSingle = language.length >= 2 && language.toLowerCase() !== 'multi'
  const own = isSingle ? [language.split(/[-_]/)[0]!] : []
  return [...new Set([...own, ...SONIOX_DEFAULT_LANGUAGE_HINTS])]
}

/**
 * Checks only that the frame holds an object. The types of its fields are a mere promise, so a
 * reader has to test them.
 */
export const parseSonioxMessage = (text: string): SonioxMessage | null => asRecord(parseJson(text))

interface AppliedMessage {
  transcript: Transcript
  error: string | null
  finalizeConfirmed: boolean
}

/** Each message's guesses replace the earlier ones; its final words are added to those before. */
export function applySonioxMessage(transcript: Transcript, message: SonioxMessage): AppliedMessage {
  const { error_code: code, tokens } = message
  // An error ends the reading here: tokens in the same message are ignored, and the transcript
  // comes back unchanged.
  if (typeof code === 'number' && code >= 400) {
    const error = textOrEmpty(message.error_message).trim() || `Transcription error ${code}`
    return { transcript, error, finalizeConfirmed: false }
  }
  const finished = message.finished === true
  // A mere progress report has no tokens and must leave the guesses standing.
  if (!Array.isArray(tokens) || tokens.length === 0)
    return { transcript, error: null, finalizeConfirmed: finished }

  let confirmed = finished
  let final = ''
  let interim = ''
  for (const each of tokens) {
    // One that can't be read costs its own word and no other.
    const token = asRecord(each) ?? {}
    const text = textOrEmpty(token.text ?? token.token)
    const isFinal = token.is_final === true || token.isFinal === true
    // Has to come before the next check, which would skip '<fin>' as well.
    if (isFinal && text.trim() === FINALIZE_CONFIRMATION) confirmed = true
    if (CONTROL_TOKEN.test(text.trim())) continue
    if (isFinal) final += text
    else interim += text
  }
  // Only the very beginning of the text loses its space. Later pieces bring their own, so 'Hello'
  // and ' world' join without one being added.
  const whole = transcript.final ? transcript.final + final : final.trimStart()
  return {
    transcript: { final: whole, interim: whole ? interim : interim.trimStart() },
    error: null,
    finalizeConfirmed: confirmed,
  }
}

export const joinFinalAndInterim = ({ final, interim }: Transcript): string => (final + interim).trim()
