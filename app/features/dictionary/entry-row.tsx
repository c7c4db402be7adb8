import { Pencil, Trash2 } from 'lucide-react'
import { type DictionaryEntry, isVocabularyWord, wordOf } from '../../../shared/dictionary/entries'

const iconButton =
  'grid size-8 place-items-center rounded-small text-ink-soft transition-colors hover:bg-ink/5 hover:text-ink disabled:opacity-45'

interface DictionaryEntryRowProps {
  entry: DictionaryEntry
  onEdit(): void
  onDelete(): void
  disabled: boolean
  /** It shows its buttons. */
  isActive: boolean
  /** It was edited a moment ago: the keyboard goes on from here. */
  wasEdited: boolean
  onHoverChange(isHovered: boolean): void
  onFocusChange(hasFocus: boolean): void
}

export function DictionaryEntryRow(props: DictionaryEntryRowProps) {
  const { entry, onEdit, onDelete, disabled, isActive, wasEdited, onHoverChange, onFocusChange } = props
  return (
    <li
      onPointerEnter={() => onHoverChange(true)}
      onPointerLeave={() => onHoverChange(false)}
      onFocus={() => onFocusChange(true)}
      onBlur={() => onFocusChange(false)}
      className={`flex h-12 items-center gap-2 px-4 transition-colors ${isActive ? 'bg-paper/60' : ''}`}
    >
      <span className={`min-w-0 flex-1 truncate select-text ${entry.isActive ? '' : 'opacity-45'}`}>
        {isVocabularyWord(entry) ? (
          <span className="font-medium text-ink-strong">{wordOf(entry)}</span>
        ) : (
          <>
            <span className="text-ink-soft">{entry.from}</span>
            <span className="px-2 text-ink-faint">→</span>
            <span className="font-medium text-ink-strong">{entry.to}</span>
          </>
        )}
      </span>
      {/* Always there for the keyboard, seen on one row at a time. */}
      <span className={`flex ${isActive ? '' : 'opacity-0'}`}>
        <button
          type="button"
          aria-label={`Edit ${entry.from}`}
          disabled={disabled}
          // biome-ignore lint/a11y/noAutofocus: the form that had the keyboard stood here.
          autoFocus={wasEdited}
          onClick={onEdit}
          className={iconButton}
        >
          <Pencil className="size-4" aria-hidden />
        </button>
        <button
          type="button"
          aria-label={`Delete ${entry.from}`}
          disabled={disabled}
          onClick={onDelete}
          className={iconButton}
        >
          <Trash2 className="size-4" aria-hidden />
        </button>
      </span>
    </li>
  )
}
