// The microphone that the user chose. The web view knows it by an id, the core by its name.

import { forget, recall, remember } from '../../storage'

const PREFERRED_AUDIO_INPUT_KEY = 'wembrix:preferred-audio-input-id'

export function getPreferredAudioInputDeviceId(): string | null {
  return recall(PREFERRED_AUDIO_INPUT_KEY)?.trim() || null
}

/** Keeps the user's choice; null is the system's own. Tells whether the core, which records, has kept it, too. */
export function setPreferredAudioInputDeviceId(id: string | null): Promise<boolean> {
  if (id?.trim()) remember(PREFERRED_AUDIO_INPUT_KEY, id.trim())
  else forget(PREFERRED_AUDIO_INPUT_KEY)
  return syncPreferredAudioInputToMain()
}

/** The name of the chosen microphone; null when none was chosen, or when it is not there. */
export async function getPreferredAudioInputLabel(): Promise<string | null> {
  const id = getPreferredAudioInputDeviceId()
  if (!id) return null
  try {
    const devices = await navigator.mediaDevices.enumerateDevices()
    const device = devices.find(({ kind, deviceId }) => kind === 'audioinput' && deviceId === id)
    return device?.label.trim() || null
  } catch {
    return null
  }
}

/**
 * Tells the core which microphone was chosen. One that is not plugged in stays the core's choice, because it may come
 * back. Gives false when the core could not keep it.
 */
export async function syncPreferredAudioInputToMain(): Promise<boolean> {
  const id = getPreferredAudioInputDeviceId()
  const label = await getPreferredAudioInputLabel()
  // If another one was chosen meanwhile, the core has been told of that already.
  if ((id && !label) || id !== getPreferredAudioInputDeviceId()) return true
  return window.conveyor.dictationRuntime.setPreferredAudioInput({ label }).then(
    () => true,
    () => false,
  )
}
