/*
 * Shows the widget's settings and saves each change at once. Placement, media pausing and the
 * selection bubble go through the device hook, which shows a new value early and takes it back on
 * failure; the reminder row saves by itself but shares the message line. The bubble also needs a
 * permission, which is checked before it is switched on and enforced when it is already on.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import type {
  WidgetInteractionMode,
  WidgetPlacement,
  WidgetSettings,
  WidgetSettingValue,
} from '../../../../shared/settings/widget'
import { useBubbleWidgetFlag, useUserProfile } from '../../../api/account/hooks'
import { resource } from '../../../components/resource'
import { SettingsCard, SettingsRow } from '../../../components/settings-row'
import { Select } from '../../../components/ui/select'
import { Switch } from '../../../components/ui/switch'
import { SectionPicture } from '../section-picture'
import { useSettingChanged } from '../use-setting-changed'
import { isBubbleAllowed } from './bubble-eligibility'
import { NOT_SAVED, type ShownSetting, useDeviceSettings } from './device-settings'
import { ReminderRow } from './reminder-row'
import { useHighlight } from './use-highlight'

const EDGES: { value: WidgetPlacement; label: string }[] = [
  { value: 'left', label: 'Left edge' },
  { value: 'right', label: 'Right edge' },
]
const ENABLED_INTERACTION_MODE: WidgetInteractionMode = 'only_bubble_everywhere'

/** The device's settings that this section shows. */
const SETTINGS = {
  widgetPlacement: {
    // The hook calls read and write with the core and checks their answers, so an entry only needs
    // to name the right calls.
    read: (app) => app.getWidgetPlacement(),
    write: (app, edge) => app.setWidgetPlacement(edge),
    title: 'Widget placement',
    failed: "Couldn't move the widget. Please try again.",
    event: { setting_key: 'widget_placement', control_type: 'select' },
  },
  widgetPauseMedia: {
    read: (app) => app.getWidgetPauseMedia(),
    write: (app, pause) => app.setWidgetPauseMedia(pause),
    title: 'Media pausing',
    event: { setting_key: 'widget_pause_media', control_type: 'toggle' },
  },
  widgetInteractionMode: {
    read: (app) => app.getWidgetInteractionMode(),
    write: (app, mode) => app.setWidgetInteractionMode(mode),
    title: 'Selection interaction',
    event: { setting_key: 'widget_interaction_mode', control_type: 'select' },
  },
} satisfies { [Name in keyof WidgetSettings]?: ShownSetting<Name> }

export function WidgetSection() {
  const device = useDeviceSettings(SETTINGS)
  const { settings, isBusy, message, setMessage } = device
  const settingChanged = useSettingChanged()
  const bubble = useBubblePermission()
  const highlighted = useHighlight()
  // Any mode but 'off' counts as on. The switch itself writes only 'off' or the one enabled mode
  // above.
  const isBubbleOn = settings.widgetInteractionMode !== 'off'

  // Saves a setting and then records it, with the value that the core confirmed rather than the
  // one requested.
  async function change<Name extends keyof typeof SETTINGS>(name: Name, value: WidgetSettingValue<Name>) {
    const before = settings[name]
    const saved = await device.change(name, value)
    // Null means that the save failed. The hook has then restored the old value and set a message,
    // so nothing is left to do or record.
    if (saved === null) return
    settingChanged({ ...SETTINGS[name].event, sync_scope: 'local', value: saved, previous_value: before })
  }

  // Switching off needs no permission. Switching on goes ahead only with a clear yes.
  async function switchBubble(wanted: boolean): Promise<void> {
    if (!wanted) return change('widgetInteractionMode', 'off')
    // Only null, an undecided permission, leads to another read. A plain false is kept as the
    // answer.
    const isAllowed = bubble.isAllowed ?? (await bubble.ask())
    if (isAllowed) return change('widgetInteractionMode', ENABLED_INTERACTION_MODE)
    // Still undecided after asking, so the switch stays off and the message says that nothing was
    // saved.
    if (isAllowed === null) setMessage(NOT_SAVED)
  }

  // A ref, because setting it must not cause another drawing.
  const hasSwitchedOff = useRef(false)
  // This calls the device hook directly and not change, so a switch-off that nobody chose is not
  // recorded as a changed setting.
  const switchOffUnasked = useEffectEvent(() => {
    // When it can't be switched off, that is not tried again and again.
    if (!hasSwitchedOff.current) void device.change('widgetInteractionMode', 'off')
    hasSwitchedOff.current = true
  })
  // Compared with false on purpose: while the permission is null, the bubble stays as it is and
  // the switch stays usable, so that a press can ask again.
  const isForbidden = bubble.isAllowed === false
  useEffect(() => {
    // Waits until reading and saving are over. A failed switch-off brings the old mode back and
    // ends the busy state, which runs this effect again; the ref then stops a second attempt.
    if (!isBusy && isForbidden && isBubbleOn) switchOffUnasked()
  }, [isBusy, isForbidden, isBubbleOn])

  return (
    <>
      <SettingsCard>
        <SettingsRow title="Placement" hint="Which screen edge the widget stays snapped to.">
          <img src={resource('icons/everyday-widget-icon-shadowless.svg')} alt="" className="size-8" />
          <div className="w-60 min-w-0">
            <Select
              label="Placement"
              placeholder="Select an edge"
              value={settings.widgetPlacement}
              items={EDGES}
              disabled={isBusy}
              onChange={(edge) => void change('widgetPlacement', edge as WidgetPlacement)}
            />
          </div>
        </SettingsRow>
        <ReminderRow onMessage={setMessage} />
        <SettingsRow
          title="Pause media while using Wembrix"
          titleId="pause-media"
          hint="Temporarily pause songs and videos while you dictate or run a voice command, then resume them."
        >
          <Switch
            labelledBy="pause-media"
            checked={settings.widgetPauseMedia}
            loading={isBusy}
            onChange={(wanted) => void change('widgetPauseMedia', wanted)}
          />
        </SettingsRow>
        <SettingsRow
          title="Selection interaction"
          titleId="selection-interaction"
          hint="Show the selection bubble when you highlight text so you can polish or run voice commands."
          className={highlighted === 'selection-interaction' ? 'animate-attention rounded-b-card' : ''}
        >
          <img src={resource('icons/bubble-widget-everyday-mode.svg')} alt="" className="size-8" />
          <Switch
            labelledBy="selection-interaction"
            checked={isBubbleOn}
            loading={isBusy}
            disabled={isForbidden}
            onChange={(wanted) => void switchBubble(wanted)}
          />
        </SettingsRow>
      </SettingsCard>
      <p role="status" className="text-caption text-danger empty:-mt-4">
        {message}
      </p>
      <SectionPicture name="ready_finish_setup" />
    </>
  )
}

function useBubblePermission() {
  const flag = useBubbleWidgetFlag()
  const email = useUserProfile().data?.email
  return {
    isAllowed: isBubbleAllowed(flag.data, email),
    /** Reads the flag once more, where it could not be read before. */
    ask: async () => isBubbleAllowed((await flag.refetch()).data, email),
  }
}
