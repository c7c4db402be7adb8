// What somebody has changed of a style, and what speaks against saving it.

import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { appKey, storedAppKeys } from '../apps'
import { hasName, MAX_STYLE_NAME_LENGTH } from './limits'

export interface ToneEdit {
  label: string
  prompt: string
  /** The keys of the applications that the style is for. */
  appKeys: readonly string[]
}

/** The style's name, cut to what can be typed here: one that came by a link may be longer. */
const storedLabel = ({ label }: ToneWithApps): string => label.trim().slice(0, MAX_STYLE_NAME_LENGTH).trim()

export const storedEdit = (tone: ToneWithApps): ToneEdit => ({
  label: storedLabel(tone),
  prompt: tone.description,
  appKeys: storedAppKeys(tone),
})

export const isDefaultTone = ({ source }: ToneWithApps): boolean => source === 'system'
export const isCopyOfDefault = ({ source, copiedFromToneUid }: ToneWithApps): boolean =>
  source === 'custom' && copiedFromToneUid !== null
export const canDelete = (tone: ToneWithApps): boolean =>
  !isCopyOfDefault(tone) && (tone.source === 'library' || tone.source === 'custom')

export function findChanges(tone: ToneWithApps, { label, prompt, appKeys }: ToneEdit) {
  const stored = storedAppKeys(tone)
  const added = appKeys.filter((key) => !stored.includes(key))
  const removed = tone.apps.filter((app) => !appKeys.includes(appKey(app)))
  const hasNewLabel = label.trim() !== storedLabel(tone)
  const hasNewPrompt = prompt.trim() !== tone.description.trim()
  return {
    label: hasNewLabel,
    prompt: hasNewPrompt,
    text: hasNewLabel || hasNewPrompt,
    apps: added.length + removed.length > 0,
    added,
    removed,
  }
}

/** The name to save: one that nobody has touched stays whole. */
export const labelToSave = (tone: ToneWithApps, edit: ToneEdit): string =>
  findChanges(tone, edit).label ? edit.label.trim() : tone.label.trim()

export function isToneDirty(tone: ToneWithApps, edit: ToneEdit): boolean {
  const changes = findChanges(tone, edit)
  return changes.text || changes.apps
}

/**
 * The styles whose names can't be used. A default style and its edited copy may share theirs, or neither could be
 * saved again.
 */
function rivals(tone: ToneWithApps, edit: ToneEdit, tones: readonly ToneWithApps[]): ToneWithApps[] {
  const makesCopy = isDefaultTone(tone) && findChanges(tone, edit).text
  return tones.filter(
    ({ uid, copiedFromToneUid }) =>
      uid !== tone.uid && uid !== tone.copiedFromToneUid && (makesCopy || copiedFromToneUid !== tone.uid),
  )
}

/** What keeps the style from being saved, in words for the user; null when nothing does. */
export function findProblem(
  tone: ToneWithApps,
  edit: ToneEdit,
  tones: readonly ToneWithApps[],
): string | null {
  const label = edit.label.trim()
  if (label === '') return 'Give this style a name.'
  if (label.length > MAX_STYLE_NAME_LENGTH)
    return `Style names can be up to ${MAX_STYLE_NAME_LENGTH} characters.`
  if (hasName(rivals(tone, edit, tones), labelToSave(tone, edit)))
    return 'You already have a style with that name.'
  if (edit.prompt.trim() === '') return 'Add a prompt so Wembrix knows how to write.'
  return null
}
