import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import type { LibraryTone } from '../../../api/tones/client'

type TemplateIndex = ReadonlyMap<string, LibraryTone>

/** Finds templates by either of their two ids. */
export const buildLibraryTemplateIndex = (templates: readonly LibraryTone[]): TemplateIndex =>
  new Map(
    templates.flatMap((template) =>
      [template.uid, template.templateId].flatMap((id) => (id ? [[id, template] as const] : [])),
    ),
  )

/** Whether a style is still the same as its template. Removing it loses nothing: the template has every word of it. */
export function isUnmodifiedTemplateCopy(tone: ToneWithApps, templates: TemplateIndex): boolean {
  if (tone.source !== 'library') return false
  const template = templates.get(tone.copiedFromToneUid ?? '') ?? templates.get(tone.templateId ?? '')
  return (
    template !== undefined &&
    tone.label.trim() === template.label.trim() &&
    tone.description.trim() === template.promptDescription.trim()
  )
}
