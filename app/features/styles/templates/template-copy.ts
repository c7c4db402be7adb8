import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import type { LibraryTone } from '../../../api/tones/client'

export type TemplateIndex = ReadonlyMap<string, LibraryTone>

/** Templates by both of their ids. */
export const buildLibraryTemplateIndex = (templates: readonly LibraryTone[]): TemplateIndex =>
  new Map(
    templates.flatMap((template) =>
      [template.uid, template.templateId].flatMap((id) => (id ? [[id, template] as const] : [])),
    ),
  )

/** Removing such a style loses nothing: its template still has every word of it. */
export function isUnmodifiedTemplateCopy(tone: ToneWithApps, templates: TemplateIndex): boolean {
  if (tone.source !== 'library') return false
  const template = templates.get(tone.copiedFromToneUid ?? '') ?? templates.get(tone.templateId ?? '')
  return (
    template !== undefined &&
    tone.label.trim() === template.label.trim() &&
    tone.description.trim() === template.promptDescription.trim()
  )
}
