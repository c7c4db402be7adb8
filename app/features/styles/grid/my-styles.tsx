import { useQuery } from '@tanstack/react-query'
import { AnimatePresence, MotionConfig, motion } from 'motion/react'
import { type ReactNode, useMemo, useState } from 'react'
import { motion as pace } from '../../../../shared/design/tokens'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { useAnalytics } from '../../../analytics/use-analytics'
import { toUserMessage } from '../../../api/errors'
import { useLibraryTones, useToneCategories } from '../../../api/tones/hooks'
import { ConfirmDialog } from '../../../components/confirm-dialog'
import { Button } from '../../../components/ui/button'
import { showErrorToast, showSuccessToast } from '../../../components/ui/toasts'
import { installedApps } from '../apps'
import { AssignAppsDialog } from '../editing/assign-apps-dialog'
import { EditStyleDialog } from '../editing/edit-style-dialog'
import { useToneWrites } from '../editing/use-tone-writes'
import { buildCategoryColorIndex, buildLibraryTagIndex, resolveToneBadge } from '../tags'
import { buildLibraryTemplateIndex, isUnmodifiedTemplateCopy } from '../templates/template-copy'
import { filterTones, findNewTones, INITIAL_VISIBLE_TONES, orderTones, type ToneFilter } from './arrange'
import { CreateStyleCard } from './create-style-card'
import { StyleCard } from './style-card'

const settle = { type: 'spring', ...pace.spring } as const

interface OpenDialog {
  kind: 'edit' | 'assign' | 'archive'
  uid: string
  /** The style that it goes on with as soon as the list has it. */
  nextUid?: string
}

interface StylesComponentProps extends ToneFilter {
  tones: readonly ToneWithApps[]
  onRequestCreateStyle(): void
}

/** The user's styles as cards, and the dialogs in which they are changed. */
export function StylesComponent(props: StylesComponentProps) {
  const { tones, searchQuery, tagFilter, onRequestCreateStyle } = props
  const { capture } = useAnalytics()
  const { data: apps = [] } = useQuery(installedApps)
  const { data: templates = [] } = useLibraryTones()
  const { data: categories = [] } = useToneCategories()
  const [dialog, setDialog] = useState<OpenDialog | null>(null)
  const [showsAll, setShowsAll] = useState(false)

  const tags = useMemo(() => buildLibraryTagIndex(templates), [templates])
  const colors = useMemo(() => buildCategoryColorIndex(categories), [categories])
  const templateIndex = useMemo(() => buildLibraryTemplateIndex(templates), [templates])
  const { newUids, ordered } = useMemo(() => {
    const found = findNewTones(tones, Date.now())
    return { newUids: found, ordered: orderTones(tones, found) }
  }, [tones])
  const found = useMemo(
    () => filterTones(ordered, { searchQuery, tagFilter }, tags),
    [ordered, searchQuery, tagFilter, tags],
  )
  const isLong = found.length > INITIAL_VISIBLE_TONES
  const isCut = isLong && !showsAll
  const visible = isCut ? found.slice(0, INITIAL_VISIBLE_TONES) : found

  /** A dialog lasts no longer than its style is on the page. */
  const shown = found.find(({ uid }) => uid === dialog?.uid)
  const next = tones.find(({ uid }) => uid === dialog?.nextUid)
  if (next) setDialog({ kind: 'edit', uid: next.uid })
  else if (dialog && !shown) setDialog(null)
  const close = () => setDialog(null)

  function edit(tone: ToneWithApps): void {
    setDialog({ kind: 'edit', uid: tone.uid })
    capture('button_clicked', {
      button_id: 'edit_style',
      feature: 'styles',
      screen: 'styles',
      surface: 'main_window',
      control_type: 'button',
      action_type: 'open_modal',
      object_id: tone.uid,
      object_label: tone.label,
      object_source: tone.source ?? 'unknown',
    })
  }

  const card = (tone: ToneWithApps) => (
    <Cell key={tone.uid}>
      <StyleCard
        tone={tone}
        badge={resolveToneBadge(tone, tags, colors)}
        isNew={newUids.has(tone.uid)}
        isUntouchedCopy={isUnmodifiedTemplateCopy(tone, templateIndex)}
        apps={apps}
        onEdit={() => edit(tone)}
        onAssign={() => setDialog({ kind: 'assign', uid: tone.uid })}
        onArchive={() => setDialog({ kind: 'archive', uid: tone.uid })}
      />
    </Cell>
  )

  return (
    <>
      <MotionConfig reducedMotion="user" transition={settle}>
        <ul aria-label="Your styles" className="grid grid-cols-3 gap-4">
          <AnimatePresence initial={false} mode="popLayout">
            {visible.map(card)}
            {!isCut && (
              <Cell key="create">
                <CreateStyleCard onClick={onRequestCreateStyle} />
              </Cell>
            )}
            {found.length === 0 && (
              <Cell key="nothing">
                <p className="grid h-full min-h-42 place-items-center text-center text-ink-soft">
                  {tones.length === 0 ? 'No styles available.' : 'No styles match your search/filter.'}
                </p>
              </Cell>
            )}
          </AnimatePresence>
        </ul>
      </MotionConfig>
      {isLong && (
        <div className="mt-6 flex justify-center">
          <Button look="secondary" onClick={() => setShowsAll(!showsAll)}>
            {showsAll ? 'Show less' : 'Show more'}
          </Button>
        </div>
      )}
      {dialog?.kind === 'edit' && shown && (
        <EditStyleDialog
          tone={shown}
          tones={tones}
          returnsToTemplate={isUnmodifiedTemplateCopy(shown, templateIndex)}
          onMove={(nextUid) => setDialog((open) => open && { ...open, nextUid })}
          onClose={close}
        />
      )}
      {dialog?.kind === 'assign' && shown && (
        <AssignAppsDialog tone={shown} tones={tones} onSaved={close} onClose={close} />
      )}
      {dialog?.kind === 'archive' && shown && <ArchiveDialog tone={shown} onClose={close} />}
    </>
  )
}

const Cell = ({ children }: { children: ReactNode }) => (
  <motion.li
    layout="position"
    initial={{ opacity: 0, scale: 0.94 }}
    animate={{ opacity: 1, scale: 1 }}
    exit={{ opacity: 0, scale: 0.94 }}
    className="min-w-0"
  >
    {children}
  </motion.li>
)

function ArchiveDialog({ tone, onClose }: { tone: ToneWithApps; onClose(): void }) {
  const { archive } = useToneWrites()
  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title={`Move "${tone.label}" to Templates?`}
      description="This hides the style from your library, and it will no longer appear while dictating. You can restore it anytime from the Templates tab."
      confirmLabel="Move to Templates"
      destructive={false}
      showCancel={false}
      onConfirm={() =>
        void archive(tone).then(
          () => showSuccessToast('Style moved to Templates. You can restore it there.'),
          (error) =>
            showErrorToast(toUserMessage(error, "Couldn't move this style to Templates. Please try again.")),
        )
      }
    />
  )
}
