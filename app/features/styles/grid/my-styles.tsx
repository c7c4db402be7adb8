/*
 * Turns the list of tones into cards and runs the dialogs that edit, assign and archive them. The
 * tones are ordered, then filtered, then cut down to the cards that are shown, and the tour can
 * change that last choice. One dialog state holds the uid of a style instead of the style itself,
 * so an open dialog gets fresh data whenever the list is loaded again. The tour's coach watches
 * the same list, finds the style made during its step and decides where the spotlight and the
 * tooltip point.
 */
import { useQuery } from '@tanstack/react-query'
import { AnimatePresence, MotionConfig } from 'motion/react'
import { useMemo, useState } from 'react'
import { motion as pace } from '../../../../shared/design/tokens'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { useAnalytics } from '../../../analytics/use-analytics'
import { useLibraryTones, useToneCategories } from '../../../api/tones/hooks'
import { Button } from '../../../components/ui/button'
import { TourSpotlight } from '../../../tour/spotlight'
import { TourTooltip } from '../../../tour/tooltip'
import { installedApps } from '../apps'
import { ArchiveDialog } from '../editing/archive-dialog'
import { AssignAppsDialog } from '../editing/assign-apps-dialog'
import { EditStyleDialog } from '../editing/edit-style-dialog'
import { buildCategoryColorIndex, buildLibraryTagIndex, resolveToneBadge } from '../tags'
import { buildLibraryTemplateIndex, isUnmodifiedTemplateCopy } from '../templates/template-copy'
import {
  chooseCards,
  filterTones,
  findNewTones,
  INITIAL_VISIBLE_TONES,
  orderTones,
  type ToneFilter,
} from './arrange'
import { Cell } from './cell'
import { CreateStyleCard } from './create-style-card'
import { StyleCard } from './style-card'
import { useTourCoach } from './tour-coach'

/**
 * The names must match the data-tour-target values that the cards set; "create-style-card" gives
 * [data-tour-target="create-style-card"].
 */
const tourTarget = (name: string): string => `[data-tour-target="${name}"]`
const settle = { type: 'spring', ...pace.spring } as const

interface OpenDialog {
  kind: 'edit' | 'assign' | 'archive'
  uid: string
  /** The style that the dialog goes on with, as soon as the list has it. */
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
  // The clock is read only when the list changes, so a style stays marked as new until then, even
  // if its window ends meanwhile. The order and the mark use the same set and cannot disagree.
  const { newUids, ordered } = useMemo(() => {
    const found = findNewTones(tones, Date.now())
    return { newUids: found, ordered: orderTones(tones, found) }
  }, [tones])
  const found = useMemo(
    () => filterTones(ordered, { searchQuery, tagFilter }, tags),
    [ordered, searchQuery, tagFilter, tags],
  )
  const coach = useTourCoach(tones)
  // During the tour's step at most nine styles get a card, whatever showsAll says.
  const { cards, offersCreate } = chooseCards(found, { showsAll, tour: coach.isOnStep ? coach : null })
  // Looking through the found styles is enough, because during the step a created style that
  // passes the filter always gets a card.
  const isCreatedShown = found.some(({ uid }) => uid === coach.createdUid)

  /** The dialog's style. When that is no longer on the page, the dialog closes. */
  const shown = found.find(({ uid }) => uid === dialog?.uid)
  // The next style is looked up in the whole list and before the check for closing: if the old
  // style vanishes in the same update that brings the new one, the dialog moves on instead of
  // closing. Setting state while rendering ends here, because the new state has no nextUid and
  // null has nothing left to close. If the filter hides the next style, the following pass closes
  // the dialog.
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

  // The uid as key lets a card keep its identity when the order changes, so it moves instead of
  // being built anew.
  const card = (tone: ToneWithApps) => (
    <Cell key={tone.uid}>
      <StyleCard
        tone={tone}
        badge={resolveToneBadge(tone, tags, colors)}
        isNew={newUids.has(tone.uid)}
        isUntouchedCopy={isUnmodifiedTemplateCopy(tone, templateIndex)}
        isTourTarget={tone.uid === coach.createdUid}
        apps={apps}
        onEdit={() => edit(tone)}
        onAssign={() => setDialog({ kind: 'assign', uid: tone.uid })}
        onArchive={() => setDialog({ kind: 'archive', uid: tone.uid })}
      />
    </Cell>
  )

  // With no style found, the create card and the message both appear, since zero of zero styles
  // are visible and nothing is held back.
  return (
    <>
      <MotionConfig reducedMotion="user" transition={settle}>
        <ul aria-label="Your styles" className="grid grid-cols-2 gap-4 lg:grid-cols-3">
          <AnimatePresence initial={false} mode="popLayout">
            {cards.map(card)}
            {offersCreate && (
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
      {found.length > INITIAL_VISIBLE_TONES && (
        <div className="mt-6 flex justify-center">
          <Button look="secondary" onClick={() => setShowsAll(!showsAll)}>
            {showsAll ? 'Show less' : 'Show more'}
          </Button>
        </div>
      )}
      <TourSpotlight
        active={coach.isCoaching}
        targetSelector={tourTarget(isCreatedShown ? 'tour-created-style' : 'create-style-card')}
      />
      <TourTooltip
        active={coach.isCoaching && isCreatedShown && dialog?.kind !== 'assign'}
        targetSelector={tourTarget('tour-assign-apps-button')}
        subjectSelector={tourTarget('tour-created-style')}
        text="Assign a style to each app. Wembrix will use it whenever you dictate."
      />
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
        <AssignAppsDialog
          tone={shown}
          tones={tones}
          onSaved={() => {
            close()
            // Only saving apps for the style made on the tour finishes the step; for another style
            // the coaching goes on. The shown style is still the one from this render, although
            // the dialog has just been told to close.
            if (shown.uid === coach.createdUid) coach.complete()
          }}
          onClose={close}
        />
      )}
      {dialog?.kind === 'archive' && shown && <ArchiveDialog tone={shown} onClose={close} />}
    </>
  )
}
