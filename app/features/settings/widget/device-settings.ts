import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import {
  isValueOf,
  WIDGET_DEFAULTS,
  type WidgetSettingName,
  type WidgetSettingValue,
  type WidgetSettingValues,
} from '../../../../shared/settings/widget'
import { type Conveyor, useConveyor } from '../../../api/conveyor'
import { showSuccessToast } from '../../../components/ui/toasts'
import { navigationEventFor } from '../../../navigation/navigation'

export const NOT_SAVED = "Couldn't save that change. Please try again."

/** What the section has to know of a setting that it shows. */
export interface ShownSetting<Name extends WidgetSettingName> {
  read(app: Conveyor['app']): Promise<WidgetSettingValue<Name>>
  write(app: Conveyor['app'], value: WidgetSettingValue<Name>): Promise<WidgetSettingValue<Name>>
  /** The setting's name in a message. */
  title: string
  /** What to say when a change could not be saved, where the general words do not fit. */
  failed?: string
  /** How analytics name the setting. */
  event: { setting_key: string; control_type: 'select' | 'toggle' }
}

/** The widget's settings, which the core keeps on this device. One change is saved at a time. */
export function useDeviceSettings<Shown extends WidgetSettingName>(
  shown: {
    [Name in Shown]: ShownSetting<Name>
  },
) {
  const app = useConveyor('app')
  const [settings, setSettings] = useState<WidgetSettingValues>({
    ...WIDGET_DEFAULTS,
    widgetInteractionMode: 'off',
  })
  const [isLoading, setLoading] = useState(true)
  const [isSaving, setSaving] = useState(false)
  const [message, setMessage] = useState<string | null>(null)
  const show = useCallback(
    (part: Partial<WidgetSettingValues>) => setSettings((before) => ({ ...before, ...part })),
    [],
  )
  const readAll = useEffectEvent(async (): Promise<Partial<WidgetSettingValues>> => {
    const names = Object.keys(shown) as Shown[]
    const values = await Promise.all(names.map((name) => app && shown[name].read(app)))
    const read = names.map((name, place) => [name, values[place]] as const)
    return Object.fromEntries(read.filter(([name, value]) => isValueOf(name, value)))
  })

  useEffect(() => {
    async function read(): Promise<void> {
      try {
        show(await readAll())
      } catch {
        setMessage("Couldn't read your widget settings. Using the right edge for now.")
      }
      setLoading(false)
    }
    void read()
    // The core may have changed something before it asked for these settings.
    const request = navigationEventFor('settings')
    window.addEventListener(request, read)
    return () => window.removeEventListener(request, read)
  }, [show])

  /**
   * Changes a setting. The new value is shown at once. Gives the value that the core has then, or null when it could
   * not be saved.
   */
  async function change<Name extends Shown>(
    name: Name,
    value: WidgetSettingValue<Name>,
  ): Promise<WidgetSettingValue<Name> | null> {
    const { title, write, failed = NOT_SAVED }: ShownSetting<Name> = shown[name]
    if (!app) {
      setMessage(`${title} is unavailable right now. Restart Wembrix and try again.`)
      return null
    }
    const before = settings[name]
    show({ [name]: value })
    setMessage(null)
    setSaving(true)
    try {
      const saved: unknown = await write(app, value)
      // Only an answer with a valid value confirms the change.
      if (!isValueOf(name, saved)) throw new Error(`The core answered ${saved}.`)
      show({ [name]: saved })
      showSuccessToast('Settings saved')
      return saved
    } catch {
      show({ [name]: before })
      setMessage(failed)
      return null
    } finally {
      setSaving(false)
    }
  }

  return { settings, isLoading, isBusy: isLoading || isSaving, message, setMessage, change }
}
