/*
 * Draws a search input with an icon, whose text is held by the parent.
 */
import { Search } from 'lucide-react'
import { inputLook } from '../../components/ui/field'

/**
 * The browser applies this limit to what people type or paste, not to a value that the parent
 * passes in.
 */
const MAX_SEARCH_LENGTH = 100

interface SearchFieldProps {
  label: string
  value: string
  onChange(value: string): void
  className?: string
}

export const SearchField = ({ label, value, onChange, className = '' }: SearchFieldProps) => (
  <div className={`relative ${className}`}>
    <Search className="absolute top-2.5 left-3 size-4 text-ink-soft" aria-hidden />
    <input
      type="search"
      aria-label={label}
      placeholder={label}
      maxLength={MAX_SEARCH_LENGTH}
      value={value}
      onChange={({ target }) => onChange(target.value)}
      className={`h-9 pl-9! ${inputLook}`}
    />
  </div>
)
