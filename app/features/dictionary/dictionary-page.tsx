import { useEffect, useState } from 'react'
import { type DictionaryEntry, isVocabularyWord, wordOf } from '../../../shared/dictionary/entries'
import { useAnalytics } from '../../analytics/use-analytics'
import {
  useCreateDictionaryEntry,
  useDeleteDictionaryEntry,
  useDictionary,
  useUpdateDictionaryEntry,
} from '../../api/dictionary/hooks'
import { toUserMessage } from '../../api/errors'
import { useAuth } from '../../api/session/auth'
import { ConfirmDialog } from '../../components/confirm-dialog'
import { HeroBanner } from '../../components/hero-banner'
import { Loaded } from '../../components/loaded'
import { PageTitle } from '../../components/page-title'
import { resource } from '../../components/resource'
import { TabPage } from '../../components/tab-page'
import { Checkbox } from '../../components/ui/checkbox'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import { TourSpotlight } from '../../tour/spotlight'
import { TOUR_STEP_INDEX } from '../../tour/steps'
import { useTour, useTourStore } from '../../tour/store'
import { TourTooltip } from '../../tour/tooltip'
import { AddWordBar } from './add-word-bar'
import { EditWordRow } from './edit-word-row'
import { DictionaryEntryRow } from './entry-row'
import { SUGGESTION_PILLS, SuggestionPill } from './suggestion-pill'
import { changesOf, DEFAULT_FORM, readWord, type WordForm } from './word-form'

const DUPLICATE = 409
const DUPLICATE_MESSAGE = 'That word is already in your dictionary.'
const about = { object_type: 'dictionary_entry', feature: 'dictionary', surface: 'main_window' }

export function DictionaryPage() {
  const { apiFetch, isAuthenticated, isLoading } = useAuth()
  const dictionary = useDictionary({ apiFetch, enabled: isAuthenticated })
  const { error } = dictionary
  useEffect(() => {
    if (error) showErrorToast(toUserMessage(error, "Couldn't load your dictionary. Please try again."))
  }, [error])

  if (!isAuthenticated && !dictionary.data) {
    return (
      <TabPage>
        <p>{isLoading ? 'Loading your dictionary…' : 'Sign in to see your dictionary.'}</p>
      </TabPage>
    )
  }
  return (
    <TabPage contentClassName="mx-auto w-full max-w-[960px]">
      <TourHints />
      <PageTitle>Dictionary</PageTitle>
      <HeroBanner
        imageSrc={resource('icons/gifs_onboarding/language_preference.gif')}
        imageAlt="Monkey teaching Wembrix new words"
        imageClassName="right-6 bottom-0 h-40"
        className="mt-6 bg-accent-soft/45 py-7 pr-64 pl-7"
      >
        <h2 className="text-title font-semibold text-ink-strong">Teach Wembrix your language</h2>
        <p className="mt-1.5 text-balance text-ink-soft">
          Add names, abbreviation, jargon, acronyms, and custom words so every dictation sounds like you.
        </p>
        <p className="mt-3 text-caption text-ink-soft">New words are saved to Wembrix Notes too.</p>
      </HeroBanner>
      <AddWord />
      <Loaded
        query={dictionary}
        skeleton={<p className="py-10 text-center text-ink-soft">Loading entries...</p>}
        failed="Your words couldn't be loaded. They are safe: check your connection and try again."
        isEmpty={(entries) => entries.length === 0}
        empty={<NoWords />}
      >
        {(entries) => <Entries entries={entries} />}
      </Loaded>
    </TabPage>
  )
}

/** The tour's step here: adding a word. */
function TourHints() {
  const { isActive, currentStep, getStepStatus } = useTour()
  const { dictionary } = TOUR_STEP_INDEX
  const isShown = isActive && currentStep === dictionary && getStepStatus(dictionary) !== 'done'
  return (
    <>
      <TourSpotlight active={isShown} targetSelector='[data-tour-target="dictionary-add-word"]' />
      <TourTooltip
        active={isShown}
        targetSelector='[data-tour-target="dictionary-add-word-button"]'
        text="Add words Wembrix should always recognize and spell correctly."
      />
    </>
  )
}

function AddWord() {
  const { capture } = useAnalytics()
  const { mutateAsync: create, isPending } = useCreateDictionaryEntry()
  const [form, setForm] = useState(DEFAULT_FORM)
  const [source, setSource] = useState<'manual' | 'suggestion'>('manual')

  async function add(): Promise<void> {
    const word = readWord(form)
    if (!word) return
    const result = await create({ ...word, isVocabulary: !form.correctMisspelling })
    if (!result.ok) {
      const isDuplicate = result.status === DUPLICATE
      return showErrorToast(isDuplicate ? DUPLICATE_MESSAGE : "Couldn't add that word. Please try again.")
    }
    showSuccessToast('Added to your dictionary')
    capture('object_created', { ...about, source })
    setForm(DEFAULT_FORM)
    setSource('manual')
    const { isActive, currentStep } = useTourStore.get()
    if (isActive && currentStep === TOUR_STEP_INDEX.dictionary) useTourStore.markStepDone(currentStep)
  }
  return (
    <section aria-label="Add a word" className="mt-6">
      <div className="mb-3 flex flex-wrap gap-2">
        {SUGGESTION_PILLS.map((suggestion) => (
          <SuggestionPill
            key={suggestion.from}
            suggestion={suggestion}
            onApply={({ from, to }) => {
              setForm({ correctMisspelling: true, from, to })
              setSource('suggestion')
            }}
          />
        ))}
      </div>
      {/* Without a connection the transport has said so itself, and what was typed stays. */}
      <AddWordBar
        form={form}
        isPending={isPending}
        onFormChange={setForm}
        onSubmit={() => void add().catch(() => {})}
      />
    </section>
  )
}

