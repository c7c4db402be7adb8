/*
 * Lists the saved words and carries out their editing and deletion. At most one row is open as a
 * form, and a deletion first passes through a dialog held open by the doomed entry. Both
 * operations wait for the server and then report by toast and analytics, and a refusal leaves the
 * list's own state as it was. The entries come from the parent and are not altered here, so what
 * is listed changes only when new ones are passed in.
 */
import { useCallback, useRef, useState } from 'react'
import { type DictionaryEntry, isVocabularyWord, wordOf } from '../../../shared/dictionary/entries'
import { useAnalytics } from '../../analytics/use-analytics'
import { useDeleteDictionaryEntry, useUpdateDictionaryEntry } from '../../api/dictionary/hooks'
import { ConfirmDialog } from '../../components/confirm-dialog'
import { Checkbox } from '../../components/ui/checkbox'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import { EditWordRow } from './edit-word-row'
import { DictionaryEntryRow } from './entry-row'
import { about, refusalText } from './saving'
import { changesOf, readWord, type WordForm } from './word-form'

export function Entries({ entries }: { entries: DictionaryEntry[] }) {
  const { capture } = useAnalytics()
  const updating = useUpdateDictionaryEntry()
  const deleting = useDeleteDictionaryEntry()
  // A single uid, so opening a second row closes the first and drops its unsaved draft.
  const [editedUid, setEditedUid] = useState<string | null>(null)
  // Not cleared on save or cancel, so the row that takes the form's place still learns that it was
  // the one edited.
  const [lastEditedUid, setLastEditedUid] = useState<string | null>(null)
  const [hoveredUid, setHoveredUid] = useState<string | null>(null)
  const [focusedUid, setFocusedUid] = useState<string | null>(null)
  const [doomed, setDoomed] = useState<DictionaryEntry | null>(null)
  const list = useRef<HTMLUListElement>(null)
  const isListed = (uid: string | null) => entries.some((entry) => entry.uid === uid)
  // A row that was deleted under the mouse has never told that the mouse has left it, so only rows of the list count.
  const activeUid = [hoveredUid, focusedUid].find(isListed) ?? entries[0]?.uid

  // Keeps the same identity between renders, as the state setters passed to the rows beside it do.
  const edit = useCallback((uid: string) => {
    setEditedUid(uid)
    setLastEditedUid(uid)
  }, [])

  async function save(entry: DictionaryEntry, form: WordForm): Promise<void> {
    const word = readWord(form)
    if (!word) return
    // Only the fields that differ are sent, and their names also go to analytics. With no
    // difference the row closes without a request.
    const body = changesOf(entry, word)
    const changed = Object.keys(body)
    if (changed.length === 0) return setEditedUid(null)
    // If this throws, nothing below runs and the caller's catch swallows the error; the row stays
    // open with its draft, just as after a refusal.
    const result = await updating.mutateAsync({ uid: entry.uid, body })
    if (!result.ok) return showErrorToast(refusalText(result, "Couldn't save that change. Please try again."))
    showSuccessToast('Entry updated')
    capture('object_updated', { ...about, update_type: 'edit', changed_fields: changed })
    setEditedUid(null)
  }

  async function remove({ uid }: DictionaryEntry, alsoNotes: boolean): Promise<void> {
    const result = await deleting.mutateAsync({ uid, alsoNotes })
    if (!result.ok) return showErrorToast("Couldn't delete that entry. Please try again.")
    // The button that had the keyboard is gone with its row.
    const { activeElement, body } = document
    // Focus falls to the body when the focused element is removed. Moving it to the list, which
    // takes focus from scripts through its tabIndex of -1, keeps keyboard users in place; focus
    // that is elsewhere by now is left alone.
    if (activeElement === body || list.current?.contains(activeElement)) list.current?.focus()
    // Another row may have been opened during the wait, so the form closes only if it belongs to
    // the deleted entry.
    setEditedUid((edited) => (edited === uid ? null : edited))
    // Here the entry is already gone from Durur. Anything but an explicit true for Notes, a
    // missing value included, is reported as a partial failure.
    if (!alsoNotes) showSuccessToast('Entry deleted')
    else if (result.alsoDeleted === true) showSuccessToast('Deleted from Durur and Wembrix Notes')
    else showErrorToast("Deleted from Durur, but couldn't delete it from Wembrix Notes.")
    // also_notes records what was asked for, not whether the deletion in Notes succeeded.
    capture('object_deleted', { ...about, also_notes: alsoNotes })
  }

  return (
    <>
      <ul
        ref={list}
        tabIndex={-1}
        aria-label="Your words"
        className="mt-6 outline-none divide-y divide-line overflow-hidden rounded-card border border-line"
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
              disabled={updating.isPending || deleting.isPending}
              isActive={entry.uid === activeUid}
              wasEdited={entry.uid === lastEditedUid}
              onEdit={edit}
              onDelete={setDoomed}
              onHover={setHoveredUid}
              onFocus={setFocusedUid}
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
  // The choice lives in the dialog, which is mounted only while an entry is doomed, so a tick does
  // not carry over to the next deletion.
  const [alsoNotes, setAlsoNotes] = useState(false)
  // A plain vocabulary word is named alone, a correction as a pair such as "Wembrik → Wembrix".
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
