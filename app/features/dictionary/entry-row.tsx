import { Pencil, Trash2 } from 'lucide-react'
import { memo } from 'react'
import { type DictionaryEntry, isVocabularyWord, wordOf } from '../../../shared/dictionary/entries'
import { IconButton } from '../../components/ui/icon-button'

interface DictionaryEntryRowProps {
  entry: DictionaryEntry
  disabled: boolean
  /** Whether the row shows its buttons. */
  isActive: boolean
  /** Whether the row was edited a moment ago: then the keyboard goes on from here. */
  wasEdited: boolean
  onEdit(uid: string): void
  onDelete(entry: DictionaryEntry): void
  /** Called with the entry's uid when the mouse comes to the row, and with null when it leaves. */
  onHover(uid: string | null): void
  onFocus(uid: string | null): void
}

/**
 * A word of the dictionary. The row is drawn anew only when something about it changes, because there may be hundreds,
 * and the mouse passes over them.
 */
export const DictionaryEntryRow = memo(function DictionaryEntryRow(props: DictionaryEntryRowProps) {
  const { entry, disabled, isActive, wasEdited, onEdit, onDelete, onHover, onFocus } = props
  const { uid } = entry
  return (
    <li
      onPointerEnter={() => onHover(uid)}
      onPointerLeave={() => onHover(null)}
      onFocus={() => onFocus(uid)}
      onBlur={() => onFocus(null)}
      className={`flex h-12 items-center gap-2 px-4 transition-colors ${isActive ? 'bg-paper/60' : ''}`}
    >
      <span className={`flex min-w-0 flex-1 select-text ${entry.isActive ? '' : 'opacity-45'}`}>
        {isVocabularyWord(entry) ? (
          <span className="truncate font-medium text-ink-strong">{wordOf(entry)}</span>
        ) : (
          <>
            <span className="truncate text-ink-soft">{entry.from}</span>
            <span className="px-2 text-ink-soft">→</span>
            {/* The correct word stays in sight, however many misspellings there are. */}
            <span className="max-w-1/2 shrink-0 truncate font-medium text-ink-strong">{entry.to}</span>
          </>
        )}
      </span>
      {/* The buttons can always be reached by keyboard, but are seen on one row at a time. */}
      <span className={`flex ${isActive ? '' : 'opacity-0'}`}>
        <IconButton
          label={`Edit ${entry.from}`}
          disabled={disabled}
          // The form that had the keyboard stood here.
          autoFocus={wasEdited}
          onClick={() => onEdit(uid)}
        >
          <Pencil className="size-4" aria-hidden />
        </IconButton>
        <IconButton label={`Delete ${entry.from}`} disabled={disabled} onClick={() => onDelete(entry)}>
          <Trash2 className="size-4" aria-hidden />
        </IconButton>
      </span>
    </li>
  )
})
