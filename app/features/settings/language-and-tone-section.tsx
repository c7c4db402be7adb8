/*
 * Lets a person choose the output language and the default style. Each row reads the stored value,
 * falls back to something it can show, and saves a new choice at once. The change is reported only
 * after the save has succeeded, and a failure shows a toast instead. Neither row copies the value
 * into state of its own, so what is shown follows the hooks.
 */
import { useAccountInfo } from '../../api/account/hooks'
import { useUpdateDefaultTone } from '../../api/account/settings'
import { useAuth } from '../../api/session/auth'
import { useToneList } from '../../api/tones/hooks'
import { SettingsCard, SettingsRow } from '../../components/settings-row'
import { Select } from '../../components/ui/select'
import { showErrorToast } from '../../components/ui/toasts'
import { useLanguageChoice } from '../../dictation/language/language-choice'
import { LanguageSelect } from '../../dictation/language/language-select'
import { findLanguageOption, useLanguageOptions } from '../../dictation/language/languages'
import { SectionPicture } from './section-picture'
import { useSettingChanged } from './use-setting-changed'

export function LanguageAndToneSection() {
  return (
    <>
      <SettingsCard>
        <LanguageRow />
      </SettingsCard>
      <SettingsCard>
        <DefaultStyleRow />
      </SettingsCard>
      <SectionPicture name="language_preference" />
    </>
  )
}

function LanguageRow() {
  const { isAuthenticated } = useAuth()
  const { isLoading } = useAccountInfo()
  const { data: options } = useLanguageOptions()
  const [saved, choose] = useLanguageChoice()
  const settingChanged = useSettingChanged()
  // Without a saved choice the row shows English, and a first change then reports English as the
  // previous value.
  const language = saved || 'English'

  async function change(value: string): Promise<void> {
    // Stops before choose is called, so nothing is saved or reported for somebody who is not
    // signed in.
    if (!isAuthenticated) return showErrorToast('Sign in to change your output language.')
    const result = await choose(value)
    // No result at all ends the change silently, without toast or report. Only a result that is
    // not ok counts as a failure.
    if (!result) return
    if (!result.ok) {
      return showErrorToast(result.message || "Couldn't save your language. Please try again.")
    }
    // The new and the former language are looked up in the same way. If someone goes from English
    // to "Old Norse" and the options lack it, preset is undefined: the label falls back to the
    // value itself, and the change is reported as custom.
    const [preset, previous] = [value, language].map((each) => findLanguageOption(options, each))
    settingChanged({
      setting_key: 'output_language',
      control_type: 'select',
      sync_scope: 'account',
      value,
      value_label: preset?.label ?? value,
      previous_value: previous?.value ?? language,
      previous_value_label: previous?.label ?? language,
      is_custom: !preset,
      selection_source: preset ? 'preset' : 'custom',
    })
  }

  return (
    <SettingsRow title="Language" hint="Wembrix writes your text in this language.">
      <div className="w-60">
        <LanguageSelect
          variant="field"
          value={language}
          disabled={isLoading}
          onChange={(value) => void change(value)}
        />
      </div>
    </SettingsRow>
  )
}

/** The styles to choose from while the user's own can't be read. */
const FALLBACK_STYLES = [
  { id: 'neutral', label: 'Neutral' },
  { id: 'professional', label: 'Professional' },
  { id: 'friendly', label: 'Friendly' },
]

/** The account may name a style by its id or, as earlier versions did, by its label. */
const findStyle = (styles: typeof FALLBACK_STYLES, wanted: string) =>
  styles.find(({ id }) => id === wanted) ??
  styles.find(({ label }) => label.toLowerCase() === wanted.toLowerCase())

/**
 * The choices are the user's own styles, or the three fallbacks when there are none. The stored
 * style is then looked for among them, and saved is null only when it can't be found and no list
 * has arrived.
 */
function DefaultStyleRow() {
  const account = useAccountInfo()
  const list = useToneList()
  const { mutateAsync: save } = useUpdateDefaultTone()
  const settingChanged = useSettingChanged()
  // An empty list is replaced as well, so styles has at least one entry, which the styles[0]!
  // below relies on.
  const styles = list.data?.length ? list.data : FALLBACK_STYLES
  const stored = account.data?.data.defaultTone?.trim() ?? ''
  // A stored style that is not in the list may be one of the user's own: it stays theirs while their list can't be
  // read.
  const isUnread = stored !== '' && !list.data
  // A stored "Friendly" matches the fallback with the id friendly through its label. A stored
  // "Pirate" gives null without a list, and the placeholder then reads "Your own style". Once a
  // list without it has arrived, the first style is shown instead.
  const saved = findStyle(styles, stored) ?? (isUnread ? null : styles[0]!)

  async function change(id: string): Promise<void> {
    const { ok, message } = await save(id)
    if (!ok) return showErrorToast(message || "Couldn't save your default style. Please try again.")
    // If the former style could not be found, saved is null and the stored text is reported in its
    // place.
    settingChanged({
      setting_key: 'default_style',
      control_type: 'select',
      sync_scope: 'account',
      value: id,
      previous_value: saved?.id ?? stored,
    })
  }

  return (
    <SettingsRow title="Default style" hint="Used when no app-specific style applies.">
      <div className="w-60">
        <Select
          label="Default style"
          placeholder={saved?.label ?? 'Your own style'}
          value={saved?.id ?? null}
          items={styles.map(({ id, label }) => ({ value: id, label }))}
          disabled={account.isLoading || list.isLoading}
          onChange={(id) => void change(id)}
        />
      </div>
    </SettingsRow>
  )
}