const NoWords = () => (
  <div className="flex flex-col items-center py-10 text-center">
    <img src={resource('icons/sleepy-monkey.svg')} alt="Monkey working at a computer" className="h-40" />
    <p className="mt-4 text-ink-soft">No words yet. Add one above so Wembrix spells it your way.</p>
  </div>
)

function Entries({ entries }: { entries: DictionaryEntry[] }) {
  const { capture } = useAnalytics()
  const updating = useUpdateDictionaryEntry()
  const deleting = useDeleteDictionaryEntry()
  const [editedUid, setEditedUid] = useState<string | null>(null)
  const [lastEditedUid, setLastEditedUid] = useState<string | null>(null)
  const [hoveredUid, setHoveredUid] = useState<string | null>(null)
  const [focusedUid, setFocusedUid] = useState<string | null>(null)
  const [doomed, setDoomed] = useState<DictionaryEntry | null>(null)
  const isListed = (uid: string | null) => entries.some((entry) => entry.uid === uid)
  // A row that was deleted under the mouse never told that the mouse has left it.
  const activeUid = [hoveredUid, focusedUid].find(isListed) ?? entries[0]?.uid

  async function save(entry: DictionaryEntry, form: WordForm): Promise<void> {
    const word = readWord(form)
    if (!word) return
    const body = changesOf(entry, word)
    const changed = Object.keys(body)
    if (changed.length === 0) return setEditedUid(null)
    const result = await updating.mutateAsync({ uid: entry.uid, body })
    if (!result.ok) {
      const isDuplicate = result.status === DUPLICATE
      return showErrorToast(isDuplicate ? DUPLICATE_MESSAGE : "Couldn't save that change. Please try again.")
    }
    showSuccessToast('Entry updated')
    capture('object_updated', { ...about, update_type: 'edit', changed_fields: changed })
    setEditedUid(null)
  }

  async function remove({ uid }: DictionaryEntry, alsoNotes: boolean): Promise<void> {
    const result = await deleting.mutateAsync({ uid, alsoNotes })
    if (!result.ok) return showErrorToast("Couldn't delete that entry. Please try again.")
    setEditedUid((edited) => (edited === uid ? null : edited))
    if (!alsoNotes) showSuccessToast('Entry deleted')
    else if (result.alsoDeleted === true) showSuccessToast('Deleted from Durur and Wembrix Notes')
    else showErrorToast("Deleted from Durur, but couldn't delete it from Wembrix Notes.")
    capture('object_deleted', { ...about, also_notes: alsoNotes })
  }

  return (
    <>
      <ul
        aria-label="Your words"
        className="mt-6 divide-y divide-line overflow-hidden rounded-card border border-line"
      >
        {entries.map((entry) =>
          entry.uid === editedUid ? (
            <EditWordRow
              key={entry.uid}
              entry={entry}
              isPending={updating.isPending}
              onSave={(form) => void save(entry, form).catch(() => {})}
              onCancel={() => setEditedUid(null)}
            />
          ) : (
            <DictionaryEntryRow
              key={entry.uid}
              entry={entry}
              onEdit={() => {
                setEditedUid(entry.uid)
                setLastEditedUid(entry.uid)
              }}
              onDelete={() => setDoomed(entry)}
              disabled={updating.isPending || deleting.isPending}
              isActive={entry.uid === activeUid}
              wasEdited={entry.uid === lastEditedUid}
              onHoverChange={(isHovered) => setHoveredUid(isHovered ? entry.uid : null)}
              onFocusChange={(hasFocus) => setFocusedUid(hasFocus ? entry.uid : null)}
            />
          ),
        )}
      </ul>
      {doomed && (
        <DeleteDialog
          entry={doomed}
          onClose={() => setDoomed(null)}
          onDelete={(alsoNotes) => void remove(doomed, alsoNotes).catch(() => {})}
        />
      )}
    </>
  )
}

interface DeleteDialogProps {
  entry: DictionaryEntry
  onClose(): void
  onDelete(alsoNotes: boolean): void
}

function DeleteDialog({ entry, onClose, onDelete }: DeleteDialogProps) {
  const [alsoNotes, setAlsoNotes] = useState(false)
  const word = isVocabularyWord(entry) ? wordOf(entry) : `${entry.from} → ${entry.to}`
  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title={`Delete "${word}"?`}
      description="This removes the word from your dictionary, so it will no longer be applied to new transcriptions. This cannot be undone."
      onConfirm={() => onDelete(alsoNotes)}
    >
      <label htmlFor="also-notes" className="mt-4 flex w-fit items-center gap-2.5">
        <Checkbox id="also-notes" checked={alsoNotes} onChange={setAlsoNotes} />
        Also delete from Wembrix Notes
      </label>
    </ConfirmDialog>
  )
}
