import { useEffect, useState } from 'react'

interface MicrophoneOption {
  deviceId: string
  label: string
}

/** Stands for the system's own choice wherever a microphone is picked. */
export const DEFAULT_DEVICE = 'default'

export function getAudioInputOptions(devices: readonly MediaDeviceInfo[]): MicrophoneOption[] {
  const options = new Map<string, MicrophoneOption>()
  let unnamed = 0
  for (const { kind, deviceId: id, label } of devices) {
    const deviceId = id.trim()
    if (kind !== 'audioinput' || !deviceId || deviceId === DEFAULT_DEVICE || options.has(deviceId)) continue
    options.set(deviceId, { deviceId, label: label.trim() || `Microphone ${++unnamed}` })
  }
  return [...options.values()]
}

/** What a list of microphones offers, the system's own choice first. */
export const toMicrophoneItems = (devices: readonly MicrophoneOption[]) => [
  { value: DEFAULT_DEVICE, label: 'System default microphone' },
  ...devices.map(({ deviceId, label }) => ({ value: deviceId, label })),
]

/** Nobody is asked for permission just because a list is shown. */
async function mayListen(): Promise<boolean> {
  const { microphone } = await window.conveyor.app.getPermissions()
  return microphone.status === 'granted' || microphone.status === 'unsupported'
}

/** Until the page has listened once, the devices have neither ids nor names. */
async function readOptions(): Promise<MicrophoneOption[]> {
  const media = navigator.mediaDevices
  const options = getAudioInputOptions(await media.enumerateDevices())
  if (options.length > 0 || !(await mayListen())) return options
  const stream = await media.getUserMedia({ audio: true })
  for (const track of stream.getTracks()) track.stop()
  return getAudioInputOptions(await media.enumerateDevices())
}

/** The microphones that are plugged in, kept current. */
export function useAudioInputDevices(): { devices: MicrophoneOption[]; loading: boolean } {
  const [devices, setDevices] = useState<MicrophoneOption[] | null>(null)
  useEffect(() => {
    let isShown = true
    const read = async () => {
      // What was known stays when a later reading fails.
      const options = await readOptions().catch(() => null)
      if (isShown) setDevices((known) => options ?? known ?? [])
    }
    void read()
    navigator.mediaDevices?.addEventListener('devicechange', read)
    return () => {
      isShown = false
      navigator.mediaDevices?.removeEventListener('devicechange', read)
    }
  }, [])
  return { devices: devices ?? [], loading: devices === null }
}
