import { useEffect, useState } from 'react'
import { useIsWindowVisible } from '../window-visibility'

interface MicrophoneOption {
  deviceId: string
  label: string
}

/** The value that stands for the system's own choice wherever a microphone is picked. */
export const DEFAULT_DEVICE = 'default'
const READ_AGAIN_MS = 1000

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

/** The rows of a list of microphones, with the system's own choice first. */
export const toMicrophoneItems = (devices: readonly MicrophoneOption[]) => [
  { value: DEFAULT_DEVICE, label: 'System default microphone' },
  ...devices.map(({ deviceId, label }) => ({ value: deviceId, label })),
]

/** Whether the page may use the microphone. It does not ask for that, just because a list is shown. */
async function mayListen(): Promise<boolean> {
  const { microphone } = await window.conveyor.app.getPermissions()
  return microphone.status === 'granted' || microphone.status === 'unsupported'
}

/** Reads the microphones. Until the page has used one, they have neither ids nor names. */
async function readOptions(): Promise<MicrophoneOption[]> {
  const media = navigator.mediaDevices
  const found = await media.enumerateDevices()
  const options = getAudioInputOptions(found)
  const isNameless = options.length === 0 && found.some(({ kind }) => kind === 'audioinput')
  if (!isNameless || !(await mayListen())) return options
  const stream = await media.getUserMedia({ audio: true })
  for (const track of stream.getTracks()) track.stop()
  return getAudioInputOptions(await media.enumerateDevices())
}

/** The microphones that are plugged in, as they come and go while the window is open. */
export function useAudioInputDevices(): { devices: MicrophoneOption[]; loading: boolean } {
  const [devices, setDevices] = useState<MicrophoneOption[] | null>(null)
  const isVisible = useIsWindowVisible()
  useEffect(() => {
    if (!isVisible) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let isOver = false
    // Of some that come or go, the web view's `devicechange` never tells.
    const read = async () => {
      // The list stays as it was when it can't be read again.
      const options = await readOptions().catch(() => null)
      setDevices((known) => options ?? known ?? [])
      if (!isOver) timer = setTimeout(read, READ_AGAIN_MS)
    }
    void read()
    return () => {
      isOver = true
      clearTimeout(timer)
    }
  }, [isVisible])
  return { devices: devices ?? [], loading: devices === null }
}
