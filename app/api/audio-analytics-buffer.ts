// Earlier versions left notes about uploaded recordings in the window's storage. They are sent once; nothing adds
// to them any more.

import { withoutEndSlash } from '../../shared/address'
import { asList, asRecord } from '../../shared/backend/read'
import { type ApiFetch, buildHeaders } from '../../shared/backend/request'
import { recallJson, remember } from '../storage'

export const AUDIO_ANALYTICS_BUFFER_KEY = 'wembrix:audio-analytics-buffer'
const MAX_BATCH = 500
/**
 * Looked at only after an accepted batch: of 510 notes 500 are sent and 10 stay stored until the
 * next flush, while a buffer that starts with 5 is sent.
 */
const THRESHOLD = 20
const ENDPOINT_PATH = '/audio-analytics/'

interface AudioAnalyticsRecord {
  uid: string
  transcriptionID: string
  audioUrl: string
  rawText: string
  processedText: { polishedText: string; toneName: string }[]
}

interface Transport {
  apiFetch: ApiFetch
  backendBaseUrl: string
}

const areTexts = (...values: unknown[]): boolean => values.every((value) => typeof value === 'string')

/**
 * Anything that is no record becomes an empty one and fails on its missing texts. A note without
 * any processed text is refused too.
 */
function isValidRecord(value: unknown): value is AudioAnalyticsRecord {
  const { uid, transcriptionID, audioUrl, rawText, processedText } = asRecord(value) ?? {}
  const texts = asList(processedText).map(asRecord)
  return (
    areTexts(uid, transcriptionID, audioUrl, rawText) &&
    texts.length > 0 &&
    texts.every((text) => areTexts(text?.polishedText, text?.toneName))
  )
}

/**
 * Filters only what is read; invalid entries stay in the storage until keep() writes the list
 * anew.
 */
const readStored = (): AudioAnalyticsRecord[] =>
  asList(recallJson(AUDIO_ANALYTICS_BUFFER_KEY)).filter(isValidRecord)

export function createAudioAnalyticsBuffer() {
  let buffer = readStored()
  let transport: Transport | null = null
  let isFlushing = false

  // Memory and storage change together, so that accepted notes are not read again by the next
  // buffer.
  function keep(records: AudioAnalyticsRecord[]): void {
    buffer = records
    remember(AUDIO_ANALYTICS_BUFFER_KEY, JSON.stringify(buffer))
  }

  async function send(
    batch: AudioAnalyticsRecord[],
    { apiFetch, backendBaseUrl }: Transport,
  ): Promise<boolean> {
    const request = apiFetch(withoutEndSlash(backendBaseUrl) + ENDPOINT_PATH, {
      method: 'POST',
      headers: buildHeaders({ json: true }),
      body: JSON.stringify({ records: batch }),
    })
    // A request that fails counts like a refusal: the batch stays and the loop ends.
    return request.then(
      ({ ok }) => ok,
      () => false,
    )
  }

  async function flushAudioAnalytics(): Promise<void> {
    // The flag turns away a second flush while a batch is under way. The transport is looked at
    // before each batch, so setting it to null stops the sending after the current one.
    while (!isFlushing && buffer.length > 0 && transport) {
      isFlushing = true
      const batch = buffer.slice(0, MAX_BATCH)
      const accepted = await send(batch, transport)
      // No await follows before the loop tests the flag again, so no other flush can slip in
      // between two batches.
      isFlushing = false
      if (!accepted) return
      const sent = new Set(batch.map(({ uid }) => uid))
      // Filters the buffer as it is now, not as it was before the request: forget() may have
      // emptied it meanwhile, and the dropped notes must not come back.
      keep(buffer.filter(({ uid }) => !sent.has(uid)))
      if (buffer.length < THRESHOLD) return
    }
  }

  return {
    flushAudioAnalytics,
    /** Gives the way by which the notes are sent; with null nothing more is sent. */
    configureAudioAnalyticsTransport(next: Transport | null): void {
      transport = next
      void flushAudioAnalytics()
    },
    /** Drops the notes when their user signs out. */
    forget(): void {
      buffer = []
      localStorage.removeItem(AUDIO_ANALYTICS_BUFFER_KEY)
    },
  }
}

/**
 * The buffer and the flag belong to one instance, so the program has to share this one. It reads
 * the storage as soon as the module is loaded.
 */
export const audioAnalyticsBuffer = createAudioAnalyticsBuffer()
