/*
 * Lets the user pick the installed apps in which a style is used. Clicks change a staged list of
 * app keys and nothing else; the stored style is written when the user presses Save. The staged
 * keys drive the order of the rows, their check marks, the strip of icons in the footer and the
 * test for unsaved changes. Saving goes through the same edit shape and checks as the rest of the
 * style editing, with the name and prompt taken over as stored.
 */
import { useQuery } from '@tanstack/react-query'
import { Ban, Check } from 'lucide-react'
import { MotionConfig, motion } from 'motion/react'
import { type ReactNode, useState } from 'react'
import type { DeviceInstalledApp } from '../../../../main/ipc/schemas'
import { motion as pace } from '../../../../shared/design/tokens'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { toUserMessage } from '../../../api/errors'
import { FailedNote } from '../../../components/loaded'
import { Button } from '../../../components/ui/button'
import { Dialog } from '../../../components/ui/dialog'
import { Spinner } from '../../../components/ui/spinner'
import { showErrorToast, showInfoToast, showSuccessToast } from '../../../components/ui/toasts'
import { AppIcon, AppStrip } from '../app-icons'
import { appKey, getToneAvatarEntries, installedApps, storedAppKeys } from '../apps'
import { SearchField } from '../search-field'
import { findProblem, isToneDirty, storedEdit } from './tone-edit'
import { useToneWrites } from './use-tone-writes'

/**
 * Shared by the rows through MotionConfig, so that they glide to their new places when a click
 * changes the order.
 */
const settle = { type: 'spring', ...pace.spring } as const

interface AssignAppsDialogProps {
  tone: ToneWithApps
  /**
   * Needed to find the style that holds an app at present, and for the checks before saving.
   */
  tones: readonly ToneWithApps[]
  onSaved(): void
  onClose(): void
}

