// Writing to the backend what changes about a style, one request after the other. The first that fails ends it; what
// was written before stays.

import type { DeviceInstalledApp } from '../../../../main/ipc/schemas'
import type { ToneApp, ToneWithApps } from '../../../../shared/tones/catalogue'
import type { InstalledAppMapping, ToneRevertResult, ToneWrite } from '../../../api/tones/client'
import { appKey } from '../apps'
import { countPromptStats } from '../prompt-text'
import { findChanges, isDefaultTone, labelToSave, type ToneEdit } from './tone-edit'

interface ToneWritesDeps {
  create(tone: ToneWrite): Promise<string>
  update(tone: ToneWrite & { uid: string }): Promise<unknown>
  remove(uid: string): Promise<unknown>
  revert(uid: string): Promise<ToneRevertResult>
  archive(uid: string): Promise<unknown>
  assignApp(mapping: InstalledAppMapping): Promise<unknown>
  unassignApp(uid: string): Promise<unknown>
  installedApps(): Promise<readonly DeviceInstalledApp[]>
  /** Resolves when the list of styles shows what was written. */
  reload(): Promise<unknown>
  capture(event: string, properties: Record<string, unknown>): void
}

const about = { feature: 'styles', surface: 'main_window' }
const aboutTone = ({ uid, label }: ToneWithApps) => ({ ...about, object_id: uid, object_label: label })

export type ToneWrites = ReturnType<typeof createToneWrites>

export function createToneWrites(deps: ToneWritesDeps) {
  const { capture } = deps

  function captureMapping(type: 'assigned' | 'removed', tone: ToneWithApps, app: Omit<ToneApp, 'uid'>): void {
    capture('object_updated', {
      object_type: 'app_mapping',
      update_type: type,
      ...aboutTone(tone),
      app_label: app.appLabel || app.packageId,
      app_package_id: app.packageId,
      platform: app.platform,
    })
  }

  /** Gives applications to a style, whatever style they had before. */
  async function assign(
    toneUid: string,
    keys: readonly string[],
    onAssigned: (app: DeviceInstalledApp) => void = () => {},
  ): Promise<void> {
    const installed = keys.length > 0 ? await deps.installedApps() : []
    for (const key of keys) {
      const app = installed.find((each) => appKey(each) === key)
      if (!app) continue
      const { platform, packageId, appLabel } = app
      await deps.assignApp({ platform, packageId, appLabel, toneUid })
      onAssigned(app)
    }
  }

  /**
   * Saves changes to a default style as a copy, which takes over its applications. The default style itself stays as
   * it is.
   */
  async function saveCopy(
    tone: ToneWithApps,
    { label, prompt, appKeys }: ToneEdit,
    onCopied: (uid: string) => void,
  ): Promise<void> {
    const copy = { label: label.trim(), promptDescription: prompt.trim(), copiedFromToneUid: tone.uid }
    const uid = await deps.create(copy)
    if (uid) {
      try {
        await assign(uid, appKeys)
      } finally {
        // The copy exists even when an application could not be given to it: whoever goes on editing must edit the
        // copy.
        await deps.reload()
        onCopied(uid)
      }
    }
    capture('object_created', {
      object_type: 'style',
      object_source: 'copied_from_default',
      ...about,
      object_label: copy.label,
      source_tone_uid: tone.uid,
      source_tone_label: tone.label,
      ...countPromptStats(prompt),
    })
  }

  return {
    async save(
      tone: ToneWithApps,
      edit: ToneEdit,
      onCopied: (uid: string) => void = () => {},
    ): Promise<void> {
      const changes = findChanges(tone, edit)
      if (changes.text && isDefaultTone(tone)) return saveCopy(tone, edit, onCopied)
      if (changes.text) {
        const label = labelToSave(tone, edit)
        await deps.update({ uid: tone.uid, label, promptDescription: edit.prompt.trim() })
        capture('object_updated', {
          object_type: 'style',
          update_type: 'edit',
          ...aboutTone(tone),
          object_label: label,
          changed_fields: (['label', 'prompt'] as const).filter((field) => changes[field]),
          ...countPromptStats(edit.prompt),
        })
      }
      await assign(tone.uid, changes.added, (app) => captureMapping('assigned', tone, app))
      for (const app of changes.removed) {
        await deps.unassignApp(app.uid)
        captureMapping('removed', tone, app)
      }
      await deps.reload()
    },

    /** Deletes a style, and first takes its applications from it: the backend deletes none that still has some. */
    async remove(tone: ToneWithApps, returnsToTemplate: boolean): Promise<void> {
      for (const { uid } of tone.apps) await deps.unassignApp(uid)
      await deps.remove(tone.uid)
      capture('object_deleted', {
        object_type: 'style',
        ...aboutTone(tone),
        object_source: tone.source ?? 'unknown',
        moved_back_to_template: returnsToTemplate,
      })
    },

    /** Puts a default style back in the place of its edited copy, and gives its uid. */
    async revert(tone: ToneWithApps): Promise<string | null> {
      const { original, reassignedApps } = await deps.revert(tone.uid)
      const originalUid = original?.uid ?? tone.copiedFromToneUid
      capture('object_updated', {
        object_type: 'style',
        update_type: 'revert',
        ...aboutTone(tone),
        original_tone_uid: originalUid ?? undefined,
        reassigned_apps: reassignedApps,
      })
      return originalUid
    },

    async archive(tone: ToneWithApps): Promise<void> {
      await deps.archive(tone.uid)
      capture('object_updated', {
        object_type: 'style',
        update_type: 'archive',
        ...aboutTone(tone),
        object_source: tone.source ?? 'unknown',
      })
    },
  }
}
