import { randomUUID } from 'node:crypto'
import type { HttpFetch } from '../../../platform/http'
import { type BackendPort, buildHeaders, readData } from '../../../shared/backend/request'
import type { RuntimeClock, TimerHandle } from '../../../shared/clock'
import { errorText } from '../../../shared/error-text'
import type { RuntimeLog } from '../../../shared/log'
import { encodePcm16Wav } from '../../../shared/speech/wav'
import type { AudioAnalyticsPort } from '../ports'

const FLUSH_THRESHOLD = 20
const MAX_BATCH = 500
const FLUSH_INTERVAL_MS = 60_000

type TakeAudio = Parameters<AudioAnalyticsPort['upload']>[0]

interface QueuedRecord {
  uid: string
  transcriptionID: string
  audioUrl: string
  rawText: string
  processedText: TakeAudio['processedText']
}

interface AudioAnalyticsDeps {
  backend: BackendPort
  /** The signed-in user while they share their audio; null otherwise. */
  getConsentingUser(): string | null
  /** Without the session: this goes to the object store. */
  fetch: HttpFetch
  /** Where recordings may be uploaded to, and where they may be read afterwards. */
  allowed: { uploadHostSuffix: string; contentHosts: readonly string[] }
  clock: RuntimeClock
  log: RuntimeLog
}

/** Shares the audio of takes whose user agreed to it. A failure never reaches the take. */
export function createAudioAnalyticsUploader(deps: AudioAnalyticsDeps) {
  const { backend, getConsentingUser, clock } = deps
  let queue: { owner: string; record: QueuedRecord }[] = []
  let flushing = false
  let interval: TimerHandle | undefined

  const warn = (message: string, details: Record<string, unknown>) =>
    deps.log('warn', `[audio-analytics] ${message}`, details)

  const post = (path: string, body: object) =>
    backend.apiFetch(`${backend.baseUrl}${path}`, {
      method: 'POST',
      headers: buildHeaders({ json: true }),
      body: JSON.stringify(body),
    })

  function parseHttps(url: unknown, isAllowed: (host: string) => boolean): string | null {
    const text = typeof url === 'string' ? url.trim() : ''
    if (!URL.canParse(text)) return null
    const { protocol, hostname, href } = new URL(text)
    return protocol === 'https:' && isAllowed(hostname) ? href : null
  }
  const { uploadHostSuffix, contentHosts } = deps.allowed
  const isUploadHost = (host: string) => uploadHostSuffix !== '' && host.endsWith(uploadHostSuffix)
  const isContentHost = (host: string) => contentHosts.includes(host)

  /** The public address of the uploaded file; null when it went nowhere. */
  async function store(transcriptionId: string, audio: Int16Array, owner: string): Promise<string | null> {
    const fileName = `${transcriptionId.trim() || `transcription-${clock.now()}`}.wav`
    const presigned = await post('/audio-upload/presigned-url', { fileName, contentType: 'audio/wav' })
    if (!presigned.ok) {
      warn('failed to create upload url', { status: presigned.status, transcriptionId })
      return null
    }
    const data = ((await readData(presigned)) ?? {}) as { url?: unknown; r2Url?: unknown }
    const uploadUrl = parseHttps(data.url, isUploadHost)
    const publicUrl = parseHttps(data.r2Url, isContentHost)
    if (!uploadUrl || !publicUrl) {
      const found = { hasUploadUrl: Boolean(data.url), hasPublicUrl: Boolean(data.r2Url) }
      warn('blocked upload payload outside allowlist', { ...found, transcriptionId })
      return null
    }
    if (getConsentingUser() !== owner) return null
    const put = await deps.fetch(uploadUrl, {
      method: 'PUT',
      headers: { 'Content-Type': 'audio/wav' },
      body: encodePcm16Wav(audio),
    })
    if (put.ok) return publicUrl
    warn('failed to upload audio', { status: put.status, transcriptionId })
    return null
  }

  /** What belongs to another user, or to one who no longer agrees, is never sent. */
  function dropForeignRecords(): void {
    const user = getConsentingUser()
    queue = queue.filter(({ owner }) => owner === user)
  }

  async function flush(): Promise<void> {
    dropForeignRecords()
    if (flushing || queue.length === 0 || !backend.baseUrl) return
    flushing = true
    const batch = queue.slice(0, MAX_BATCH)
    const isSent = await post('/audio-analytics/', { records: batch.map(({ record }) => record) }).then(
      ({ ok }) => ok,
      () => false,
    )
    flushing = false
    if (!isSent) return
    queue = queue.filter((entry) => !batch.includes(entry))
    if (queue.length >= FLUSH_THRESHOLD) void flush()
  }

  return {
    async upload({ transcriptionId, audio, rawText, processedText }: TakeAudio): Promise<void> {
      const owner = getConsentingUser()
      if (!owner || !backend.baseUrl || audio.length === 0) return
      try {
        const audioUrl = await store(transcriptionId, audio, owner)
        if (!audioUrl || getConsentingUser() !== owner) return
        const uid = `audio_analytics_${randomUUID()}`
        queue.push({
          owner,
          record: { uid, transcriptionID: transcriptionId, audioUrl, rawText, processedText },
        })
        if (queue.length >= FLUSH_THRESHOLD) void flush()
      } catch (error) {
        const message = errorText(error)
        warn('failed to upload analytics payload', { message, transcriptionId })
      }
    },
    flush,
    queuedCount: () => queue.length,
    clear(): void {
      queue = []
    },
    /** Sends what has gathered once a minute. */
    start(): void {
      interval ??= clock.setInterval(() => void flush(), FLUSH_INTERVAL_MS)
    },
    stop(): void {
      clock.clearInterval(interval)
      interval = undefined
    },
  }
}