export function AssignAppsDialog({ tone, tones, onSaved, onClose }: AssignAppsDialogProps) {
  const writes = useToneWrites()
  const apps = useQuery(installedApps)
  const [search, setSearch] = useState('')
  // Read once, when the dialog mounts; a later change of the tone does not reset what has been
  // staged. Keys of apps that are not installed here are staged as well. They have no row, so
  // toggling leaves them alone, and choosing None drops them.
  const [stagedKeys, setStagedKeys] = useState(() => storedAppKeys(tone))
  const [isSaving, setSaving] = useState(false)

  // Name and prompt come from the stored style, so what is saved from here can differ in the apps
  // alone.
  const edit = { ...storedEdit(tone), appKeys: stagedKeys }
  const isDirty = isToneDirty(tone, edit)
  const isStaged = (app: DeviceInstalledApp): boolean => stagedKeys.includes(appKey(app))

  // Stages or unstages one app by its key. Nothing is written here, not even when the app belongs
  // to another style: the user is merely told that saving will move it.
  function toggle(app: DeviceInstalledApp): void {
    const key = appKey(app)
    if (isStaged(app)) return setStagedKeys(stagedKeys.filter((staged) => staged !== key))
    // The style itself is skipped. Otherwise an app that was unstaged and then staged again would
    // be announced as moving from this style to itself.
    const other = tones.find((each) => each.uid !== tone.uid && storedAppKeys(each).includes(key))
    if (other)
      showInfoToast(`${app.appLabel} will change from "${other.label}" to "${tone.label}" when you save.`)
    setStagedKeys([...stagedKeys, key])
  }

  async function save(): Promise<void> {
    // Save can be pressed without a change when no app is staged, that is, when None is chosen for
    // a style that had no apps. There is nothing to write then, so the dialog just closes.
    if (!isDirty) return onClose()
    const problem = findProblem(tone, edit, tones)
    if (problem) return showErrorToast(problem)
    setSaving(true)
    try {
      await writes.save(tone, edit)
      showSuccessToast('Style saved')
      onSaved()
    } catch (error) {
      showErrorToast(toUserMessage(error, "Couldn't save your changes. Please try again."))
      // Reset after a failure alone, so that the user can try again. After a success the buttons
      // stay disabled while onSaved takes over.
      setSaving(false)
    }
  }

  const wanted = search.trim().toLowerCase()
  // Matches the name or the package id, ignoring case. Staged apps come first, then the names in
  // alphabetical order without regard to case or accents. The filter makes a new array, so the
  // sort does not reorder the list in the query cache.
  const found = (apps.data ?? [])
    .filter(({ appLabel, packageId }) =>
      [appLabel, packageId].some((text) => text.toLowerCase().includes(wanted)),
    )
    .sort(
      (a, b) =>
        Number(isStaged(b)) - Number(isStaged(a)) ||
        a.appLabel.localeCompare(b.appLabel, undefined, { sensitivity: 'base' }),
    )
  // The None row answers to the search like an app would: an empty search, "no" or "one" keeps it,
  // "nonexistent" hides it.
  const offersNone = 'none'.includes(wanted)

  return (
    <Dialog
      title="Assign style to apps"
      description={
        <>
          Wembrix writes in <strong className="font-medium text-ink-strong">{tone.label}</strong> whenever you
          dictate into these apps.
        </>
      }
      onClose={onClose}
      busy={isSaving}
      closeButton={false}
      className="flex h-[560px] w-[620px] flex-col p-6"
    >
      <SearchField label="Search Apps" value={search} onChange={setSearch} className="mt-5" />
      <MotionConfig reducedMotion="user" transition={settle}>
        <motion.div
          layoutScroll
          className="-mx-2 mt-3 flex min-h-0 flex-1 flex-col overflow-y-auto px-2 py-1"
        >
          {apps.isPending ? (
            <div role="status" aria-label="Loading" className="m-auto text-ink-soft">
              <Spinner className="size-6" />
            </div>
          ) : (
            <>
              {(found.length > 0 || offersNone) && (
                <ul className="grid grid-cols-2 gap-2">
                  {offersNone && (
                    <Choice
                      key="none"
                      icon={<Ban className="size-5 text-ink-soft" aria-hidden />}
                      label="None"
                      isChosen={stagedKeys.length === 0}
                      onClick={() => setStagedKeys([])}
                    />
                  )}
                  {found.map((app) => (
                    <Choice
                      key={appKey(app)}
                      icon={<AppIcon app={app} />}
                      label={app.appLabel}
                      isChosen={isStaged(app)}
                      onClick={() => toggle(app)}
                    />
                  ))}
                </ul>
              )}
              {apps.isError && !apps.data ? (
                <FailedNote onRetry={() => void apps.refetch()} isRetrying={apps.isFetching}>
                  Your apps couldn't be listed.
                </FailedNote>
              ) : (
                found.length === 0 &&
                !offersNone && <p className="m-auto text-ink-soft">No apps match your search.</p>
              )}
            </>
          )}
        </motion.div>
      </MotionConfig>
      <footer data-unsaved={isDirty} className="flex items-center gap-3 pt-4">
        <AppStrip {...getToneAvatarEntries(stagedKeys, apps.data ?? [])} />
        <span className="flex-1" />
        <Button look="secondary" disabled={isSaving} onClick={onClose}>
          Cancel
        </Button>
        <Button onClick={() => void save()} disabled={isSaving || (!isDirty && stagedKeys.length > 0)}>
          {isSaving ? 'Saving…' : 'Save'}
        </Button>
      </footer>
    </Dialog>
  )
}

interface ChoiceProps {
  icon: ReactNode
  label: string
  isChosen: boolean
  onClick(): void
}

/**
 * One row of the grid, acting as a checkbox. The layout prop animates its position and not its
 * size when the order changes.
 */
const Choice = ({ icon, label, isChosen, onClick }: ChoiceProps) => (
  <motion.li layout="position">
    {/* biome-ignore lint/a11y/useSemanticElements: the whole row is the box. */}
    <button
      type="button"
      role="checkbox"
      aria-checked={isChosen}
      onClick={onClick}
      className={`flex h-12 w-full items-center gap-3 rounded-control border px-3 text-left transition-colors ${
        isChosen ? 'border-accent-strong bg-accent-soft/40' : 'border-line bg-card hover:border-ink-faint'
      }`}
    >
      <span className="grid size-7 place-items-center">{icon}</span>
      <span className="min-w-0 flex-1 truncate" title={label}>
        {label}
      </span>
      <span
        className={`grid size-5 place-items-center rounded-full transition ${isChosen ? 'bg-accent-strong text-white' : 'border border-edge text-transparent'}`}
      >
        <Check className="size-3" strokeWidth={3} aria-hidden />
      </span>
    </button>
  </motion.li>
)
