import { useEffect } from 'react'
import { settings } from '../../../shared/build-settings'

const SONIOX_WARMUP_MIN_INTERVAL_MS = 20_000
let lastSonioxWarmupAt = 0

/** Connects to the speech service, so that the next take finds its address looked up and its connection open. */
function warmSonioxConnection(): void {
  const now = Date.now()
  if (!settings.speechUrl || now - lastSonioxWarmupAt < SONIOX_WARMUP_MIN_INTERVAL_MS) return
  lastSonioxWarmupAt = now
  const SONIOX_WARMUP_URL = new URL('/', settings.speechUrl)
  void fetch(SONIOX_WARMUP_URL, {
    method: 'HEAD',
    cache: 'no-store',
    credentials: 'include',
    mode: 'no-cors',
  }).catch(() => {})
}

export function useSonioxTranscription(): void {
  useEffect(warmSonioxConnection, [])
}

/** Stops the speech recognition on this device when the screen that used it closes. */
export function useMacosSpeechTranscription(): void {
  useEffect(() => () => void window.conveyor.localTranscription?.cancelStream?.().catch(() => {}), [])
}
