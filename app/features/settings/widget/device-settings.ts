import { useCallback, useEffect, useState } from 'react'
import {
  DEFAULT_WIDGET_PAUSE_MEDIA,
  DEFAULT_WIDGET_PLACEMENT,
  isWidgetInteractionMode,
  isWidgetPauseMedia,
  isWidgetPlacement,
  type WidgetInteractionMode,
  type WidgetPlacement,
} from '../../../../shared/settings/widget'
import { useConveyor } from '../../../api/conveyor'
import { showSuccessToast } from '../../../components/ui/toasts'
import { navigationEventFor } from '../../../navigation/navigation'

export interface DeviceSettings {
  placement: WidgetPlacement
  interactionMode: WidgetInteractionMode
  pauseMedia: boolean
}

const NOT_SAVED = "Couldn't save that change. Please try again."
const unavailable = (what: string) => `${what} is unavailable right now. Restart Wembrix and try again.`

const texts: Record<keyof DeviceSettings, { unavailable: string; failed: string }> = {
  placement: {
    unavailable: unavailable('Widget placement'),
    failed: "Couldn't move the widget. Please try again.",
  },
  interactionMode: { unavailable: unavailable('Selection interaction'), failed: NOT_SAVED },
  pauseMedia: { unavailable: unavailable('Media pausing'), failed: NOT_SAVED },
}

const checks: { [Name in keyof DeviceSettings]: (value: unknown) => value is DeviceSettings[Name] } = {
  placement: isWidgetPlacement,
  interactionMode: isWidgetInteractionMode,
  pauseMedia: isWidgetPauseMedia,
}

/** What the core keeps about the widget on this device. One change is saved at a time. */
export function useDeviceSettings() {
  const app = useConveyor('app')
  const [settings, setSettings] = useState<DeviceSettings>({
    placement: DEFAULT_WIDGET_PLACEMENT,
    interactionMode: 'off',
    pauseMedia: DEFAULT_WIDGET_PAUSE_MEDIA,
  })
  const [isLoading, setLoading] = useState(true)
  const [isSaving, setSaving] = useState(false)
  const [message, setMessage] = useState<string | null>(null)
  const show = useCallback(
    (part: Partial<DeviceSettings>) => setSettings((shown) => ({ ...shown, ...part })),
    [],
  )

  useEffect(() => {
    let isShown = true
    async function read(): Promise<void> {
      try {
        const [placement, interactionMode, pauseMedia] = await Promise.all([
          app?.getWidgetPlacement(),
          app?.getWidgetInteractionMode(),
          app?.getWidgetPauseMedia(),
        ])
        if (!isShown) return
        show({
          ...(isWidgetPlacement(placement) && { placement }),
          ...(isWidgetInteractionMode(interactionMode) && { interactionMode }),
          ...(isWidgetPauseMedia(pauseMedia) && { pauseMedia }),
        })
      } catch {
        if (isShown) setMessage("Couldn't read your widget settings. Using the right edge for now.")
      }
      if (isShown) setLoading(false)
    }
    void read()
    // The core may have changed something before it asked for these settings.
    const request = navigationEventFor('settings')
    window.addEventListener(request, read)
    return () => {
      isShown = false
      window.removeEventListener(request, read)
    }
  }, [app, show])

  /** Shows the value at once and resolves to the one that holds, or to null when it could not be saved. */
  async function change<Name extends keyof DeviceSettings>(
    name: Name,
    value: DeviceSettings[Name],
  ): Promise<DeviceSettings[Name] | null> {
    const write = {
      placement: app?.setWidgetPlacement,
      interactionMode: app?.setWidgetInteractionMode,
      pauseMedia: app?.setWidgetPauseMedia,
    }[name] as ((value: DeviceSettings[Name]) => Promise<unknown>) | undefined
    if (!write) {
      setMessage(texts[name].unavailable)
      return null
    }
    const before = settings[name]
    show({ [name]: value })
    setMessage(null)
    setSaving(true)
    try {
      const saved = await write(value)
      // No answer is no confirmation.
      if (!checks[name](saved)) throw new Error(`The core answered ${saved}.`)
      show({ [name]: saved })
      showSuccessToast('Settings saved')
      return saved
    } catch {
      show({ [name]: before })
      setMessage(texts[name].failed)
      return null
    } finally {
      setSaving(false)
    }
  }

  return { settings, isLoading, isBusy: isLoading || isSaving, message, setMessage, change }
}
